/*
 * Checks that resizing the canvas keeps shapes and bends in place relative to each other, that one
 * undo reverts it, and where shrinking ends.
 */
import { expect, test } from "vitest";
import { Bounds } from "#diagram/core";
import { type Canvas, Edge } from "#diagram/shapes";
import { diagramOf, flow, model, task } from "#diagram/testing";
import { canShrink, resizeCanvas } from "./resize-canvas.ts";

test("a strip at the top or left moves everything", () => {
  const diagram = diagramOf(
    model(task("a", 20, 110), task("b", 300, 200), flow("a", "b", { bends: [{ x: 350, y: 150 }] })),
  );
  const { canvas, shapes } = diagram;
  const places = () =>
    ["a", "b", "a-b"].map((id) => {
      const shape = shapes.find(id);
      // The first point of the edge is its start, so the second one is the bend.
      return shape instanceof Edge ? shape.points[1] : shape?.absoluteXY;
    });
  const before = places();
  const first = diagram.toJson();
  diagram.apply("Resize canvas", (edit) => {
    resizeCanvas(edit, "N", 100);
    resizeCanvas(edit, "W", 100);
    resizeCanvas(edit, "E", -100);
  });
  // The canvas was 1600 by 1050. W and E cancel out in width, 1600 + 100 - 100, and N adds 100 to
  // the height.
  expect(canvas.bounds).toMatchObject({ right: 1600, bottom: 1150 });
  expect(places()).toEqual(before.map((point) => point && { x: point.x + 100, y: point.y + 100 }));
  diagram.undo();
  expect(diagram.toJson()).toEqual(first);
});

test("the canvas shrinks as long as 800 by 300 are left", () => {
  const { canvas } = diagramOf(model());
  const canShrinkFrom = (width: number, height: number) =>
    (["E", "S"] as const).filter((side) =>
      canShrink({ ...canvas, bounds: new Bounds(0, 0, width, height) } as Canvas, side),
    );
  // One step takes 100, and more than the minimum must remain: 900 - 100 is just 800 and fails,
  // 401 - 100 is 301 and passes.
  expect([canShrinkFrom(900, 401), canShrinkFrom(901, 400)]).toEqual([["S"], ["E"]]);
});
