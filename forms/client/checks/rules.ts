/** The value tests of the parameter checks, and the ways to combine them. */
import type { JsonRecord } from "#base/json";
import { isNonEmptyString, isValidArrayOf, isValidObject, isValidStringifiedJson } from "#forms/definition";

/** The first problem in English, or nothing. */
export type Problem = string | undefined;

/** Tests a value, which a message names by its path. */
export type Rule = (value: unknown, path: string) => Problem;

export const rule =
  (passes: (value: unknown) => boolean, ending: string): Rule =>
  (value, path) =>
    passes(value) ? undefined : `${path} must ${ending}`;

export const nonEmptyString = rule(isNonEmptyString, "be a non-empty string");
export const string = rule((value) => typeof value === "string", "be a string");
export const boolean = rule((value) => typeof value === "boolean", "be a boolean");
export const number = rule((value) => typeof value === "number", "be a number");
export const callable = rule((value) => typeof value === "function", "be a function");
export const absent = rule((value) => value === undefined, "not be defined");
export const permits = rule((value) => isValidArrayOf(value, "object"), "be a array of acl permits");

export const element = rule(
  (value) => isNonEmptyString(value) || (typeof HTMLElement === "function" && value instanceof HTMLElement),
  "be a non-empty string or an HTMLElement",
);

export const schema = rule(
  (value) => isValidObject(value) || isValidStringifiedJson(value),
  "be an object or a stringified object",
);

export const labels = rule(
  (value) => typeof value === "string" || isValidArrayOf(value, "string"),
  "be a string or an array of strings",
);

/** Lets a missing value pass, but not null. */
export const optional =
  (test: Rule): Rule =>
  (value, path) =>
    value === undefined ? undefined : test(value, path);

/** Lets a missing value and null pass. */
export const nullable =
  (test: Rule): Rule =>
  (value, path) =>
    optional(test)(value ?? undefined, path);

export const all =
  (...tests: Rule[]): Rule =>
  (value, path) =>
    firstProblem(tests, (test) => test(value, path));

/** For a member that can't stand beside `other`. */
export const notWith =
  (other: string): Rule =>
  (value, path) =>
    value === undefined ? undefined : `${other} and ${path} must not both be specified`;

/** An object whose members pass their rules, in the order given. The rules may depend on the object. */
export const object =
  (members: Members | ((value: JsonRecord) => Members) = {}): Rule =>
  (value, path) => {
    if (!isValidObject(value)) return `${path || "the parameters"} must be an object`;
    const tests = Object.entries(typeof members === "function" ? members(value) : members);
    return firstProblem(tests, ([name, test]) => test(value[name], path ? `${path}.${name}` : name));
  };

/** An object whose every member passes the rule. */
export const mapOf = (test: Rule): Rule =>
  object((value) => Object.fromEntries(Object.keys(value).map((key) => [key, test])));

/** A list with entries, each of which passes the rule. */
export const nonEmptyListOf =
  (test: Rule): Rule =>
  (value, path) => {
    if (!Array.isArray(value)) return `${path} must be an array`;
    return value.length === 0
      ? `${path} must be a non-empty array`
      : firstProblem(value, (item) => test(item, path));
  };

/** The rule as a check of a whole argument, which messages name by `path`. */
export const check =
  (test: Rule, path = "") =>
  (value: unknown): Problem =>
    test(value, path);

export type Members = Record<string, Rule>;

function firstProblem<T>(items: readonly T[], test: (item: T) => Problem): Problem {
  for (const item of items) {
    const problem = test(item);
    if (problem) return problem;
  }
  return undefined;
}
