import { type AbstractShape, type Edit, Node } from "#diagram/shapes";
import type { Swimlane } from "./place-lanes.ts";
import { isLane, lanesIn } from "./swimlanes.ts";

/** How an edit has changed a pool or a lane. */
export interface LaneState extends Swimlane<LaneState> {
  readonly node: Node;
  readonly change: Change;
  /** Whether it determines the heights around it: it or an inner lane was added, removed or resized. */
  readonly changesHeight: boolean;
  /** Whether it received its first inner lanes. */
  readonly isNewlyDivided: boolean;
  /** The number of caption bands left of its own, now and before the edit. */
  readonly depth: number;
  readonly depthBefore: number;
}

/** Whether it was resized or moved. Changes of its ancestors don't count. */
type Change = "none" | "resized" | "placed";

export function readLanes(edit: Edit, node: Node, change = changeOf(edit, node)): LaneState {
  const lanesBefore = edit.changes.before<AbstractShape, "children">(node, "children").filter(isLane);
  const lanes = lanesIn(node)
    .map((lane) => ({ lane, change: changeOf(edit, lane, change) }))
    .sort((a, b) => orderOf(edit, a.lane, a.change) - orderOf(edit, b.lane, b.change))
    .map((inner) => readLanes(edit, inner.lane, inner.change));
  const hasChangedLanes =
    lanes.length < lanesBefore.length || lanes.some(({ changesHeight }) => changesHeight);
  const isNewlyDivided = lanesBefore.length === 0 && lanes.length > 0;
  const { height } = node.bounds;
  const isFilled = isNewlyDivided && lanes.length === 1 && lanes.every((lane) => lane.height <= height);
  return {
    node,
    change,
    lanes,
    height,
    isFixed: isFilled || (change === "resized" && !hasChangedLanes),
    changesHeight: hasChangedLanes || change === "placed" || hasChanged(edit, node, "height"),
    isNewlyDivided,
    depth: getDepth(node, ({ parent }) => parent),
    depthBefore: getDepth(node, (shape) => edit.changes.before(shape, "parent") ?? shape.parent),
  };
}

/** The inner lanes at any depth, in pre-order. */
export const allLanes = ({ lanes }: LaneState): LaneState[] =>
  lanes.flatMap((lane) => [lane, ...allLanes(lane)]);

/** Whether an existing lane's width or height has changed. */
export const isResized = (edit: Edit, { node, change }: LaneState, side: "width" | "height"): boolean =>
  change === "resized" && hasChanged(edit, node, side);

const hasChanged = (edit: Edit, node: Node, side: "width" | "height") =>
  node.bounds[side] !== boundsBefore(edit, node)[side];

const boundsBefore = (edit: Edit, node: Node) => edit.changes.before<AbstractShape, "bounds">(node, "bounds");

function getDepth(node: Node, parentOf: (node: Node) => AbstractShape | undefined): number {
  const parent = parentOf(node);
  return parent instanceof Node ? getDepth(parent, parentOf) + 1 : 0;
}

function changeOf(edit: Edit, node: Node, outer: Change = "none"): Change {
  const [now, before] = [node.bounds, boundsBefore(edit, node)];
  if (edit.changes.before(node, "parent") !== node.parent) return "placed";
  if (hasChanged(edit, node, "width") || hasChanged(edit, node, "height")) return "resized";
  // The lanes of a resized parent keep their canvas positions.
  const isElsewhere = now.left !== before.left || now.top !== before.top;
  return isLane(node) && isElsewhere && outer !== "resized" ? "placed" : "none";
}

/** A dragged lane swaps with another when its border passes the other's center. */
function orderOf(edit: Edit, lane: Node, change: Change): number {
  const [now, before] = [lane.bounds, boundsBefore(edit, lane)];
  if (change === "resized") return before.center.y;
  if (change === "none" || edit.changes.before(lane, "parent") !== lane.parent) return now.center.y;
  return now.top > before.top ? now.bottom : now.top;
}
