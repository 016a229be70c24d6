import type { Point } from "#diagram/core";
import type { Edit, Node } from "#diagram/shapes";
import { allLanes, isResized, type LaneState, readLanes } from "../lanes/lane-state.ts";
import { bandWidth, placeLanes } from "../lanes/place-lanes.ts";
import { contentOf, getLeafLanes } from "../lanes/swimlanes.ts";
import { pushSiblings } from "../shapes/make-space.ts";
import { clearNewCaptions, updateCaptions } from "./captions.ts";
import { type LanePlacement, moveLanes } from "./move-lanes.ts";

/**
 * Lays out a pool's lanes after an edit. A resized lane shifts the others; a resized pool distributes its height
 * among them. Their content and the bend points over them move along.
 */
export function arrangePool(edit: Edit, node: Node): void {
  const pool = readLanes(edit, node);
  const lanes = allLanes(pool);
  if (lanes.length === 0) return;
  const nodes = lanes.map((lane) => lane.node);
  updateCaptions(edit, nodes);
  const before = node.bounds;
  moveLanes(edit, planPlacements(edit, pool, lanes));
  // A pool that was loaded, pasted or moved as a whole needs nothing more.
  if (pool.change === "placed") return;
  moveContentToInnerLanes(edit, lanes);
  clearNewCaptions(edit, node);
  for (const axis of ["x", "y"] as const) pushSiblings(edit, node, before, axis);
}

function planPlacements(edit: Edit, pool: LaneState, lanes: readonly LaneState[]): LanePlacement[] {
  const { left, right } = horizontalExtent(edit, pool, lanes);
  const places = placeLanes(pool, right - left);
  // The dragged border stays under the pointer.
  const resized = lanes.find((lane) => isResized(edit, lane, "height"));
  const top = resized
    ? resized.node.absoluteBounds.top - (places.get(resized)?.top ?? 0)
    : pool.node.bounds.top;

  const placements: LanePlacement[] = [];
  const plan = (lane: LaneState, outer: LanePlacement["content"], origin: Point) => {
    const place = places.get(lane);
    if (!place) return;
    const content = { none: outer, resized: "follows", placed: "relocated" } as const;
    placements.push({ lane, bounds: place.moveBy(origin), content: content[lane.change] });
    const sharesHeight = lane.change === "resized" && lane.isFixed;
    const inside = sharesHeight ? (isDivided(lane) ? "stretches" : "stays") : content[lane.change];
    for (const inner of lane.lanes) plan(inner, inside, { x: -place.left, y: -place.top });
  };
  plan(pool, "follows", { x: Math.max(0, left), y: Math.max(0, top) });
  return placements;
}

/** Moves the content of a divided lane into the inner lanes that it lies in. */
function moveContentToInnerLanes(edit: Edit, lanes: readonly LaneState[]): void {
  for (const { node: lane, isNewlyDivided } of lanes.filter(({ lanes }) => lanes.length > 0)) {
    const parts = getLeafLanes(lane);
    for (const node of contentOf(lane)) {
      if (!isNewlyDivided && edit.changes.before(node, "parent") === lane) continue;
      const { y } = node.absoluteBounds.center;
      const part = parts.find((each) => y <= each.absoluteBounds.bottom) ?? parts.at(-1);
      if (part) edit.moveInto(node, part);
    }
  }
}

/** A lane that was made wider or narrower gives the pool its width. */
function horizontalExtent(edit: Edit, pool: LaneState, lanes: readonly LaneState[]) {
  const wider = lanes.filter((lane) => isResized(edit, lane, "width"));
  const boxes = (wider.length > 0 ? wider : [pool]).map(({ node, depth }) => {
    const { left, right } = node.absoluteBounds;
    return { left: left - depth * bandWidth, right };
  });
  return {
    left: Math.min(...boxes.map((box) => box.left)),
    right: Math.max(...boxes.map((box) => box.right)),
  };
}

const isDivided = ({ lanes }: LaneState): boolean => lanes.length > 1 || lanes.some(isDivided);
