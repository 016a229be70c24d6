/*
 * Sorts the keys of each record before hashing, so values that differ only in key order get the
 * same digest. The order of an array still counts.
 */
import { isRecord } from "../model/json-value.ts";

/** A short hash for detecting changes; none for undefined. */
export function digest(value: unknown): string | undefined {
  if (value === undefined) return undefined;
  let hash = 0x811c9dc5;
  const text = JSON.stringify(value, (_, part) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1))) : part,
  );
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  // Math.imul gives signed numbers; the shift makes the result unsigned, which keeps a minus sign
  // out of the text.
  return (hash >>> 0).toString(36);
}
