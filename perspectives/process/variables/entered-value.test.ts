/*
 * Checks, as a table, which type and value `toVariableValue` gives for what was entered in a form
 * field. A row names the stored type, the kind of field and the entry, then the type and value
 * expected. The groups cover new variables, fields of the same kind, fields that changed their
 * kind, and emptied ones.
 */
import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { toVariableValue } from "./entered-value.ts";

/**
 * The largest signed 64-bit integer. A plain number would round it to 9223372036854775808, which
 * `long` can't hold.
 */
const long = new ExactNumber("9223372036854775807");
const day = "2025-07-31T00:00:00.000Z";

/** The type that a field has for a new variable; "string" if it isn't here. */
const fieldTypes: Record<string, string> = {
  number: "double",
  "long number": "long",
  "check box": "boolean",
  choices: "json",
  day: "date",
};

// Where the type changes, the stored one could not hold the entry. 3,000,000,000 is not below 2 **
// 31, so an integer becomes the field's double; "01067" has a leading zero, so it stays a text.
test.each<[stored: string | undefined, field: string, entered: unknown, type: string, value: unknown]>([
  // A new variable.
  [undefined, "number", 42, "double", 42],
  [undefined, "long number", long, "long", long],
  [undefined, "check box", false, "boolean", false],
  [undefined, "day", "2025-07-31", "date", day],
  [undefined, "choices", ["hail"], "json", ["hail"]],
  [undefined, "text", "", "string", ""],
  // A field of the variable's kind.
  ["integer", "number", 720, "integer", 720],
  ["integer", "number", 720.5, "double", 720.5],
  ["integer", "number", 3_000_000_000, "double", 3_000_000_000],
  ["long", "long number", long, "long", long],
  ["double", "number", 720, "double", 720],
  ["datetime", "day", "2025-07-31", "datetime", day],
  ["boolean", "check box", true, "boolean", true],
  ["json", "choices", ["hail"], "json", ["hail"]],
  // A field that has become one of another kind.
  ["integer", "choice", "small", "string", "small"],
  ["integer", "text", "12", "integer", 12],
  ["integer", "text", "01067", "string", "01067"],
  ["long", "text", "98765432109876543210", "string", "98765432109876543210"],
  ["double", "text", "1e5", "string", "1e5"],
  ["date", "choice", "Claim 12", "string", "Claim 12"],
  ["date", "number", 5, "double", 5],
  ["boolean", "choice", "false", "boolean", false],
  ["boolean", "choice", "partly", "string", "partly"],
  ["json", "choice", "12", "string", "12"],
  ["string", "number", 720.5, "string", "720.5"],
  ["string", "check box", true, "string", "true"],
  ["string", "choices", ["hail"], "json", ["hail"]],
  // An emptied one.
  ["string", "text", "", "string", ""],
  ["date", "choice", "", "date", null],
  ["integer", "number", null, "integer", null],
  ["boolean", "choice", "", "boolean", null],
])("a variable of type %s takes what a field for a %s holds: %j", (stored, field, entered, type, value) => {
  // Kinds without an entry, such as "text" and "choice", count as "string". An undefined `stored`
  // makes the parameter's default apply, so the field's type is also the stored one.
  expect(toVariableValue(entered, fieldTypes[field] ?? "string", stored)).toEqual({ type, value });
});
