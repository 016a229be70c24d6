import { escapePattern } from "#base/pattern";

/** Latin digits in every locale, so that what is shown can be changed and read back. */
const numberingSystem = "latn";

const escaped = (sign: string): string => (/\s/.test(sign) ? "\\s" : escapePattern(sign));

/** The locale's group and decimal separators. */
function signsOf(locale?: string): { group: string; decimal: string } {
  const parts = new Intl.NumberFormat(locale, { numberingSystem }).formatToParts(-1_234_567.8);
  const sign = (type: string, missing: string) => parts.find((part) => part.type === type)?.value ?? missing;
  return { group: escaped(sign("group", ",")), decimal: escaped(sign("decimal", ".")) };
}

interface Reading {
  /** The number is an integer, so any separator is a group separator. */
  isWhole?: boolean;
  locale?: string;
}

/**
 * The digits of a number as it was typed, in one form: "5,120.00" gives "5120". Numbers of any length keep all of them.
 * Nothing when the text is no number.
 */
export function readDigits(typed: string, { isWhole = false, locale }: Reading = {}): string | undefined {
  const { group, decimal } = signsOf(locale);
  // Group separators may be misplaced after an edit. That is harmless unless one could be a decimal separator.
  const loose = `\\d(?:${group}?\\d)*${isWhole ? "" : `(?=${decimal}\\d)`}`;
  const whole = `\\d+|\\d{1,3}(?:${group}\\d{2,3})*${group}\\d{3}|${loose}`;
  const pattern = `^([+-]?)(${whole})?(?:${decimal}(\\d*))?(e[+-]?\\d+)?$`;
  // Many locales write a minus sign that no keyboard has, and some a direction mark before it.
  const text = typed
    .replace(/[\u200e\u200f]/g, "")
    .trim()
    .replace("\u2212", "-");
  const [, sign, grouped = "", fraction = "", exponent = ""] = new RegExp(pattern, "i").exec(text) ?? [];
  if (grouped === "" && fraction === "") return undefined;
  const digits = grouped.replace(/\D/g, "").replace(/^0+(?=\d)/, "") || "0";
  const decimals = fraction.replace(/0+$/, "");
  const number = (decimals ? `${digits}.${decimals}` : digits) + exponent.toLowerCase();
  return sign === "-" && number !== "0" ? `-${number}` : number;
}

/** Whether a text is digits in the form that `readDigits` gives. */
export const isDigits = (text: string): boolean => /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?$/.test(text);

/** The most decimals that can be asked for. */
const most = 20;

/** Digits as the user writes them, with at least so many decimals: "5120" gives "5,120.00". */
export function writeDigits(digits: string, decimals = 0, locale?: string): string {
  const isLong = (digits.split(".")[1]?.length ?? 0) > most;
  if (isLong || digits.includes("e")) return digits;
  return new Intl.NumberFormat(locale, {
    numberingSystem,
    minimumFractionDigits: Math.min(decimals, most),
    maximumFractionDigits: most,
  }).format(digits as `${number}`);
}
