/*
 * Edges that aren't drawn get aims for their ends and, where both ends are nodes with boxes, new
 * bends. Flows between flow nodes go around the shapes of the source's scope, using an obstacle
 * index that is built on first use and shared by later edges; the rest run vertically. Node boxes
 * must be final beforehand, since aims, bends and obstacles are computed from them.
 */
import { bottom, center, right } from "../model/geometry.ts";
import { isFlowNode } from "../model/stencils.ts";
import type { EdgePiece, NodePiece } from "./piece.ts";
import { type Plan, scopeOf } from "./plan.ts";
import { routeFlow, routeVertically, type Side } from "./route.ts";
import { SpatialIndex } from "./spatial-index.ts";

/** Length of a line with an unconnected end. */
const looseLength = 50;

/** Routes the edges that have no waypoints in the file. */
export function routeMissing(plan: Plan): void {
  const missing = plan.edges.filter(({ isDrawn }) => !isDrawn);
  if (missing.length === 0) return;
  const indexes = new Map<NodePiece | undefined, SpatialIndex>();
  const obstaclesIn = (scope: NodePiece | undefined): SpatialIndex => {
    const known = indexes.get(scope);
    if (known) return known;
    // The index must hold the nodes' own box objects: route costs recognize the two ends by
    // identity, so copies would count as obstacles.
    const boxes = plan
      .stepsOf(scope)
      .flatMap(({ box, kind, host }) => (kind !== "Group" && !host && box) || []);
    const obstacles = new SpatialIndex(boxes);
    indexes.set(scope, obstacles);
    return obstacles;
  };
  for (const edge of missing) route(edge, obstaclesIn);
}

function route(edge: EdgePiece, obstaclesIn: (scope: NodePiece | undefined) => SpatialIndex): void {
  const [source, target] = [edge.source.piece, edge.target.piece];
  for (const [end, other, side] of [
    [edge.source, target, -1],
    [edge.target, source, 1],
  ] as const) {
    const { piece } = end;
    if (piece?.isNode && piece.box) end.aim = { x: piece.box.width / 2, y: piece.box.height / 2 };
    else if (!piece && other?.isNode && other.box) {
      const { x, y } = center(other.box);
      // A loose source lies left of its target, a loose target right of its source. Beside a box
      // from 100 to 200, the loose target is at 250.
      end.aim = { x: x + side * (other.box.width / 2 + looseLength), y };
    }
  }
  if (!source?.isNode || !target?.isNode || !source.box || !target.box) return;
  edge.bends =
    isFlowNode(source.kind) && isFlowNode(target.kind) && edge.kind !== "MessageFlow"
      ? routeFlow(source.box, target.box, obstaclesIn(scopeOf(source)), sideOf(source))
      : routeVertically(source.box, target.box);
}

/** Flows lead away from the activity that an event sits on. */
function sideOf({ box, host }: NodePiece): Side {
  if (!box || !host?.box) return "right";
  const { x, y } = center(box);
  // Tested before the right border, so an event on the bottom right corner leads down.
  if (Math.abs(y - bottom(host.box)) < 5) return "below";
  return Math.abs(x - right(host.box)) < 5 ? "right" : "above";
}
