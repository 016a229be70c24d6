import { afterEach, beforeEach, expect, test } from "vitest";
import type { Editor } from "#diagram/editor";
import type { Edge, Shape } from "#diagram/shapes";
import { flow, model, node, start, task } from "#diagram/testing";
import { mountEditor } from "./testing/mount-editor.ts";
import { unscaleViewport } from "./testing/mouse.ts";

let editor: Editor;

beforeEach(async () => {
  await unscaleViewport();
  editor = mountEditor(
    model(
      start("start", 50, 125),
      task("a", 130, 100),
      task("b", 300, 100),
      node("Pool", "pool", [50, 300, 600, 200]),
      flow("start", "a", { properties: { conditiontype: "Expression" } }),
      flow("a", "b"),
    ),
  );
});
afterEach(() => editor.dispose());

const find = (id: string): Shape => {
  const shape = editor.diagram.shapes.find(id);
  if (!shape) throw new Error(`No ${id}`);
  return shape;
};
const order = () => editor.getCanvas().children.map(({ resourceId }) => resourceId);
const drawnLast = (layer: string) => document.querySelector(`.stencils > .${layer}`)?.lastElementChild?.id;

test("events restack what is selected, with an undo step unless the host wants none", () => {
  editor.setSelection([find("start")]);
  editor.handleEvents({ type: "arrangement.setToTop", excludeCommand: true });
  expect([order().at(-1), drawnLast("children"), editor.diagram.undoLabel]).toEqual([
    "start",
    "svg-start",
    undefined,
  ]);
  editor.handleEvents({ type: "arrangement.setToBack" });
  expect([order()[0], editor.diagram.undoLabel]).toEqual(["start", "Bring To Back"]);
  editor.run("undo");
  expect(order().at(-1)).toBe("start");
});

test("looking at an edge or an empty pool changes what is drawn, but is no step of its own", () => {
  editor.setSelection([find("start-a")]);
  expect([order().at(-1), drawnLast("edge")]).toEqual(["start-a", "svg-start-a"]);
  editor.setSelection([find("pool")]);
  expect(find("pool").children).toHaveLength(1);
  expect(editor.diagram.undoLabel).toBeUndefined();

  editor.setSelection([find("a")]);
  editor.run("moveRightBy20");
  editor.setSelection([find("a-b")]);
  editor.run("undo");
  editor.setSelection([find("start-a")]);
  editor.run("redo");
  expect(find("a").bounds.left).toBe(150);
  expect(order()).toHaveLength(6);
});

test("hosts ask for routes and condition markers", () => {
  const edge = find("a-b") as Edge;
  editor.apply("Move", (edit) => edit.bend(edge, [{ x: 260, y: 30 }]));
  editor.handleEvents({ type: "layout.dolayout", shapes: edge });
  expect(edge.points).toHaveLength(2);
  const [elements, key, value] = [[find("start-a")], "diagram-conditiontype", "Expression"];
  editor.handleEvents({ type: "propertyWindow.propertyChanged", elements, key, value });
  expect(find("start-a").property("diagram-showdiamondmarker")).toBe(true);
});
