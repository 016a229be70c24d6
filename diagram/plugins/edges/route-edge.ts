import { add, Bounds, distance, type Point } from "#diagram/core";
import { aim, type Docker, Edge, type EdgeEnd, type Edit, magnetsOf, Node } from "#diagram/shapes";
import { drawLine } from "./edge-line.ts";
import { routeAtRightAngles } from "./right-angled-route.ts";
import { allSides, longSide, type RouteEnd, type Side, sideTowards } from "./route-end.ts";
import { surroundingsOf } from "./surroundings.ts";

/** Edges that run at right angles; all others stay as they are drawn. */
const rightAngled = new Set(["SequenceFlow", "MessageFlow"]);

const isRightAngled = ({ stencil }: Edge): boolean => rightAngled.has(stencil.localId);

/**
 * Gives an edge between two nodes a right-angled route, if it wants one and there is room. It may then aim at other
 * points on them.
 *
 * @param placed the end that the user has just put where it is
 */
export function route(edit: Edit, edge: Edge, placed?: EdgeEnd): void {
  const { source, target } = edge;
  if (!isRightAngled(edge) || !(source instanceof Node) || !(target instanceof Node)) return;
  const [startAim, endAim] = aimsOf(edge, source, target, placed);
  layOut(edit, edge, endAt(edit, edge, source, startAim, "out"), endAt(edit, edge, target, endAim, "in"));
}

/** Leads an edge that is being drawn to a point where nothing is. */
export function routeTo(edit: Edit, edge: Edge, point: Point): void {
  edit.moveEnd(edge, "target", point);
  const { source } = edge;
  if (!isRightAngled(edge) || !(source instanceof Node)) return;
  const place = Bounds.around([point]);
  layOut(edit, edge, endAt(edit, edge, source, aim(edge.dockers[0]), "out"), {
    bounds: place,
    aim: point,
    reach: place,
    sides: allSides,
    weights: { t: 1, r: 1, b: 1, l: 1 },
  });
}

function layOut(edit: Edit, edge: Edge, source: RouteEnd, target: RouteEnd): void {
  const around = surroundingsOf(edit.canvas, edge, source.bounds.include(target.bounds));
  const line = routeAtRightAngles(source, target, around);
  if (line) drawLine(edit, edge, line);
}

/**
 * Where the edge aims now. To be straight, it may aim beside the usual place at one of the shapes: then it starts
 * afresh from there.
 */
function aimsOf({ dockers }: Edge, source: Node, target: Node, placed?: EdgeEnd): [Point, Point] {
  const [first, last] = [dockers[0], dockers.at(-1) ?? dockers[0]];
  const isUsual = (node: Node, { dock }: Docker) =>
    magnetsOf(node).some((magnet) => dock && distance(magnet, dock.reference) < 1);
  const [isFirstUsual, isLastUsual] = [isUsual(source, first), isUsual(target, last)];
  const usual = (node: Node) => add(node.origin, magnetsOf(node)[0]);
  const isFresh = dockers.length === 2 && isFirstUsual !== isLastUsual;
  return [
    isFresh && !isFirstUsual && placed !== "source" ? usual(source) : aim(first),
    isFresh && !isLastUsual && placed !== "target" ? usual(target) : aim(last),
  ];
}

function endAt(edit: Edit, edge: Edge, node: Node, place: Point, direction: "in" | "out"): RouteEnd {
  const bounds = node.absoluteBounds;
  const weights = { ...edit.rules.sideWeights(node.stencil, edge.stencil, direction) };
  const chosen = allSides.filter((side) => liesAt(place, bounds, side));
  const isFree = chosen.length === 0;
  if (isFree) for (const side of takenSides(edge, node, direction)) weights[side] = 0;
  return { bounds, aim: place, reach: reachOf(node, place), sides: isFree ? allSides : chosen, weights };
}

/** Whether the point lies at a side of the box: an edge that aims there has to leave by it. */
const liesAt = ({ x, y }: Point, { left, top, right, bottom }: Bounds, side: Side): boolean =>
  ({ t: y - top, r: right - x, b: bottom - y, l: x - left })[side] < 2;

/** How far from their corners edges meet boxes. */
const cornerRoom = 12;

/** Edges aim anywhere at a box, but at one point only of a figure without straight sides. */
export function reachOf(node: Node, place: Point): Bounds {
  const box = node.absoluteBounds;
  const { upperLeft, lowerRight } = box.widen(-4);
  const isBox = node.covers(upperLeft) && node.covers(lowerRight);
  return isBox ? box.widen(-cornerRoom) : Bounds.around([place]);
}

/** Where other edges already run the other way. */
function takenSides(edge: Edge, node: Node, direction: "in" | "out"): Side[] {
  const { width, height } = node.bounds;
  const isLong = { t: width > longSide, r: height > longSide, b: width > longSide, l: height > longSide };
  const others = direction === "out" ? node.incoming : node.outgoing;
  return others
    .filter((other) => other instanceof Edge)
    .filter((other) => other !== edge)
    .flatMap(({ points }) => {
      const [at, next] = direction === "out" ? [points.at(-1), points.at(-2)] : points;
      const isStraight = at && next && (Math.abs(next.x - at.x) < 2 || Math.abs(next.y - at.y) < 2);
      return isStraight ? [sideTowards(at, next)] : [];
    })
    .filter((side) => !isLong[side]);
}
