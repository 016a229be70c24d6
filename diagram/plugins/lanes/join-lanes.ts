import type { Node, Shape } from "#diagram/shapes";
import { allLanesIn, isLane, poolOf } from "./swimlanes.ts";

/** A pool stands in for its lanes when it is selected with some of them, or when all of them are. */
export function joinLanes(selection: readonly Shape[]): readonly Shape[] {
  const isWhole = (pool: Node | undefined): pool is Node =>
    pool !== undefined &&
    (selection.includes(pool) || allLanesIn(pool).every((lane) => selection.includes(lane)));
  const pools = new Set(selection.filter(isLane).map(poolOf).filter(isWhole));
  const others = selection.filter((shape) => !isLane(shape) || !pools.has(poolOf(shape) as Node));
  return pools.size > 0 ? [...new Set([...others, ...pools])] : selection;
}
