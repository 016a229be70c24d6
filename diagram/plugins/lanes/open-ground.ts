import type { Point } from "#diagram/core";
import { Node, type Shape } from "#diagram/shapes";
import { showsCaption } from "./captions.ts";
import { bandWidth } from "./place-lanes.ts";
import { isLane, isPool } from "./swimlanes.ts";

/**
 * Whether the point of a pool or lane is one where shapes stand, as on the bare canvas. By their names they are taken
 * and moved.
 */
export function isOpenGround(shape: Shape, point: Point): boolean {
  if (!(shape instanceof Node) || !(isLane(shape) || isPool(shape))) return false;
  const isNamed = isPool(shape) || showsCaption(shape);
  return !isNamed || point.x > shape.origin.x + bandWidth;
}
