/*
 * Checks orthogonal routing with plain boxes and exact corner coordinates. Small builders make the
 * ends, and the tables run from routes without obstacles to detours around shapes and other lines.
 * Most expectations drop the first and last point of the route, so they compare only its corners.
 */
import { expect, test } from "vitest";
import { Bounds, type Point, type SideWeights } from "#diagram/core";
import { segmentsOf } from "./line-clearance.ts";
import { routeOrthogonally } from "./orthogonal-route.ts";
import { allSides } from "./route-end.ts";

/**
 * A box of 100 by 80 that is aimed at in its center, so one at (0, 0) has its aim at (50, 40).
 * Sides weigh the same unless overridden, and a weight of 0 marks a side as taken.
 */
const shape = (left: number, top: number, weights: Partial<SideWeights> = {}) => {
  const bounds = new Bounds(left, top, left + 100, top + 80);
  return {
    bounds,
    aim: bounds.center,
    aimArea: bounds.widen(-12),
    sides: allSides,
    weights: { t: 1, r: 1, b: 1, l: 1, ...weights },
  };
};
const points = (...list: [number, number][]): Point[] => list.map(([x, y]) => ({ x, y }));
/** Flows run from left to right. */
const from = (left: number, top: number, weights: Partial<SideWeights> = {}) =>
  shape(left, top, { r: 3, ...weights });
const to = (left: number, top: number, weights: Partial<SideWeights> = {}) =>
  shape(left, top, { l: 3, ...weights });

// With equal weights the later candidate wins: the gap from 80 to 200 has its middle at y = 140.
// Weights of 3 on the facing sides turn this into x = 200, between 100 and 300.
test.each([
  ["halfway between the shapes", shape(0, 0), shape(300, 200), points([50, 140], [350, 140])],
  ["by the sides that it likes", from(0, 0), to(300, 200), points([200, 40], [200, 240])],
  ["with one corner", from(0, 0), shape(300, 200, { t: 3 }), points([350, 40])],
  ["past a side that is taken", shape(0, 0, { b: 0 }), shape(300, 200), points([200, 40], [200, 240])],
  ["straight", shape(0, 0), shape(300, 0), []],
  [
    "back below, if the straight way is taken",
    from(300, 0, { l: 0 }),
    to(0, 0, { r: 0 }),
    points([350, 105], [50, 105]),
  ],
  ["from a shape to itself", from(0, 0), to(0, 0), points([125, 40], [125, 105], [50, 105])],
  ["not at all between shapes that overlap", shape(0, 0), shape(30, 20), undefined],
])("an edge runs %s", (_, source, target, route) => {
  // An empty list means a straight line, while undefined means no route at all; `?.` keeps the two
  // apart.
  expect(routeOrthogonally(source, target)?.slice(1, -1)).toEqual(route);
});

const forth = points([100, 40], [300, 40]);
const below = points([50, 80], [50, 105], [350, 105], [350, 80]);

// Detours keep 25 from the shapes: 80 + 25 = 105 below, 0 - 25 = -25 above. Below is cheaper, so
// the top is used only once `below` occupies the other way.
test.each([
  ["around a shape in its way", { shapes: [new Bounds(150, 0, 250, 80)], lines: [] }, 105],
  ["apart from one that joins the same shapes", { shapes: [], lines: segmentsOf(forth) }, 105],
  ["apart from both", { shapes: [], lines: [forth, below].flatMap(segmentsOf) }, -25],
])("a straight edge makes a detour %s", (_, obstacles, y) => {
  const line = routeOrthogonally(from(0, 0), to(300, 0), obstacles);
  expect(line?.slice(1, -1)).toEqual(points([50, y], [350, y]));
});

test("an edge past something in its way ends straight where the user put it on a large shape", () => {
  const bounds = new Bounds(-200, 200, 400, 400);
  const pool = { ...shape(0, 0), bounds, aim: { x: 20, y: 230 }, aimArea: bounds.widen(-12) };
  const obstacles = { shapes: [new Bounds(35, 65, 65, 95)], lines: [] };
  // Compares the ends too: the source end shifts from x = 50 to 20, clear of the obstacle that
  // starts at 35, while the target keeps its aim.
  expect(routeOrthogonally(shape(0, 0), pool, obstacles)).toEqual(points([20, 40], [20, 230]));
});

test("a way back from a gateway keeps off the larger shapes beside which it runs", () => {
  const gateway = (left: number, taken: Partial<SideWeights>) => {
    const bounds = new Bounds(left, 20, left + 40, 60);
    return { ...shape(0, 0, taken), bounds, aim: bounds.center, aimArea: Bounds.around([bounds.center]) };
  };
  const shapes = [150, 300, 450].map((left) => new Bounds(left, 0, left + 100, 80));
  const line = routeOrthogonally(gateway(600, { l: 0 }), gateway(60, { r: 0 }), { shapes, lines: [] });
  // 25 below the gateways would be y = 85, just 5 from the boxes that end at 80. The expected 105
  // is 25 below those boxes.
  expect(line?.slice(1, -1)).toEqual(points([620, 105], [80, 105]));
});

test.each([
  ["to its left", 485],
  ["partly under it", 520],
])(
  "a border event leads into the top of a shape close below and %s, not into a side that is taken",
  (_, x) => {
    const bounds = new Bounds(635, 112, 665, 142);
    const event = { ...shape(0, 0), bounds, aim: bounds.center, aimArea: Bounds.around([bounds.center]) };
    const host = new Bounds(600, 46, 700, 126);
    const line = routeOrthogonally(event, shape(x, 166, { r: 0 }), { shapes: [host], lines: [] });
    // The gap from 142 to 166 is too narrow for the usual distance of 25, so the line runs in its
    // middle, at 154.
    expect(line?.slice(1, -1)).toEqual(points([650, 154], [x + 50, 154]));
  },
);
