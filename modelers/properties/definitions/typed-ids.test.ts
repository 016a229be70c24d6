/*
 * Checks that references follow typed ids through renames, undo and pasting. Each test builds a
 * small process with `processWith`, changes it through `diagram.apply`, and reads the references
 * back from the shapes.
 */
import { expect, test } from "vitest";
import type { Shape } from "#diagram/shapes";
import { diagramOf, node, task } from "#diagram/testing";
import { addPastedDefinitions, followTypedIds } from "./typed-ids.ts";

/**
 * The name depends on the position, not on the id. `definitions("c", "b")` therefore looks like
 * `definitions("a", "b")` with its first id changed, which is how a rename is recognized.
 */
const definitions = (...ids: string[]) => ids.map((id, index) => ({ id, name: `Message ${index}` }));

/**
 * The event lies inside a subprocess, so following its reference takes a search through nested
 * shapes. "undo" and "second" both point to "first", one by a plain id and one inside JSON text.
 */
function processWith(messages: object[]) {
  const receives = (messageref: string) => ({ properties: { messageref } });
  const diagram = diagramOf({
    properties: { messagedefinitions: messages },
    childShapes: [
      node("SubProcess", "part", [0, 0, 300, 300], {
        childShapes: [node("CatchMessageEvent", "event", [10, 10, 30, 30], receives("a"))],
      }),
      node("ThrowCompensationEvent", "undo", [400, 0, 30, 30], { properties: { activityref: "first" } }),
      node("UserTask", "first", [500, 0, 100, 80]),
      node("UserTask", "second", [700, 0, 100, 80], {
        properties: {
          tasknature: JSON.stringify({ deliveryType: "Single Instance", linkedTask: ["first"] }),
        },
      }),
      task("other", 900, 0),
    ],
  });
  // The rule is added directly, without starting the plugin.
  diagram.editRules.push(followTypedIds);
  const valueAt = (id: string, key: string) => diagram.shapes.find(id)?.properties.get(`diagram-${key}`);
  const define = (next: object[]) =>
    diagram.apply("Define", (edit) => edit.setProperty(edit.canvas, "diagram-messagedefinitions", next));
  return { diagram, valueAt, define };
}

test("a reference keeps the message whose id is changed, but never takes another one", () => {
  const { diagram, valueAt, define } = processWith(definitions("a", "b"));
  define(definitions("c", "b"));
  expect(valueAt("event", "messageref")).toBe("c");
  // One undo takes back the new list and the reference that followed it.
  diagram.undo();
  expect(valueAt("event", "messageref")).toBe("a");
  // The list shrinks from two rows to one and then grows to two again. With a different length no
  // row counts as renamed, so the event keeps "a" even without a definition for it.
  for (const next of [definitions("b"), [{ id: "d", name: "Other" }, ...definitions("b")]]) {
    define(next);
    expect(valueAt("event", "messageref")).toBe("a");
  }
});

test("links to an activity follow the id that it is given", () => {
  const { diagram, valueAt } = processWith([]);
  const first = diagram.shapes.find("first");
  // Each id replaces the one before, so the links must have followed every earlier step. Clearing
  // the typed id falls back to the resource id "first".
  for (const id of ["check", "review", ""]) {
    diagram.apply("Name", (edit) => first && edit.setProperty(first, "diagram-overrideid", id));
    expect(valueAt("undo", "activityref")).toBe(id || "first");
    expect(valueAt("second", "tasknature")).toMatchObject({ linkedTask: [id || "first"] });
  }
});

test("pasted events bring the definitions that the model lacks", () => {
  const { diagram } = processWith(definitions("b"));
  const part = diagram.shapes.find("part");
  diagram.apply("Paste", (edit) => {
    // Only the subprocess is selected; the event that needs "a" is found among its children. "b"
    // and "c" aren't copied, as no pasted shape refers to them.
    edit.selection = part ? [part] : [];
    addPastedDefinitions(edit, {
      properties: { messagedefinitions: definitions("a", "b", "c") },
      childShapes: [],
    });
  });
  expect(diagram.canvas.properties.get("diagram-messagedefinitions")).toEqual([
    ...definitions("b"),
    ...definitions("a"),
  ]);
});

test("a pasted event keeps its message where the id stands for another one", () => {
  const { diagram, valueAt } = processWith([{ id: "a", name: "Canceled" }]);
  const event = diagram.shapes.find("event") as Shape;
  // The first round finds "a" taken by "Canceled" and adds "a_2". The second finds "a_2" with the
  // same name and reuses it, so there is no "a_3".
  for (let count = 0; count < 2; count++)
    diagram.apply("Paste", (edit) => {
      edit.selection = [event];
      // Puts back the id from the source model, as a fresh copy would have it.
      edit.setProperty(event, "diagram-messageref", "a");
      addPastedDefinitions(edit, {
        properties: { messagedefinitions: [{ id: "a", name: "Ordered" }] },
        childShapes: [],
      });
    });
  expect(valueAt("event", "messageref")).toBe("a_2");
  expect(diagram.canvas.properties.get("diagram-messagedefinitions")).toEqual([
    { id: "a", name: "Canceled" },
    { id: "a_2", name: "Ordered" },
  ]);
});
