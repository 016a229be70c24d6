import { type Box, bottom, boundingBox, center, right, type Size } from "../model/geometry.ts";
import type { NodePiece } from "./piece.ts";
import type { Plan } from "./plan.ts";
import { makeRoom } from "./room.ts";

/** Width of the header at the left of pools and lanes. */
const bandWidth = 30;

const margin = 25;
const emptyPool = { width: 600, height: 100 };
const minLane = 40;

/** Computes the bounds that the file omits for a pool and its lanes, so that they enclose their nodes. */
export function fitPool(plan: Plan, pool: NodePiece): Size {
  frameLanes(plan, pool);
  makeRoom(plan, pool, new Map(plan.leafLanes(pool).map((lane) => [lane, sizeFor(plan, lane)])));
  const lanes = areaOf(plan.lanesIn(pool));
  const frame = lanes ? withBand(lanes) : { x: 0, y: 0, ...emptyPool };
  if (!pool.box) plan.frame(pool, frame);
  const { x, y, width, height } = pool.box ?? frame;
  return {
    width: lanes ? Math.max(width, right(lanes) - x) : width,
    height: lanes ? Math.max(height, bottom(lanes) - y) : height,
  };
}

const areaOf = (nodes: readonly NodePiece[]): Box | undefined =>
  boundingBox(nodes.flatMap(({ box }) => box ?? []));
const withBand = (box: Box): Box => ({ ...box, x: box.x - bandWidth, width: box.width + bandWidth });
const withoutBand = (box: Box): Box => ({ ...box, x: box.x + bandWidth, width: box.width - bandWidth });

function frameLanes(plan: Plan, holder: NodePiece): void {
  const lanes = plan.lanesIn(holder);
  for (const lane of lanes) frameLanes(plan, lane);
  for (const lane of lanes) {
    if (lane.box) continue;
    const inner = areaOf(plan.lanesIn(lane));
    const steps = areaOf(plan.stepsOf(lane));
    if (holder.box && lanes.length === 1) lane.box = withoutBand(holder.box);
    else if (inner) lane.box = withBand(inner);
    else if (steps) lane.box = boundingBox([belowOthers(lanes, steps), steps]) ?? steps;
  }
  for (const lane of lanes) {
    const others = areaOf(lanes) ?? { x: 0, y: 0, width: emptyPool.width, height: 0 };
    lane.box ??= { ...others, y: bottom(others), height: emptyPool.height };
  }
}

/** The corner of a lane's frame: the next lane above reaches down to it. */
function belowOthers(lanes: readonly NodePiece[], { x, y, width, height }: Box): Box {
  const above = lanes.flatMap(({ box }) => (box && center(box).y < y ? bottom(box) : []));
  const top = above.length > 0 ? Math.max(...above) : y - margin;
  return {
    x: x - margin - bandWidth,
    y: top,
    width: width + 2 * margin + bandWidth,
    height: y + height + margin - top,
  };
}

/** What a lane needs so that all its steps lie inside. */
function sizeFor(plan: Plan, lane: NodePiece): Size {
  const box = lane.box ?? { x: 0, y: 0, ...emptyPool };
  const area = areaOf(plan.inside(lane));
  return {
    width: area && right(area) > right(box) ? right(area) + margin - box.x : box.width,
    height: area && bottom(area) > bottom(box) ? bottom(area) + margin - box.y : box.height,
  };
}

/**
 * Stacks the lanes without gaps at the pool's width. The editor would do the same, but would also reroute the
 * flows.
 */
export function alignLanes(plan: Plan, holder: NodePiece): void {
  if (!holder.box) return;
  const frame = withoutBand(holder.box);
  const lanes = [...plan.lanesIn(holder)].sort((a, b) => (a.box?.y ?? 0) - (b.box?.y ?? 0));
  let top = frame.y;
  for (const [index, lane] of lanes.entries()) {
    const low = lanes[index + 1]?.box?.y ?? bottom(frame);
    lane.box = { ...frame, y: top, height: Math.max(minLane, low - top) };
    top = bottom(lane.box);
    alignLanes(plan, lane);
  }
}
