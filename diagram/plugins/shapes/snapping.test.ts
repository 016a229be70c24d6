/*
 * Checks how a moved box aligns with others or falls back to the grid, by comparing offsets and
 * guides with worked-out numbers.
 */
import { expect, test } from "vitest";
import { Bounds } from "#diagram/core";
import { snapToGrid } from "./snapping.ts";

const box = (x: number, y: number, width = 100, height = 80) => new Bounds(x, y, x + width, y + height);

test.each([
  [
    "to the nearest middle",
    box(0, 0),
    { x: 207, y: 103 },
    { offset: { x: 200, y: 100 }, guides: { x: 250, y: 140 } },
  ],
  ["not to one that is further off", box(0, 0), { x: 212, y: 50 }, { offset: { x: 210, y: 45 }, guides: {} }],
  ["to a side", box(0, 0, 30, 30), { x: 203, y: 300 }, { offset: { x: 200, y: 300 }, guides: { x: 200 } }],
  ["onto the grid", box(103, 100), { x: 33, y: 333 }, { offset: { x: 32, y: 320 }, guides: {} }],
])("a box moves %s", (_, moved, offset, expected) => {
  expect(snapToGrid(moved, offset, [box(200, 100), box(900, 500)], 1)).toEqual(expected);
});

test("the grid keeps its step on the screen", () => {
  // The corner at (110, 120) is at (220, 240) in pixels. The grid cuts that to (210, 240), which
  // is (105, 120) in canvas units.
  expect(snapToGrid(box(100, 100), { x: 10, y: 20 }, [], 2).offset).toEqual({ x: 5, y: 20 });
});
