import { Bounds } from "#diagram/core";
import { type Edit, Node, type Shape } from "#diagram/shapes";
import { resizeNode } from "../shapes/resize-node.ts";
import { contentOf, isLane, lanesIn, leavesOf } from "./swimlanes.ts";

/**
 * Makes lanes ready for their deletion: the lane next to each takes over its room, and all in it that isn't deleted
 * too. Lanes with others inside go with everything.
 */
export function clearLanes(edit: Edit, deleted: readonly Shape[]): void {
  for (const lane of deleted.filter((shape) => shape instanceof Node).filter(isLane)) {
    const heir = lanesIn(lane).length === 0 ? heirOf(lane, deleted) : undefined;
    if (!heir) continue;
    const { left, top, right, bottom } = heir.absoluteBounds;
    const { height } = lane.bounds;
    const isBelow = top > lane.absoluteBounds.top;
    if (heir !== lane.parent) {
      resizeNode(
        edit,
        heir,
        new Bounds(left, isBelow ? top - height : top, right, isBelow ? bottom : bottom + height),
      );
    }
    for (const node of contentOf(lane)) if (!deleted.includes(node)) edit.moveInto(node, heir);
  }
}

/** The lane below, or else above; for the only lane in another one, that one. */
function heirOf(lane: Node, deleted: readonly Shape[]): Node | undefined {
  const { parent } = lane;
  const stays = (shape: Shape) => !deleted.some((other) => other.holds(shape));
  if (!(parent instanceof Node) || !stays(parent)) return undefined;
  const leaves = leavesOf(parent);
  const index = leaves.indexOf(lane);
  const heir = leaves.slice(index).find(stays) ?? leaves.slice(0, index).findLast(stays);
  return heir ?? (isLane(parent) ? parent : undefined);
}
