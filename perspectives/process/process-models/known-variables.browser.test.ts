import { expect, test, vi } from "vitest";
import { ExactNumber } from "#base/json";
import { newTypedValue } from "#shell/widgets";
import { knownVariables } from "./known-variables.ts";
import { defaultValuesOf, readStartForm } from "./start-form.ts";

const variable = (type: string, value: unknown, more = {}) => {
  const item = { dataproperty_name: "a", dataproperty_type: type, dataproperty_value: value, ...more };
  return knownVariables({ properties: { dataproperties: { items: [item] } } })[0];
};

test.each<[type: string, stored: unknown, expected: object]>([
  ["boolean", "False", { type: "boolean", value: false }],
  ["boolean", "true", { type: "boolean", value: true }],
  ["int", "", { type: "integer", value: 0 }],
  ["bigDecimal", undefined, { type: "double", value: 0, text: "0", valid: true }],
  ["long", "9007199254740993", { value: new ExactNumber("9007199254740993"), text: "9007199254740993" }],
  ["double", "4862.4", { type: "double", value: 4862.4, text: "4862.4" }],
  ["bigDecimal", "1.25", { type: "double", value: 1.25 }],
  ["bigInteger", "5", { type: "long", value: 5 }],
  ["currency", { type: "EUR", amount: "5" }, { type: "json", value: { type: "EUR", amount: "5" } }],
  ["enum", "low", { type: "string", value: "low" }],
  ["datetime", "2025-06-01T10:00:00Z", { type: "datetime", value: "2025-06-01T10:00:00.000Z" }],
  ["json", '{"b":1}', { type: "json", value: { b: 1 }, valid: true }],
  ["json", '{"b":9007199254740993}', { value: { b: new ExactNumber("9007199254740993") } }],
  ["json", "", { type: "json", value: {}, valid: true }],
  ["string", "KFZ", { type: "string", value: "KFZ" }],
  ["anything", "KFZ", { type: "string", value: "KFZ" }],
])("a data object of type %s with %j begins as %j", (type, stored, expected) => {
  expect(variable(type, stored)).toMatchObject({ name: "a", ...expected });
});

test("a broken JSON value stays for the developer to mend, and form data and read-only objects are left out", () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(variable("json", "{b")).toMatchObject({ value: "{b", valid: false });
  expect(log).toHaveBeenCalledOnce();
  expect(variable("json", [], { property_type: "form" })).toBeUndefined();
  expect(variable("int", "1", { writable: false })).toBeUndefined();
});

test("a start form keeps its own default where the model has none, and gets 0 and no where it has these", () => {
  const item = (name: string, type: string, value?: unknown) => ({
    dataproperty_name: name,
    dataproperty_type: type,
    dataproperty_value: value,
  });
  const items = [
    item("amount", "int", ""),
    item("agreed", "boolean", ""),
    item("details", "json"),
    item("rate", "double", "0"),
    item("paid", "boolean", "false"),
  ];
  expect(defaultValuesOf(knownVariables({ properties: { dataproperties: { items } } }))).toEqual({
    rate: 0,
    paid: false,
  });
});

test("the data objects of a case, which its modeler stores as text, are found too", () => {
  const dataproperties = JSON.stringify({ items: [{ dataproperty_name: "a" }] });
  expect(knownVariables({ properties: { dataproperties } })).toMatchObject([{ name: "a" }]);
});

test.each(["date", "datetime"])(
  "a start form's day is sent as a moment to a data object of type %s",
  (type) => {
    const known = [{ ...newTypedValue(type), name: "visit" }];
    expect(readStartForm({ name: "n", visit: "2026-12-24", other: "2026-12-24" }, known)).toMatchObject({
      name: "n",
      variables: [
        { name: "name", value: "n" },
        { type, value: "2026-12-24T00:00:00.000Z" },
        { name: "other", value: "2026-12-24" },
      ],
    });
  },
);
