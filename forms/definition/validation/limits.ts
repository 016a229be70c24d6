/** Checks of counts, lengths, digits and ranges. A limit that can't be read is no limit. */
import { decimalDataTypes, readDecimal, wholeNumberDataTypes } from "#base/culture";
import { isIsoDate } from "#base/date";
import type { JsonSchema, QvFormat } from "../schema.ts";
import { isValidObject } from "../values.ts";
import { checkEntries, type Finding, getKeywordValueOrDefault, type KeywordCheck } from "./data-context.ts";
import { counted } from "./messages.ts";

type Bound = "min" | "max";

/**
 * The bound is fixed when the keyword table is built, and the function returned is the check
 * itself. Data that isn't a list passes, and so does any count when the limit can't be read.
 */
export const checkItemCount =
  (bound: Bound): KeywordCheck =>
  (keywordValue, data, _schema, dataContext) => {
    const limit = getKeywordValueOrDefault(keywordValue, getNonNegativeInteger, dataContext);
    if (!Array.isArray(data) || limit === undefined || !exceeds(bound, data.length, limit)) return [];
    const message = `must NOT have ${bound === "max" ? "more" : "fewer"} than ${counted(limit, "item")}`;
    return [{ instancePath: dataContext.instancePath, message, params: { limit } }];
  };

export const checkLength =
  (bound: Bound): KeywordCheck =>
  (keywordValue, data, schema, dataContext) => {
    const limit = getKeywordValueOrDefault(keywordValue, getNonNegativeInteger, dataContext);
    if (limit === undefined) return [];
    return checkEntries(data, dataContext.instancePath, (value, instancePath) => {
      // Entries other than text and numbers pass, as do those whose type the schema doesn't allow.
      if ((typeof value !== "string" && typeof value !== "number") || !admits(schema, value)) return [];
      const isText = typeof value === "string";
      // Text is measured in characters, a number by its digits: -12.5 has three, since sign and
      // point don't count.
      if (!exceeds(bound, isText ? value.length : countDigits(String(value)), limit)) return [];
      const message = isText
        ? `must NOT be ${bound === "max" ? "longer" : "shorter"} than ${counted(limit, "character")}`
        : digitsMessage(bound, limit);
      return [{ instancePath, message, params: { dataType: typeof value, limit } }];
    });
  };

/** Compares exactly, so that it also serves numbers that are stored as text. */
export const checkRange =
  (bound: Bound): KeywordCheck =>
  (keywordValue, data, _schema, dataContext) => {
    const limit = getKeywordValueOrDefault(keywordValue, readDecimal, dataContext);
    if (limit === undefined) return [];
    return checkEntries(data, dataContext.instancePath, (value, instancePath) => {
      // The comparison gives a negative number, zero or a positive number, which is then held
      // against 0. With a maximum of 10, the text "12" gives a positive result and fails. A value
      // that can't be read counts as 0, hence as equal to the limit, and passes; its notation is
      // the concern of `checkFormat`.
      if (!exceeds(bound, readDecimal(value)?.comparedTo(limit) ?? 0, 0)) return [];
      const message = `must be ${bound === "max" ? "less" : "greater"} than or equal to ${limit.toFixed()}`;
      return [{ instancePath, message, params: { limit: limit.toNumber(), propertyValue: value } }];
    });
  };

/** Checks numbers and dates that are stored as text: controls store what they can't read as it was typed. */
export const checkFormat: KeywordCheck = (format, data, _schema, dataContext) => {
  if (!isValidObject(format)) return [];
  // Notation and digits are checked independently, so one text can have findings of both kinds.
  // Values that aren't text are skipped.
  return checkEntries(data, dataContext.instancePath, (value, instancePath) =>
    typeof value === "string"
      ? [...checkNotation(format, value, instancePath), ...checkDigits(format, value, instancePath)]
      : [],
  );
};

function checkNotation({ dataType }: QvFormat, text: string, instancePath: string): Finding[] {
  // Empty text passes whatever the data type, as it stands for an emptied field.
  const expect = (isValid: boolean, message: string) =>
    isValid || text === "" ? [] : [{ instancePath, message, params: { dataType, propertyValue: text } }];
  if (wholeNumberDataTypes.includes(dataType)) return expect(/^-?\d+$/.test(text), "must be a whole number");
  // Accepts "1.", ".5" and "-2.75", but not "1e3", "1,5" or a lone point.
  if (decimalDataTypes.includes(dataType))
    return expect(/^-?(?:\d+(?:\.\d*)?|\.\d+)$/.test(text), "must be a number");
  if (dataType === "date") return expect(isIsoDate(text), "must be a valid date");
  return dataType === "datetime" ? expect(isIsoDate(text), "must be a valid date and time") : [];
}

/**
 * With a precision of 4 and a scale of 2, "-12.345" has five digits, three of them after the
 * point, and gets two findings. Empty text has no digits and so fails a `minDigits` of 1 or more;
 * `checkRequired` relies on this when it leaves such a field to its minimum.
 */
function checkDigits(format: QvFormat, text: string, instancePath: string): Finding[] {
  const check = (dataType: string, bound: Bound, setting: unknown, count: number, suffix = "") => {
    const limit = getNonNegativeInteger(setting);
    if (limit === undefined || !exceeds(bound, count, limit)) return [];
    const message = digitsMessage(bound, limit) + suffix;
    return [{ instancePath, message, params: { dataType, limit, propertyValue: text } }];
  };
  return [
    ...check("_minDigits", "min", format.minDigits, countDigits(text)),
    ...check("_maxPrecision", "max", format.precision, countDigits(text)),
    ...check("_maxScale", "max", format.scale, text.split(".")[1]?.length ?? 0, " after the decimal point"),
  ];
}

/**
 * Zero is a valid limit. Fractions and negative numbers give undefined, which callers take as no
 * limit.
 */
function getNonNegativeInteger(value: unknown): number | undefined {
  const number = readDecimal(value)?.toNumber();
  return number !== undefined && Number.isInteger(number) && number >= 0 ? number : undefined;
}

/** A value of the wrong type has its type error, and needs none about its length. */
function admits(schema: JsonSchema, value: string | number): boolean {
  if (schema.type === typeof value) return true;
  // For a list the type of its items counts, because `checkEntries` hands over single entries:
  // with items of type "integer", 5 is admitted and "5" isn't. A schema that names no type admits
  // both.
  const types = [schema.type, schema.items?.type].flat().filter((type) => type && type !== "array");
  return types.length === 0 || types.some((type) => (type === "integer" ? "number" : type) === typeof value);
}

/**
 * The limit itself is within bounds in both directions.
 */
const exceeds = (bound: Bound, value: number, limit: number) =>
  bound === "max" ? value > limit : value < limit;
/**
 * Leading and trailing zeros count, so "007" has three digits.
 */
const countDigits = (text: string) => text.replace(/[-.]/g, "").length;
const digitsMessage = (bound: Bound, limit: number) =>
  `must NOT have ${bound === "max" ? "more" : "less"} than ${counted(limit, "digit")}`;
