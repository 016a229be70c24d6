/** Runs the FEEL of stored constraints on form data, where long numbers and dates are texts. */
import { date, dateAndTime, evaluate, FeelFunction, unaryTest } from "feelin";
import { addUTCOffset, readDecimal, textNumberDataTypes } from "#base/culture";
import type { JsonRecord } from "#base/json";
import { BoundedRegExp } from "#base/pattern";
import { getMember, isNonEmptyString } from "../values.ts";
import { callBuiltIn, decimalFunctions, withDecimalArithmetic } from "./decimal-arithmetic.ts";
import { loopFunctions, withLoopLimits } from "./loop-limits.ts";

export interface FeelScope {
  /** The tested value, `?`. */
  value: unknown;
  /** Its `qvFormat.dataType`. */
  dataType?: string;
  data?: unknown;
  parent?: unknown;
  metadata?: unknown;
  /** Reads a dotted path, in the tested value's own row where the path leads through its grid. */
  valueAt?: (path: string) => unknown;
}

/** False only when the unary test gives false: one that is undecided or can't be run refuses nothing. */
export function testConstraint(expression: string, scope: FeelScope): boolean {
  // Stored forms may hold `? mod 2`, which isn't FEEL.
  const written = expression.replace(/^\? mod (\d+)/, "modulo(?, $1)");
  const context = createContext(written, scope);
  const test = attempt(() => withLoopLimits(written, context)) ?? "";
  // The library's unary tests turn null into false, so a test that names `?` is tried as an expression first.
  const code = test.replace(stringLiterals, "");
  if (code.includes("?")) {
    const calculates = /[-+*/]/.test(code);
    const result = attempt(
      () => evaluate(calculates ? withDecimalArithmetic(test, context) : test, context).value,
    );
    if (result !== undefined) return result !== false;
  }
  return test.trim() === "" || attempt(() => unaryTest(test, context).value) !== false;
}

export function evaluateMessage(expression: string, scope: FeelScope): string | undefined {
  const context = createContext(expression, scope);
  const message = attempt(() => evaluate(withLoopLimits(expression, context), context).value);
  return isNonEmptyString(message) ? message : undefined;
}

const stringLiterals = /"(?:[^"\\]|\\.)*"/g;

/** Parameter names are given, because the library would read them from the minified source. */
const sharedFunctions = {
  ...decimalFunctions,
  trim: new FeelFunction((text: unknown) => (typeof text === "string" ? text.trim() : text), ["text"]),
  number: new FeelFunction(
    (...args: unknown[]) => (args.length === 1 ? toNumber(args[0]) : callBuiltIn("number", args)),
    ["from", "grouping separator", "decimal separator"],
  ),
  /** Reads a text without a zone as UTC; otherwise it would equal no instant. */
  "date and time": new FeelFunction(
    (...args: unknown[]) =>
      typeof args[0] === "string" ? dateAndTime(withZone(args[0])) : callBuiltIn("date and time", args),
    ["date", "time"],
  ),
};

/** Takes texts; for anything else, and if it fails, the result is null. */
const textFunction = (names: string[], run: (...texts: string[]) => unknown) =>
  new FeelFunction((...args: unknown[]) => {
    const texts = args.flat().filter((arg) => typeof arg === "string");
    return texts.length < args.length ? null : (attempt(() => run(...texts)) ?? null);
  }, names);

/** The library's own functions could hold up the page: anybody can have written the pattern. */
const patternFunctions = {
  matches: textFunction(["input", "pattern", "flags"], (input, pattern = "", flags = "") =>
    new BoundedRegExp(pattern, `u${flags}`).test(input ?? ""),
  ),
  replace: textFunction(
    ["input", "pattern", "replacement", "flags"],
    (input, pattern = "", by = "", flags = "") =>
      input?.replace(new BoundedRegExp(pattern, `gu${flags}`), by.replace(/\$0/g, "$$&")),
  ),
  split: textFunction(["string", "delimiter"], (text, delimiter = "") =>
    text?.split(new BoundedRegExp(delimiter, "u")),
  ),
};

/** For lists of numbers that are stored as text: 5 and 5.00 are the same entry. */
const numberListFunctions = {
  "list contains": new FeelFunction(
    (list: unknown, element: unknown) => toPlainNumbers(list).includes(toPlainNumber(element)),
    ["list", "element"],
  ),
  "distinct values": new FeelFunction((list: unknown) => [...new Set(toPlainNumbers(list))], ["list"]),
};

function createContext(expression: string, scope: FeelScope): JsonRecord {
  return {
    ...sharedFunctions,
    ...patternFunctions,
    ...loopFunctions(),
    ...(textNumberDataTypes.includes(scope.dataType) && numberListFunctions),
    "?": scope.value ?? null,
    data: pickUsedMembers(expression, "data", scope.data),
    parent: pickUsedMembers(expression, "parent", scope.parent),
    metadata: pickUsedMembers(expression, "metadata", scope.metadata),
    valueAt: new FeelFunction((path: unknown) => scope.valueAt?.(String(path)) ?? null, ["path"]),
    date: new FeelFunction(
      (...args: unknown[]) =>
        typeof args[0] === "string" ? date(toDay(args[0], scope.dataType)) : callBuiltIn("date", args),
      ["year", "month", "day"],
    ),
  };
}

/**
 * The library copies its whole context for each evaluation. Where `expression` only reads single members of
 * `variable`, it gets just those, so that a constraint costs the same in a form of any size.
 */
function pickUsedMembers(expression: string, variable: string, value: unknown): unknown {
  const uses = expression.matchAll(
    new RegExp(`get value\\(${variable}, "([^"\\\\]*)"\\)|\\b${variable}\\b(?:\\.(\\w+))?`, "g"),
  );
  const picked: [string, unknown][] = [];
  for (const [, quotedName, bareName] of uses) {
    const name = quotedName ?? bareName;
    const member = name === undefined ? undefined : getMember(value, name);
    // A bare name that finds nothing may be the start of a longer one, as in `data.first name`.
    if (name === undefined || Array.isArray(value) || (bareName && member === undefined)) return value ?? {};
    picked.push([name, member ?? null]);
  }
  return Object.fromEntries(picked);
}

const toPlainNumber = (value: unknown): unknown => readDecimal(value)?.toFixed() ?? value;
const toPlainNumbers = (list: unknown): unknown[] => [list].flat().map(toPlainNumber);

function toNumber(value: unknown): unknown {
  return Array.isArray(value) ? value.map(toNumber) : (readDecimal(value)?.toNumber() ?? null);
}

function withZone(text: string): string {
  if (!text.includes("T")) return `${text}T00:00:00Z`;
  return /T[\d:.]+$/.test(text) ? `${text}Z` : text;
}

/** A date is stored as UTC midnight of its day; a date-time falls on the day that the user sees. */
function toDay(text: string, dataType: string | undefined): string {
  const isInstant = dataType === "datetime" && text.includes("T");
  return (isInstant ? addUTCOffset(new Date(text)).toISOString() : text).slice(0, 10);
}

function attempt<T>(run: () => T): T | undefined {
  try {
    return run();
  } catch {
    return undefined;
  }
}
