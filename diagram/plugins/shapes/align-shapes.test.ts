import { expect, test } from "vitest";
import type { Node } from "#diagram/shapes";
import { diagramOf, model, node, start } from "#diagram/testing";
import { alignMiddles, applySameSize } from "./align-shapes.ts";

const open = () => {
  const diagram = diagramOf(
    model(
      node("UserTask", "a", [0, 0, 100, 60]),
      node("UserTask", "b", [200, 100, 160, 80]),
      start("c", 500, 10),
    ),
  );
  const nodes = ["a", "b", "c"].map((id) => diagram.shapes.find(id) as Node);
  return { diagram, nodes };
};

test("shapes come in line with the middle of all", () => {
  const { diagram, nodes } = open();
  diagram.apply("Align", (edit) => alignMiddles(edit, nodes, "y"));
  expect(nodes.map(({ bounds }) => [bounds.left, bounds.center.y])).toEqual([
    [0, 90],
    [200, 90],
    [500, 90],
  ]);
});

test("shapes that can take it get the greatest size, around their middle and on the canvas", () => {
  const { diagram, nodes } = open();
  diagram.apply("Size", (edit) => applySameSize(edit, nodes));
  expect(nodes.map(({ bounds: { left, top, width, height } }) => [left, top, width, height])).toEqual([
    [0, 0, 160, 80],
    [200, 100, 160, 80],
    [500, 10, 30, 30],
  ]);
});
