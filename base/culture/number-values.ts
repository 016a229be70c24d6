/** Numbers in the form that a model stores: a point as the decimal separator, no grouping. */
import Decimal from "decimal.js";

export const wholeNumberDataTypes: readonly unknown[] = ["bigint", "numeric"];
export const decimalDataTypes: readonly unknown[] = ["decimal", "currency"];
/** Stored as text, so that they keep all their digits. */
export const textNumberDataTypes = [...wholeNumberDataTypes, ...decimalDataTypes];

/** Stricter than `Number`: no blank text, "0x1F" or "Infinity", and no exponent too large to write out. */
const decimalNotation = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d{1,3})?$/i;

/** The exact value of a number, a big integer or a text in decimal notation. */
export function readDecimal(value: unknown): Decimal | undefined {
  if (typeof value !== "string" && typeof value !== "number" && typeof value !== "bigint") return undefined;
  const text = String(value).trim();
  return decimalNotation.test(text) ? new Decimal(text) : undefined;
}

/** The fraction digits as written, less the exponent: 2 for "1.50", 0 for "1.5e3". Only for texts. */
export function countDigitsAfterDecimal(text: unknown): number | undefined {
  if (typeof text !== "string") return undefined;
  const [, fraction = "", exponent = "0"] = /^\s*[+-]?\d*\.?(\d*)(?:e([+-]?\d+))?/i.exec(text) ?? [];
  return Math.max(0, fraction.length - Number(exponent));
}

/** A whole number; else the value unchanged, also when a double can't hold all its digits. */
export function parseInteger<T>(value: T): number | T {
  const decimal = readDecimal(value);
  return decimal?.isInteger() && Number.isSafeInteger(decimal.toNumber()) ? decimal.toNumber() + 0 : value;
}

/** A finite number; else the value unchanged. */
export function parseNumber<T>(value: T): number | T {
  const number = readDecimal(value)?.toNumber();
  return number !== undefined && Number.isFinite(number) ? number + 0 : value;
}

/** The plain digits of a whole number of any size; else the value unchanged. */
export function parseBigInt<T>(value: T): string | T {
  const decimal = readDecimal(value);
  return decimal?.isInteger() ? decimal.toFixed() : value;
}

/** The plain text of a decimal with as many fraction digits as were written; else the value unchanged. */
export function parseDecimal<T>(value: T): string | T {
  return readDecimal(value)?.toFixed(countDigitsAfterDecimal(String(value))) ?? value;
}

/** The stored form for a numeric data type; other data types and unreadable values stay unchanged. */
export function parseByDataType<T>(value: T, dataType: string | undefined): number | string | T {
  if (dataType === "integer") return parseInteger(value);
  if (dataType === "number") return parseNumber(value);
  if (wholeNumberDataTypes.includes(dataType)) return parseBigInt(value);
  return decimalDataTypes.includes(dataType) ? parseDecimal(value) : value;
}

export const isValidInteger = validity((decimal) => Number.isSafeInteger(parseInteger(decimal.toFixed())));
export const isValidFloat = validity((decimal) => Number.isFinite(decimal.toNumber()));
export const isValidBigint = validity((decimal) => decimal.isInteger());
export const isValidDecimal = validity(() => true);

/** A blank text is valid exactly when no value is required. */
function validity(accepts: (decimal: Decimal) => boolean) {
  return (required: boolean | undefined, value: unknown): boolean => {
    if (typeof value === "string" && value.trim() === "") return !required;
    const decimal = readDecimal(value);
    return decimal !== undefined && accepts(decimal);
  };
}
