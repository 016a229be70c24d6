import { add, type Point, samePoint, subtract } from "#diagram/core";
import { type AbstractShape, Edge, type Edit, Node } from "#diagram/shapes";
import { route } from "../edges/route-edge.ts";
import type { Journey } from "./move-lanes.ts";
import { contentOf } from "./swimlanes.ts";

/** Something that stands in a lane, and how far it has moved on the canvas. */
interface Rider {
  readonly by: Point;
  readonly way: Journey["content"];
}

/**
 * Leads edges along when lanes have moved. Their bend points go with the lanes that they lie over, so that lines
 * which ran at right angles still do.
 *
 * @param origins where the content of the lanes was before
 */
export function leadEdges(edit: Edit, journeys: readonly Journey[], origins: ReadonlyMap<Node, Point>): void {
  const riders = new Map<AbstractShape, Rider>();
  for (const { lane, content } of journeys) {
    for (const node of contentOf(lane.node)) {
      riders.set(node, { by: subtract(node.origin, origins.get(node) ?? node.origin), way: content });
    }
  }
  const riderWith = (shape: AbstractShape | undefined): Rider | undefined =>
    shape && (riders.get(shape) ?? (shape instanceof Node ? riderWith(shape.parent) : undefined));

  const goWithLane = movesOver(edit, journeys);
  const uprooted: Edge[] = [];
  for (const edge of edgesOf(riders.keys())) {
    const [source, target] = [riderWith(edge.source), riderWith(edge.target)];
    if (source && target && areRigid(source, target)) moveLine(edit, edge, (point) => add(point, source.by));
    else if (source?.way === "uprooted" || target?.way === "uprooted") uprooted.push(edge);
    else moveLine(edit, edge, goWithLane);
  }
  for (const edge of uprooted) route(edit, edge);
}

const areRigid = (a: Rider, b: Rider) => a === b || (a.way !== "stretches" && samePoint(a.by, b.by));

function edgesOf(shapes: Iterable<AbstractShape>): Set<Edge> {
  const edges = new Set<Edge>();
  for (const shape of shapes) {
    for (const each of [shape, ...shape.descendants()]) {
      if (!(each instanceof Node)) continue;
      for (const other of [...each.incoming, ...each.outgoing]) if (other instanceof Edge) edges.add(other);
    }
  }
  return edges;
}

/** Moves the bend points and free ends of an edge. */
function moveLine(edit: Edit, edge: Edge, move: (point: Point) => Point): void {
  const { points, source, target } = edge;
  const moved = points.map(move);
  if (moved.every((point, index) => samePoint(point, points[index] ?? point))) return;
  const [first, last] = [moved[0], moved.at(-1)];
  edit.bend(edge, moved.slice(1, -1));
  if (first && !source) edit.moveEnd(edge, "source", first);
  if (last && !target) edit.moveEnd(edge, "target", last);
}

/** Takes points of the canvas to where the lane under them has taken what stands there. */
function movesOver(edit: Edit, journeys: readonly Journey[]): (point: Point) => Point {
  const parts = journeys
    .filter(({ lane, content }) => lane.lanes.length === 0 && content !== "uprooted")
    .map(({ lane, content, from, to }) => {
      const { top, bottom } = lane.change === "resized" ? edit.boundsBefore(lane.node) : from;
      const scale = content === "stretches" ? to.height / from.height : 1;
      const start = content === "stays" ? from.top : to.top;
      // In the same steps as what stands in the lane, so that lines stay level.
      const move = (y: number) => start + y - from.top + Math.round((y - from.top) * (scale - 1));
      return { top, bottom, move };
    });
  return ({ x, y }) => ({
    x,
    y: parts.find(({ top, bottom }) => y >= top && y <= bottom)?.move(y) ?? y,
  });
}
