import {
  add,
  getDistancePointToPoint,
  getPointOfIntersectionPointLine,
  type Point,
  type Rules,
  subtract,
} from "#diagram/core";
import { Edge, type Edit, type Node, type Parent, provideId } from "#diagram/shapes";
import { dockingPoint } from "./connect-shapes.ts";
import { makeSpace } from "./make-space.ts";

/** The minimum length of the flow on each side of an inserted node. */
const gap = 50;

/** Whether the node, placed in the container, could be inserted into the edge. A node that has edges can't. */
export function canSplitEdge(rules: Rules, edge: Edge, node: Node, container: Parent): boolean {
  const [source, target] = [edge.getSource(), edge.getTarget()];
  if (!source || !target) return false;
  if (node.getAllDockedShapes().some((other) => other instanceof Edge)) return false;
  const placed = { stencil: node.stencil, parent: container, children: [] };
  return (
    rules.canConnect({ edge, source, target: placed }) && rules.canConnect({ edge, source: placed, target })
  );
}

/** Inserts the node into an edge, which then ends at it. A new edge leads to the old target. */
export function splitEdge(edit: Edit, edge: Edge, node: Node): void {
  // Making room can route the edge again, around the node.
  const { points, dockers } = edge;
  const [source, target] = [dockers[0].dock, dockers.at(-1)?.dock];
  const { index, start, end, foot } = nearestSegment(edge, node);
  edit.moveBy(node, subtract(foot, node.absoluteBounds.center));
  const runsRight = start.x < end.x && Math.abs(start.y - end.y) < 1;
  const length = runsRight ? spread(edit, node, start.x, end.x) : 0;
  const moved = (point: Point) => (point.x >= end.x - 1 ? add(point, { x: length, y: 0 }) : point);

  const onward = new Edge(provideId(), edge.stencil);
  edit.add(onward, edit.canvas, edit.canvas.children.indexOf(edge) + 1);
  edit.dock(onward, "source", node, dockingPoint(node));
  edit.dock(onward, "target", target?.shape, target?.referencePoint);
  edit.bend(onward, points.slice(index + 1, -1).map(moved));
  edit.dock(edge, "source", source?.shape, source?.referencePoint);
  edit.dock(edge, "target", node, dockingPoint(node));
  edit.bend(edge, points.slice(1, index + 1));
}

/** Makes room for the node on a rightward line by shifting everything after it. */
function spread(edit: Edit, node: Node, start: number, end: number): number {
  const { left, width } = node.absoluteBounds;
  const missing = Math.max(0, Math.ceil(width + 2 * gap - (end - start)));
  if (missing > 0) makeSpace(edit, node, end - 1, missing);
  const last = end + missing - gap - width;
  edit.moveBy(node, { x: Math.round(Math.max(start + gap, Math.min(left, last))) - left, y: 0 });
  return missing;
}

/** The part of the edge's line that is nearest to the middle of the node, and the point there. */
function nearestSegment({ points }: Edge, node: Node) {
  const { center } = node.absoluteBounds;
  const segments = points.slice(1).map((end, index) => {
    const start = points[index] ?? end;
    const nearerEnd =
      getDistancePointToPoint(start, center) < getDistancePointToPoint(end, center) ? start : end;
    return {
      index,
      start,
      end,
      foot: getPointOfIntersectionPointLine(start, end, center, true) ?? nearerEnd,
    };
  });
  return segments.reduce((best, each) =>
    getDistancePointToPoint(each.foot, center) < getDistancePointToPoint(best.foot, center) ? each : best,
  );
}
