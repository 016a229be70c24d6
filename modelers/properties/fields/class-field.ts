import { type JsonRecord, readText } from "#base/json";

/** A named value that is handed to the class of a task or listener. */
export const newClassField = (): JsonRecord => ({
  name: "fieldName",
  implementation: "",
  stringValue: "",
  expression: "",
  string: "",
});

/** Derives `implementation`, the value that tables show, after an edit. */
export const fieldDetailsChanged = (field: JsonRecord): JsonRecord => ({
  ...field,
  implementation: readText(field.stringValue) || readText(field.expression) || readText(field.string),
});

/** Derives `implementation` on opening. A field without a value keeps the stored one. */
export function readClassField(field: JsonRecord): JsonRecord {
  const derived = fieldDetailsChanged(field);
  return derived.implementation === "" ? field : derived;
}
