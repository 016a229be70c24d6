/** Shape tests, member access and deep equality for JSON values. Only a value's own members are seen. */
import { isRecord as isValidObject, type JsonRecord, readJson as parseJsonFromString } from "#base/json";

export { isValidObject, parseJsonFromString };

export interface EqualityOptions {
  /** Members whose values aren't compared, at any depth. They still count towards the number of members. */
  excludeKeys?: readonly string[];
}

const reservedNames = new Set([
  "prototype",
  "__proto__",
  "constructor",
  "hasOwnProperty",
  "isPrototypeOf",
  "propertyIsEnumerable",
  "toLocaleString",
  "toString",
  "valueOf",
  "__defineGetter__",
  "__defineSetter__",
  "__lookupGetter__",
  "__lookupSetter__",
]);

export const isNonEmptyString = (value: unknown): value is string =>
  typeof value === "string" && value !== "";

/** `typeName` is a JSON type: "object", "array", "null", "string", "number" or "boolean". */
export const isValidObjectOf = (value: unknown, typeName: string): boolean =>
  isValidObject(value) && isValidArrayOf(Object.values(value), typeName);

export const isValidArrayOf = (value: unknown, typeName: string): boolean =>
  Array.isArray(value) && value.every((element) => jsonTypeOf(element) === typeName);

export const isValidStringifiedJson = (value: unknown): boolean => parseJsonFromString(value) !== undefined;

export const isReservedName = (name: string): boolean => reservedNames.has(name);

/** Whether `value` is safe to use as a member name. */
export const isValidPropertyName = (value: unknown): value is string =>
  isNonEmptyString(value) && !isReservedName(value);

/** Whether a control can be bound to a property of that name. Paths join names with points, so a name can't have one. */
export const isBindableName = (value: unknown): value is string =>
  isValidPropertyName(value) && !value.includes(".");

export const isInArray = (value: unknown, list: unknown): boolean =>
  Array.isArray(list) && list.some((element) => element === value);

export function jsonTypeOf(value: unknown): string {
  return value === null ? "null" : Array.isArray(value) ? "array" : typeof value;
}

/** A deep copy through JSON text: absent members and functions are dropped. */
export function deepCopy<T>(value: T): T {
  // A text can be a document of many pages.
  return value === undefined || typeof value === "string" ? value : JSON.parse(JSON.stringify(value));
}

/** An own member of an object or array. */
export function getMember(value: unknown, name: string): unknown {
  return typeof value === "object" && value !== null && Object.hasOwn(value, name)
    ? (value as JsonRecord)[name]
    : undefined;
}

/** The member of that name, when both it and its holder are plain objects. */
export function getPropertyObject<T>(object: Record<string, T> | undefined, name: unknown): T | undefined;
export function getPropertyObject(object: unknown, name: unknown): JsonRecord | undefined;
export function getPropertyObject(object: unknown, name: unknown): unknown {
  const member = isValidObject(object) && isNonEmptyString(name) ? getMember(object, name) : undefined;
  return isValidObject(member) ? member : undefined;
}

/** The value at a dotted path; a whole number selects an array element. */
export function getNestedProperty(value: unknown, path: string | null | undefined): unknown {
  return path?.split(".").reduce(getMember, value);
}

/** Deep equality of any two JSON values. Member order doesn't matter, and absent members don't count. */
export function isEqualObjects(a: unknown, b: unknown, options?: EqualityOptions): boolean {
  if (Array.isArray(a)) return isEqualArrays(a, b, options);
  if (!isValidObject(a)) return a === b;
  if (!isValidObject(b) || countMembers(a) !== countMembers(b)) return false;
  return Object.entries(a).every(
    ([name, value]) =>
      options?.excludeKeys?.includes(name) || isEqualObjects(value, getMember(b, name), options),
  );
}

export function isEqualArrays(a: unknown, b: unknown, options?: EqualityOptions): boolean {
  if (!Array.isArray(a) || !Array.isArray(b)) return a === undefined && b === undefined;
  return a.length === b.length && a.every((element, index) => isEqualObjects(element, b[index], options));
}

function countMembers(object: JsonRecord): number {
  return Object.values(object).filter((value) => value !== undefined).length;
}
