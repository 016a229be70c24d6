import type { JsonRecord } from "#base/json";
import { getMember, getNestedProperty, isEqualObjects, isReservedName, isValidObject } from "./values.ts";

/** Member paths that together identify an element of an array. */
type UniqueKeys = string | readonly string[];

export type ArrayMergeRule = string | { property: string; uniqueKeys: UniqueKeys };

export interface MergeOptions {
  /** Members never taken from the source, at any depth. */
  excludeKeys?: readonly string[];
  /** Members never taken from the source at the top level. */
  excludeRootKeys?: readonly string[];
  /** Members whose arrays are united instead of replaced, at any depth. */
  mergeArrays?: readonly ArrayMergeRule[];
}

/**
 * A new object: `source` merged deeply over `target`, the source's members first. Members with reserved
 * names are dropped. Arrays, and members that only the target has, are shared with the inputs.
 */
export function mergeObjects<T extends object>(target: T, source: object, options: MergeOptions = {}): T {
  const { excludeKeys, excludeRootKeys, mergeArrays } = options;
  const result: JsonRecord = {};
  for (const [name, value] of Object.entries(source)) {
    if (isReservedName(name) || excludeKeys?.includes(name) || excludeRootKeys?.includes(name)) continue;
    const existing = getMember(target, name);
    if (isValidObject(value))
      result[name] = mergeObjects(isValidObject(existing) ? existing : {}, value, {
        excludeKeys,
        mergeArrays,
      });
    else if (shouldMergeArray(name, mergeArrays))
      result[name] = unite(existing, value, getUniqueKeysForProperty(name, mergeArrays));
    else result[name] = value;
  }
  for (const [name, value] of Object.entries(target))
    if (!isReservedName(name) && !Object.hasOwn(result, name)) result[name] = value;
  return result as T;
}

/** A copy of `array` in which each of `values` replaces its match or is appended. What is no array comes back. */
export function addValueToArray<T>(array: T, values: unknown, uniqueKeys?: UniqueKeys): T {
  if (!Array.isArray(array)) return array;
  const result: unknown[] = [...array];
  for (const value of Array.isArray(values) ? values : [values]) {
    if (value === undefined || value === null) continue;
    const match = result.findIndex((element) => isSameElement(value, element, uniqueKeys));
    result[match < 0 ? result.length : match] = value;
  }
  return result as T;
}

export function shouldMergeArray(name: string, rules?: readonly ArrayMergeRule[]): boolean {
  return findRule(name, rules) !== undefined;
}

export function getUniqueKeysForProperty(
  name: string,
  rules?: readonly ArrayMergeRule[],
): UniqueKeys | undefined {
  const rule = findRule(name, rules);
  return typeof rule === "object" ? rule.uniqueKeys : undefined;
}

function findRule(name: string, rules?: readonly ArrayMergeRule[]): ArrayMergeRule | undefined {
  return rules?.find((rule) => (typeof rule === "string" ? rule : rule.property) === name);
}

function unite(existing: unknown, value: unknown, uniqueKeys?: UniqueKeys): unknown {
  if (Array.isArray(existing)) return addValueToArray(existing, value, uniqueKeys);
  const isPresent = existing !== undefined && existing !== null;
  return isPresent && Array.isArray(value) ? addValueToArray([existing], value, uniqueKeys) : value;
}

function isSameElement(a: unknown, b: unknown, uniqueKeys?: UniqueKeys): boolean {
  if (uniqueKeys === undefined) return isEqualObjects(a, b);
  return [uniqueKeys].flat().every((path) => {
    const key = getNestedProperty(a, path);
    return key !== undefined && isEqualObjects(key, getNestedProperty(b, path));
  });
}
