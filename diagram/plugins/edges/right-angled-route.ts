import type { Bounds, Point, SideWeights } from "#diagram/core";

type Side = keyof SideWeights;

/** One end of an edge that wants a route. */
export interface RouteEnd {
  /** Of the shape at which the edge ends. */
  readonly bounds: Bounds;
  /** The point on the shape at which the edge aims. */
  readonly aim: Point;
  /** How much the edge likes each side of the shape; 0 for a side that another edge takes up the wrong way. */
  readonly weights: SideWeights;
}

interface Route {
  readonly corners: readonly Point[];
  readonly weight: number;
}

/** Room that routes keep from the source, and from the target with its arrow head. */
const room = { source: 5, target: 20 };

/**
 * The corners of an edge with one or two right angles, by the sides that it likes most. Nothing if the edge can
 * run straight, or if the shapes are too close.
 */
export function routeAtRightAngles(source: RouteEnd, target: RouteEnd): readonly Point[] | undefined {
  const [p, q] = [source.aim, target.aim];
  if (Math.abs(p.x - q.x) < 1 || Math.abs(p.y - q.y) < 1) return undefined;
  const [a, b] = [source.bounds.center, target.bounds.center];
  const halfway = {
    x: gapMiddle(a.x < b.x, source.bounds, target.bounds, "right", "left"),
    y: gapMiddle(a.y < b.y, source.bounds, target.bounds, "bottom", "top"),
  };
  const [nearSource, nearTarget] = [source.bounds.widen(room.source), target.bounds.widen(room.target)];
  const isFree = (point: Point) => !nearSource.contains(point) && !nearTarget.contains(point);
  const weight = (leaving: Side, entering: Side) =>
    source.weights[leaving] === 0 || target.weights[entering] === 0
      ? 0
      : source.weights[leaving] + target.weights[entering];

  const [right, down] = [a.x < b.x, a.y < b.y];
  const routes: (Route | false)[] = [
    isFree({ x: b.x, y: a.y }) && {
      corners: [{ x: q.x, y: p.y }],
      weight: weight(right ? "r" : "l", down ? "t" : "b"),
    },
    isFree({ x: a.x, y: b.y }) && {
      corners: [{ x: p.x, y: q.y }],
      weight: weight(down ? "b" : "t", right ? "l" : "r"),
    },
    !nearSource.contains({ x: halfway.x, y: a.y }) &&
      !nearTarget.contains({ x: halfway.x, y: b.y }) && {
        corners: [
          { x: halfway.x, y: p.y },
          { x: halfway.x, y: q.y },
        ],
        weight: a.x > b.x ? weight("l", "r") : weight("r", "l"),
      },
    !nearSource.contains({ x: a.x, y: halfway.y }) &&
      !nearTarget.contains({ x: b.x, y: halfway.y }) && {
        corners: [
          { x: p.x, y: halfway.y },
          { x: q.x, y: halfway.y },
        ],
        weight: a.y > b.y ? weight("t", "b") : weight("b", "t"),
      },
  ];
  // Of equal routes the last one is the calmest.
  return routes
    .filter((route) => route !== false)
    .reduce<Route | undefined>(
      (best, route) => (best && best.weight > route.weight ? best : route),
      undefined,
    )?.corners;
}

type Edge = "left" | "right" | "top" | "bottom";

const gapMiddle = (isAhead: boolean, a: Bounds, b: Bounds, far: Edge, near: Edge): number =>
  isAhead ? (a[far] + b[near]) / 2 : (b[far] + a[near]) / 2;
