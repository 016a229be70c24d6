import { isRecord, type JsonRecord, readText, storedValue } from "#base/json";

/** What the reference types refer to. */
export const referencedModels = {
  "process-reference": "process model",
  "case-reference": "case model",
  "decisiontable-reference": "decision table",
};

/** Null without a reference; `undefined` for an unreadable value. */
export function readReference(value: unknown): JsonRecord | null | undefined {
  const stored = storedValue(value) || {};
  if (!isRecord(stored)) return undefined;
  return readText(stored.id) === "" ? null : stored;
}
