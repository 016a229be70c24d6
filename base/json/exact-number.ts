/** Browsers that lack it write the digits as a text. */
const { rawJSON = String } = JSON as { rawJSON?: (json: string) => unknown };

/** A number with more digits than a JavaScript number holds. `JSON.stringify` writes it as a number, with all of them. */
export class ExactNumber {
  readonly digits: string;

  constructor(digits: string) {
    this.digits = digits;
  }

  toString(): string {
    return this.digits;
  }

  toJSON(): unknown {
    return rawJSON(this.digits);
  }
}

/** The number that a text stands for. */
export const exactNumber = (value: unknown): number | ExactNumber =>
  /^[+-]?\d+$/.test(String(value)) && !Number.isSafeInteger(Number(value))
    ? new ExactNumber(String(BigInt(String(value))))
    : Number(value);

const longNumber = /(?:^|[:,[])\s*-?\d[\d.]{15,}/;
/** Written so that a file in a text, with millions of characters, fits the stack. */
const textOrNumber = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/g;

function keepsDigits(number: string): boolean {
  if (number.length < 16 || /e/i.test(number)) return true;
  const withoutEndingZeros = number.includes(".") ? number.replace(/\.?0+$/, "") : number;
  return String(Number(number)) === withoutEndingZeros;
}

/** Parses JSON for data that is only read: numbers that JavaScript would round come as texts, such as ids. */
export function parseJsonText(text: string): unknown {
  const value: unknown = JSON.parse(text);
  return longNumber.test(text) ? JSON.parse(replaceLongNumbers(text, "")) : value;
}

/** Parses JSON for data that is written back or sent on: numbers that JavaScript would round come as `ExactNumber`s. */
export function parseExactJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  if (!longNumber.test(text)) return value;
  // No text of the data begins like this by chance.
  const mark = `${Math.random()}:`;
  return JSON.parse(replaceLongNumbers(text, mark), (_, value) =>
    typeof value === "string" && value.startsWith(mark) ? new ExactNumber(value.slice(mark.length)) : value,
  );
}

/** Only for valid JSON: in a text that is cut off within a string, the search could take hours. */
const replaceLongNumbers = (text: string, mark: string): string =>
  text.replace(textOrNumber, (found) =>
    found.startsWith('"') || keepsDigits(found) ? found : `"${mark}${found}"`,
  );
