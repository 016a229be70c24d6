/*
 * Compiles a condition tree into one function that tells whether an item matches. build walks the
 * tree; each comparison looks up its field, turns each of its values into a matcher suited to the
 * field's comparison kind, and reads the item's value only when the test runs. Negative operators
 * are built as their positive counterpart and inverted at the end. Errors in the filter thus
 * surface even if the list is empty.
 */
import {
  compareNumbers,
  type Numeric,
  passesAsTyped,
  readNumber,
  withOneI,
  withoutCase,
} from "#sandbox/kernel";
import { comparisonKindOf } from "./data-type.ts";
import { FilterError } from "./error.ts";
import type { Field, Fields } from "./fields.ts";
import type { Comparison, Condition, Literal, Operator } from "./grammar.ts";

export type Test<T> = (item: T) => boolean;

type Match = (value: unknown) => boolean;

const DAY = /^\d{4}-\d{2}-\d{2}$/;
const LAST_MOMENT = "T23:59:59.999Z";

/** Turns a condition into a test. Names, operators and values are checked here, before any item is read. */
export function build<T>(condition: Condition, fields: Fields<T>): Test<T> {
  switch (condition.kind) {
    case "and": {
      const tests = condition.parts.map((part) => build(part, fields));
      return (item) => tests.every((test) => test(item));
    }
    case "or": {
      const tests = condition.parts.map((part) => build(part, fields));
      return (item) => tests.some((test) => test(item));
    }
    case "comparison":
      return compare(condition, fields);
    default:
      // Only lists that define inside can answer IN_TREE and IN_FOLDER.
      if (!fields.inside) throw new FilterError("This list has no folders", condition.at);
      return fields.inside(condition.kind, condition.id);
  }
}

function compare<T>(comparison: Comparison, fields: Fields<T>): Test<T> {
  const { name, at, operator, values } = comparison;
  const field = fields.find(name);
  if (!field) throw new FilterError(`The attribute ${name} is unknown`, at);
  const positive = POSITIVE[operator];
  const matches = values.map((literal) => matcher(comparison, positive, literal, field));
  const matchesAny: Match = (value) => matches.some((match) => match(value));
  // A repeating attribute matches if one of its values does. A missing value or an empty array
  // matches nothing.
  const test: Test<T> = (item) => {
    const value = field.read(item);
    if (Array.isArray(value)) return value.some(matchesAny);
    return value !== undefined && value !== null && matchesAny(value);
  };
  // Inverting the whole test, not each value, makes tags ne 'c' false for ["a/b", "c"] and true
  // for an item without tags.
  return operator === "ne" || operator === "not like" ? (item) => !test(item) : test;
}

type Positive = "eq" | "lt" | "le" | "gt" | "ge" | "like";

/** Objects without a value match "ne" and "not like", so these are the opposite of another operator. */
const POSITIVE: Record<Operator, Positive> = {
  eq: "eq",
  ne: "eq",
  lt: "lt",
  le: "le",
  gt: "gt",
  ge: "ge",
  like: "like",
  "not like": "like",
  contains: "eq",
};

function matcher<T>(
  { name, letters }: Comparison,
  operator: Positive,
  literal: Literal,
  field: Field<T>,
): Match {
  const comparisonKind = comparisonKindOf(field.dataType);
  const mismatch = (form: string) =>
    new FilterError(`${name} has the data type ${field.dataType}; write its value as ${form}`, literal.at);
  // "like", lower() and all() work on letters, so other kinds refuse them before looking at the
  // value.
  if (comparisonKind !== "text" && (operator === "like" || letters)) {
    throw new FilterError(
      `${letters ?? operator} is for texts; ${name} has the data type ${field.dataType}`,
      literal.at,
    );
  }
  const { type, text } = literal;
  switch (comparisonKind) {
    case "text":
      if (type !== "text") throw mismatch("'text'");
      return textMatcher(operator, text, letters);
    case "number": {
      // A quoted number is accepted too, as in size lt '9007199254740994'.
      const wanted = type === "number" || type === "text" ? readNumber(text) : undefined;
      if (wanted === undefined) throw mismatch("a number");
      return (value) => holds(operator, compareNumbers(value as Numeric, wanted));
    }
    case "boolean": {
      // Looks at the text and not at the literal's type, so final eq 'true' works like final eq
      // true.
      if (text !== "true" && text !== "false") throw mismatch("true or false");
      if (operator !== "eq")
        throw new FilterError(`${name} is a boolean and takes eq and ne only`, literal.at);
      const wanted = text === "true";
      return (value) => value === wanted;
    }
    case "time": {
      if (type !== "date" || Number.isNaN(Date.parse(text))) throw mismatch("date('2025-06-30T12:00:00Z')");
      return momentMatcher(operator, text);
    }
    case "day": {
      // Cuts off a time of day: date('2025-07-31T10:00:00Z') compares as 2025-07-31. Days of this
      // fixed form order correctly as text.
      const day = text.slice(0, 10);
      if (!DAY.test(day) || Number.isNaN(Date.parse(day))) throw mismatch("'2025-06-30'");
      return (value) => holds(operator, compareTexts(value as string, day));
    }
  }
}

function textMatcher(operator: Positive, text: string, letters: Comparison["letters"]): Match {
  // With "all", the wanted text loses its case like the value. With "lower" its case stays, so the
  // filter's author has to write it in lower case.
  const wanted = letters === "all" ? withoutCase(text) : letters ? withOneI(text) : text;
  const match: Match =
    operator === "like"
      ? likeMatcher(wanted)
      : (value) => holds(operator, compareTexts(String(value), wanted));
  // For "like" the pattern test itself is handed to passesAsTyped; the other operators compare the
  // value after withoutCase.
  if (letters && operator === "like") return (value) => passesAsTyped(String(value), match);
  return letters ? (value) => match(withoutCase(String(value))) : match;
}

function likeMatcher(pattern: string): Match {
  // Signs with a meaning in regular expressions are escaped before "%" becomes ".*"; the other way
  // round the ".*" would be escaped as well. '%.%' gives ^.*\..*$.
  const source = pattern.replace(/[\\^$.*+?()[\]{}|/]/g, "\\$&").replaceAll("%", ".*");
  // The anchors make the pattern cover the whole value, and the "s" flag lets "%" run across line
  // breaks.
  const expression = new RegExp(`^${source}$`, "s");
  return (value) => expression.test(String(value));
}

/** A date without a time means the whole day, so that "gt" starts after it and "eq" finds all of it. */
function momentMatcher(operator: Positive, text: string): Match {
  // Brings any offset to UTC: 10:00+02:00 becomes 08:00:00.000Z. Moments are then compared as
  // text, which needs item values in this same form.
  const first = new Date(text).toISOString();
  const last = DAY.test(text) ? text + LAST_MOMENT : first;
  return (value) => {
    const moment = value as string;
    // Everything between first and last counts as equal. For date('2025-06-09'), 23:30 on that day
    // gives 0, so "eq", "le" and "ge" hold and "gt" doesn't.
    return holds(operator, moment < first ? -1 : moment > last ? 1 : 0);
  };
}

function holds(operator: Positive, order: number): boolean {
  switch (operator) {
    case "lt":
      return order < 0;
    case "le":
      return order <= 0;
    case "gt":
      return order > 0;
    case "ge":
      return order >= 0;
    default:
      return order === 0;
  }
}

function compareTexts(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
