/*
 * Wanted sizes become growths, and one Shift built from them and the old boxes tells how far each
 * place is pushed. Lanes are stretched first, then nodes without a host are placed, then boundary
 * events follow the new borders of their hosts. Lines come last, because their ends are fitted to
 * the new boxes.
 */
import {
  type Box,
  bottom,
  center,
  centeredAt,
  holds,
  moved,
  movedBack,
  near,
  type Point,
  right,
  type Size,
} from "../model/geometry.ts";
import type { EdgePiece, End, NodePiece } from "./piece.ts";
import type { Plan } from "./plan.ts";
import { type Growth, Shift } from "./shift.ts";

/**
 * Enlarges nodes of one pool, sub-process or the canvas. Nodes to the right and below shift by the same
 * amount, and surrounding lanes and groups grow.
 */
export function makeRoom(
  plan: Plan,
  scope: NodePiece | undefined,
  sizes: ReadonlyMap<NodePiece, Size>,
): void {
  const growths = new Map<NodePiece, Growth>();
  for (const [node, size] of sizes) {
    const { box } = node;
    if (!box) continue;
    const [width, height] = [Math.max(0, size.width - box.width), Math.max(0, size.height - box.height)];
    // A wanted size below the present one counts as zero growth, so nothing shrinks here. A node
    // 80 high that needs 120 grows by 40, and neighbors beside it go down by 20 to stay level with
    // its middle. A growing lane has no such effect on what lies beside it.
    if (width > 0 || height > 0) growths.set(node, { box, width, height, isCentred: node.kind !== "Lane" });
  }
  if (growths.size === 0) return;

  const shift = new Shift([...growths.values()]);
  // Ends are turned into drawing coordinates now, because aims are relative to boxes that are
  // about to change.
  const lines = plan.linesIn(scope).map((line) => ({ line, ends: [line.source, line.target].map(pointOf) }));
  const before = new Map(plan.stepsOf(scope).map((node) => [node, node.box]));
  stretchLanes(plan, scope, shift);
  for (const [node, box] of before) if (box && !node.host) place(plan, node, box, shift, growths);
  for (const [node, box] of before) {
    const hostBox = node.host && before.get(node.host);
    if (box && hostBox && node.host?.box)
      plan.move(node, offsetOnBorder(center(box), hostBox, node.host.box));
  }
  for (const { line, ends } of lines) follow(line, ends, shift, growths);
}

function stretchLanes(plan: Plan, holder: NodePiece | undefined, shift: Shift): void {
  for (const lane of plan.inside(holder)) {
    if (lane.kind !== "Lane") continue;
    if (lane.box) lane.box = shift.stretch(lane.box);
    stretchLanes(plan, lane, shift);
  }
}

function place(
  plan: Plan,
  node: NodePiece,
  box: Box,
  shift: Shift,
  growths: ReadonlyMap<NodePiece, Growth>,
): void {
  const growth = growths.get(node);
  if (growth) {
    const size = { width: box.width + growth.width, height: box.height + growth.height };
    // The middle follows the shift and the new height spreads around it. With a growth of 40 and
    // no other push, the middle goes down by 20 and the top stays put.
    const y = shift.move(center(box)).y - size.height / 2;
    const offset = { x: shift.of(center(box)).x, y: y - box.y };
    plan.move(node, offset);
    node.box = { ...moved(box, offset), ...size };
  } else if (node.kind === "Group" && [...growths.values()].some((other) => holds(box, other.box))) {
    node.box = shift.stretch(box);
  } else plan.move(node, shift.of(center(box)));
}

/** A boundary event stays on the same side of its activity. */
function offsetOnBorder({ x, y }: Point, old: Box, box: Box): Point {
  return {
    x: x >= right(old) - 1 ? right(box) - right(old) : box.x - old.x,
    y: y >= bottom(old) - 1 ? bottom(box) - bottom(old) : box.y - old.y,
  };
}

const pointOf = ({ piece, aim }: End): Point => (piece?.isNode && piece.box ? moved(aim, piece.box) : aim);

function follow(
  line: EdgePiece,
  ends: readonly Point[],
  shift: Shift,
  growths: ReadonlyMap<NodePiece, Growth>,
): void {
  line.bends = line.bends.map((bend) => shift.move(bend));
  if (line.label) line.label = centeredAt(shift.move(center(line.label)), line.label);
  for (const [index, end] of [line.source, line.target].entries()) {
    const { piece } = end;
    const [growth, point] = [piece?.isNode && growths.get(piece), ends[index]];
    if (!piece?.isNode || !piece.box || !growth || !point) continue;
    // An end at the old middle goes to the new one. The shift alone would miss the half of the
    // added width by which the middle moves.
    const aimsAtMiddle = near(point, center(growth.box), 0.5);
    end.aim = movedBack(aimsAtMiddle ? center(piece.box) : shift.move(point), piece.box);
  }
}
