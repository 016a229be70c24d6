import { storedValue } from "#base/json";

/** Models store flags as booleans or as strings. */
export const isTrue = (value: unknown): boolean => value === true || value === "true";

/** What stands between the braces of a text that is one expression; `undefined` for any other text. */
export const variableIn = (text: string): string | undefined => /^\$\{(.*)\}$/s.exec(text)?.[1];

/** The name of a variable, which users also type as an expression. */
export const variableNameOf = (typed: string): string => variableIn(typed.trim()) ?? typed.trim();

/** A short summary for property types without their own; `undefined` for an empty value. */
export function displayValue(value: unknown): string | undefined {
  const stored = storedValue(value);
  if (typeof stored === "string") return stored.trim() === "" ? undefined : stored;
  if (typeof stored === "boolean") return stored ? "Yes" : "No";
  if (typeof stored === "number") return `${stored}`;
  return isEmpty(stored) ? undefined : (countOf(stored as object) ?? "Configured");
}

export const formatCount = (count: number, one: string, many = `${one}s`): string =>
  `${count} ${count === 1 ? one : many}`;

const isEmpty = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  (typeof value === "object" && Object.values(value).every((member) => member === "" || isEmpty(member)));

/** Counts a list, or a record's only member if that is a list. */
function countOf(value: object): string | undefined {
  const [list, ...others] = Array.isArray(value) ? [value] : Object.values(value).map(storedValue);
  return Array.isArray(list) && others.length === 0
    ? formatCount(list.length, "entry", "entries")
    : undefined;
}
