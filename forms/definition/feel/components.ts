/** The pieces from which an author composes a constraint, and the FEEL that each stands for. */
import { getMember, isInArray } from "../values.ts";

/**
 * The kind of a component decides how its `value` is read: "min" is a key in a function but plain
 * text in a constant.
 */
export const ComponentType = {
  PROPERTY: "property",
  FUNCTION: "function",
  CONSTANT: "constant",
  SYSTEM: "system",
  CONDITION: "condition",
} as const;

/**
 * Derived from the object above, so a kind added there is at once part of the type and accepted by
 * `validateComponents`.
 */
export type ComponentType = (typeof ComponentType)[keyof typeof ComponentType];

export interface ConstraintComponent {
  type: ComponentType;
  /** A dotted path for a property, any JSON value or a `Date` for a constant, else an expression key. */
  value: unknown;
}

/**
 * The components are what the author composed, and `expression` is the FEEL text made from them.
 * It is optional because a constraint has none before its conversion.
 */
export interface FeelConstraint {
  type: "feel";
  components: ConstraintComponent[];
  expression?: string;
  message?: string;
}

/** Forms store these texts. */
export const QV_EXPRESSION_KEYS = {
  IS_EQUAL_TO: "is equal to",
  IS_NOT_EQUAL_TO: "is not equal to",
  IS_GREATER_THAN: "is greater than",
  IS_LESS_THAN: "is less than",
  IS_GREATER_THAN_OR_EQUAL_TO: "is greater than or equal to",
  IS_LESS_THAN_OR_EQUAL_TO: "is less than or equal to",
  IS_AFTER: "is after",
  IS_BEFORE: "is before",
  IS_AFTER_OR_EQUAL_TO: "is after or equal to",
  IS_BEFORE_OR_EQUAL_TO: "is before or equal to",
  CONTAINS: "contains",
  STARTS_WITH: "starts with",
  ENDS_WITH: "ends with",
  DOES_NOT_START_WITH: "does not start with",
  DOES_NOT_END_WITH: "does not end with",
  MATCHES: "matches",
  ANY_OF: "any of",
  ALL_OF: "all of",
  NONE_OF: "none of",
  ONE_OF: "one of",
  IN: "in",
  NOT_IN: "not in",
  IS_EMPTY: "is empty",
  IS_NOT_EMPTY: "is not empty",
  IS_EVEN: "is even",
  IS_ODD: "is odd",
  HAS_DUPLICATES: "has duplicates",
  HAS_NO_DUPLICATES: "has no duplicates",
  IS_EMAIL: "is email",
  IS_URL: "is url",
  MIN: "min",
  MAX: "max",
  SUM: "sum",
  MEAN: "mean",
  PRODUCT: "product",
  COUNT: "count",
  ADD: "add",
  SUBTRACT: "subtract",
  MULTIPLY_BY: "multiply by",
  DIVIDE_BY: "divide by",
  ABSOLUTE_VALUE_OF: "absolute value of",
  TRIM: "trim",
  TO_LOWER_CASE: "to lower case",
  TO_UPPER_CASE: "to upper case",
  IGNORE_CASE: "ignore case",
  CONCATENATE: "concatenate",
  CURRENT_DATE: "current date",
  NOW: "now",
  CURRENT_YEAR: "current year",
  CURRENT_MONTH: "current month",
  CURRENT_DAY: "current day",
  CURRENT_DAY_OF_WEEK: "current day of week",
} as const;

const Key = QV_EXPRESSION_KEYS;

/** A table by expression key, which any component's value may be looked up in. */
export function byKey<T>(rows: Record<string, T>): ReadonlyMap<unknown, T> {
  // A map compares keys without converting them, so a number, a list or null is just not found. A
  // text such as "constructor" finds nothing either, as it would in a plain object.
  return new Map(Object.entries(rows));
}

/**
 * Conditions for dates share the operators of those for numbers. Negated tests, set conditions and
 * checks such as "is even" have no row, as no single operator expresses them.
 */
export const FEEL_OPERATORS = byKey({
  [Key.IS_EQUAL_TO]: "=",
  [Key.IS_NOT_EQUAL_TO]: "!=",
  [Key.IS_GREATER_THAN]: ">",
  [Key.IS_AFTER]: ">",
  [Key.IS_LESS_THAN]: "<",
  [Key.IS_BEFORE]: "<",
  [Key.IS_GREATER_THAN_OR_EQUAL_TO]: ">=",
  [Key.IS_AFTER_OR_EQUAL_TO]: ">=",
  [Key.IS_LESS_THAN_OR_EQUAL_TO]: "<=",
  [Key.IS_BEFORE_OR_EQUAL_TO]: "<=",
  [Key.CONTAINS]: "contains",
  [Key.STARTS_WITH]: "starts with",
  [Key.ENDS_WITH]: "ends with",
  [Key.MATCHES]: "matches",
});

/** The conditions that FEEL writes as a call with two arguments. */
export const textTests: readonly unknown[] = [Key.CONTAINS, Key.STARTS_WITH, Key.ENDS_WITH, Key.MATCHES];

/**
 * These texts go into the expression and are evaluated with it, so a stored constraint follows the
 * clock. On Friday, 1 March 2024, `today().weekday` gives 5.
 */
export const FEEL_SYSTEM_VALUES = byKey({
  [Key.CURRENT_DATE]: "today()",
  [Key.NOW]: "now()",
  [Key.CURRENT_YEAR]: "today().year",
  [Key.CURRENT_MONTH]: "today().month",
  [Key.CURRENT_DAY]: "today().day",
  [Key.CURRENT_DAY_OF_WEEK]: "today().weekday",
});

/** The name of the FEEL function that is written around the argument. */
export const FEEL_FUNCTIONS = byKey({
  [Key.MIN]: "min",
  [Key.MAX]: "max",
  [Key.SUM]: "sum",
  [Key.MEAN]: "mean",
  [Key.PRODUCT]: "product",
  [Key.COUNT]: "count",
  [Key.ABSOLUTE_VALUE_OF]: "abs",
  [Key.TRIM]: "trim",
  [Key.TO_LOWER_CASE]: "lower case",
  [Key.TO_UPPER_CASE]: "upper case",
  [Key.IGNORE_CASE]: "upper case",
});

/**
 * Kept apart from `FEEL_FUNCTIONS`, since these stand between two values instead of around one.
 * Both belong to components of the kind `function`.
 */
const mathOperators = byKey({
  [Key.ADD]: "+",
  [Key.SUBTRACT]: "-",
  [Key.MULTIPLY_BY]: "*",
  [Key.DIVIDE_BY]: "/",
});

/**
 * Also serves as a test of whether a key calculates: the result is undefined for any other value.
 */
export const mathOpSymbol = (key: unknown): string | undefined => mathOperators.get(key);

/**
 * A condition without an operator comes back as its own text, so "is even" stays "is even" and no
 * caller gets undefined.
 */
export const operatorOf = (condition: unknown): string => FEEL_OPERATORS.get(condition) ?? String(condition);

/**
 * Gathers the errors of all components instead of stopping at the first. It checks each one alone:
 * whether the value suits the type, or the order makes sense, is not tested. An empty list is
 * valid.
 */
export function validateComponents(components: unknown): { valid: boolean; errors: string[] } {
  if (!Array.isArray(components)) return { valid: false, errors: ["Components must be an array"] };
  const errors: string[] = [];
  for (const [index, component] of components.entries()) {
    if (!isInArray(getMember(component, "type"), Object.values(ComponentType)))
      errors.push(`Component ${index}: Invalid or missing type`);
    // Only undefined counts as missing, since null is a proper constant. An entry that is itself
    // null has neither member and gets both errors.
    if (getMember(component, "value") === undefined) errors.push(`Component ${index}: Missing value`);
  }
  return { valid: errors.length === 0, errors };
}
