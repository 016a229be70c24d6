import { add, isOnSegment, type Point, type SideWeights } from "#diagram/core";
import { aim, type Docker, Edge, type Edit, Node, type Shape } from "#diagram/shapes";
import { type RouteEnd, routeAtRightAngles } from "./right-angled-route.ts";

/** Edges that run at right angles; all others stay as they were drawn. */
const rightAngled = new Set(["SequenceFlow", "MessageFlow"]);

/** How far off a line may be and still count as upright or level. */
const slack = 3;

/**
 * For edges between a shape that was moved or resized and others that stayed: segments that were straight stay
 * straight, needless bend points go, and what became crooked gets a new route.
 */
export function followMove(edit: Edit, edges: Iterable<Edge>): void {
  edit.settle();
  for (const edge of edges) {
    const dockers = edit.changes.before(edge, "dockers");
    const [oldStart, oldEnd] = [aimBefore(edit, dockers[0]), aimBefore(edit, dockers.at(-1) ?? dockers[0])];
    const [start, end] = [aim(edge.dockers[0]), aim(edge.dockers.at(-1) ?? edge.dockers[0])];
    const bends = edge.points.slice(1, -1);
    const [first, last] = [bends[0], bends.at(-1)];
    if (first) bends[0] = keepStraight(first, oldStart, start);
    if (last) bends[bends.length - 1] = keepStraight(bends.at(-1) ?? last, oldEnd, end);
    const needed = withoutNeedless([start, ...bends, end]);
    if (bends.length > 0) edit.bend(edge, needed);

    const wasStraight = Math.abs(oldStart.x - oldEnd.x) < slack || Math.abs(oldStart.y - oldEnd.y) < slack;
    if (needed.length === 0 ? wasStraight : needed.some((bend) => isTooClose(edge, bend))) route(edit, edge);
  }
}

/** Gives an edge between two nodes a right-angled route, if it needs one and there is room. */
export function route(edit: Edit, edge: Edge): void {
  const { source, target } = edge;
  if (!rightAngled.has(edge.stencil.localId) || !(source instanceof Node) || !(target instanceof Node))
    return;
  const corners = routeAtRightAngles(
    routeEnd(edit, edge, source, edge.dockers[0], "out"),
    routeEnd(edit, edge, target, edge.dockers.at(-1) ?? edge.dockers[0], "in"),
  );
  if (corners) edit.bend(edge, corners);
}

/** The point at which the docker aimed before the edit. */
const aimBefore = (edit: Edit, { point, dock }: Docker): Point =>
  dock ? add(edit.boundsBefore(dock.shape).upperLeft, dock.reference) : point;

const keepStraight = (bend: Point, before: Point, now: Point): Point => ({
  x: Math.abs(bend.x - before.x) < slack ? now.x : bend.x,
  y: Math.abs(bend.y - before.y) < slack ? now.y : bend.y,
});

/** The bend points that don't lie on the line between their neighbours. */
export function withoutNeedless(points: readonly Point[]): Point[] {
  const kept = points.slice(0, 1);
  for (const [index, point] of points.entries()) {
    const [before, after] = [kept.at(-1), points[index + 1]];
    if (index > 0 && before && after && !isOnSegment(point, before, after)) kept.push(point);
  }
  return kept.slice(1);
}

/** The arrow head at the target needs more room. */
function isTooClose({ source, target }: Edge, bend: Point): boolean {
  const isNear = (shape: Shape | undefined, room: number) =>
    shape?.absoluteBounds.contains(bend, room) ?? false;
  return isNear(source, 5) || isNear(target, 20);
}

function routeEnd(edit: Edit, edge: Edge, node: Node, docker: Docker, direction: "in" | "out"): RouteEnd {
  const weights = { ...edit.rules.sideWeights(node.stencil, edge.stencil, direction) };
  for (const side of ["t", "r", "b", "l"] as const) if (isTaken(node, side, direction)) weights[side] = 0;
  return { bounds: node.absoluteBounds, aim: aim(docker), weights };
}

/** Whether an edge already runs the other way at that side. */
function isTaken(node: Node, side: keyof SideWeights, direction: "in" | "out"): boolean {
  const others = direction === "out" ? node.incoming : node.outgoing;
  return others.some((edge) => {
    if (!(edge instanceof Edge)) return false;
    const points = direction === "out" ? edge.points.toReversed() : edge.points;
    const [at, next] = [points[0], points[1]];
    if (!at || !next) return false;
    const isUpright = Math.abs(next.x - at.x) < 2;
    const isLevel = Math.abs(next.y - at.y) < 2;
    return {
      t: isUpright && next.y < at.y,
      r: isLevel && next.x > at.x,
      b: isUpright && next.y > at.y,
      l: isLevel && next.x < at.x,
    }[side];
  });
}
