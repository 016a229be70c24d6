import { Bounds, type Point } from "#diagram/core";
import { type Edge, type Edit, getAbsoluteReferencePoint, Node, type Shape } from "#diagram/shapes";
import { simplifyLine } from "./edge-line.ts";
import { route } from "./route-edge.ts";
import { sideTowards } from "./route-end.ts";

/** A segment whose ends differ by less than this on one axis counts as horizontal or vertical. */
const tolerance = 3;

/** The points at which the source end and the target end of an edge aim. */
type Aims = readonly [Point, Point];

/** Call before moving or resizing nodes, and pass the result to `layoutEdges` afterwards. */
export function recordAims(edit: Edit, edges: Iterable<Edge>): Map<Edge, Aims> {
  edit.settle();
  return new Map(Array.from(edges, (edge) => [edge, aimsOf(edge)]));
}

/**
 * Updates edges of which one end has moved: straight segments stay straight, redundant bend points are removed, and
 * an edge that would be slanted or run through its own nodes is routed again.
 */
export function layoutEdges(edit: Edit, aimsBefore: ReadonlyMap<Edge, Aims>): void {
  edit.settle();
  for (const [edge, before] of aimsBefore) {
    if (!edge.parent) continue;
    const now = aimsOf(edge);
    const oldBends = simplifyLine([before[0], ...edge.points.slice(1, -1), before[1]]).slice(1, -1);
    const bends = keepStraight(keepStraight(oldBends, 0, before[0], now[0]), -1, before[1], now[1]);
    const needed = simplifyLine([now[0], ...bends, now[1]]).slice(1, -1);
    if (edge.points.length > 2) edit.bend(edge, needed);

    const needsRoute =
      needed.length === 0
        ? isStraight(...before)
        : isTooClose(edge, needed, isStraight(...now)) ||
          entersHost(edge.getSource(), now[0], needed[0]) ||
          changesSide([before[0], oldBends[0]], [now[0], needed[0]]) ||
          changesSide([before[1], oldBends.at(-1)], [now[1], needed.at(-1)]);
    if (needsRoute) route(edit, edge);
  }
}

const aimsOf = ({ dockers }: Edge): Aims => [
  getAbsoluteReferencePoint(dockers[0]),
  getAbsoluteReferencePoint(dockers.at(-1) ?? dockers[0]),
];

const isStraight = (a: Point, b: Point) => Math.abs(a.x - b.x) < tolerance || Math.abs(a.y - b.y) < tolerance;

/** Moves a bend point that was above, below or beside the end next to it. */
function keepStraight(bends: readonly Point[], index: number, before: Point, now: Point): readonly Point[] {
  const bend = bends.at(index);
  if (!bend) return bends;
  return bends.with(index, {
    x: Math.abs(bend.x - before.x) < tolerance ? now.x : bend.x,
    y: Math.abs(bend.y - before.y) < tolerance ? now.y : bend.y,
  });
}

/**
 * The arrowhead at the target needs more room. An edge that could be straight was bent on purpose, and keeps its
 * bends until a shape covers one.
 */
export function isTooClose(edge: Edge, bends: readonly Point[], isDetour: boolean): boolean {
  const isNear = (shape: Shape | undefined, room: number) =>
    bends.some((bend) => shape?.absoluteBounds.isIncluded(bend, isDetour ? 0 : room));
  return isNear(edge.getSource(), 5) || isNear(edge.getTarget(), 20);
}

/** Whether a line from a node on another one's border leads into that one. */
function entersHost(node: Shape | undefined, from: Point, to: Point | undefined): boolean {
  const host = node instanceof Node ? node.dock?.shape : undefined;
  return to !== undefined && host?.absoluteBounds.widen(-5).intersects(Bounds.around([from, to])) === true;
}

/** Whether a straight segment now meets its shape at another side. */
function changesSide(before: [Point, Point | undefined], now: [Point, Point | undefined]): boolean {
  const [[from, to], [start, next]] = [before, now];
  return (
    to !== undefined &&
    next !== undefined &&
    isStraight(from, to) &&
    sideTowards(start, next) !== sideTowards(from, to)
  );
}
