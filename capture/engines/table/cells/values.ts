/** Reads the numbers and dates in cells, whatever country wrote them. */
import { parseDateString, setUpLocaleObject } from "#base/culture";

const currencySigns = "%$€£₺¥₽₩원฿₫₹";
const digitLookalikes: Record<string, string> = { O: "0", o: "0", l: "1", I: "1", "|": "1" };
const maxDecimalLength = 20;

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

/** Digits with an optional sign and "." for the rightmost separator; nothing if the text is no number. */
export function ParseDecimalString(raw: string): string | undefined {
  if (raw.length > maxDecimalLength) return undefined;
  const text = PreprocessDecimalString(raw);
  const last = text.length - 1;
  let result = "";
  let hasUnit = false;
  for (let index = last; index >= 0; index--) {
    const character = text.charAt(index);
    if (isDigit(character)) result = character + result;
    else if (character === " " || character === "\n") continue;
    else if (".,'".includes(character)) {
      if (result.startsWith(".")) return undefined;
      if (!result.includes(".")) result = index === last ? ".0" : `${index === 0 ? "0" : ""}.${result}`;
    } else if (character === "-" && (index === 0 || index === last)) result = `-${result}`;
    else if (index > 0) {
      const isUnit = isUpperCase(character) || (isLetter(character) && isLetter(text[index - 1]));
      if (result || index < last - 2 || !isUnit) return undefined;
      hasUnit = true;
    } else if (!isUpperCase(character) || hasUnit || last < 2 || !isDigit(text[1])) return undefined;
  }
  return /\d/.test(raw) && result ? result : undefined;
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
