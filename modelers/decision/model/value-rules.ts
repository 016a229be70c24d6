/** What counts as a value of each variable type. Every pattern runs in linear time. */

import { readTypedDate } from "#base/date";
import { digitsOrText, withoutUnit, writeDigits } from "#base/number";

export const DATE_FORMAT = "YYYY-MM-DD";
export const DATE_TIME_FORMAT = "YYYY-MM-DDTHH:mm:ss";

/** The entry that matches every value. */
export const anyValue = "-";

export const isJuel = (text: string): boolean => text.startsWith("${") && text.endsWith("}");

/** Also true for an expression that isn't closed yet. */
export const startsAsExpression = (text: string): boolean => text.startsWith("${") || text.startsWith("#{");

/** These operators take a list of values, separated by commas. */
export const isListOperator = (operator: string): boolean => operator === "IS IN" || operator === "IS NOT IN";

const numberPattern = /^([+-]?(\d+(\.\d*)?|\.\d+))?$/;
const allowedNumberPattern = /^-?\d*([.,]\d*)?$/;
const datePattern = /\d{4}-\d{2}-\d{2}$/;
const dateTimePattern = /\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}$/;
const durationValidator =
  /^-?P(?=T?\d)(-?\d+Y)?(-?\d+M)?(-?\d+[DW])?(T(-?\d+(\.\d+)?H)?(-?\d+(\.\d+)?M)?(-?\d+(\.\d+)?S)?)?$/;

/** Whether a cell's fixed value suits its column's type. `operator` is empty for an output. */
export function isValidValue(type: string, text: string, operator: string): boolean {
  const items = isListOperator(operator) ? text.split(",") : undefined;
  switch (type) {
    case "number":
      // The "000" in a list comes from a "1,000", which would stand for 1 and 0. Codes such as 01067 are fine.
      return (items ?? [text]).every(
        (item) => numberPattern.test(item) && !(items && /^0\d\d(?!\d)/.test(item)),
      );
    case "date":
    case "dateTime":
      if (text === "" || text === anyValue) return true;
      if (!items) return isAllowedValue(type, text);
      return items.every(
        (item) => item === anyValue || isRealDateTime(type === "date" ? `${item}T00:00:00` : item),
      );
    default:
      return isAllowedValue(type, text);
  }
}

/**
 * The fixed value that a typed text stands for. Tables write numbers with a decimal point and without groups, so a German
 * "10.000" becomes the 10000 that it means, and "1.7.2027" becomes 2027-07-01.
 */
export function readTypedValue(type: string, text: string, operator = "", locale?: string): string {
  const read = readers.get(type) ?? ((item: string) => item);
  if (startsAsExpression(text)) return text;
  if (!isListOperator(operator)) return read(text, locale);
  // A quoted item may have commas of its own.
  if (text.includes('"')) return text;
  // People write a space behind a comma, which would belong to the next item.
  return text
    .split(",")
    .map((item) => read(item.trim(), locale))
    .join(",");
}

/**
 * A fixed value as it is edited: its numbers have the signs that `readTypedValue` takes for them. In a list, where a
 * decimal comma would end the item, a further zero tells a German's 1.125 from thousands.
 */
export function editableValue(type: string, text: string, operator: string): string {
  if (type !== "number") return text;
  if (!isListOperator(operator)) return writeDigits(text, { useGrouping: false });
  return text.replace(/\d+\.\d{3}(?!\d)/g, (item) => (toPlainNumber(item) === item ? item : `${item}0`));
}

/** A cell copied in a spreadsheet brings a line break along, which nobody sees, but no date or allowed value has. */
export const withoutLineEnd = (text: string): string => text.replace(/[\r\n]+$/, "");

/** A number that means the same in a table stays as it was typed. */
function toPlainNumber(text: string, locale?: string): string {
  const digits = digitsOrText(withoutUnit(text), locale);
  return Number(digits) === Number(text) ? text : digits;
}

/** Any other sign, as in ">1.7.2027", may change the meaning, so such a text stays as it was typed. */
const toIsoDay = (text: string, locale?: string): string =>
  (/^[\d\s./-]+$/.test(text) && readTypedDate(text, false, locale)) || text;

/** The time stays as it is, since tables compare with UTC. */
function toIsoDateTime(text: string, locale?: string): string {
  const [, typed = "", hour = "", rest = "", seconds = ":00"] =
    /^(.*\d)[\s,]+(\d{1,2})(:\d\d)(:\d\d)?$/.exec(text) ?? [];
  const day = toIsoDay(typed, locale);
  return datePattern.test(day) ? `${day}T${hour.padStart(2, "0")}${rest}${seconds}` : text;
}

const readers = new Map([
  ["number", toPlainNumber],
  ["date", toIsoDay],
  ["dateTime", toIsoDateTime],
]);

const allowedValuePatterns = new Map([
  ["number", allowedNumberPattern],
  ["date", datePattern],
  ["dateTime", dateTimePattern],
  ["duration", durationValidator],
]);

/** Whether a text may stand in a column's list of allowed values. */
export const isAllowedValue = (type: string, text: string): boolean =>
  allowedValuePatterns.get(type)?.test(text) ?? true;

/** Whether the text is a moment of the calendar, written exactly as `DATE_TIME_FORMAT`. */
export const isRealDateTime = (text: string): boolean =>
  new Date(`${text}Z`).toJSON()?.slice(0, DATE_TIME_FORMAT.length) === text;
