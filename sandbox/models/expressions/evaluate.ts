/*
 * Computes the value of a parsed expression by walking its tree. `evaluate` calls itself for the
 * parts and leaves pairs, members and calls to helpers, which share a few rules for converting
 * operands. Under these, null counts as 0, as false or as empty text, depending on the operator. A
 * conversion that fails raises a `Problem`.
 */
import { roundExact } from "#sandbox/kernel";
import type { Expression } from "./grammar.ts";
import { Problem } from "./problem.ts";

/** Finds a variable by its name; undefined if there is none. */
export type Names = (name: string) => unknown;

/** Functions that an expression may call, such as those of "execution". */
export class Helper {
  /**
   * `call` finds these functions by name, while `member` refuses to read from a helper, so an
   * expression can call them but not get hold of them as values.
   */
  constructor(readonly functions: Record<string, (...given: unknown[]) => unknown>) {}
}

export function evaluate(expression: Expression, names: Names): unknown {
  const read = (part: Expression) => evaluate(part, names);
  switch (expression.kind) {
    case "value":
      return expression.value;
    case "variable":
      return roundExact(known(names(expression.name), expression.name));
    case "member":
      return roundExact(member(read(expression.of), read(expression.key)));
    case "call":
      return call(read(expression.of), expression.method, expression.given.map(read));
    case "not":
      return !isTrue(read(expression.of));
    case "minus":
      return -toNumber(read(expression.of));
    case "empty":
      // A bare variable is looked up without `known`, so `empty missing` is true instead of an
      // error. In `empty missing.x` the inner read still throws.
      return isEmpty(expression.of.kind === "variable" ? names(expression.of.name) : read(expression.of));
    case "choice":
      // The branch not chosen isn't evaluated, so it may name a variable that doesn't exist.
      return read(isTrue(read(expression.test)) ? expression.yes : expression.no);
    case "pair":
      return pair(expression, read);
  }
}

function pair(
  { sign, left, right }: Extract<Expression, { kind: "pair" }>,
  read: (part: Expression) => unknown,
) {
  // These two signs can't be in `operations`, whose operands are both evaluated beforehand. Here
  // the right side is read only if the left one doesn't decide.
  if (sign === "&&") return isTrue(read(left)) && isTrue(read(right));
  if (sign === "||") return isTrue(read(left)) || isTrue(read(right));
  return operations[sign]?.(read(left), read(right));
}

/**
 * `+` adds if both sides are numeric or null, so "3" + 1 is 4, and otherwise joins texts: "a" +
 * null is "a". `toDecimal` rounds to 15 digits, which turns 0.30000000000000004 into 0.3.
 */
const operations: Record<string, (a: unknown, b: unknown) => unknown> = {
  "==": isEqual,
  "!=": (a, b) => !isEqual(a, b),
  "<": ordered((order) => order < 0),
  "<=": ordered((order) => order <= 0),
  ">": ordered((order) => order > 0),
  ">=": ordered((order) => order >= 0),
  "+": (a, b) =>
    isNumeric(a ?? 0) && isNumeric(b ?? 0) ? toDecimal(toNumber(a) + toNumber(b)) : `${a ?? ""}${b ?? ""}`,
  "-": (a, b) => toDecimal(toNumber(a) - toNumber(b)),
  "*": (a, b) => toDecimal(toNumber(a) * toNumber(b)),
  "/": (a, b) => toDecimal(toNumber(a) / toNumber(b)),
  "%": (a, b) => toNumber(a) % toNumber(b),
};

/**
 * Undefined means that there is no such variable; null is a variable without a value and passes.
 */
function known(value: unknown, name: string): unknown {
  if (value === undefined) throw new Problem(`There is no variable ${name}`);
  return value;
}

/** Own properties only, so that expressions can't reach prototypes. */
function member(of: unknown, key: unknown): unknown {
  // A key that is absent reads as null, but reading on from that null throws: `policy.unknown` is
  // fine, `policy.unknown.x` isn't.
  if (of === null) throw new Problem(`There is no value to read ${key} from`);
  if (typeof of !== "object" || of instanceof Helper) throw new Problem(`${show(of)} has no ${key}`);
  return Object.hasOwn(of, String(key)) ? (of as Record<string, unknown>)[String(key)] : null;
}

type Method = (of: string | unknown[], ...given: unknown[]) => unknown;

const methods: Record<string, Method> = {
  size: (of) => of.length,
  length: (of) => of.length,
  isEmpty: (of) => of.length === 0,
  // In a list, items match as with `==`, so a list with "3" contains 3. `equals` below is strict
  // and tells the two apart.
  contains: (of, part) =>
    typeof of === "string" ? of.includes(String(part)) : of.some((item) => isEqual(item, part)),
  equals: (of, other) => of === other,
  startsWith: (of, part) => String(of).startsWith(String(part)),
  endsWith: (of, part) => String(of).endsWith(String(part)),
  toLowerCase: (of) => String(of).toLowerCase(),
  toUpperCase: (of) => String(of).toUpperCase(),
};

/**
 * The own-property checks keep inherited names such as `constructor` from being found; they end in
 * the error below.
 */
function call(of: unknown, name: string, given: unknown[]): unknown {
  const functions = of instanceof Helper ? of.functions : {};
  if (Object.hasOwn(functions, name)) return functions[name]?.(...given);
  const isListed = typeof of === "string" || Array.isArray(of);
  if (isListed && Object.hasOwn(methods, name)) return methods[name]?.(of, ...given);
  throw new Problem(`${show(of)} has no function ${name}`);
}

const show = (value: unknown): string =>
  value instanceof Helper ? "It" : (JSON.stringify(value)?.slice(0, 40) ?? "It");

/** A missing value counts as no. */
export function isTrue(value: unknown): boolean {
  if (value === null) return false;
  if (typeof value === "boolean") return value;
  // The texts "true" and "false" count as truth values, but numbers don't: 1 throws.
  if (value === "true" || value === "false") return value === "true";
  throw new Problem(`${show(value)} is neither true nor false`);
}

/**
 * 0, false and blank text aren't empty; an object or list without entries is.
 */
const isEmpty = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  value === "" ||
  (typeof value === "object" && Object.keys(value).length === 0);

/**
 * Blank text needs its own check, because `Number("")` is 0 and would pass as a number.
 */
const isNumeric = (value: unknown): boolean =>
  typeof value === "number" ||
  (typeof value === "string" && value.trim() !== "" && !Number.isNaN(Number(value)));

function toNumber(value: unknown): number {
  if (value === null) return 0;
  if (isNumeric(value)) return Number(value);
  throw new Problem(`${show(value)} is no number`);
}

/** Drops the error of binary fractions, which makes 57 percent of 100 less than 57. */
const toDecimal = (value: number): number =>
  Number.isInteger(value) ? value : Number(value.toPrecision(15));

/**
 * The order of the checks matters. Null equals nothing but null, so it is not 0 here, unlike in
 * sums. Numeric texts compare by value, which makes "1.0" equal to "1". Objects compare by their
 * JSON, so the order of their keys counts.
 */
function isEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (a === null || b === null) return false;
  if (isNumeric(a) && isNumeric(b)) return Number(a) === Number(b);
  if (typeof a === "object" || typeof b === "object") return JSON.stringify(a) === JSON.stringify(b);
  return String(a) === String(b);
}

/** A missing value is neither less nor more than another one. */
function ordered(fits: (order: number) => boolean) {
  // With null on one side both `>` and `<=` are false, so neither can be replaced by the negation
  // of the other.
  return (a: unknown, b: unknown): boolean => a !== null && b !== null && fits(compare(a, b));
}

/**
 * Numeric texts are compared as numbers, so "10" is more than "9". Other texts go by character
 * code, which puts "Z" before "a".
 */
function compare(a: unknown, b: unknown): number {
  if (isNumeric(a) && isNumeric(b)) return Number(a) - Number(b);
  if (typeof a === "string" && typeof b === "string") return a < b ? -1 : Number(a > b);
  throw new Problem(`${show(a)} and ${show(b)} can't be compared`);
}
