// biome-ignore-all lint/suspicious/noTemplateCurlyInString: automations write their placeholders so.
import { expect, test } from "vitest";
import { ExactNumber } from "#base/json";
import { castValue } from "./conversion.ts";
import { misreading, readStepReference } from "./references.ts";
import {
  adjustQuarrowMappings,
  changeMapping,
  emptiedInputs,
  enterInput,
  modelMappings,
  moveStep,
  newStep,
  readAutomation,
  removeStep,
  type Steps,
  setStepField,
  toAutomationFile,
} from "./steps.ts";

/**
 * An output step with one input per value. They are all named "count", which the tests of model
 * properties and of user inputs rely on to match them.
 */
const output = (...values: string[]) => ({
  ...newStep("output"),
  variableMappings: values.map((value) => ({ name: "count", type: "string", value })),
});

const valuesOf = (steps: Steps, position = 0) => steps[position]?.variableMappings.map(({ value }) => value);

// Only the first part after the variable is kept as `extra`, so "more" is dropped. A text without
// an index or without the `${}` around it is no reference.
test.each([
  ["${2.workflow.myVar.css.more}", { index: 2, service: "workflow", variable: "myVar", extra: "css" }],
  ["${-1.cms.currentId}", { index: -1, service: "cms", variable: "currentId", extra: "" }],
  ["${order.total}", null],
  ["1.capture.fileId", null],
])("%s as a reference", (text, reference) => expect(readStepReference(text)).toEqual(reference));

// The first two go deeper than a reference reaches, so the whole value before the surplus part is
// used. The last two stay plain text: a placeholder within other text isn't replaced, and names
// are case-sensitive, as `${currentId}` below shows.
test.each([
  ["${-1.cms.json.properties.holder}", "all of ${-1.cms.json},"],
  ["${0.workflow.order.id}", "all of ${0.workflow.order},"],
  ["Renewal of ${currentFileName}", "as it stands"],
  ["${currentid}", "as it stands"],
])("%s isn't read as it is meant, and says so", (value, note) => expect(misreading(value)).toContain(note));

test.each(["${-1.cms.json}", "${0.workflow.order.css}", "${currentId}", "${userInput}|5", "$50 {net}"])(
  "%s is what it seems to be",
  (value) => expect(misreading(value)).toBeUndefined(),
);

// Each choice builds on the rows that the one before has left, so the order of the calls matters.
test("text-mining settings follow each other, and another action drops them", () => {
  let steps: Steps = [newStep("quarrow")];
  const choose = (index: number, name: string, value: string) => {
    // The value is stored first, and the rows are then adjusted to it.
    steps = adjustQuarrowMappings(changeMapping(steps, 0, index, { value }), value, name, 0);
    return valuesOf(steps);
  };
  choose(1, "endPoint", "extract");
  choose(2, "action", "entities");
  expect(choose(3, "parameter", "pii")).toEqual(["", "extract", "entities", "pii"]);
  // Choosing the action again clears the parameter that depends on it, even though the action is
  // the same.
  expect(choose(2, "action", "entities")).toEqual(["", "extract", "entities", ""]);
  // Another endpoint drops the rows below it and leaves a single empty one to choose from.
  expect(choose(1, "endPoint", "detect")).toEqual(["", "detect", ""]);
  expect(setStepField(steps, 0, "runAction", "css")[0]?.variableMappings).toEqual([
    { name: "file", type: "file", value: "" },
  ]);
});

test("references stay on their steps when steps are moved or removed", () => {
  const steps = [
    newStep("capture"),
    newStep("css"),
    output("${0.capture.fileId}", "${1.css.blobId}", "${0.cms.json}", "0"),
  ];
  // Steps 0 and 1 trade places, so their references trade numbers. The `cms` reference and the
  // plain "0" don't point to a step's result and stay as they are.
  expect(valuesOf(moveStep(steps, 0, 1), 2)).toEqual([
    "${1.capture.fileId}",
    "${0.css.blobId}",
    "${0.cms.json}",
    "0",
  ]);
  // The output step is now at position 1. Its reference to the removed step is emptied, and the
  // one to step 1 now says 0.
  expect(valuesOf(removeStep(steps, 0), 1)).toEqual(["", "${0.css.blobId}", "${0.cms.json}", "0"]);
  // The message counts as after the removal: the output step, at 2 before, is named as step 1.
  // Nothing refers to step 2, so removing it empties nothing.
  expect([0, 2].map((position) => emptiedInputs(steps, position))).toEqual([
    [expect.stringMatching(/ in step 1$/)],
    [],
  ]);
});

test("a model's data properties become inputs that keep what was entered", () => {
  const items = [
    ["count", "int", "5"],
    ["base_url", "string", "https://own.example"],
    ["due", "datetime", undefined],
    ["order", "json", '"{"a":1}"'],
  ].map(([dataproperty_name, dataproperty_type, dataproperty_value]) => ({
    dataproperty_name,
    dataproperty_type,
    dataproperty_value,
  }));
  // "count" takes its type from the model but keeps the entered 7 over the model's 5. `base_url`
  // gets the placeholder whatever the model holds, a missing value becomes empty, and the JSON
  // loses its outer quotes. `Object.values` compares by order, so name, type and value must be
  // created in that order.
  expect(
    modelMappings({ properties: { dataproperties: { items } } }, output("7")).map(Object.values),
  ).toEqual([
    ["count", "integer", "7"],
    ["base_url", "string", "${baseUrl}"],
    ["due", "date", ""],
    ["order", "json", '{"a":1}'],
  ]);
});

test("a file holds the steps without their results, and anything else is no automation", () => {
  const step = output("${token}");
  const file = toAutomationFile([{ ...step, execution: "success", result: { value: "secret" } }]);
  expect(JSON.stringify(file)).not.toContain("secret");
  // The step that comes back equals the one before the run, so reading also restores the state of
  // a step that hasn't run.
  expect(readAutomation(file)).toEqual([step]);
  // One bad entry rejects the whole list, and so does an empty list or a step outside an array.
  for (const damaged of [null, [], [{}], [null, step], step]) expect(readAutomation(damaged)).toBeNull();
});

// `undefined` stands for a refused input, while `null` is an accepted empty one. 9007199254740993
// is 2^53 + 1, which a plain number would round to an even neighbour. Broken JSON that starts with
// a brace is refused, but "id-7" passes as text.
test.each([
  ["integer", " 5", 5],
  ["integer", "5 apples", undefined],
  ["integer", "", null],
  ["long", "9007199254740993", new ExactNumber("9007199254740993")],
  ["double", { a: 1 }, undefined],
  ["boolean", "False", false],
  ["date", "2030-01-02", "2030-01-02T00:00:00.000Z"],
  ["date", "05.03.2025", undefined],
  ["date", "Claim 12", undefined],
  ["json", '{"a":1}', { a: 1 }],
  ["json", '{"a":', undefined],
  ["json", "id-7", "id-7"],
  ["string", { a: 1 }, '{"a":1}'],
])("an input of type %s takes %j as %j", (type, found, value) => {
  const input = castValue(found, { name: "x", type, value: "" });
  expect(input.ok ? input.data.value : undefined).toEqual(value);
});

test("what is entered for a run isn't saved, but an edited default is", () => {
  const steps = [output("${userInput}|10")];
  const request = { index: 0, varIndex: 0, name: "count", type: "string", value: "" };
  // The second entry uses the same request and replaces the first, so the value ends in 25 and not
  // in 2.
  const entered = enterInput(enterInput(steps, request, "2"), request, "25");
  expect(valuesOf(entered)).toEqual(["${userInput}|25"]);
  const saved = (edited: Steps) => toAutomationFile(edited)[0]?.variableMappings[0]?.value;
  expect(saved(entered)).toBe("${userInput}|10");
  // An edit of the mapping after the entry sets a new default, so 30 is saved and neither 10 nor
  // 25.
  expect(saved(changeMapping(entered, 0, 0, { value: "${userInput}|30" }))).toBe("${userInput}|30");
});
