/*
 * Puts a new node of each non-root node stencil from two stencil sets into a prepared scene, joins
 * it with the shapes there, and checks that the diagram survives storing. The drop goes through
 * findDropTarget and dropNodes, as a drop by pointer would, and each join through connectShapes.
 * Every table row builds its own diagram, so edits in one case can't affect another.
 */
import { expect, test } from "vitest";
import { Bounds, type NodeStencil, type Point, readStencilSet, type StencilSet } from "#diagram/core";
import { type Diagram, Node, provideId, type ShapeJson } from "#diagram/shapes";
import { bpmnStencilSet, cmmnStencilSet } from "#diagram/stencilsets";
import { diagramOf, model, node, task } from "#diagram/testing";
import { connectShapes } from "./connect-shapes.ts";
import { dropNodes, findDropTarget } from "./drop-target.ts";

interface Scene {
  readonly stencilSet: StencilSet;
  readonly shapes: ShapeJson[];
  /** Each of these places takes some kinds. */
  readonly places: Point[];
}

/**
 * The places are tried in order: bare canvas, the event sub-process, the lane, and last a point
 * for kinds that sit on the border of the host task.
 */
const workflow: Scene = {
  stencilSet: readStencilSet(bpmnStencilSet),
  shapes: [
    task("host", 200, 200),
    node("EventSubProcess", "events", [700, 100, 400, 200]),
    node("Pool", "pool", [600, 400, 600, 250], { childShapes: [node("Lane", "lane", [30, 0, 570, 250])] }),
    task("other", 200, 500),
    node("TextAnnotation", "note", [200, 700, 100, 50]),
    node("DataObject", "data", [400, 700, 36, 50]),
  ],
  places: [
    { x: 100, y: 50 },
    { x: 900, y: 200 },
    { x: 900, y: 500 },
    { x: 250, y: 282 },
  ],
};

const note = node("TextAnnotation", "note", [1200, 700, 100, 50]);
const planItems = [task("host", 200, 200), task("other", 200, 500)];

const plan: Scene = {
  stencilSet: readStencilSet(cmmnStencilSet),
  shapes: [node("CasePlanModel", "plan", [0, 0, 1100, 700], { childShapes: planItems }), note],
  places: [
    { x: 700, y: 300 },
    { x: 250, y: 282 },
  ],
};

/** A case has only one plan model. */
const emptyCase: Scene = { ...plan, shapes: [note] };

/**
 * Tries the places until one accepts the stencil, with a new node each time, since its bounds are
 * centered on the place. Undefined means that no place took it.
 */
function drop(diagram: Diagram, stencil: NodeStencil, places: Point[]): Node | undefined {
  for (const center of places) {
    const dropped = new Node(provideId(), stencil, Bounds.centered(center, stencil.figure.size));
    const target = findDropTarget(diagram, center, [dropped]);
    if (!target?.accepts) continue;
    diagram.apply("Drop", (edit) => dropNodes(edit, [dropped], target));
    return dropped;
  }
  return undefined;
}

const entries = [workflow, plan].flatMap((scene) =>
  scene.stencilSet.stencils
    .filter((stencil): stencil is NodeStencil => stencil.type === "node" && !stencil.mayBeRoot)
    .map(
      (stencil) =>
        [stencil.id, stencil, stencil.idWithoutNs === "CasePlanModel" ? emptyCase : scene] as const,
    ),
);

test.each(entries)("%s can be dropped, joined with others, stored and opened", (_, stencil, scene) => {
  const diagram = diagramOf(model(...scene.shapes), scene.stencilSet);
  const dropped = drop(diagram, stencil, scene.places);
  expect(dropped).toBeDefined();
  if (!dropped) return;
  // Listed before the first join, so the edges drawn below aren't joined in turn.
  const others = diagram.canvas.getChildShapes(true).filter((shape) => shape !== dropped);
  let joined = 0;
  for (const other of others) {
    for (const [source, target] of [
      [dropped, other],
      [other, dropped],
    ] as const) {
      // Asked for each direction, since the rules may allow an edge one way only.
      for (const edge of diagram.rules.outgoingEdgeStencils({ source, target })) {
        diagram.apply("Join", (edit) => connectShapes(edit, edge, source, target));
        joined++;
      }
    }
  }
  // A lane must get no edge at all, any other kind at least one.
  expect(joined > 0).toBe(stencil.idWithoutNs !== "Lane");
  // Going through a string leaves just what a stored file could hold.
  const json = JSON.parse(JSON.stringify(diagram.toJson()));
  expect(diagramOf(json, scene.stencilSet).toJson()).toEqual(json);
});
