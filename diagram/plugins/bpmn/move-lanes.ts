import type { Bounds, Point } from "#diagram/core";
import type { Edit, Node } from "#diagram/shapes";
import type { LaneState } from "./lane-state.ts";
import { moveLaneEdges } from "./move-lane-edges.ts";
import { bandWidth } from "./place-lanes.ts";
import { contentOf } from "./swimlanes.ts";

/** A pool or a lane that gets its place. */
export interface LanePlacement {
  readonly lane: LaneState;
  /** Within what holds it. */
  readonly bounds: Bounds;
  /**
   * What becomes of the content: it follows the lane, stretches with it, or stays where it is on the canvas. Edges
   * between what was uprooted and the rest need new ways.
   */
  readonly content: "follows" | "stretches" | "stays" | "relocated";
}

/** A ride that is over: the lane's place on the canvas before and after. */
export interface LaneMove extends LanePlacement {
  readonly from: Bounds;
  readonly to: Bounds;
}

/** Puts lanes into their places, and takes along what stands in them and the edges over them. */
export function moveLanes(edit: Edit, placements: readonly LanePlacement[]): void {
  if (placements.every(({ lane, bounds }) => isNear(lane.node.bounds, bounds))) return;
  const starts = placements.map(({ lane }) => lane.node.absoluteBounds);
  const origins = new Map(
    placements.flatMap(({ lane }) => contentOf(lane.node)).map((node) => [node, node.origin]),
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

/** Half a rounding error must not count as a move. */
const isNear = (a: Bounds, b: Bounds): boolean =>
  Math.abs(a.left - b.left) + Math.abs(a.top - b.top) < 1e-6 &&
  Math.abs(a.right - b.right) + Math.abs(a.bottom - b.bottom) < 1e-6;

/** By how much something moves within its lane. */
function shiftOf({ bounds }: Node, { lane, content, from, to }: LaneMove): Point {
  if (content === "relocated") return { x: (lane.depthBefore - lane.depth) * bandWidth, y: 0 };
  const { y } = bounds.center;
  // On whole units, so that flows to what is added later can run straight.
  const stretch = Math.round((y * to.height) / from.height - y);
  const down = { follows: 0, stays: from.top - to.top, stretches: stretch };
  return { x: from.left - to.left, y: down[content] };
}
