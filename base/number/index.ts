/** Numbers as people type and read them. Without a locale, those are the signs of the user's own region. */
import { cleanUpText, memoize, toLanguageTag } from "#base/intl";

/** Latin digits in every locale, so that what is shown can be changed and read back. */
const numberingSystem = "latn";

/** Kinds of blanks, apostrophes and minus signs that a keyboard may lack become the one that it has. */
const plain = (text: string): string =>
  cleanUpText(text).trim().replaceAll("\u2019", "'").replaceAll("\u2212", "-");

/**
 * Matches sign, whole digits with their groups, and fraction as a locale writes them. In Austria and the west of
 * Switzerland, money has other signs than other numbers.
 */
const notationOf = memoize((locale: string, isMoney: boolean): RegExp => {
  const format = new Intl.NumberFormat(locale ? toLanguageTag(locale) : undefined, {
    numberingSystem,
    ...(isMoney && { style: "currency", currency: "EUR" }),
  });
  const parts = format.formatToParts(-1_234_567.8);
  const sign = (type: string, missing: string) => parts.find((part) => part.type === type)?.value ?? missing;
  // Blanks, apostrophes and the Arabic signs can mean nothing else.
  const groups = new Set([plain(sign("group", "")) || " ", " ", "'", "\u066c"]);
  // Portugal's invoices have points, as Brazil's do, although its standard has blanks.
  if (format.resolvedOptions().locale.startsWith("pt")) groups.add(".");
  // No thousands follow a zero, and some locales have groups of two before the last one.
  const grouped = [...groups].map((one) => `[1-9]\\d{0,2}(?:[${one}]\\d{2,3})*[${one}]\\d{3}`);
  return new RegExp(`^([+-]?)(${grouped.join("|")}|\\d*)(?:[${sign("decimal", ".")}\u066b](\\d*))?$`);
});

/** "12.50" has a decimal point everywhere, but "2.500" may be thousands where the point isn't the decimal sign. */
const pointNotation = /^([+-]?)(?![1-9]\d{0,2}\.\d{3}$)(\d+)\.(\d+)$/;

/**
 * The digits of a typed number, as many as there are: "1234.50". Groups count only where they are complete, so "1,5"
 * is never 15. Nothing when the text is no number.
 */
export function readDigits(typed: string, locale = ""): string | undefined {
  const [, number = "", exponent = ""] = /^(.*?)(e[+-]?\d{1,3})?$/i.exec(plain(typed)) ?? [];
  const [, sign, whole = "", fraction = ""] =
    notationOf(locale, false).exec(number) ??
    notationOf(locale, true).exec(number) ??
    pointNotation.exec(number) ??
    [];
  if (whole + fraction === "") return undefined;
  const digits = whole.replace(/\D/g, "").replace(/^0+(?=\d)/, "") || "0";
  return `${sign === "-" ? "-" : ""}${digits}${fraction && `.${fraction}`}${exponent.toLowerCase()}`;
}

/**
 * "1.234,50", "1,234.50" and "1'234.50" themselves tell which sign is for the decimals, so an amount can be copied from
 * abroad.
 */
const foreignAmount = /^(-?[1-9]\d{0,2}([., '])\d{3}(?:\2\d{3})*)(?!\2)[.,](\d{1,2})$/;

function readForeignAmount(typed: string): string | undefined {
  const [, whole, , fraction] = foreignAmount.exec(plain(typed)) ?? [];
  return whole && `${whole.replace(/[^-\d]/g, "")}.${fraction}`;
}

/** Whether a text is digits in the form that `readDigits` gives. */
const isDigits = (text: string): boolean => /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?$/.test(text);

/** Digits without the zeros that say nothing: "12.50" gives "12.5", and "-0.0" gives "0". Other texts stay. */
export function shortDigits(digits: string): string {
  if (!isDigits(digits)) return digits;
  const short = digits.replace(/(\.\d*?)0+(?=e|$)/, "$1").replace(/\.(?=e|$)/, "");
  return short === "-0" ? "0" : short;
}

/** The number that digits stand for; undefined for any other text. */
export const numberOf = (digits: string): number | undefined =>
  isDigits(digits) ? Number(digits) : undefined;

/**
 * What a field holds for a typed text: its digits, or the text itself if that is no number. A refused "2.500" gets a
 * direction mark, which nobody sees, since others would take it for the digits of 2.5.
 */
export function digitsOrText(typed: string, locale?: string): string {
  const text = typed.trim();
  const digits = readDigits(text, locale) ?? readForeignAmount(text);
  return shortDigits(digits ?? (isDigits(text) ? `${text}\u200e` : text));
}

/** In some countries, amounts mostly end with a word, as in "1,050,000원". */
const currencyWords: Partial<Record<string, string>> = {
  KRW: "원",
  JPY: "円",
  CNY: "元",
  TWD: "元",
  UAH: "грн",
};

/** The signs of a currency, the longest first: "US$" and "$". */
const signsOf = memoize((currency: string): string[] => [
  ...(["symbol", "narrowSymbol"] as const).flatMap((currencyDisplay) =>
    new Intl.NumberFormat(undefined, { style: "currency", currency, currencyDisplay })
      .formatToParts(0)
      .flatMap(({ type, value }) => (type === "currency" ? value : [])),
  ),
  currencyWords[currency] ?? "",
]);

/** Some currencies have letters for a sign, as in "R 1 250,00" and "1 250,00 грн". */
const anySign = String.raw`(?:\p{Sc}|R\$?|kr\.?|zł|Kč|Ft|CHF|грн\.?|лв\.?|lei|TL|[원円元])`;
const signAround = new RegExp(String.raw`^\s*([+-]?)\s*${anySign}\s*|(?<!\p{L})${anySign}\s*$`, "u");

/**
 * A typed text without its unit. That of an amount is the code of its currency, and also goes as a sign, such as "€".
 * A number without a unit may have the sign of any currency, as amounts from a spreadsheet do.
 */
export function withoutUnit(typed: string, unit?: string): string {
  if (unit === undefined) return typed.replace(signAround, "$1");
  const signs = /^[A-Z]{3}$/.test(unit) ? signsOf(unit) : [];
  return [unit, ...signs].reduce((text, sign) => text.replace(sign, ""), typed);
}

/** The number that was typed; undefined for any other text. */
export const typedNumber = (typed: string, locale?: string): number | undefined =>
  numberOf(digitsOrText(typed, locale));

/** The whole number that was typed, or that a text starts with: "1,000" gives 1000, "2.7" 2 and "7 days" 7. */
export function typedWhole(typed: string, locale?: string): number | undefined {
  const number = typedNumber(typed, locale) ?? Number.parseInt(plain(typed), 10);
  return Number.isNaN(number) ? undefined : Math.trunc(number);
}

/** The most decimals that can be asked for. */
const most = 20;

interface Writing {
  /** At least so many. */
  decimals?: number;
  useGrouping?: boolean;
  locale?: string;
}

/**
 * Digits as the user writes them: "5120" with two decimals gives "5,120.00". A whole number of four digits may be a year,
 * and has no groups. Other texts stay.
 */
export function writeDigits(digits: string, { decimals = 0, useGrouping, locale }: Writing = {}): string {
  const isWhole = decimals === 0 && !digits.includes(".");
  const isLong = (digits.split(".")[1]?.length ?? 0) > most;
  if (isLong || digits.includes("e") || !isDigits(digits)) return digits;
  return new Intl.NumberFormat(locale, {
    numberingSystem,
    useGrouping: useGrouping ?? (isWhole ? "min2" : undefined),
    minimumFractionDigits: Math.min(decimals, most),
    maximumFractionDigits: most,
  }).format(digits as `${number}`);
}

/** The numbers that a field takes; without decimals, whole ones. */
export interface NumberKind {
  hasDecimal?: boolean;
  /** It is stored as a double, so "1e-7" is fine too. */
  isDouble?: boolean;
}

/** Why digits are no number of a kind; undefined if they are one. */
export function numberProblem(digits: string, { hasDecimal, isDouble }: NumberKind): string | undefined {
  if (!hasDecimal) return /^-?\d+$/.test(digits) ? undefined : "Enter a whole number, such as 12.";
  if (!isDigits(digits) || (digits.includes("e") && !isDouble))
    return `Enter a number, such as ${writeDigits("12.5")}.`;
  return isDouble && !Number.isFinite(Number(digits)) ? "This number is too large." : undefined;
}
