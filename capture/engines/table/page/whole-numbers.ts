/** Some countries part the thousands of a number by a blank, so that its groups are words of their own. */
import type { TableParams } from "../params.ts";
import type { Geoword } from "./geoword.ts";

/** The numbers among neighboring words of a line, each with all its words. Other words are left out. */
export function wholeNumbers(words: readonly Geoword[], { TextHeight }: TableParams): Geoword[][] {
  const numbers: Geoword[][] = [];
  for (const [index, word] of words.entries()) {
    if (!isNumber(word.Value)) continue;
    const number = numbers.at(-1);
    const previous = words[index - 1];
    const gap = gapBetween(previous, word);
    const gapBefore = gapBetween(words[index - 2], previous);
    // The "3" of "class 3" belongs to its text, also if the next column's 640 follows closely. OCR measures gaps roughly.
    const endsText = number?.length === 1 && gapBefore > 0 && gapBefore <= gap / 2;
    const goesOn =
      previous !== undefined &&
      number?.at(-1) === previous &&
      gap < 0.7 * TextHeight &&
      !endsText &&
      (number.length > 1 ? /^[\dOlSB]{3}$/ : /^[-−+(]?[\dOlSB]{1,3}$/).test(previous.Value) &&
      /^[\dOlSB]{3}(?!\d)/.test(word.Value);
    if (goesOn) number.push(word);
    else numbers.push([word]);
  }
  return numbers;
}

const gapBetween = (left: Geoword | undefined, right: Geoword | undefined) =>
  left && right ? right.Zone.Left - left.Zone.Right : Number.POSITIVE_INFINITY;

/** One letter may be a misread digit. */
const isNumber = (text: string) => /\d/.test(text) && !/%|\p{L}.*\p{L}/u.test(text);

/** A text that holds one number and nothing else. */
export const isPlainNumber = (text: string) => /^[-−+(]?\d[\d.,'’\s]*\)?[-−]?$/.test(text);
