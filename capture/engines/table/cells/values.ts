/** Reads the numbers and dates in cells, whatever country wrote them. */
import { parseDateString, setUpLocaleObject } from "#base/culture";

const currencySigns = "%$€£₺¥₽₩원฿₫₹";
const digitLookalikes: Record<string, string> = { O: "0", o: "0", l: "1", I: "1", "|": "1" };
const maxDecimalLength = 20;
/** In letters. */
const longestUnit = 3;

const isDigit = (character = "") => character >= "0" && character <= "9";
const isLetter = (character = "") => /\p{L}/u.test(character);
const isUpperCase = (character: string) => /\p{Lu}/u.test(character);

/** Replaces letters that OCR takes digits for, but only beside a real digit and not inside a word. */
function OcrSubstitutions(text: string): string {
  const replaced = text.replace(/[\p{L}|]+/gu, (run) =>
    /^[OolI|]+$/.test(run) ? run.replace(/./g, (letter) => digitLookalikes[letter] ?? letter) : run,
  );
  return (/\d/.test(text) ? replaced : text)
    .replace(/[−–]/g, "-")
    .replaceAll("’", "'")
    .replace(/\p{Zs}/gu, " ");
}

export const RemoveSeparators = (text: string) => text.replace(/\s/g, "");

function PreprocessDecimalString(text: string): string {
  let prepared = text.length > 1 && text.startsWith("(") && text.endsWith(")") ? text.slice(1, -1) : text;
  // Most numbers need none of the following.
  if (/^[\d., -]*$/.test(prepared)) return prepared;
  for (const sign of currencySigns) if (prepared.length > 1) prepared = prepared.replaceAll(sign, "");
  return OcrSubstitutions(prepared)
    .replaceAll("\u066b", ",")
    .replace(/[\u066c\u060c]/g, ".");
}

/** Whether a letter behind the digits is one of a unit, such as "EUR" or "kg". */
function isOfUnit(text: string, index: number): boolean {
  const letter = text.charAt(index);
  const isAmongLetters = isLetter(letter) && isLetter(text[index - 1]);
  return index >= text.length - longestUnit && (isUpperCase(letter) || isAmongLetters);
}

/** A single capital may stand right before the digits. */
const startsWithCapital = (text: string): boolean =>
  text.length > 2 && isUpperCase(text.charAt(0)) && isDigit(text[1]);

/** Of several separators the rightmost one is read first, and stays: it separates the decimals. */
function separate(decimals: string, isFirst: boolean, isLast: boolean): string {
  if (decimals.includes(".")) return decimals;
  if (isLast) return ".0";
  return `${isFirst ? "0" : ""}.${decimals}`;
}

/** Digits with an optional sign and "." for the rightmost separator; nothing if the text is no number. */
export function ParseDecimalString(raw: string): string | undefined {
  if (raw.length > maxDecimalLength || !/\d/.test(raw)) return undefined;
  const text = PreprocessDecimalString(raw);
  let result = "";
  let hasUnit = false;
  for (let index = text.length - 1; index >= 0; index--) {
    const character = text.charAt(index);
    const isFirst = index === 0;
    const isLast = index === text.length - 1;
    if (character === " " || character === "\n") continue;
    if (isDigit(character)) {
      result = character + result;
    } else if (".,'".includes(character)) {
      if (result.startsWith(".")) return undefined;
      result = separate(result, isFirst, isLast);
    } else if (character === "-" && (isFirst || isLast)) {
      result = `-${result}`;
    } else if (isFirst) {
      if (hasUnit || !startsWithCapital(text)) return undefined;
    } else {
      if (result || !isOfUnit(text, index)) return undefined;
      hasUnit = true;
    }
  }
  return result || undefined;
}

/** The value of a text with "." before the decimals and the sign at either end. */
export function readDecimal(text: string): number | undefined {
  const [, before, digits, after] = /^(-?)(\d+(?:\.\d*)?|\.\d+)(-?)$/.exec(text) ?? [];
  return digits === undefined ? undefined : Number(digits) * (before || after ? -1 : 1);
}

/** Eight digits, year first; nothing if the text is no date of the locale. */
export function ParseDateString(text: string, locale = defaultLocale()): string | undefined {
  const read = (form: string) => parseDateString(form, setUpLocaleObject(locale), false);
  const date = read(text) ?? read(text.replaceAll(" ", ""));
  return date && String(date.year * 10_000 + (date.month + 1) * 100 + date.day).padStart(8, "0");
}

let runtimeLocale: string | undefined;

function defaultLocale(): string {
  runtimeLocale ??= new Intl.DateTimeFormat().resolvedOptions().locale;
  return runtimeLocale;
}
