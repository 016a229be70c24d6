import type { Point } from "#diagram/core";
import { Node, type Shape } from "#diagram/shapes";
import { showsCaption } from "./captions.ts";
import { bandWidth } from "./place-lanes.ts";
import { allLanesIn, isLane, isPool, poolOf } from "./swimlanes.ts";

/** A pool stands in for its lanes when it is selected with some of them, or when all of them are. */
export function selectWholePools(selection: readonly Shape[]): readonly Shape[] {
  const isWhole = (pool: Node | undefined): pool is Node =>
    pool !== undefined &&
    (selection.includes(pool) || allLanesIn(pool).every((lane) => selection.includes(lane)));
  const pools = new Set(selection.filter(isLane).map(poolOf).filter(isWhole));
  const others = selection.filter((shape) => !isLane(shape) || !pools.has(poolOf(shape) as Node));
  return pools.size > 0 ? [...new Set([...others, ...pools])] : selection;
}

/**
 * Whether the point of a pool or lane is one where shapes stand, as on the bare canvas. By their names they are taken
 * and moved.
 */
export function isLaneBackground(shape: Shape, point: Point): boolean {
  if (!(shape instanceof Node) || !(isLane(shape) || isPool(shape))) return false;
  const isNamed = isPool(shape) || showsCaption(shape);
  return !isNamed || point.x > shape.origin.x + bandWidth;
}
