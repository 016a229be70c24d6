/*
 * Enlarges a pool with two lanes and a bent flow between their tasks, prints the boxes and points
 * that result, and checks that one undo restores the model exactly.
 */
import { describe, expect, test } from "vitest";
import { Bounds } from "#diagram/core";
import { type Diagram, type Edge, Node } from "#diagram/shapes";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { resizeNode } from "../shapes/resize-node.ts";
import { arrangePool } from "./arrange-pool.ts";

/**
 * Lanes start 30 from the pool's left side and are 570 wide, which fills a pool of 600.
 */
const lane = (id: string, top: number, height: number, ...childShapes: ReturnType<typeof task>[]) =>
  node("Lane", id, [30, top, 570, height], { childShapes });

function open(json: ReturnType<typeof model>): Diagram {
  const diagram = diagramOf(json);
  // Has to be registered before the first edit, as no editor plugin does it here.
  diagram.layoutRules.set("layout.bpmn2_0.pool", arrangePool);
  return diagram;
}

const find = (diagram: Diagram, id: string): Node => {
  const shape = diagram.shapes.find(id);
  if (!(shape instanceof Node)) throw new Error(`No ${id}`);
  return shape;
};
const box = (diagram: Diagram, id: string) => {
  const { left, top, width, height } = find(diagram, id).absoluteBounds;
  return [left, top, width, height];
};

test("x", () => {
  // The lanes' heights, 100 and 150, add up to the pool's 250. On the canvas, t starts at (180,
  // 110) and u at (380, 220), so the bend lies beside t and above u.
  const diagram = open(
    model(
      node("Pool", "pool", [100, 100, 600, 250], {
        childShapes: [lane("a", 0, 100, task("t", 50, 10)), lane("b", 100, 150, task("u", 250, 20))],
      }),
      flow("t", "u", { bends: [{ x: 430, y: 150 }] }),
    ),
  );
  const first = diagram.toJson();
  diagram.apply("Resize", (edit) =>
    resizeNode(edit, find(diagram, "pool"), Bounds.at({ x: 100, y: 100 }, { width: 600, height: 500 })),
  );
  console.log(["pool", "a", "b", "t", "u"].map((id) => [id, ...box(diagram, id)].join(" ")));
  console.log((diagram.shapes.find("t-u") as Edge).points);
  diagram.undo();
  expect(diagram.toJson()).toEqual(first);
});
