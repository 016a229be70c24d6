import { add, type Point } from "#diagram/core";
import { aim, type Docker, type Edge, type Edit, type Shape } from "#diagram/shapes";
import { simplifyLine } from "./edge-line.ts";
import { route } from "./route-edge.ts";
import { sideTowards } from "./route-end.ts";

/** How far off a line may be and still count as upright or level. */
const tolerance = 3;

/**
 * For edges between a shape that was moved or resized and others that stayed: segments that were straight stay
 * straight, needless bend points go, and what became crooked gets a new route.
 */
export function layoutEdges(edit: Edit, edges: Iterable<Edge>): void {
  edit.settle();
  for (const edge of edges) {
    const dockers = edit.changes.before(edge, "dockers");
    const before = [aimBefore(edit, dockers[0]), aimBefore(edit, dockers.at(-1) ?? dockers[0])] as const;
    const now = [aim(edge.dockers[0]), aim(edge.dockers.at(-1) ?? edge.dockers[0])] as const;
    const course = edge.points.slice(1, -1);
    const bends = keepStraight(keepStraight(course, 0, before[0], now[0]), -1, before[1], now[1]);
    const needed = simplifyLine([now[0], ...bends, now[1]]).slice(1, -1);
    if (bends.length > 0) edit.bend(edge, needed);

    const needsRoute =
      needed.length === 0
        ? isStraight(...before)
        : isTooClose(edge, needed, isStraight(...now)) ||
          changesSide([before[0], course[0]], [now[0], needed[0]]) ||
          changesSide([before[1], course.at(-1)], [now[1], needed.at(-1)]);
    if (needsRoute) route(edit, edge);
  }
}

/** The point at which the docker aimed before the edit. */
const aimBefore = (edit: Edit, { point, dock }: Docker): Point =>
  dock ? add(edit.boundsBefore(dock.shape).upperLeft, dock.reference) : point;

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
 * The arrow head at the target needs more room. An edge that could run straight was led around something: it keeps
 * its course until a shape covers that.
 */
function isTooClose({ source, target }: Edge, bends: readonly Point[], isDetour: boolean): boolean {
  const isNear = (shape: Shape | undefined, room: number) =>
    bends.some((bend) => shape?.absoluteBounds.contains(bend, isDetour ? 0 : room));
  return isNear(source, 5) || isNear(target, 20);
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
