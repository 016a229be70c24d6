/** Added to the documentation of a shape that replaces an unsupported element. */
export const importNote = (was: string): string =>
  `Was ${/^[aeiou]/.test(was) ? "an" : "a"} ${was} in the imported file.`;

/** What the shape was, as long as nobody has deleted the note. */
export const noteIn = (documentation: string): string | undefined =>
  /^Was (an? .+?) in the imported file\./.exec(documentation)?.[1];
