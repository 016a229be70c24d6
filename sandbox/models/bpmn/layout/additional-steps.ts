/*
 * Finds positions for steps that have none, in a pool, a sub-process or the canvas where others
 * may already be drawn. Each round picks one waiting step, derives a spot from a positioned
 * neighbor or the occupied area, and pushes it down until it is free. The step then becomes an
 * obstacle and a possible neighbor itself, so positions spread along the lines.
 */
import { type Box, bottom, boundingBox, center, type Point, right } from "../model/geometry.ts";
import { isFlowNode } from "../model/stencils.ts";
import type { EdgePiece, NodePiece } from "./piece.ts";
import { type Plan, sizeOf } from "./plan.ts";
import { gap, margin } from "./spacing.ts";
import { SpatialIndex } from "./spatial-index.ts";

/**
 * Puts steps into a drawing that has others already: each as near as possible to something that it is connected with,
 * but in its own lane.
 */
export function placeAdditional(
  plan: Plan,
  scope: NodePiece | undefined,
  missing: readonly NodePiece[],
  at: Point,
): void {
  const obstacles = new SpatialIndex();
  const areas = new Map<NodePiece | undefined, Box>();
  const note = ({ box, parent }: NodePiece) => {
    if (!box) return;
    obstacles.add(box);
    areas.set(parent, boundingBox([areas.get(parent) ?? box, box]) ?? box);
  };
  // A framed node can have a box and still be unplaced; it must not block space that it will
  // leave.
  for (const step of plan.stepsOf(scope)) if (!plan.unplaced.has(step)) note(step);

  const waiting = new Set(missing);
  const neighbors = findNeighbors(plan.linesIn(scope), waiting);
  while (waiting.size > 0) {
    const next = nextOf(plan, waiting, neighbors);
    if (!next) return;
    const { node, preferred } = next;
    const lane = node.parent?.kind === "Lane" ? node.parent.box : undefined;
    const area = areas.get(node.parent);
    const corner = lane ? { x: lane.x + margin.left, y: lane.y + margin.top } : at;
    // Only the top edge is tested: a lane at y 100 with height 200 accepts 100 up to, but not
    // including, 300. Outside that range the step keeps its preferred x but starts at the top of
    // its own lane.
    const isInLane = !lane || (preferred && preferred.y >= lane.y && preferred.y < bottom(lane));
    const place = {
      x: preferred?.x ?? area?.x ?? corner.x,
      y: preferred ? (isInLane ? preferred.y : corner.y) : area ? bottom(area) + gap.row : corner.y,
    };
    plan.place(node, freePlace({ ...place, ...sizeOf(node) }, obstacles));
    // Has to follow the placement, because it reads the new box.
    note(node);
    waiting.delete(node);
  }
}

interface Neighbor {
  readonly node: NodePiece;
  readonly comesBefore: boolean;
}

type Neighbors = ReadonlyMap<NodePiece, readonly Neighbor[]>;

function findNeighbors(lines: readonly EdgePiece[], nodes: ReadonlySet<NodePiece>): Neighbors {
  // Only waiting nodes get a list, so the optional calls below skip the others.
  const found = new Map([...nodes].map((node): [NodePiece, Neighbor[]] => [node, []]));
  for (const { source, target } of lines) {
    const [from, to] = [source.piece, target.piece];
    if (!from?.isNode || !to?.isNode) continue;
    found.get(to)?.push({ node: from, comesBefore: true });
    found.get(from)?.push({ node: to, comesBefore: false });
  }
  return found;
}

/** The first node with a positioned neighbor, and its preferred position. */
function nextOf(plan: Plan, waiting: ReadonlySet<NodePiece>, neighbors: Neighbors) {
  for (const node of waiting) {
    const placed = (neighbors.get(node) ?? []).filter((other) => !plan.unplaced.has(other.node));
    // A neighbor with the same parent comes first, since its height fits the step's own lane.
    const neighbor = placed.find((other) => other.node.parent === node.parent) ?? placed[0];
    if (neighbor) return { node, preferred: beside(node, neighbor) };
  }
  // Nothing waiting touches a positioned node, so the first one becomes the seed. With C, A, B
  // waiting and lines from A to B to C, C is placed first, then B to its left, then A.
  const [node] = waiting;
  return node && { node, preferred: undefined };
}

function beside(node: NodePiece, { node: { box }, comesBefore }: Neighbor): Point | undefined {
  if (!box) return undefined;
  const { width, height } = sizeOf(node);
  const { x, y } = center(box);
  if (!isFlowNode(node.kind)) return { x: x - width / 2, y: bottom(box) + gap.row };
  // Aligns the centers: a step of height 80 beside a center at y 140 starts at y 100.
  return { x: comesBefore ? right(box) + gap.column : box.x - gap.column - width, y: y - height / 2 };
}

/** The preferred position, or the next free one below it. */
function freePlace(preferred: Box, obstacles: SpatialIndex): Point {
  const clearance = 10;
  let { y } = preferred;
  for (;;) {
    const blocking = obstacles.at({
      x: preferred.x - clearance,
      y: y - clearance,
      width: preferred.width + 2 * clearance,
      height: preferred.height + 2 * clearance,
    });
    if (blocking.size === 0) return { x: preferred.x, y };
    // Half the row gap must exceed the clearance, or the same box could block again and the loop
    // wouldn't end.
    y = Math.max(...[...blocking].map(bottom)) + gap.row / 2;
  }
}
