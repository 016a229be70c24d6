/** The JSON conventions of all model classes. A name that begins with "_" or "#" takes no part in them. */
import { isRecord, type JsonRecord, readRecord } from "#base/json";

/** An enumeration whose values are the names of its members. */
export const enumOf = <const Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { readonly [Member in Name]: Member };

/** Selects one of an object's JSON forms. `GlimraWeb` is the local imaging service. */
export const JsonTarget = enumOf("RestService", "Storage", "GlimraWeb", "CrossWindow", "CreateCopy");
export type JsonTarget = keyof typeof JsonTarget;

export interface JsonCapable {
  toJson(target?: JsonTarget): unknown;
  /** Fills the object in place and returns it. */
  fromJson(json: unknown, target?: JsonTarget): unknown;
}

/** A class whose instances can be built from JSON. */
export type JsonType<Instance> = new (json?: unknown, target?: JsonTarget) => Instance;

export const isJsonCapable = (value: unknown): value is JsonCapable =>
  isRecord(value) && typeof value.toJson === "function" && typeof value.fromJson === "function";

/**
 * Reads and writes all public properties under their own names. A subclass reads JSON in its own constructor,
 * because its fields get their defaults only after this one has run.
 */
export abstract class JsonObject implements JsonCapable {
  toJson(target?: JsonTarget): JsonRecord {
    return copyToJson(this, {}, target);
  }

  fromJson(json: unknown, target?: JsonTarget): this {
    return assignFromJson(json, this, target);
  }
}

/** Reads the keys that `json` holds. Dates and JSON-capable values are recognized by the current value. */
export function assignFromJson<Target extends object>(
  json: unknown,
  target: Target,
  jsonTarget?: JsonTarget,
  keys: readonly string[] = publicKeys(target),
  excluded: readonly string[] = [],
): Target {
  const source = readRecord(json);
  const properties = target as JsonRecord;
  for (const key of keys) {
    const value = source[key];
    if (value === undefined || excluded.includes(key)) continue;
    const current = properties[key];
    if (current instanceof Date && typeof value === "string") properties[key] = readUtcDate(value);
    else if (Array.isArray(current) && Array.isArray(value)) properties[key] = [...value];
    else if (value !== null && isJsonCapable(current)) current.fromJson(value, jsonTarget);
    else properties[key] = value;
  }
  return target;
}

/** Writes copies of the properties into `json`, leaving out those without a value. */
export function copyToJson(
  source: object,
  json: JsonRecord,
  jsonTarget?: JsonTarget,
  keys: readonly string[] = publicKeys(source),
  excluded: readonly string[] = [],
): JsonRecord {
  for (const key of keys) {
    const value = excluded.includes(key) ? undefined : toJsonValue((source as JsonRecord)[key], jsonTarget);
    if (value !== undefined) json[key] = value;
  }
  return json;
}

export function toJsonValue(value: unknown, target?: JsonTarget): unknown {
  if (typeof value === "function") return undefined;
  if (typeof value !== "object" || value === null) return value;
  if (value instanceof Date) return value.toJSON();
  if (isJsonCapable(value)) return value.toJson(target);
  if (Array.isArray(value) || value instanceof Set)
    return [...value].map((item) => toJsonValue(item, target));
  const entries = value instanceof Map ? [...value] : Object.entries(value);
  return Object.fromEntries(entries.map(([key, item]) => [key, toJsonValue(item, target)]));
}

/** Numbers and booleans become their text; anything else that is no text becomes "". */
export const asText = (value: unknown): string =>
  ["string", "number", "boolean"].includes(typeof value) ? String(value) : "";

/** For readers that take null as "not set", so that the default stays. */
export const withoutNulls = (json: unknown): JsonRecord =>
  Object.fromEntries(Object.entries(readRecord(json)).filter(([, value]) => value !== null));

/** Compares lists by position, dates by time, and other objects by their own public keys. Never throws. */
export function deepEquals(a: unknown, b: unknown): boolean {
  try {
    return isEqual(a, b);
  } catch {
    return false;
  }
}

function isEqual(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((item, index) => isEqual(item, b[index]));
  if (a instanceof Date || b instanceof Date)
    return a instanceof Date && b instanceof Date && Object.is(a.getTime(), b.getTime());
  if (!isRecord(a) || !isRecord(b)) return a === b;
  const keys = Object.keys(a).filter(isPublic);
  return (
    keys.length === Object.keys(b).filter(isPublic).length && keys.every((key) => isEqual(a[key], b[key]))
  );
}

/** A time without a zone counts as UTC, as a date without a time does anyway. */
const readUtcDate = (text: string) => parseDate(/(Z|[+-]\d\d(:?\d\d)?)$/.test(text) ? text : `${text}Z`);

/** Browsers need the minutes of a zone, which may be written as "+02". */
export const parseDate = (text: string): Date => new Date(text.replace(/(?<=T.*[+-]\d\d)$/, ":00"));

const isPublic = (key: string) => !key.startsWith("_");

/** The data fields, and the accessors that can be both read and written. */
const publicKeys = (object: object) =>
  [...Object.keys(object), ...writableAccessors(Object.getPrototypeOf(object))].filter(isPublic);

const accessorsByPrototype = new WeakMap<object, string[]>();

function writableAccessors(prototype: object | null): string[] {
  if (!prototype || prototype === Object.prototype) return [];
  const names = accessorsByPrototype.get(prototype) ?? [
    ...writableAccessors(Object.getPrototypeOf(prototype)),
    ...Object.entries(Object.getOwnPropertyDescriptors(prototype))
      .filter(([, descriptor]) => descriptor.get && descriptor.set)
      .map(([name]) => name),
  ];
  accessorsByPrototype.set(prototype, names);
  return names;
}
