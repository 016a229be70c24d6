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
    const goesOn =
      previous !== undefined &&
      number?.at(-1) === previous &&
      word.Zone.Left - previous.Zone.Right < 0.7 * TextHeight &&
      (number.length > 1 ? /^[\dOlSB]{3}$/ : /^[-−+(]?[\dOlSB]{1,3}$/).test(previous.Value) &&
      /^[\dOlSB]{3}(?!\d)/.test(word.Value);
    if (goesOn) number.push(word);
    else numbers.push([word]);
  }
  return numbers;
}

/** One letter may be a misread digit. */
const isNumber = (text: string) => /\d/.test(text) && !/%|\p{L}.*\p{L}/u.test(text);

/** A text that holds one number and nothing else. */
export const isPlainNumber = (text: string) => /^[-−+(]?\d[\d.,'’\s]*\)?[-−]?$/.test(text);
