/*
 * Checks which corners a route gets from the place of two boxes and the weights of their sides.
 */
import { expect, test } from "vitest";
import { Bounds, type SideWeights } from "#diagram/core";
import { routeAtRightAngles } from "./right-angled-route.ts";

const shape = (left: number, top: number, weights: Partial<SideWeights> = {}) => {
  const bounds = new Bounds(left, top, left + 100, top + 80);
  return { bounds, aim: bounds.center, weights: { t: 1, r: 1, b: 1, l: 1, ...weights } };
};
const corners = (...points: [number, number][]) => points.map(([x, y]) => ({ x, y }));

// The gaps between the boxes have their middles at x = (100 + 300) / 2 = 200 and y = (80 + 200) /
// 2 = 140. With equal weights the last candidate wins, the one by y; a weight of 0 at the source's
// bottom rules that out, which leaves x.
test.each([
  ["halfway between the shapes", shape(0, 0), shape(300, 200), corners([50, 140], [350, 140])],
  [
    "by the sides that it likes",
    shape(0, 0, { r: 3 }),
    shape(300, 200, { l: 3 }),
    corners([200, 40], [200, 240]),
  ],
  ["with one corner", shape(0, 0, { r: 3 }), shape(300, 200, { t: 3 }), corners([350, 40])],
  ["past a side that is taken", shape(0, 0, { b: 0 }), shape(300, 200), corners([200, 40], [200, 240])],
  ["straight", shape(0, 0), shape(300, 0), undefined],
  ["not at all between shapes that overlap", shape(0, 0), shape(30, 20), undefined],
])("an edge runs %s", (_, source, target, route) => {
  expect(routeAtRightAngles(source, target)).toEqual(route);
});
