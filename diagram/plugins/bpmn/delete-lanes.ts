import { Bounds } from "#diagram/core";
import { type Edit, Node, type Shape } from "#diagram/shapes";
import { contentOf, getLeafLanes, isLane, lanesIn } from "../lanes/swimlanes.ts";
import { resizeNode } from "../shapes/resize-node.ts";

/**
 * Call before deleting lanes: a neighboring lane takes over the space and the remaining content of each. A lane with
 * inner lanes is deleted with all its content.
 */
export function mergeDeletedLanes(edit: Edit, deleted: readonly Shape[]): void {
  for (const lane of deleted.filter((shape) => shape instanceof Node).filter(isLane)) {
    const successor = lanesIn(lane).length === 0 ? findNewLane(lane, deleted) : undefined;
    if (!successor) continue;
    const { left, top, right, bottom } = successor.absoluteBounds;
    const { height } = lane.bounds;
    const isBelow = top > lane.absoluteBounds.top;
    if (successor !== lane.parent) {
      resizeNode(
        edit,
        successor,
        new Bounds(left, isBelow ? top - height : top, right, isBelow ? bottom : bottom + height),
      );
    }
    for (const node of contentOf(lane)) if (!deleted.includes(node)) edit.moveInto(node, successor);
  }
}

/** The lane below, or else above; for an only inner lane, its parent. */
function findNewLane(lane: Node, deleted: readonly Shape[]): Node | undefined {
  const { parent } = lane;
  const stays = (shape: Shape) => !deleted.some((other) => other.contains(shape));
  if (!(parent instanceof Node) || !stays(parent)) return undefined;
  const leaves = getLeafLanes(parent);
  const index = leaves.indexOf(lane);
  const successor = leaves.slice(index).find(stays) ?? leaves.slice(0, index).findLast(stays);
  return successor ?? (isLane(parent) ? parent : undefined);
}
