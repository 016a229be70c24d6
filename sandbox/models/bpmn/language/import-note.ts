/** Something about an element that an import can't keep. */
export interface ImportNote {
  /** Begins with "Was" or "Had", such as "Was a complex gateway". */
  readonly before: string;
  /** A sentence on what the model has in its place. */
  readonly after: string;
}

/** The line that stays in the shape's documentation until the user deletes it. */
export const noteText = ({ before }: Pick<ImportNote, "before">): string => `${before} in the imported file.`;

/** The `before` of each note in a shape's documentation. */
export const notesIn = (documentation: string): string[] =>
  documentation.match(/^(Was|Had) .+(?= in the imported file\.$)/gm) ?? [];
