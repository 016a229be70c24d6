import { isRecord, isSameJson, type JsonRecord, storedValue } from "#base/json";

export const hasValue = (value: unknown): boolean => value !== undefined && value !== null && value !== "";

/** The stored record, which may be JSON text; empty without a value. `undefined` for an unreadable value. */
export function readStoredRecord(value: unknown): JsonRecord | undefined {
  const stored = storedValue(value);
  if (!hasValue(stored)) return {};
  return isRecord(stored) ? stored : undefined;
}

/** Those of `members` that have a value, in that order. */
export const filledMembers = (record: JsonRecord, members: readonly string[]): JsonRecord =>
  Object.fromEntries(members.filter((name) => hasValue(record[name])).map((name) => [name, record[name]]));

export const withoutMembers = (record: JsonRecord, members: readonly string[]): JsonRecord =>
  Object.fromEntries(Object.entries(record).filter(([name]) => !members.includes(name)));

/**
 * The value to store for an edited record: its filled `members` followed by the members that the editor doesn't
 * know, or no value if none of `members` is set. Without an edit it is `value` itself, in its stored form.
 */
export function writeStoredRecord(record: JsonRecord, members: readonly string[], value: unknown): unknown {
  const filled = filledMembers(record, members);
  if (isSameJson(filled, filledMembers(readStoredRecord(value) ?? {}, members))) return value;
  return Object.values(filled).some(Boolean) ? { ...filled, ...withoutMembers(record, members) } : undefined;
}
