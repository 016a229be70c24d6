/*
 * Checks how typed input becomes a value, a text and a validity flag, and what survives when the
 * type or name of an entry changes. Everything goes through updateTypedValue, the same path that
 * the list editor takes.
 */
import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { newTypedValue, updateTypedValue } from "./typed-value.ts";

/**
 * Starts from the type's empty entry and applies one input, as if the user had filled in a new
 * row.
 */
const typed = (type: string, value: unknown) => updateTypedValue([newTypedValue(type)], 0, "value", value)[0];

// Each row lists just the members that matter, as the match is partial. Refused numbers become
// null but keep their text, while an empty date is valid. 9007199254740993 is 2^53 + 1, which a
// plain number can't hold, so it must come back as an ExactNumber.
test.each<[string, unknown, object]>([
  ["integer", "12abc", { value: null, text: "12abc", valid: false }],
  ["integer", "12.5", { value: null, valid: false }],
  ["integer", "", { value: null, text: "", valid: false }],
  ["bigint", "9007199254740993", { value: new ExactNumber("9007199254740993"), valid: true }],
  ["double", "1.50", { value: 1.5, text: "1.50", valid: true }],
  ["double", "1,5", { value: null, text: "1,5", valid: false }],
  ["double", "", { value: null, valid: false }],
  ["date", "", { value: null, valid: true }],
  ["dateTime", "", { value: null, valid: true }],
  ["boolean", "true", { value: true, valid: true }],
  ["boolean", "yes", { value: false, valid: true }],
  ["json", '{"a":1}', { value: { a: 1 }, text: '{"a":1}', valid: true }],
  ["json", '{"a', { value: '{"a', text: '{"a', valid: false }],
  ["string", "12abc", { value: "12abc", valid: true }],
])("%s takes %j", (type, value, expected) => {
  expect(typed(type, value)).toMatchObject(expected);
});

test("a typed amount stays when its type is corrected", () => {
  const typed = updateTypedValue([newTypedValue("integer")], 0, "value", "1250000.5");
  // The value is null by now, so the next step can succeed only by reading the kept text again.
  expect(typed[0]?.valid).toBe(false);
  const double = updateTypedValue(typed, 0, "type", "double");
  expect(double[0]).toMatchObject({ value: 1250000.5, valid: true });
  // An integer can't hold the .5, so the amount gives way to the empty value 0 and isn't rounded.
  expect(updateTypedValue(double, 0, "type", "integer")[0]).toMatchObject({ value: 0, valid: true });
  const text = updateTypedValue([newTypedValue("string")], 0, "value", "12500 €");
  // Coming from a text type, the unit is dropped before the digits are read.
  expect(updateTypedValue(text, 0, "type", "integer")[0]).toMatchObject({ value: 12500, text: "12500" });
});

test("another type starts with its own empty value, and another name changes no value", () => {
  const values = updateTypedValue([newTypedValue("integer")], 0, "value", "abc");
  expect(updateTypedValue(values, 0, "name", "count")[0]).toMatchObject({
    name: "count",
    text: "abc",
    valid: false,
  });
  // "abc" isn't carried over to JSON: only number types try to keep the old text.
  expect(updateTypedValue(values, 0, "type", "json")[0]).toMatchObject({
    value: {},
    text: "{}",
    valid: true,
  });
});
