/*
 * Checks the sizes that dragCorner allows, and that resizeNode leaves a container's content and a
 * straight flow in place. The tests share one diagram: dragCorner only calculates, while the last
 * test changes the container for good, so a test added after it would find other bounds.
 */
import { expect, test } from "vitest";
import { Bounds } from "#diagram/core";
import type { Edge, Node } from "#diagram/shapes";
import { diagramOf, end, flow, model, node, task } from "#diagram/testing";
import { type Corner, dragCorner, resizeNode } from "./resize-node.ts";

const diagram = diagramOf(
  model(
    node("UserTask", "task", [200, 200, 120, 60]),
    node("SubProcess", "sub", [400, 100, 300, 200], { childShapes: [task("inner", 50, 60)] }),
    end("end", 800, 185),
    flow("sub", "end"),
  ),
);
const find = <Kind extends Node | Edge = Node>(id: string) => diagram.shapes.find(id) as Kind;

// In proportion, the 120 by 60 task pulled by (40, 40) could grow by 160/120 or 100/60; the
// smaller factor gives 160 by 80. The container stops at its inner task plus padding.
test.each<[string, Corner, { x: number; y: number }, boolean, [number, number, number, number]]>([
  ["task", "southeast", { x: 40, y: 40 }, false, [200, 200, 360, 300]],
  ["task", "southeast", { x: 40, y: 40 }, true, [200, 200, 360, 280]],
  ["task", "southeast", { x: 40, y: 0 }, true, [200, 200, 320, 260]],
  ["task", "southeast", { x: -200, y: -200 }, false, [200, 200, 280, 260]],
  ["task", "northwest", { x: 200, y: -40 }, false, [240, 160, 320, 260]],
  ["sub", "southeast", { x: -300, y: -300 }, false, [400, 100, 560, 250]],
  ["sub", "northwest", { x: 300, y: 300 }, false, [440, 130, 700, 300]],
])("%s pulled at its %s corner by %o, in proportion: %s", (id, corner, by, keepsRatio, bounds) => {
  expect(dragCorner(find(id), corner, by, keepsRatio)).toEqual(new Bounds(...bounds));
});

test("what is inside a container and its straight flows stay in place", () => {
  const { absoluteXY } = find("inner");
  diagram.apply("Resize", (edit) => resizeNode(edit, find("sub"), new Bounds(420, 20, 700, 300)));
  expect(find("inner").absoluteXY).toEqual(absoluteXY);
  // The container's top moves from 100 to 20, so the flow must now leave it 180 below its top to
  // stay at 200.
  expect(find<Edge>("sub-end").points.map(({ y }) => y)).toEqual([200, 200]);
});
