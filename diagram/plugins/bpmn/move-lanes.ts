import type { Bounds, Point } from "#diagram/core";
import type { Edit, Node } from "#diagram/shapes";
import type { LaneState } from "../lanes/lane-state.ts";
import { bandWidth } from "../lanes/place-lanes.ts";
import { contentOf } from "../lanes/swimlanes.ts";
import { moveLaneEdges } from "./move-lane-edges.ts";

/** The new bounds of a pool or a lane. */
export interface LanePlacement {
  readonly lane: LaneState;
  /** Relative to the parent. */
  readonly bounds: Bounds;
  /**
   * Whether the content moves with the lane, is scaled with it, or keeps its canvas position. Edges between relocated
   * content and the rest are routed again.
   */
  readonly content: "follows" | "stretches" | "stays" | "relocated";
}

/** A lane's canvas bounds before and after a move. */
export interface LaneMove extends LanePlacement {
  readonly from: Bounds;
  readonly to: Bounds;
}

/** Sets the bounds of lanes, and moves their content and the bend points over them. */
export function moveLanes(edit: Edit, placements: readonly LanePlacement[]): void {
  if (placements.every(({ lane, bounds }) => isNear(lane.node.bounds, bounds))) return;
  const starts = placements.map(({ lane }) => lane.node.absoluteBounds);
  const origins = new Map(
    placements.flatMap(({ lane }) => contentOf(lane.node)).map((node) => [node, node.absoluteXY]),
  );
  for (const { lane, bounds } of placements) edit.setBounds(lane.node, bounds);
  const moves = placements.map((placement, index): LaneMove => {
    const to = placement.lane.node.absoluteBounds;
    return { ...placement, from: starts[index] ?? to, to };
  });
  for (const move of moves) {
    for (const node of contentOf(move.lane.node)) edit.moveBy(node, shiftOf(node, move));
  }
  moveLaneEdges(edit, moves, origins);
}

/** Ignores rounding errors. */
const isNear = (a: Bounds, b: Bounds): boolean =>
  Math.abs(a.left - b.left) + Math.abs(a.top - b.top) < 1e-6 &&
  Math.abs(a.right - b.right) + Math.abs(a.bottom - b.bottom) < 1e-6;

/** The offset of a point within its lane. */
function shiftOf({ bounds }: Node, { lane, content, from, to }: LaneMove): Point {
  if (content === "relocated") return { x: (lane.depthBefore - lane.depth) * bandWidth, y: 0 };
  const { y } = bounds.center;
  // Whole units, so that flows to nodes added later can be straight.
  const stretch = Math.round((y * to.height) / from.height - y);
  const down = { follows: 0, stays: from.top - to.top, stretches: stretch };
  return { x: from.left - to.left, y: down[content] };
}
