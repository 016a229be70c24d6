import { add, type Point, samePoint, subtract } from "#diagram/core";
import { type AbstractShape, Edge, type Edit, Node } from "#diagram/shapes";
import { contentOf } from "../lanes/swimlanes.ts";
import { isTooClose } from "../routes/layout-edges.ts";
import { route } from "../routes/route-edge.ts";
import type { LaneMove } from "./move-lanes.ts";

/** A node of a lane, and its offset on the canvas. */
interface MovedNode {
  readonly by: Point;
  readonly mode: LaneMove["content"];
}

/**
 * Updates edges after lanes have moved. Bend points move with the lane under them, so orthogonal lines stay
 * orthogonal.
 *
 * @param origins where the content of the lanes was before
 */
export function moveLaneEdges(
  edit: Edit,
  moves: readonly LaneMove[],
  origins: ReadonlyMap<Node, Point>,
): void {
  const movedNodes = new Map<AbstractShape, MovedNode>();
  for (const { lane, content } of moves) {
    for (const node of contentOf(lane.node)) {
      movedNodes.set(node, {
        by: subtract(node.absoluteXY, origins.get(node) ?? node.absoluteXY),
        mode: content,
      });
    }
  }
  const movedAncestor = (shape: AbstractShape | undefined): MovedNode | undefined =>
    shape && (movedNodes.get(shape) ?? (shape instanceof Node ? movedAncestor(shape.parent) : undefined));

  const transform = laneTransform(edit, moves);
  const relocated: Edge[] = [];
  for (const edge of edgesOf(movedNodes.keys())) {
    const [source, target] = [movedAncestor(edge.getSource()), movedAncestor(edge.getTarget())];
    if (source && target && moveTogether(source, target))
      moveLine(edit, edge, (point) => add(point, source.by));
    else if (source?.mode === "relocated" || target?.mode === "relocated") relocated.push(edge);
    else {
      moveLine(edit, edge, transform);
      // Where a lane has become lower, its content may cover or touch a bend that was above it.
      if (isTooClose(edge, edge.points.slice(1, -1), false)) relocated.push(edge);
    }
  }
  for (const edge of relocated) route(edit, edge);
}

const moveTogether = (a: MovedNode, b: MovedNode) =>
  a === b || (a.mode !== "stretches" && samePoint(a.by, b.by));

function edgesOf(shapes: Iterable<AbstractShape>): Set<Edge> {
  const edges = new Set<Edge>();
  for (const shape of shapes) {
    for (const each of [shape, ...shape.getChildShapes(true)]) {
      if (!(each instanceof Node)) continue;
      for (const other of each.getAllDockedShapes()) if (other instanceof Edge) edges.add(other);
    }
  }
  return edges;
}

/** Moves the bend points and free ends of an edge. */
function moveLine(edit: Edit, edge: Edge, move: (point: Point) => Point): void {
  const [points, source, target] = [edge.points, edge.getSource(), edge.getTarget()];
  const moved = points.map(move);
  if (moved.every((point, index) => samePoint(point, points[index] ?? point))) return;
  const [first, last] = [moved[0], moved.at(-1)];
  edit.bend(edge, moved.slice(1, -1));
  if (first && !source) edit.moveEnd(edge, "source", first);
  if (last && !target) edit.moveEnd(edge, "target", last);
}

/** Maps canvas points the way the lane under them has moved its content. */
function laneTransform(edit: Edit, moves: readonly LaneMove[]): (point: Point) => Point {
  const parts = moves
    .filter(({ lane, content }) => lane.lanes.length === 0 && content !== "relocated")
    .map(({ lane, content, from, to }) => {
      const { top, bottom } = lane.change === "resized" ? edit.boundsBefore(lane.node) : from;
      const scale = content === "stretches" ? to.height / from.height : 1;
      const start = content === "stays" ? from.top : to.top;
      // Rounded like the lane's content, so that lines stay horizontal.
      const move = (y: number) => start + y - from.top + Math.round((y - from.top) * (scale - 1));
      return { top, bottom, move };
    });
  return ({ x, y }) => ({
    x,
    y: parts.find(({ top, bottom }) => y >= top && y <= bottom)?.move(y) ?? y,
  });
}
