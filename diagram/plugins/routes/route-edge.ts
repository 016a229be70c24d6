import { add, Bounds, getDistancePointToPoint, type Point } from "#diagram/core";
import {
  type Docker,
  Edge,
  type EdgeEnd,
  type Edit,
  getAbsoluteReferencePoint,
  getMagnets,
  Node,
} from "#diagram/shapes";
import { drawLine } from "./edge-line.ts";
import { obstaclesOf } from "./obstacles.ts";
import { routeOrthogonally } from "./orthogonal-route.ts";
import { allSides, longSide, type RouteEnd, type Side, sideTowards } from "./route-end.ts";

/** Only edges whose stencil id contains one of these are routed orthogonally; others stay as drawn. */
const orthogonalStencils = [
  "bpmn1.1#SequenceFlow",
  "bpmn1.1#MessageFlow",
  "bpmn2.0#SequenceFlow",
  "bpmn2.0#MessageFlow",
  "bpmn2.0choreography#SequenceFlow",
  "bpmn2.0choreography#MessageFlow",
  "bpmn2.0conversation#ConversationLink",
  "epc#ControlFlow",
].map((id) => `/stencilset/${id}`);

const isOrthogonal = ({ stencil }: Edge): boolean => orthogonalStencils.some((id) => stencil.id.includes(id));

/**
 * Routes an orthogonal edge between two nodes, if there is room. Its reference points may change.
 *
 * @param placed the end that the user has just placed
 */
export function route(edit: Edit, edge: Edge, placed?: EdgeEnd): void {
  const [source, target] = [edge.getSource(), edge.getTarget()];
  if (!isOrthogonal(edge) || !(source instanceof Node) || !(target instanceof Node)) return;
  const [startAim, endAim] = aimsOf(edge, source, target, placed);
  layOut(edit, edge, endAt(edit, edge, source, startAim, "out"), endAt(edit, edge, target, endAim, "in"));
}

/** Routes an edge that is being drawn to a free point. */
export function routeTo(edit: Edit, edge: Edge, point: Point): void {
  edit.moveEnd(edge, "target", point);
  const source = edge.getSource();
  if (!isOrthogonal(edge) || !(source instanceof Node)) return;
  const place = Bounds.around([point]);
  layOut(edit, edge, endAt(edit, edge, source, getAbsoluteReferencePoint(edge.dockers[0]), "out"), {
    bounds: place,
    aim: point,
    aimArea: place,
    sides: allSides,
    weights: { t: 1, r: 1, b: 1, l: 1 },
  });
}

function layOut(edit: Edit, edge: Edge, source: RouteEnd, target: RouteEnd): void {
  const obstacles = obstaclesOf(edit.canvas, edge, source.bounds.include(target.bounds));
  const line = routeOrthogonally(source, target, obstacles);
  if (line) drawLine(edit, edge, line);
}

/** The edge's current reference points. One that was shifted to make the edge straight is reset to its default. */
function aimsOf({ dockers }: Edge, source: Node, target: Node, placed?: EdgeEnd): [Point, Point] {
  const [first, last] = [dockers[0], dockers.at(-1) ?? dockers[0]];
  const isAtMagnet = (node: Node, { dock }: Docker) =>
    getMagnets(node).some((magnet) => dock && getDistancePointToPoint(magnet, dock.referencePoint) < 1);
  const [isFirstAtMagnet, isLastAtMagnet] = [isAtMagnet(source, first), isAtMagnet(target, last)];
  const defaultAim = (node: Node) => add(node.absoluteXY, getMagnets(node)[0]);
  const resetsAim = dockers.length === 2 && isFirstAtMagnet !== isLastAtMagnet;
  return [
    resetsAim && !isFirstAtMagnet && placed !== "source"
      ? defaultAim(source)
      : getAbsoluteReferencePoint(first),
    resetsAim && !isLastAtMagnet && placed !== "target"
      ? defaultAim(target)
      : getAbsoluteReferencePoint(last),
  ];
}

function endAt(edit: Edit, edge: Edge, node: Node, place: Point, direction: "in" | "out"): RouteEnd {
  const bounds = node.absoluteBounds;
  const weights = { ...edit.rules.getLayoutingRules(node.stencil, edge.stencil, direction) };
  const chosen = allSides.filter((side) => isAtSide(place, bounds, side));
  const isFree = chosen.length === 0;
  if (isFree) for (const side of takenSides(edge, node, direction)) weights[side] = 0;
  return { bounds, aim: place, aimArea: aimAreaOf(node, place), sides: isFree ? allSides : chosen, weights };
}

/** Whether the point lies on a side of the box, which forces the edge to leave by that side. */
const isAtSide = ({ x, y }: Point, { left, top, right, bottom }: Bounds, side: Side): boolean =>
  ({ t: y - top, r: right - x, b: bottom - y, l: x - left })[side] < 2;

/** Minimum distance of an edge's end from a box's corners. */
const cornerMargin = 12;

/** Edges can dock anywhere on a box, but only at one point of other figures. */
export function aimAreaOf(node: Node, place: Point): Bounds {
  const box = node.absoluteBounds;
  const { upperLeft, lowerRight } = box.widen(-4);
  const isBox = node.isPointIncluded(upperLeft) && node.isPointIncluded(lowerRight);
  return isBox ? box.widen(-cornerMargin) : Bounds.around([place]);
}

/** The sides that edges of the opposite direction already use. */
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
