import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { changeType, changeValue, editVariable, finishVariable } from "./edited-variable.ts";

const variable = (type: string, value: unknown) =>
  editVariable({ name: "a", type, value, encryption: false, scope: "local" });

test.each<[from: string, value: unknown, to: string, expected: unknown]>([
  ["boolean", true, "string", "True"],
  ["integer", 42, "string", "42"],
  ["json", { a: 1 }, "string", '{"a":1}'],
  ["string", null, "string", null],
  ["string", "abc", "integer", 0],
  ["string", "12.5", "double", 12.5],
  ["string", "$1,404.80", "double", 1404.8],
  ["string", "False", "boolean", false],
  ["string", "no", "boolean", true],
  ["string", "{bad", "json", {}],
  ["string", "[1]", "json", [1]],
  ["string", "2024-13-45", "date", null],
  ["string", "2024-05-01", "date", "2024-05-01T00:00:00.000Z"],
  ["string", "as it is", "datetime", "as it is"],
])("%s %j becomes %s %j", (from, value, to, expected) => {
  expect(changeType(variable(from, value), to)).toMatchObject({ type: to, value: expected, valid: true });
});

test.each<[type: string, typed: unknown, valid: boolean, finished: unknown]>([
  ["integer", "12a", false, Number.NaN],
  ["integer", "", true, null],
  ["date", "", true, null],
  ["integer", "2.5", false, 2.5],
  ["double", "1.5", true, 1.5],
  // JSON has no such number, and would send null.
  ["double", "1e400", false, Number.POSITIVE_INFINITY],
  ["long", "9007199254740993", true, new ExactNumber("9007199254740993")],
  ["json", '{"a":1}', true, { a: 1 }],
  ["json", "{a", false, undefined],
  ["string", "12a", true, "12a"],
])("%s takes %j: %s", (type, typed, valid, finished) => {
  const edited = changeValue(variable(type, null), typed);
  expect(edited).toMatchObject({ valid, changed: true });
  expect(finishVariable(edited)).toEqual({
    ...variable(type, finished),
    valid: undefined,
    changed: undefined,
  });
});

test("a stored JSON text opens as its value, and a broken one as it is", () => {
  expect(variable("json", '{"a":1}')).toMatchObject({ value: { a: 1 }, valid: true, changed: false });
  expect(variable("json", "{a")).toMatchObject({ value: "{a", valid: false });
  expect(variable("long", "many")).toMatchObject({ valid: false });
  const encrypted = { name: "a", type: "json", value: "s3cret", encryption: true, scope: "local" };
  expect(editVariable(encrypted)).toMatchObject({ value: null, valid: true, changed: false });
});
