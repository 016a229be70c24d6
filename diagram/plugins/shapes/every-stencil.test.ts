import { expect, test } from "vitest";
import { Bounds, type NodeStencil, type Point } from "#diagram/core";
import { type Diagram, Node, newResourceId } from "#diagram/shapes";
import { diagramOf, model, node, task } from "#diagram/testing";
import { connectShapes } from "./connect-shapes.ts";
import { dropNodes, findDropTarget } from "./drop-target.ts";

/** Each of these places takes some kinds. */
const places: Point[] = [
  { x: 100, y: 50 },
  { x: 900, y: 200 },
  { x: 900, y: 500 },
  { x: 250, y: 282 },
];

const open = () =>
  diagramOf(
    model(
      task("host", 200, 200),
      node("EventSubProcess", "events", [700, 100, 400, 200]),
      node("Pool", "pool", [600, 400, 600, 250], { childShapes: [node("Lane", "lane", [30, 0, 570, 250])] }),
      task("other", 200, 500),
      node("TextAnnotation", "note", [200, 700, 100, 50]),
      node("DataObject", "data", [400, 700, 36, 50]),
    ),
  );

function drop(diagram: Diagram, stencil: NodeStencil): Node | undefined {
  for (const center of places) {
    const dropped = new Node(newResourceId(), stencil, Bounds.centered(center, stencil.figure.size));
    const target = findDropTarget(diagram, center, [dropped]);
    if (!target?.accepts) continue;
    diagram.apply("Drop", (edit) => dropNodes(edit, [dropped], target));
    return dropped;
  }
  return undefined;
}

const { stencilSet } = open();
const kinds = stencilSet.stencils.filter((stencil) => stencil !== stencilSet.root);

test.each(
  kinds.filter(({ type }) => type === "node").map((stencil) => [stencil.localId, stencil as NodeStencil]),
)("%s can be dropped, joined with others, stored and opened", (_, stencil) => {
  const diagram = open();
  const dropped = drop(diagram, stencil);
  expect(dropped).toBeDefined();
  if (!dropped) return;
  const others = [...diagram.canvas.descendants()].filter((shape) => shape !== dropped);
  let joined = 0;
  for (const other of others) {
    for (const [source, target] of [
      [dropped, other],
      [other, dropped],
    ] as const) {
      for (const edge of diagram.stencilSet.rules.edgesBetween(source, target)) {
        diagram.apply("Join", (edit) => connectShapes(edit, edge, source, target));
        joined++;
      }
    }
  }
  expect(joined > 0).toBe(stencil.localId !== "Lane");
  const json = JSON.parse(JSON.stringify(diagram.toJson()));
  expect(diagramOf(json).toJson()).toEqual(json);
});
