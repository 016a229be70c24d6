/*
 * Checks the rules for typed rows without any form: what a type change keeps and resets, which
 * dates are unreadable, how ids are numbered and which error a row has.
 */
import { expect, test } from "vitest";
import { workflowEditorVariant } from "../editor-variants.ts";
import {
  changeType,
  currencyValue,
  dataPropertyFormat,
  formPropertyFormat,
  isUnreadableDate,
  newTypedRow,
  typedRowError,
} from "./typed-row.ts";

/**
 * The first table relies on this variant resetting the value on a type change.
 */
const { typedRows } = workflowEditorVariant;
const pattern = { datePattern: "MM-dd-yyyy hh:mm" };
const choices = {
  enumValues: [
    { id: "value1", name: "Value 1" },
    { id: "value2", name: "Value 2" },
  ],
};

// The strict comparison also fails on a leftover `datePattern` or `enumValues` that is merely
// undefined. " EUR " is trimmed, and the amount 0 becomes "" because it is falsy.
test.each([
  [
    { type: "string", value: "x" },
    { type: "currency", value: { type: null, amount: "" } },
  ],
  [
    { type: "json", value: { type: " EUR ", amount: 0 } },
    { type: "currency", value: { type: "EUR", amount: "" } },
  ],
  [
    { type: "currency", value: { type: "EUR", amount: "5" } },
    { type: "string", value: "" },
  ],
  [
    { type: "date", value: "x", ...pattern },
    { type: "enum", value: "", ...choices },
  ],
  [
    { type: "enum", value: "x", ...choices },
    { type: "date", value: "", ...pattern },
  ],
])("a type change turns %j into %j", (before, after) => {
  expect(changeType(formPropertyFormat, { note: "kept", ...before }, after.type, typedRows)).toStrictEqual({
    note: "kept",
    ...after,
  });
});

// A day in the month-first form needs a time, while an ISO date does without. Blank means no
// default and is fine.
test.each([
  ["05.03.2030", true],
  ["03-05-2030", true],
  ["03-05-2030 08:00", false],
  ["2030-03-05", false],
  ["", false],
])("whether the default date %j needs a hint", (value, isUnreadable) => {
  expect(isUnreadableDate("date", value)).toBe(isUnreadable);
});

test("a new row skips the ids in use", () => {
  // The gap at 3 is filled before 5 is used.
  const rows = [1, 2, 4].map((n) => ({ dataproperty_id: `new_data_object_${n}` }));
  expect(newTypedRow(dataPropertyFormat, rows, typedRows).dataproperty_id).toBe("new_data_object_3");
});

// A blank id is reported before the missing currency, and a blank name is no error for form
// properties.
test.each([
  [{ id: "a", name: "" }, undefined],
  [{ id: "  ", type: "currency" }, "The id is required."],
  [{ id: "a", type: "currency", value: currencyValue({ type: " ", amount: "5" }) }, "Choose a currency."],
  [{ id: "a", type: "currency", value: { type: "EUR" } }, undefined],
])("the form property %j has the error %j", (row, error) => {
  expect(typedRowError(formPropertyFormat, row)).toBe(error);
});
