import { Bounds } from "#diagram/core";
import type { Canvas, Edit } from "#diagram/shapes";
import { moveShapes } from "../shapes/move-shapes.ts";

/** A side of the canvas: its top, left, right or bottom. */
export type Side = "N" | "W" | "E" | "S";

export const sizeStep = 100;
const min = { width: 800, height: 300 };

/** Adds a strip at a side, or takes one away. All shapes keep their places relative to each other. */
export function resizeCanvas(edit: Edit, side: Side, by: number): void {
  const { canvas } = edit;
  const [width, height] = side === "W" || side === "E" ? [by, 0] : [0, by];
  if (side === "W" || side === "N") moveShapes(edit, canvas.children, { x: width, y: height });
  const { right, bottom } = canvas.bounds;
  edit.resizeCanvas(new Bounds(0, 0, right + width, bottom + height));
}

/** Whether the strip at the side is empty and the canvas large enough without it. */
export function canShrink({ bounds, children }: Canvas, side: Side): boolean {
  const rest = {
    N: new Bounds(0, sizeStep, bounds.right, bounds.bottom),
    W: new Bounds(sizeStep, 0, bounds.right, bounds.bottom),
    E: new Bounds(0, 0, bounds.right - sizeStep, bounds.bottom),
    S: new Bounds(0, 0, bounds.right, bounds.bottom - sizeStep),
  }[side];
  const isLarge = side === "N" || side === "S" ? rest.height > min.height : rest.width > min.width;
  return (
    isLarge &&
    children.every((shape) => {
      const { upperLeft, lowerRight } = shape.absoluteBounds;
      return rest.isIncluded(upperLeft) && rest.isIncluded(lowerRight);
    })
  );
}
