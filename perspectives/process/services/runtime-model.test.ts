/*
 * Checks the conversions of a model between the stored form and the modeler's. The form tests bury
 * a single user task two sub-processes deep, convert the whole model and dig out that task's
 * properties again, so they also prove that the conversion reaches nested shapes. The data
 * property tests need no shapes, as those values sit in the model's own properties.
 */
import { expect, test } from "vitest";
import { type JsonRecord, readList, readRecord } from "#base/json";
import { fromRuntimeModelJson, importedModelJson, toRuntimeModelJson } from "./runtime-model.ts";

const task = (properties: JsonRecord) => ({ stencil: { id: "UserTask" }, properties });
const part = (...childShapes: JsonRecord[]) => ({ stencil: { id: "SubProcess" }, childShapes });
const model = (properties: JsonRecord) => ({ childShapes: [part(part(task(properties)))] });

const firstOf = (shape: JsonRecord): JsonRecord => readRecord(readList(shape.childShapes)[0]);
/**
 * Three steps down, one for each level that `model` builds; the two must change together.
 */
const taskOf = (converted: JsonRecord) => firstOf(firstOf(firstOf(converted))).properties;

// Only the listed properties are compared, so the key that stays beside the joined id goes
// unmentioned.
test.each<[stored: JsonRecord, opened: JsonRecord]>([
  [{ formkeydefinition: "orders", formVersionId: "3" }, { formversionid: "orders|3" }],
  [{ formkeydefinition: "orders" }, { formversionid: "orders" }],
  [{ formkeydefinition: "orders", formversionid: "3" }, { formversionid: "orders|3" }],
  [{ formkeydefinition: "a", formVersionId: "1", formDataVariableName: "x" }, { formdatavariablename: "x" }],
  [{ name: "no form" }, { name: "no form" }],
])("the task %j opens with %j", (stored, opened) => {
  expect(taskOf(fromRuntimeModelJson(model(stored)))).toMatchObject(opened);
});

// An id with more than one "|" keeps its key but no version: "a|b|c" gives "a" and "".
test.each<[formversionid: string, key: string, version: string]>([
  ["orders|3", "orders", "3"],
  ["orders", "orders", ""],
  ["a|b|c", "a", ""],
  ["", "", ""],
])("the form %j is stored as %j and %j", (formversionid, key, version) => {
  // The key "old" must give way to the one in the id, even to an empty one.
  const opened = model({ formversionid, formkeydefinition: "old", formdatavariablename: "x" });
  expect(taskOf(toRuntimeModelJson(opened))).toEqual({
    formkeydefinition: key,
    formversionid: version,
    formdatavariablename: key && "x",
  });
});

// `toEqual` also fails if a property in the service's other spelling is left over.
test("a form survives opening and saving, and the import of a stored model", () => {
  const stored = model({ formkeydefinition: "orders", formVersionId: "3", formDataVariableName: "x" });
  const saved = { formkeydefinition: "orders", formversionid: "3", formdatavariablename: "x" };
  expect(taskOf(toRuntimeModelJson(fromRuntimeModelJson(stored)))).toEqual(saved);
  expect(taskOf(importedModelJson(stored))).toEqual(saved);
  expect(taskOf(importedModelJson(model({ ...saved, formversionid: "orders|3" })))).toEqual(saved);
});

// '"text"' keeps its quotes because it is valid JSON with them and not without; '""text""' is
// still JSON after losing a pair, so it loses one.
test.each([
  ['"{"a":1}"', '{"a":1}'],
  ['"[]"', "[]"],
  ['""text""', '"text"'],
  ['{"a":1}', '{"a":1}'],
  ['"text"', '"text"'],
])("the JSON value %s is imported as %s", (inFile, sent) => {
  const data = (dataproperty_value: string) => ({
    properties: { dataproperties: { items: [{ dataproperty_type: "json", dataproperty_value }] } },
  });
  expect(importedModelJson(data(inFile))).toEqual(data(sent));
});

test("data properties lose the service's quotes on opening, and no others on saving", () => {
  const data = (...items: JsonRecord[]) => ({ properties: { dataproperties: { items } } });
  const json = { dataproperty_type: "json", property_type: null };
  const opened = fromRuntimeModelJson(
    data(
      { ...json, dataproperty_value: '"{"a":1}"' },
      { ...json, dataproperty_value: '""text""' },
      { dataproperty_type: "json", property_type: "form", dataproperty_value: '"[{"name":"a"}]"' },
      { dataproperty_type: "string", dataproperty_value: '"a"' },
    ),
  );
  const values = [
    { dataproperty_value: '{"a":1}' },
    { dataproperty_value: '"text"' },
    { dataproperty_value: [{ name: "a" }] },
    { dataproperty_value: '"a"' },
  ];
  expect(opened).toMatchObject(data(...values));
  expect(toRuntimeModelJson(opened)).toMatchObject(data(...values));
  // The empty objects match anything but keep the lists equally long; otherwise the lengths alone
  // would make this pass.
  expect(toRuntimeModelJson(opened)).not.toMatchObject(data({ property_type: null }, {}, {}, {}));
});
