import { Bounds, CONFIG } from "#diagram/core";
import type { Canvas, Edit } from "#diagram/shapes";
import { moveShapes } from "../shapes/move-shapes.ts";

/** A side of the canvas: its top, left, right or bottom. */
export type Side = "N" | "W" | "E" | "S";

/** Adds a strip at a side, or takes one away. All shapes keep their places relative to each other. */
export function resizeCanvas(edit: Edit, side: Side, by: number): void {
  const { canvas } = edit;
  const [width, height] = side === "W" || side === "E" ? [by, 0] : [0, by];
  if (side === "W" || side === "N") moveShapes(edit, canvas.children, { x: width, y: height });
  const { right, bottom } = canvas.bounds;
  edit.resizeCanvas(new Bounds(0, 0, right + width, bottom + height));
}

/** Whether the canvas stays large enough. Shapes may end up beyond it, and undo brings them back. */
export const canShrink = ({ bounds: { width, height } }: Canvas, side: Side): boolean =>
  side === "N" || side === "S"
    ? height - CONFIG.CANVAS_RESIZE_INTERVAL > CONFIG.CANVAS_MIN_HEIGHT
    : width - CONFIG.CANVAS_RESIZE_INTERVAL > CONFIG.CANVAS_MIN_WIDTH;
