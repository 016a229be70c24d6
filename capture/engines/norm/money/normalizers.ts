/** Reads decimals, amounts and currencies. Locales only settle what a text leaves open. */
import Decimal from "decimal.js";
import { type Culture, findCultures, GetCultureInfos, toPlainText } from "../culture.ts";
import { hasForm, Translations, translate } from "./currencies.ts";

export interface CurrencyResult {
  Ok: boolean;
  Value?: string;
}

export type AmountResult =
  { Ok: true; Value: Decimal; Currency?: string } | { Ok: false; Value?: undefined; Currency?: string };

/** 0: read. 1: no number of that culture. 2: a number outside the range. */
export type DecimalResult = { code: 0; value: Decimal } | { code: 1 | 2; value?: undefined };

const dotSeparatorCultures = () => GetCultureInfos(["en-GB", "en-IN", "de-CH", "fr-CH"]);
const commaSeparatorCultures = () => GetCultureInfos(["de-DE", "fr-FR", "hr-HR"]);

/** The largest amount has 28 digits. */
const maxAmount = new Decimal("1e28");

export function ParseDecimalInternal(
  text: string,
  minimum: Decimal.Value,
  maximum: Decimal.Value,
  culture: Culture,
): DecimalResult {
  const [whole = "", fraction = "", ...rest] = toPlainText(text).trim().split(culture.decimalSeparator);
  const groups = whole.replaceAll("'", "’").split(culture.groupSeparator.replace("'", "’"));
  const digits = groups.join("");
  if (
    rest.length > 0 ||
    (groups.length > 1 && !/^[+-]?\d{1,3}( \d{2,3})* \d{3}$/.test(groups.join(" "))) ||
    !/^[+-]?\d*$/.test(digits) ||
    !/^\d*$/.test(fraction) ||
    !/\d/.test(digits + fraction)
  )
    return { code: 1 };
  const value = new Decimal(`${digits.replace(/^[+-]?$/, "$&0")}.${fraction || 0}`);
  if (value.lessThan(minimum) || value.greaterThan(maximum)) return { code: 2 };
  // Only a separator before exactly three characters can be one of thousands.
  const [, separator, tail] = /([.,])([^.,]*)$/.exec(text.trim()) ?? [];
  return separator && tail?.length !== 3 && separator !== culture.decimalSeparator
    ? { code: 1 }
    : { code: 0, value };
}

/** The upper-case text without its currency. A longer written form wins over a shorter one. */
function ReplaceCurrencies(
  text: string,
  locales: readonly string[] = [],
): { text: string; currency?: string } {
  const upper = text.toUpperCase();
  const found = Translations.toReversed()
    .flat()
    .find((form) => hasForm(upper, form, locales));
  return found
    ? { text: upper.replaceAll(found.From, ""), currency: translate(found, locales) }
    : { text: upper };
}

/** Takes a point or a comma before the decimals. The first locale decides what "1.234" and "1,234" mean. */
export function ParseAmount(text: string, locales: readonly string[] = []): AmountResult {
  const plain = toPlainText(String(text ?? ""));
  const { text: rest, currency } = ReplaceCurrencies(plain, locales);
  // Without its currency, "12€50" would be 1250.
  if (/\d ?[\p{L}\p{Sc}]+ ?\d/u.test(plain)) return { Ok: false, Currency: currency };
  const number = toSignedNumber(rest);
  const [own] = findCultures(locales);
  const lists = [dotSeparatorCultures(), commaSeparatorCultures()];
  for (const culture of (own?.decimalSeparator === "," ? lists.reverse() : lists).flat()) {
    const { value } = ParseDecimalInternal(number, maxAmount.negated(), maxAmount, culture);
    if (value) return { Ok: true, Value: value, Currency: currency };
  }
  return { Ok: false, Currency: currency };
}

/** A text with a digit is read as an amount, and its currency, if it has one, is the value. */
export function ParseCurrency(text: string, locales: readonly string[] = []): CurrencyResult {
  const plain = toPlainText(String(text ?? ""));
  if (/\d/.test(plain)) {
    const { Ok, Currency } = ParseAmount(plain, locales);
    return { Ok, Value: Currency };
  }
  // The point of an abbreviation such as "Fr."
  const form = plain.toUpperCase().replaceAll(" ", "").replace(/\.$/, "");
  const found = Translations[form.length - 1]?.find(({ From }) => From === form);
  return found ? { Ok: true, Value: translate(found, locales) } : { Ok: false };
}

/** Brings "(12.50)", "12,50-", "12,-" and "1 234" into the form that the cultures read. Empty for what is no amount. */
function toSignedNumber(text: string): string {
  if (text.length > 100) return "";
  const number = text
    .replaceAll("٬", " ")
    .replaceAll("٫", ",")
    // The point of an abbreviation such as "kr."
    .replace(/(?<!\d)\.(?!\d)/g, "")
    .trim()
    // A dash stands for the decimals, so any other separator is one of thousands. India writes "25,00,000/-".
    .replace(/^(.*\d)[,.:/]-{1,2}$/, (_, whole) => whole.replace(/[.,](?=(?:\d{2,3}[.,])*\d{3}$)/g, ""))
    .replace(/^\((.*)\)$|^(.*\d) *-$/, "-$1$2")
    .replace(/^([+-]?) +| +$|(?<=^[^.,]*\d)[ '’](?=\d{3}(?!\d))/g, "$1");
  const hasStrayGroups = /[ '’]|[.,]\d?[.,]|\.\d\d\./.test(number);
  // No thousands follow a zero; a fourth decimal says so to every culture.
  return hasStrayGroups
    ? ""
    : number.replace(/^(-?0)[.,](\d{3})$/, (_, zero, decimals) => `${zero}.${decimals}0`);
}
