import { formatDateTimes, formatDay, isoTime } from "#base/date";
import { listText } from "#base/intl";
import { isRecord, readJson, readList, toPresentForm } from "#base/json";
import { numberProblem, shortDigits, writeDigits } from "#base/number";
import type { Attribute } from "./attribute.ts";

/**
 * A value while it is edited. A number is its digits (or what was typed in their place), a day or a moment its ISO text,
 * a person JSON. Where there is no value, a boolean is null and all else "".
 */
export type SingleValue = string | boolean | null;

export type FieldValue = SingleValue | readonly SingleValue[];

export const isList = (value: FieldValue): value is readonly SingleValue[] => Array.isArray(value);

export const isEmptyField = (value: FieldValue): boolean =>
  value === null ||
  (typeof value === "string" && value.trim() === "") ||
  (isList(value) && value.every(isEmptyField));

/** A stored value as its field holds it. */
export function toField(attribute: Attribute, stored: unknown): FieldValue {
  const value = toPresentForm(stored, attribute.repeating);
  return attribute.repeating
    ? readList(value).map((one) => toSingle(attribute, one))
    : toSingle(attribute, value);
}

function toSingle({ dataType: { control, withTime, isJson } }: Attribute, stored: unknown): SingleValue {
  if (control === "boolean") return typeof stored === "boolean" ? stored : null;
  if (stored === null || stored === undefined || stored === "") return "";
  if (isJson) return typeof stored === "string" ? stored : JSON.stringify(stored);
  const text = String(stored);
  if (control === "number") return shortDigits(text);
  return control === "date" && !withTime ? text.slice(0, "2025-07-31".length) : text;
}

/** What a value that passed its check is stored as; null for none. */
export const toStored = (attribute: Attribute, value: FieldValue): unknown =>
  isList(value)
    ? value.filter((one) => !isEmptyField(one)).map((one) => fromSingle(attribute, one))
    : fromSingle(attribute, value);

function fromSingle({ type, dataType: { control, isJson } }: Attribute, value: SingleValue): unknown {
  if (typeof value !== "string") return value;
  if (isEmptyField(value)) return null;
  if (isJson) return JSON.parse(value);
  if (control === "number") return toNumber(type, value);
  // Some keyboards and copied texts bring letters and their marks apart, dictated ones a blank before them. Searches look
  // for composed texts without.
  return control === "date" ? isoTime(value) || value : value.normalize().trim();
}

/** Digits that a JavaScript number can't hold travel as text. */
function toNumber(type: string, digits: string): number | string {
  const number = Number(digits);
  return type === "integer" || type === "double" || String(number) === digits ? number : digits;
}

/** The validation message for a value; undefined if it is valid. */
export function checkField(attribute: Attribute, value: FieldValue): string | undefined {
  // A switch that was never set shows as off.
  if (isEmptyField(value)) return attribute.required && value !== null ? "This can't stay empty." : undefined;
  if (!isList(value)) return checkSingle(attribute, value);
  return value.map((one) => checkSingle(attribute, one)).find((error) => error !== undefined);
}

function checkSingle(attribute: Attribute, value: SingleValue): string | undefined {
  if (typeof value !== "string" || value === "") return undefined;
  const { dataType, size } = attribute;
  if (dataType.control === "number") return checkNumber(attribute, value);
  if (dataType.isJson) return parsePerson(value) ? undefined : "Choose a person, or enter one as JSON.";
  return size > 0 && value.length > size ? `Shorten it to ${size} characters.` : undefined;
}

function checkNumber({ dataType, precision, scale }: Attribute, digits: string): string | undefined {
  const problem = numberProblem(digits, dataType);
  if (problem || dataType.isDouble || precision === 0) return problem;
  const [whole = "", fraction = ""] = digits.replace("-", "").split(".");
  if (fraction.length > scale) return `Enter at most ${scale} decimals.`;
  return whole.length > precision - scale
    ? `Enter at most ${precision - scale} digits before the decimals.`
    : undefined;
}

interface Person {
  id?: unknown;
  email?: unknown;
}

/** Parses a user from JSON; undefined if the text isn't one. */
function parsePerson(json: string): Person | undefined {
  const value = readJson(json);
  return isRecord(value) ? value : undefined;
}

/** A value as people read it. */
export const fieldText = (attribute: Attribute, value: FieldValue): string =>
  isList(value) ? listText(value.map((one) => singleText(attribute, one))) : singleText(attribute, value);

export function singleText({ dataType, scale }: Attribute, value: SingleValue): string {
  if (typeof value === "boolean") return value ? "True" : "False";
  if (value === null || value === "") return "";
  if (dataType.isJson) {
    const person = parsePerson(value);
    return String(person?.email ?? person?.id ?? value);
  }
  if (dataType.control === "number") return writeDigits(value, { decimals: scale });
  if (dataType.control !== "date") return value;
  return dataType.withTime ? formatDateTimes(value, false) : formatDay(value);
}

/** A stored value as people read it, with its currency. */
export function storedText(attribute: Attribute, stored: unknown): string {
  const text = fieldText(attribute, toField(attribute, stored));
  return text && attribute.currency ? `${text} ${attribute.currency}` : text;
}
