import type { Point } from "#diagram/core";
import { longSide, type RouteEnd } from "./route-end.ts";

interface StraightRoute {
  readonly line: readonly [Point, Point];
  /** Whether people would draw it even where there is room for corners. */
  readonly isPreferred: boolean;
}

/**
 * Lines without corners between shapes that face each other, if the edge can aim at other points on them. The first
 * one is the best.
 */
export function findStraightRoutes(source: RouteEnd, target: RouteEnd): StraightRoute[] {
  const [a, b] = [source.bounds, target.bounds];
  const axis =
    a.right < b.left || b.right < a.left ? "y" : a.bottom < b.top || b.bottom < a.top ? "x" : undefined;
  return axis
    ? lineUp(source, target, axis).map(({ at, isPreferred }) => ({
        line: [
          { ...source.aim, [axis]: at },
          { ...target.aim, [axis]: at },
        ],
        isPreferred,
      }))
    : [];
}

/** The shape with the shorter side keeps its aim as far as possible, or else the other one does. */
function lineUp(source: RouteEnd, target: RouteEnd, axis: "x" | "y") {
  const [start, end, size] =
    axis === "x" ? (["left", "right", "width"] as const) : (["top", "bottom", "height"] as const);
  const low = Math.max(source.aimArea[start], target.aimArea[start]);
  const high = Math.min(source.aimArea[end], target.aimArea[end]);
  if (low > high) return [];
  const [shorter, longer] = source.bounds[size] <= target.bounds[size] ? [source, target] : [target, source];
  const isLong = longer.bounds[size] > longSide;
  return [shorter, longer].map(({ aim }) => {
    const at = Math.max(low, Math.min(aim[axis], high));
    return {
      at,
      isPreferred: isLong ? at === aim[axis] : at === source.aim[axis] && at === target.aim[axis],
    };
  });
}
