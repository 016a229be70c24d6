import type { Point } from "#diagram/core";
import { longSide, type RouteEnd } from "./route-end.ts";

interface StraightWay {
  readonly line: readonly [Point, Point];
  /** Whether people would draw it even where there is room for corners. */
  readonly isNatural: boolean;
}

/** A line without corners between shapes that face each other, if the edge can aim at other points on them. */
export function findStraightWay(source: RouteEnd, target: RouteEnd): StraightWay | undefined {
  const [a, b] = [source.bounds, target.bounds];
  if (a.right < b.left || b.right < a.left) {
    const y = lineUp(source, target, "y");
    return (
      y && {
        line: [
          { ...source.aim, y: y.at },
          { ...target.aim, y: y.at },
        ],
        isNatural: y.isNatural,
      }
    );
  }
  if (a.bottom < b.top || b.bottom < a.top) {
    const x = lineUp(source, target, "x");
    return (
      x && {
        line: [
          { ...source.aim, x: x.at },
          { ...target.aim, x: x.at },
        ],
        isNatural: x.isNatural,
      }
    );
  }
  return undefined;
}

/** The shape with the shorter side keeps its aim as far as possible. */
function lineUp(source: RouteEnd, target: RouteEnd, axis: "x" | "y") {
  const [start, end, size] =
    axis === "x" ? (["left", "right", "width"] as const) : (["top", "bottom", "height"] as const);
  const low = Math.max(source.reach[start], target.reach[start]);
  const high = Math.min(source.reach[end], target.reach[end]);
  if (low > high) return undefined;
  const [shorter, longer] = source.bounds[size] <= target.bounds[size] ? [source, target] : [target, source];
  const at = Math.max(low, Math.min(shorter.aim[axis], high));
  const isNatural = at === shorter.aim[axis] && (at === longer.aim[axis] || longer.bounds[size] > longSide);
  return { at, isNatural };
}
