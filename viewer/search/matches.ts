/** The place of a match in a text. */
export interface Match {
  start: number;
  length: number;
}

export const findMatches = (expression: RegExp, text: string): Match[] =>
  [...text.matchAll(expression)].map(({ index, 0: { length } }) => ({ start: index, length }));
