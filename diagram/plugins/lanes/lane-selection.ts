import type { Point } from "#diagram/core";
import { Node, type Shape } from "#diagram/shapes";
import { bandWidth } from "./place-lanes.ts";
import { allLanesIn, getParentPool, isLane, isPool, showsCaption } from "./swimlanes.ts";

/** Replaces lanes by their pool if the pool or all its lanes are selected. */
export function selectWholePools(selection: readonly Shape[]): readonly Shape[] {
  const isWhole = (pool: Node | undefined): pool is Node =>
    pool !== undefined &&
    (selection.includes(pool) || allLanesIn(pool).every((lane) => selection.includes(lane)));
  const pools = new Set(selection.filter(isLane).map(getParentPool).filter(isWhole));
  const others = selection.filter((shape) => !isLane(shape) || !pools.has(getParentPool(shape) as Node));
  return pools.size > 0 ? [...new Set([...others, ...pools])] : selection;
}

/**
 * Whether the point lies in the content area of a pool or lane, which acts like the empty canvas. Pools and lanes are
 * dragged by their caption bands.
 */
export function isLaneBackground(shape: Shape, point: Point): boolean {
  if (!(shape instanceof Node) || !(isLane(shape) || isPool(shape))) return false;
  const isNamed = isPool(shape) || showsCaption(shape);
  return !isNamed || point.x > shape.absoluteXY.x + bandWidth;
}
