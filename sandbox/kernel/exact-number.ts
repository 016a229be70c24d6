/** A number with more digits than a JavaScript number keeps. Records hold it as it was written. */
export interface ExactNumber {
  $exact: string;
}

export type Numeric = number | ExactNumber;

/** All decimal numbers of this many digits survive as JavaScript numbers, and some longer ones. */
const SAFE_DIGITS = 15;
const NUMBER = /^-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?$/;
const WRITTEN = /\{"\$exact":"(-?\d+(?:\.\d+)?)"\}/g;
/** Written so that a file in a text, with millions of characters, fits the stack. */
const TEXT_OR_LONG_NUMBER = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.]{15,}(?![\d.eE])/g;

/** Undefined for a text that is no number. */
export function readNumber(text: string): Numeric | undefined {
  if (!NUMBER.test(text)) return undefined;
  const isLong = !/e/i.test(text) && text.replace(/^-?0*\.?0*|\./g, "").length > SAFE_DIGITS;
  return isLong && String(Number(text)) !== text ? { $exact: text } : Number(text);
}

export function isNumeric(value: unknown): value is Numeric {
  return typeof value === "number" || isExact(value);
}

function isExact(value: unknown): value is ExactNumber {
  return typeof value === "object" && value !== null && "$exact" in value;
}

/** For calculations, which may round it. Other values are returned as they are. */
export const roundExact = (value: unknown): unknown => (isExact(value) ? Number(value.$exact) : value);

export function digitsOf(value: Numeric): string {
  return typeof value === "number" ? String(value) : value.$exact;
}

export function compareNumbers(a: Numeric, b: Numeric): number {
  if (typeof a === "number" && typeof b === "number") return a - b;
  const [left, right] = [digitsOf(a), digitsOf(b)];
  if (/e/.test(left + right)) return Number(left) - Number(right);
  const decimals = Math.max(decimalsOf(left), decimalsOf(right));
  const difference = scaled(left, decimals) - scaled(right, decimals);
  return difference < 0n ? -1 : difference > 0n ? 1 : 0;
}

export function decimalsOf(digits: string): number {
  const point = digits.indexOf(".");
  return point < 0 ? 0 : digits.length - point - 1;
}

/** Like `JSON.stringify`, but writes exact numbers as number literals with all their digits. */
export function writeJson(value: unknown): string {
  const text = JSON.stringify(value);
  return text.includes('{"$exact"') ? text.replace(WRITTEN, "$1") : text;
}

export function parseJson(text: string): unknown {
  return JSON.parse(
    text.replace(TEXT_OR_LONG_NUMBER, (found) =>
      found.startsWith('"') || !isExact(readNumber(found)) ? found : JSON.stringify({ $exact: found }),
    ),
  );
}

function scaled(digits: string, decimals: number): bigint {
  return BigInt(digits.replace(".", "") + "0".repeat(decimals - decimalsOf(digits)));
}
