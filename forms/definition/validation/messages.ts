/** What users read after a control's label when a standard keyword fails. */
import type { SchemaError } from "./data-context.ts";

/** Each keyword has some of these. */
interface Params {
  limit: number;
  type: string | string[];
  allowedValue: unknown;
  multipleOf: number;
  format: string;
  additionalProperty: string;
}

/**
 * Also used by `checkOptions`, so that the dialect's option keywords and the standard `enum` read
 * alike.
 */
export const notAnOption = "must be one of the listed options";

/**
 * Only a count of 1 takes the singular, so 0 gives "0 items". Irregular plurals have to be passed
 * in, as with "entry" and "entries".
 */
export const counted = (count: number, unit: string, units = `${unit}s`): string =>
  `${count} ${count === 1 ? unit : units}`;

const typeNames: Record<string, string> = {
  string: "text",
  number: "a number",
  integer: "a whole number",
  boolean: "true or false",
  array: "a list",
  object: "a group of values",
  null: "empty",
};

const invalid = () => "is not valid";

/**
 * Looked up by the reported keyword, so an entry here takes precedence over the finding's own
 * text. A failed `type` is worded here even though `checkType` supplies a message, while
 * `required` has no entry and keeps its own. Each text continues a label and therefore has no
 * subject.
 */
const messages: Record<string, (params: Params) => string> = {
  // A type may be one name or a list: ["integer", "null"] gives "must be a whole number or empty".
  type: ({ type }) => `must be ${[type].flat().map(describeType).join(" or ")}`,
  const: ({ allowedValue }) => describeConstant(allowedValue),
  enum: () => notAnOption,
  minLength: ({ limit }) => `must have at least ${counted(limit, "character")}`,
  maxLength: ({ limit }) => `must have at most ${counted(limit, "character")}`,
  minItems: ({ limit }) => `must have at least ${counted(limit, "entry", "entries")}`,
  maxItems: ({ limit }) => `must have at most ${counted(limit, "entry", "entries")}`,
  minimum: ({ limit }) => `must be greater than or equal to ${limit}`,
  maximum: ({ limit }) => `must be less than or equal to ${limit}`,
  exclusiveMinimum: ({ limit }) => `must be greater than ${limit}`,
  exclusiveMaximum: ({ limit }) => `must be less than ${limit}`,
  multipleOf: ({ multipleOf }) => `must be a multiple of ${multipleOf}`,
  pattern: () => "does not have the expected format",
  // The compiler registers only "date" and "date-time", so whatever isn't "date" is worded as a
  // date and time.
  format: ({ format }) => (format === "date" ? "must be a valid date" : "must be a valid date and time"),
  contains: () => "must contain at least 1 valid item(s)",
  uniqueItems: () => "must not contain duplicates",
  additionalProperties: ({ additionalProperty }) => `has an unknown field "${additionalProperty}"`,
};

/** The dialect's keywords word their own messages; a constraint's author may give one. */
export function getMessage({ keyword, params, message }: SchemaError): string {
  // Set by `checkExpressions` from the constraint's or the shared message, and preferred to any
  // standard wording.
  if (typeof params.customMessage === "string") return params.customMessage;
  // The finding's own message serves keywords without an entry; if it is empty or absent, the
  // general phrase is used.
  return messages[keyword]?.(params as unknown as Params) ?? (message || invalid());
}

/**
 * A type name without an entry is shown as it is.
 */
const describeType = (type: string): string => typeNames[type] ?? type;

function describeConstant(value: unknown): string {
  // A required true or false is worded for a checkbox. Other constants appear as JSON, so text
  // keeps its quotes: must be "A".
  if (typeof value === "boolean") return value ? "must be checked" : "must not be checked";
  return `must be ${JSON.stringify(value)}`;
}
