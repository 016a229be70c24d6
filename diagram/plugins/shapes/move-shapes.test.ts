/*
 * Moves nodes in small diagrams and checks where flows, bend points and border nodes end up. The
 * tests that call open each get a fresh diagram, with a straight flow from a to b and a bent one
 * from b to c; the last test builds its own, with a container.
 */
import { expect, test } from "vitest";
import type { Point } from "#diagram/core";
import type { Edge, Node } from "#diagram/shapes";
import { diagramOf, flow, model, node, task } from "#diagram/testing";
import { moveShapes } from "./move-shapes.ts";

const timer = { ...node("BoundaryTimerEvent", "timer", [0, 0, 30, 30]), dockers: [{ x: 50, y: 79 }] };

/** @param extra more bends of the flow from b to c */
function open(extra: Point[] = []) {
  const diagram = diagramOf(
    model(
      task("a", 100, 100, { outgoing: [{ resourceId: "timer" }] }),
      timer,
      task("b", 400, 100),
      task("c", 400, 400),
      node("SubProcess", "sub", [700, 100, 400, 300]),
      flow("a", "b"),
      flow("b", "c", {
        bends: [{ x: 600, y: 140 }, { x: 600, y: 440 }, ...extra],
      }),
    ),
  );
  const shape = <Kind extends Node | Edge = Node>(id: string) => diagram.shapes.find(id) as Kind;
  const move = (ids: string[], x: number, y: number) =>
    diagram.apply("Move", (edit) =>
      moveShapes(
        edit,
        ids.map((id) => shape(id)),
        { x, y },
      ),
    );
  // The first and last points are the flow's ends, so they are cut off.
  const bends = (id: string) => shape<Edge>(id).points.slice(1, -1);
  return { diagram, shape, move, bends };
}

test("a flow between moved shapes keeps its course; one that became crooked gets right angles", () => {
  const { diagram, move, bends } = open();
  const before = diagram.toJson();
  move(["b", "c"], 20, 60);
  expect(bends("b-c")).toEqual([
    { x: 620, y: 200 },
    { x: 620, y: 500 },
  ]);
  // Only b has moved, so this flow needs a step from y 140 to 200. It turns at x 310, midway
  // between a's right side at 200 and b's new left side at 420.
  expect(bends("a-b")).toEqual([
    { x: 310, y: 140 },
    { x: 310, y: 200 },
  ]);
  diagram.undo();
  expect(diagram.toJson()).toEqual(before);
});

test.each([
  ["", []],
  [", also where the flow went straight back", [{ x: 650, y: 440 }]],
])("straight segments stay straight when one end moves%s", (_, extra) => {
  const { move, bends } = open(extra);
  // The middle of c drops from y 440 to 470, and the last segment follows. The extra bend at x 650
  // only led away from c and back, so it disappears.
  move(["c"], 0, 30);
  expect(bends("b-c")).toEqual([
    { x: 600, y: 140 },
    { x: 600, y: 470 },
  ]);
});

test("a border node follows its host, and comes off when it moves alone", () => {
  const { shape, move } = open();
  // With its host selected too, the timer is left out by movingNodes; moved explicitly, it would
  // be detached, as happens below.
  move(["a", "timer"], 0, 50);
  expect(shape("timer").dock?.shape).toBe(shape("a"));
  expect(shape("timer").bounds.center.y).toBeCloseTo(230.5, 0);
  move(["timer"], 0, 100);
  expect(shape("timer").dock).toBeUndefined();
  expect(shape("timer").bounds.center.y).toBeCloseTo(330.5, 0);
});

test.each(["SubProcess", "Pool"])(
  "bend points inside a moved %s go with it, and lines stay straight",
  (kind) => {
    const inner = task("inner", 50, 60);
    const lane = node("Lane", "lane", [30, 0, 270, 200], { childShapes: [inner] });
    const diagram = diagramOf(
      model(
        node(kind, "box", [300, 100, 300, 200], { childShapes: [kind === "Pool" ? lane : inner] }),
        node("TextAnnotation", "note", [700, 420, 100, 50]),
        flow("inner", "note", {
          stencil: "Association",
          bends: [
            { x: 520, y: 200 },
            { x: 520, y: 445 },
          ],
        }),
      ),
    );
    const [box, edge] = ["box", "inner-note"].map((id) => diagram.shapes.find(id));
    diagram.apply("Move", (edit) => moveShapes(edit, box ? [box] : [], { x: -40, y: 0 }));
    // The box covers x 300 to 600 and y 100 to 300, so only the first bend lies inside and moves
    // by -40. The second shares its x of 520, so it takes over that shift and keeps y 445.
    expect((edge as Edge).points.slice(1, -1)).toEqual([
      { x: 480, y: 200 },
      { x: 480, y: 445 },
    ]);
  },
);
