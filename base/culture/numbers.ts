/** Numbers as a locale writes them. Formatting never fails: what is no number comes back unchanged. */
import { findPartValueByType, memoize, toLanguageTag } from "#base/intl";
import { digitsOrText, readDigits } from "#base/number";
import {
  countDigitsAfterDecimal,
  decimalDataTypes,
  parseByDataType,
  readDecimal,
  wholeNumberDataTypes,
} from "./number-values.ts";

export interface FractionDigits {
  maximumFractionDigits: number;
  minimumFractionDigits: number;
}

/** The part of a form's system configuration that concerns numbers. */
export interface NumberSettings {
  numbers?: Partial<FractionDigits>;
}

/** How many digits a decimal may have in all, and how many of them after the point. */
export interface DigitLimits {
  precision?: number;
  scale?: number;
}

/** Display text by data type. `numbers` bounds the fraction of a "number"; for the limits see `formatDecimal`. */
export function formatValue<T>(
  value: T,
  dataType: string | undefined,
  locale: string,
  options: NumberSettings & DigitLimits = {},
): string | T {
  if (dataType === "number") return formatNumber(value, locale, options);
  if (dataType === "integer" || wholeNumberDataTypes.includes(dataType)) return formatInteger(value, locale);
  return decimalDataTypes.includes(dataType) ? formatDecimal(value, locale, options) : value;
}

export function formatNumber<T>(value: T, locale: string, settings?: NumberSettings): string | T {
  const number = readDecimal(value)?.toNumber();
  if (number === undefined || !Number.isFinite(number)) return value;
  const { minimumFractionDigits, maximumFractionDigits } = getFractionDigitsConfig(settings);
  return numberFormatter(locale, minimumFractionDigits, maximumFractionDigits).format(number);
}

/** Groups a whole number of any size. */
export function formatInteger<T>(value: T, locale: string): string | T {
  const decimal = readDecimal(value);
  return decimal?.isInteger() ? numberFormatter(locale, 0, 0).format(BigInt(decimal.toFixed())) : value;
}

export { formatInteger as formatBigInt };

/** Keeps every digit of the value. Where the limits leave no digit before the point, 0.25 shows as ".25". */
export function formatDecimal<T>(value: T, locale: string, limits: DigitLimits = {}): string | T {
  const decimal = readDecimal(value);
  if (!decimal) return value;
  const digits = decimal.abs().toFixed(countDigitsAfterDecimal(String(value)));
  const [whole = "", fraction = ""] = digits.split(".");
  const integer = whole === "0" && fraction && isFractionOnly(limits) ? "" : formatInteger(whole, locale);
  return numberParts(locale, getExampleNumber(decimal.lessThan(0), fraction !== ""))
    .map((part) => (part.type === "integer" ? integer : part.type === "fraction" ? fraction : part.value))
    .join("");
}

/** A "#" for each digit that the limits allow: "#,###,###.##" for precision 9 and scale 2 in English. */
export function buildNumberPlaceholder(locale: string, { precision, scale = 0 }: DigitLimits): string {
  if (!precision || precision < 0) return "";
  const whole = "9".repeat(Math.max(0, precision - scale));
  const sample = scale > 0 ? `${whole}.${"9".repeat(scale)}` : whole;
  return formatDecimal(sample, locale, { precision, scale }).replace(/\d/g, "#");
}

/** A `digitCount` of 0 or more replaces the configured maximum and caps the minimum. */
export function getFractionDigitsConfig(settings?: NumberSettings, digitCount?: number): FractionDigits {
  const { maximumFractionDigits = 4, minimumFractionDigits = 0 } = settings?.numbers ?? {};
  if (typeof digitCount !== "number" || digitCount < 0)
    return { maximumFractionDigits, minimumFractionDigits };
  return {
    maximumFractionDigits: digitCount,
    minimumFractionDigits: Math.min(minimumFractionDigits, digitCount),
  };
}

export function getExampleNumber(negative: boolean, withFraction: boolean): number {
  return (negative ? -1 : 1) * (withFraction ? 1.2 : 1);
}

export function getSeparator(locale: string, type: "group" | "decimal" | "minusSign"): string {
  return findPartValueByType(numberParts(locale, -10000000.1), type) ?? "";
}

/** A typed text's digits with a point as the decimal separator; a text that is no number stays one. */
export const normalizeNumber = <T>(value: T, locale: string): string | T =>
  typeof value === "string" ? (readDigits(value, locale) ?? digitsOrText(value, locale)) : value;

/** Typed input in the model's form. Blanks are empty; invalid input stays as typed, for validation to report. */
export function normalizeAndFormatValue<T>(
  { dataType }: { dataType?: string },
  value: T,
  locale: string,
): number | string | T {
  const isText = wholeNumberDataTypes.includes(dataType) || decimalDataTypes.includes(dataType);
  if (!isText && dataType !== "integer" && dataType !== "number") return value;
  if (typeof value === "string" && value.trim() === "") return "";
  const normalized = normalizeNumber(value, locale);
  const decimal = readDecimal(normalized);
  if (!decimal) return normalized;
  const stored = parseByDataType(normalized, dataType);
  if (!isText) return typeof stored === "number" ? stored : value;
  return decimal.isInteger() || decimalDataTypes.includes(dataType) ? stored : value;
}

/** Whether the limits leave no digit before the point. */
export function isFractionOnly({ precision, scale }: DigitLimits): boolean {
  return typeof precision === "number" && typeof scale === "number" && precision > 0 && precision <= scale;
}

/** Always Latin digits, so that what is shown can be typed and read back. */
const numberFormatter = memoize((locale: string, minimum: number, maximum: number) => {
  const inRange = (digits: number) => Math.min(Math.max(digits, 0), 20);
  return new Intl.NumberFormat(toLanguageTag(locale), {
    numberingSystem: "latn",
    minimumFractionDigits: inRange(minimum),
    maximumFractionDigits: inRange(Math.max(minimum, maximum)),
  });
});

const numberParts = memoize((locale: string, sample: number) =>
  numberFormatter(locale, 0, 1).formatToParts(sample),
);
