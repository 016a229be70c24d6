import { describe, expect, test } from "vitest";
import { readList, readRecord } from "#base/json";
import type { Diagram, Shape, ShapeJson } from "#diagram/shapes";
import { diagramOf, flow, model, node, start, task } from "#diagram/testing";
import {
  addPastedData,
  type Form,
  formConditions,
  missingFields,
  removeUnusedFormData,
  updateFormData,
} from "./form-data.ts";

const form = (id: string, name = id): Form => ({ id, name, namespace: "hr" });
const showing = (id: string, formId: string, more = {}) =>
  task(id, 0, 0, { properties: { formversionid: formId, formdatavariablename: `hr$${formId}` }, ...more });
const data = (id: string, name = `hr$${id}`) => ({
  dataproperty_id: `data-${id}`,
  dataproperty_formid: id,
  dataproperty_name: name,
  property_type: "form",
});
const own = { dataproperty_id: "own", dataproperty_name: "amount" };

/** A process with tasks that show the forms a, b and c; the last one is nested. */
const process = (dataproperties: unknown): Diagram =>
  diagramOf({
    properties: { dataproperties },
    childShapes: [
      showing("first", "a"),
      showing("second", "b"),
      node("SubProcess", "part", [300, 0, 300, 300], {
        childShapes: [
          node("SubProcess", "inner", [20, 20, 200, 200], { childShapes: [showing("deep", "c")] }),
        ],
      }),
    ],
  });

const stored = (diagram: Diagram) => diagram.canvas.properties.get("diagram-dataproperties");
const names = (diagram: Diagram) =>
  readList(readRecord(stored(diagram)).items).map((item) => readRecord(item).dataproperty_name);
const variable = (diagram: Diagram, id: string) =>
  diagram.shapes.find(id)?.properties.get("diagram-formdatavariablename");

function give(diagram: Diagram, id: string, next: Form | undefined): void {
  const shape = diagram.shapes.find(id);
  if (!shape) throw new Error(`No ${id}`);
  diagram.apply("Choose", (edit) => {
    edit.setProperty(shape, "diagram-formversionid", next?.id ?? "");
    updateFormData(edit, shape, next, { fields: [next?.name] });
  });
}

describe("choosing a form", () => {
  test("adds its data object last, and removes unused form objects, but no others", () => {
    const diagram = process({ items: [data("a"), own, data("c"), data("old")] });
    give(diagram, "first", form("d", "Travel"));
    expect(names(diagram)).toEqual(["amount", "hr$c", "hr$Travel"]);
    expect(variable(diagram, "first")).toBe("hr$Travel");
    expect(readList(readRecord(stored(diagram)).items).at(-1)).toEqual({
      dataproperty_id: expect.stringMatching(/^sid-[\da-f-]{36}$/),
      dataproperty_formid: "d",
      dataproperty_name: "hr$Travel",
      dataproperty_namespace: "hr",
      dataproperty_type: "json",
      dataproperty_istransient: false,
      dataproperty_encryptData: false,
      dataproperty_value: { fields: ["Travel"] },
      readable: true,
      writable: false,
      property_type: "form",
      formkeydefinition: "",
    });
    diagram.undo();
    expect(names(diagram)).toEqual(["hr$a", "amount", "hr$c", "hr$old"]);
    expect(variable(diagram, "first")).toBe("hr$a");
  });

  test("that another task uses shares its data object, under the form's current name", () => {
    const diagram = process({ items: [data("a"), data("c")] });
    give(diagram, "second", form("c", "Renamed"));
    expect(names(diagram)).toEqual(["hr$a", "hr$Renamed"]);
    expect([variable(diagram, "second"), variable(diagram, "deep")]).toEqual(["hr$Renamed", "hr$Renamed"]);
  });

  test.each<[string, unknown, Form | undefined, unknown]>([
    ["nothing", "", undefined, ""],
    ["an empty record as text", "{}", form("a"), ["hr$a"]],
    ["a list as text", JSON.stringify({ items: [data("a", "kept")] }), form("a"), ["kept"]],
    ["text that is no JSON", "{broken", form("a"), "{broken"],
    ["a record without a list", { other: 1 }, form("a"), { other: 1 }],
  ])("in a process that holds %s", (_, before, next, after) => {
    const diagram = process(before);
    give(diagram, "first", next);
    expect(Array.isArray(after) ? names(diagram) : stored(diagram)).toEqual(after);
  });
});

test("a form's data object goes with its last task, at any depth, and comes back with a pasted copy", () => {
  const diagram = process({ items: [data("a"), own, data("c")] });
  diagram.editRules.push(removeUnusedFormData);
  const source = diagram.toJson();
  const remove = (shape: Shape | undefined) => shape && diagram.apply("Delete", (edit) => edit.remove(shape));
  const paste = () =>
    diagram.apply("Paste", (edit) => {
      diagram.insert("Paste", { childShapes: [showing("copy", "c")] });
      addPastedData(edit, source);
    });

  remove(diagram.shapes.find("part"));
  expect(names(diagram)).toEqual(["hr$a", "amount"]);
  paste();
  paste();
  expect(names(diagram)).toEqual(["hr$a", "amount", "hr$c"]);
  remove(diagram.selection[0]);
  expect(names(diagram)).toEqual(["hr$a", "amount", "hr$c"]);
});

test.each<[string, string[], ShapeJson[]]>([
  [
    "that expressions and scripts name",
    ["limit", "factor"],
    [
      node("SequenceFlow", "flow", [0, 0, 9, 9], {
        properties: { conditionexpression: `\${amount > limit}`, documentation: "No other" },
      }),
      node("ScriptTask", "script", [0, 0, 100, 80], { properties: { script: "factor * 2" } }),
    ],
  ],
  [
    "that a repetition or a parameter names",
    ["limit", "other"],
    [
      node("SubProcess", "each", [0, 0, 100, 80], {
        properties: { name: "factor", multiinstance_collection: "limit" },
      }),
      node("CallActivity", "call", [0, 0, 100, 80], {
        properties: { inparameters: { inParameters: [{ source: "other", target: "amount" }] } },
      }),
    ],
  ],
  [
    "that a decision table may read",
    ["limit", "factor", "other"],
    [node("DecisionTask", "grade", [0, 0, 100, 80], { properties: { decisiontablereference: { id: "1" } } })],
  ],
])("pasted shapes bring the data objects %s", (_, added, childShapes) => {
  const object = (name: string, index: number) => ({
    dataproperty_id: `new_data_object_${index}`,
    dataproperty_name: name,
  });
  const source = { items: ["limit", "factor", "other", "amount"].map(object) };
  const diagram = process({ items: [object("amount", 0)] });
  diagram.apply("Paste", (edit) => {
    diagram.insert("Paste", { childShapes });
    addPastedData(edit, { properties: { dataproperties: source }, childShapes });
  });
  expect(names(diagram)).toEqual(["amount", ...added]);
  const ids = readList(readRecord(stored(diagram)).items).map((item) => readRecord(item).dataproperty_id);
  expect(new Set(ids).size).toBe(added.length + 1);
});

test("a condition that still asks for a renamed field is noticed once no task shows the earlier version", () => {
  const read = 'execution.getVariable("hr$a")';
  const condition = `\${${read}.sum > 1000 || ${read}.days.size() > 3 || ${read}.toString() == ""}`;
  const fieldsMissing = (...items: object[]) =>
    missingFields(
      diagramOf({
        properties: { dataproperties: { items } },
        childShapes: [
          node("SequenceFlow", "flow", [0, 0, 9, 9], {
            properties: { conditionexpression: { expression: { type: "static", staticValue: condition } } },
          }),
        ],
      }).canvas,
      "a",
    );
  const renamed = { ...data("a"), dataproperty_value: [{ name: "total" }, { name: "days" }] };
  const earlier = { ...data("a|1", "hr$a"), dataproperty_value: [{ name: "sum" }, { name: "days" }] };
  expect(fieldsMissing(renamed, earlier)).toEqual([]);
  expect(fieldsMissing(renamed)).toEqual(["sum"]);
});

test("a condition asks a form only once it is filled in, and before that the variables of the process's start form", () => {
  const fields = [{ name: "total", type: "number" }];
  const items = ["a", "b"].map((id) => ({ ...data(id), dataproperty_value: fields }));
  const { childShapes } = model(
    start("start", 0, 0),
    showing("first", "a"),
    showing("second", "b"),
    flow("start", "first", { id: "before" }),
    flow("first", "second", { id: "behind" }),
  );
  const properties = { process_id: "a", dataproperties: { items } };
  const diagram = diagramOf({ properties, childShapes });
  const conditions = (id: string) =>
    formConditions(diagram.canvas, diagram.shapes.find(id)).map(({ expression }) => expression);
  expect(conditions("before")).toEqual([`\${total > 100}`]);
  expect(conditions("behind")).toEqual([`\${execution.getVariable("hr$a").total > 100}`]);
});
