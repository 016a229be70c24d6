import { assert, expect, test } from "vitest";
import type { ShapeJson } from "#diagram/shapes";
import { diagramOf, flow, model, node, start, task } from "#diagram/testing";
import {
  collectElementsFromPrecedingElements,
  collectPropertiesFromPrecedingElements,
  collectShapes,
  collectSortedElementsFromPrecedingElements,
  extractSortedSteps,
  getParameterByName,
  getPropertyFromParent,
} from "./index.ts";

const sub = node("SubProcess", "sub", [400, 0, 400, 200], {
  properties: { name: "sub" },
  childShapes: [task("c", 20, 20), task("d", 200, 20)],
});
const { shapes } = diagramOf(
  model(
    start("s", 0, 0),
    task("a", 100, 0),
    task("b", 250, 0),
    sub,
    flow("s", "a"),
    flow("a", "b"),
    flow("b", "a"),
    flow("b", "sub"),
    flow("c", "d"),
  ),
);
const shape = (id: string) => shapes.find(id) ?? assert.fail(`No shape ${id}`);
const ids = (list: readonly { resourceId: string }[]) => list.map(({ resourceId }) => resourceId).join(" ");

test("backward walks end on cycles, and only the sorted one leaves a container", () => {
  expect(ids(collectSortedElementsFromPrecedingElements(shape("a")))).toBe("a a-b b b-a s s-a");
  expect(ids(collectSortedElementsFromPrecedingElements(shape("d")))).toBe("b-a s s-a a a-b b b-sub c c-d");
  expect(ids(collectElementsFromPrecedingElements(shape("d"), "Task"))).toBe("c");
  expect(collectPropertiesFromPrecedingElements(shape("sub"), "diagram-name")).toEqual([
    "sub",
    "b",
    "a",
    "c",
    "d",
  ]);
  expect(["c", "sub"].map((id) => getPropertyFromParent(shape(id), "diagram-name"))).toEqual([
    "sub",
    undefined,
  ]);
});

const step = (id: string, next = "", stencil = "Task"): ShapeJson =>
  node(stencil, id, [0, 0, 1, 1], { outgoing: [...next].map((resourceId) => ({ resourceId })) });

test.each([
  ["a fork and a join", [step("a", "bc"), step("b", "d"), step("c", "dx"), step("d")], "a b d a c d c"],
  ["a cycle", [step("a", "b"), step("b", "a")], "a b"],
  [
    "a flow at the start",
    [step("f", "a", "SequenceFlow"), step("a", "g"), step("g", "", "SequenceFlow")],
    "a g",
  ],
  ["nothing", [], ""],
])("the forward walk over %s", (_, elements, expected) => {
  expect(
    extractSortedSteps(elements)
      .map(({ id }) => id)
      .join(" "),
  ).toBe(expected);
});

test("collected shapes come before their parents", () => {
  const outer = node("Stage", "outer", [0, 0, 1, 1], {
    childShapes: [step("task"), step("inner", "", "Stage")],
  });
  expect(ids(collectShapes([outer], "Stage"))).toBe("inner outer");
});

test.each([
  ["id", "?xid=1&id=a+b%2Fc&id=2", "a b/c"],
  ["a.c", "?abc=1", ""],
  ["id", "?id=100%", "100%"],
])("the parameter %s of %s", (name, query, value) => expect(getParameterByName(name, query)).toBe(value));
