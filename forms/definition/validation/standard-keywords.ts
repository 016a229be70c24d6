/** The checks of JSON Schema's own keywords. A setting of the wrong kind, such as a minimum given as text, checks nothing. */
import { isIsoDate } from "#base/date";
import type { JsonRecord } from "#base/json";
import { BoundedRegExp } from "#base/pattern";
import { isEqualObjects, isValidObject } from "../values.ts";
import type { KeywordCheck } from "./data-context.ts";

/** Gives the error's `params` if the value fails. */
type Test = (setting: unknown, value: unknown) => JsonRecord | undefined;

/**
 * The measure decides which values a keyword is about. It gives undefined for a value of another
 * kind, which then passes: a `minLength` of 2 accepts the number 5.
 */
const limited =
  <Value>(
    measure: (value: unknown) => Value | undefined,
    fits: (value: Value, limit: number) => boolean,
  ): Test =>
  (limit, value) => {
    const measured = typeof limit === "number" ? measure(value) : undefined;
    return measured === undefined || fits(measured, limit as number) ? undefined : { limit };
  };

const numberOf = (value: unknown) => (typeof value === "number" ? value : undefined);
/**
 * Spreading counts code points, so an emoji that takes two UTF-16 units has length 1 here, where
 * `value.length` would give 2.
 */
const lengthOf = (value: unknown) => (typeof value === "string" ? [...value].length : undefined);
const entryCountOf = (value: unknown) => (Array.isArray(value) ? value.length : undefined);
const memberCountOf = (value: unknown) => (isValidObject(value) ? Object.keys(value).length : undefined);
const atLeast = (value: number, limit: number) => value >= limit;
const atMost = (value: number, limit: number) => value <= limit;

const tests: Record<string, Test> = {
  minimum: limited(numberOf, atLeast),
  maximum: limited(numberOf, atMost),
  exclusiveMinimum: limited(numberOf, (value, limit) => value > limit),
  exclusiveMaximum: limited(numberOf, (value, limit) => value < limit),
  multipleOf: (multipleOf, value) => {
    if (typeof multipleOf !== "number" || typeof value !== "number") return undefined;
    // Decimal division is inexact, so a near miss counts as whole: 0.3 / 0.1 gives
    // 2.9999999999999996 and passes, while 0.35 / 0.1 is about 0.5 away from a whole number and
    // fails. A `multipleOf` of 0 gives NaN here, which passes.
    const quotient = value / multipleOf;
    return Math.abs(Math.round(quotient) - quotient) > 1e-9 ? { multipleOf } : undefined;
  },
  minLength: limited(lengthOf, atLeast),
  maxLength: limited(lengthOf, atMost),
  pattern: (pattern, value) =>
    typeof pattern !== "string" || typeof value !== "string" || fitsPattern(pattern, value)
      ? undefined
      : { pattern },
  // An empty text passes, as does any format other than these two, which share one check.
  format: (format, value) =>
    (format !== "date" && format !== "date-time") ||
    typeof value !== "string" ||
    value === "" ||
    isIsoDate(value)
      ? undefined
      : { format },
  minItems: limited(entryCountOf, atLeast),
  maxItems: limited(entryCountOf, atMost),
  uniqueItems: (isUnique, value) => {
    if (isUnique !== true || !Array.isArray(value)) return undefined;
    // `i` is the first entry that equals an earlier one, and `j` the first entry it equals: [1, 2,
    // 1] gives i = 2 and j = 0.
    const i = value.findIndex((entry, index) =>
      value.slice(0, index).some((other) => isEqualObjects(entry, other)),
    );
    return i < 0 ? undefined : { i, j: value.findIndex((entry) => isEqualObjects(entry, value[i])) };
  },
  minProperties: limited(memberCountOf, atLeast),
  maxProperties: limited(memberCountOf, atMost),
  // Unlike the limits, this applies to values of every kind, null included.
  const: (allowedValue, value) => (isEqualObjects(value, allowedValue) ? undefined : { allowedValue }),
  enum: (allowedValues, value) =>
    !Array.isArray(allowedValues) ||
    allowedValues.length === 0 ||
    allowedValues.some((allowed) => isEqualObjects(value, allowed))
      ? undefined
      : { allowedValues },
};

/**
 * The message stays empty here. The interpreter adds the keyword and the schema's id to each
 * finding, and the validator words the message from them and `params`.
 */
export const standardKeywords: Record<string, KeywordCheck> = Object.fromEntries(
  Object.entries(tests).map(([keyword, test]) => [
    keyword,
    (setting, value, _schema, { instancePath }) => {
      const params = test(setting, value);
      return params ? [{ instancePath, message: "", params }] : [];
    },
  ]),
);

/**
 * Compiled expressions by pattern text, shared by all validators. None has the "g" or "y" flag, so
 * no search position carries over from one text to the next.
 */
const patterns = new Map<string, RegExp>();

/**
 * Authors write escapes that Unicode mode refuses. A pattern that no mode can read, or that takes too long, accepts
 * everything.
 */
export function fitsPattern(pattern: string, text: string): boolean {
  let expression = patterns.get(pattern);
  // Unicode mode comes first, and `??=` skips the second round once an expression exists. "^a\-b$"
  // throws with "u" but compiles without it; "(" throws both times and gets the empty expression
  // below, which fits any text.
  for (const flags of ["u", ""]) {
    try {
      expression ??= new BoundedRegExp(pattern, flags);
    } catch {}
  }
  expression ??= /(?:)/;
  patterns.set(pattern, expression);
  try {
    return expression.test(text);
  } catch {
    return true;
  }
}
