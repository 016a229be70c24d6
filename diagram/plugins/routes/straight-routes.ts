import type { Point } from "#diagram/core";
import { longSide, type RouteEnd } from "./route-end.ts";

interface StraightRoute {
  readonly line: readonly [Point, Point];
  /** Whether it is preferred even where there is room for corners. */
  readonly isPreferred: boolean;
}

/** Straight lines between facing shapes, reached by moving the reference points. The best comes first. */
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

/** Prefers to keep the reference point of the shape with the shorter side. */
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
