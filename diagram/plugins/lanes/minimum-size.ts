import type { Size } from "#diagram/core";
import type { Node } from "#diagram/shapes";
import { bandWidth } from "./place-lanes.ts";
import { contentOf, getLeafLanes, getParentPool } from "./swimlanes.ts";

/** Between a lane's content and its border. */
const padding = 10;

const emptyLane = { width: 100, height: 40 };

/** The minimum size of a pool or lane that is resized by its upper left or lower right corner. */
export function minimumLaneSize(node: Node, corner: "northwest" | "southeast"): Size {
  const room = { width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY };
  const isStart = corner === "northwest";
  // All lanes of a pool are as wide as the pool.
  for (const leaf of getLeafLanes(getParentPool(node) ?? node)) {
    const { width, height } = leaf.bounds;
    for (const { bounds } of contentOf(leaf)) {
      const beside = isStart ? bounds.left - bandWidth : width - bounds.right;
      const above = isStart ? bounds.top : height - bounds.bottom;
      room.width = Math.min(room.width, beside - padding);
      if (node.contains(leaf)) room.height = Math.min(room.height, above - padding);
    }
  }
  const { width, height } = node.bounds;
  const isDivided = getLeafLanes(node).length > 1;
  return {
    width: Math.max(emptyLane.width, width - Math.max(0, room.width)),
    height: isDivided
      ? height * Math.max(...getLeafLanes(node).map(minimumScale))
      : Math.max(emptyLane.height, height - Math.max(0, room.height)),
  };
}

/** How far a lane can shrink before its content, scaled with it, overlaps or sticks out. */
function minimumScale(lane: Node): number {
  const { height } = lane.bounds;
  const boxes = contentOf(lane).map(({ bounds }) => bounds);
  const scales = boxes.flatMap((box, index) => {
    const half = box.height / 2;
    const { y } = box.center;
    const others = boxes.slice(index + 1).filter((other) => other.left < box.right && other.right > box.left);
    return [
      scaleDown(y, half),
      scaleDown(height - y, half),
      ...others.map((other) => scaleDown(Math.abs(other.center.y - y), half + other.height / 2)),
    ];
  });
  return Math.max(Math.min(1, emptyLane.height / height), ...scales);
}

/** The ratio of the minimum distance to the current one. Pairs that are already too close don't count. */
function scaleDown(distance: number, min: number): number {
  if (distance < min) return 0;
  return (distance < min + padding ? min : min + padding) / distance;
}
