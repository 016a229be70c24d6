/*
 * Tests bending edges and moving their segments on a small diagram. Each change runs through an
 * undoable edit, and the line is read back from the same edge afterwards, so the expectations
 * cover the simplified line and not just the raw dockers.
 */
import { expect, test } from "vitest";
import type { Point } from "#diagram/core";
import type { Edge, Edit } from "#diagram/shapes";
import { diagramOf, end, flow, model, task } from "#diagram/testing";
import { lineOf } from "../routes/edge-line.ts";
import { addDocker, findBend, moveBend, moveSegment } from "./reshape-edge.ts";

const point = (x: number, y: number): Point => ({ x, y });

/** A task at the left, one at the right, and an end event below that. */
function open(from: string, to: string, ...bends: Point[]) {
  // The aims are the middles of the shapes: (50, 40), (350, 40) and (350, 215).
  const diagram = diagramOf(
    model(task("a", 0, 0), task("b", 300, 0), end("e", 335, 200), flow(from, to, { id: "flow", bends })),
  );
  const edge = diagram.shapes.find("flow") as Edge;
  const change = (how: (edit: Edit) => void) => {
    diagram.apply("Change", how);
    return lineOf(edge);
  };
  return { diagram, edge, change };
}

test("an edge is bent on the first segment that is near, and straight again after undo", () => {
  const { diagram, edge, change } = open("a", "b");
  // The line runs at y = 40 with a tolerance of 10: 51 is 11 away and misses, 49 is 9 away and
  // hits.
  expect(findBend(edge, point(200, 51))).toBeUndefined();
  const index = findBend(edge, point(200, 49)) ?? 0;
  expect(change((edit) => addDocker(edit, edge, index, point(200, 49)))).toHaveLength(3);
  diagram.undo();
  expect(lineOf(edge)).toEqual([point(50, 40), point(350, 40)]);
});

test("a bend point goes when it comes in line with its neighbors", () => {
  const { edge, change } = open("a", "b", point(200, 90));
  expect(change((edit) => moveBend(edit, edge, 1, point(200, 100)))).toHaveLength(3);
  // Only 1 off the straight line from (50, 40) to (350, 40), so the bend is dropped.
  expect(change((edit) => moveBend(edit, edge, 1, point(200, 41)))).toHaveLength(2);
});

// The columns are source, target, bends, segment index, wanted position and expected line. At 80
// the segment is past the task's aim area, which ends at 68, but within the clearance, which ends
// at 80 + 20 = 100; 68 is nearer, so it wins. 130 is beyond 100, so corners are added. 353 snaps
// to the 350 of the other points, and the bends vanish.
test.each([
  ["slides along the sides of both shapes", "a", "b", [], 1, 60, [point(50, 60), point(350, 60)]],
  [
    "is led to shapes that it leaves",
    "a",
    "b",
    [],
    1,
    130,
    [point(50, 40), point(50, 130), point(350, 130), point(350, 40)],
  ],
  ["keeps clear of them", "a", "b", [], 1, 80, [point(50, 68), point(350, 68)]],
  [
    "takes its neighbours along",
    "a",
    "e",
    [point(50, 120), point(350, 120)],
    2,
    150,
    [point(50, 40), point(50, 150), point(350, 150), point(350, 215)],
  ],
  [
    "becomes one with those in line",
    "b",
    "e",
    [point(350, 120), point(420, 120), point(420, 215)],
    3,
    353,
    [point(350, 40), point(350, 215)],
  ],
] as const)("a segment that is moved %s", (_, from, to, bends, index, place, line) => {
  const { edge, change } = open(from, to, ...bends);
  expect(change((edit) => moveSegment(edit, edge, index, point(place, place), true))).toEqual(line);
});
