/*
 * Completes a diagram's geometry in place, on the pieces themselves. Parents are settled first,
 * then nested contents are placed before what surrounds them, and finally missing lines are
 * routed. An exact file with no unplaced nodes skips the placement and goes straight to the lines.
 * Since parents depend on positions, they are derived again after the layout.
 */
import {
  bottom,
  boundingBox,
  center,
  moved,
  movedBack,
  near,
  type Point,
  type Size,
} from "../model/geometry.ts";
import { makeHorizontal } from "./orientation.ts";
import { assignParents, putIntoLanes } from "./parents.ts";
import type { End, NodePiece, Piece } from "./piece.ts";
import { moveAlone, moveLine, Plan } from "./plan.ts";
import { makeRoom } from "./room.ts";
import { routeMissing } from "./route-missing.ts";
import { fitSizes } from "./sizes.ts";
import { placeSteps } from "./steps.ts";
import { fitSubProcess } from "./sub-process.ts";
import { alignLanes, fitPool } from "./swimlanes.ts";

const corner: Point = { x: 60, y: 60 };
const poolGap = 50;

interface Options {
  /** All pools and lanes are drawn with their names on top. */
  readonly isVertical: boolean;
  /** The file was written by this converter, so every shape has exact bounds. */
  readonly isExact: boolean;
}

/** Computes the positions that the file omits, and expands collapsed sub-processes. */
export function layOut(pieces: readonly Piece[], { isVertical, isExact }: Options): void {
  const plan = new Plan(pieces);
  assignParents(plan);
  if (!isExact) putIntoLanes(plan);
  if (!isExact || plan.unplaced.size > 0) {
    fitSizes(plan);
    if (isVertical) makeHorizontal(plan);
    // Records the centers after the transposition, which would otherwise look like a move, and
    // before anything is placed.
    const followEnds = watchLinesAcross(plan);
    placeInside(plan, undefined);
    for (const node of plan.inside(undefined)) if (node.kind === "Pool") alignLanes(plan, node);
    followEnds();
    moveIntoView(plan);
  }
  assignParents(plan);
  routeMissing(plan);
}

/** From the inside out, since the size of a sub-process depends on its steps. */
function placeInside(plan: Plan, scope: NodePiece | undefined): void {
  const steps = plan.stepsOf(scope);
  const pools = steps.filter(({ kind }) => kind === "Pool");
  const sizes = new Map<NodePiece, Size>();
  for (const step of steps) {
    if (!/Pool|SubProcess/.test(step.kind)) continue;
    placeInside(plan, step);
    sizes.set(step, step.kind === "Pool" ? fitPool(plan, step) : fitSubProcess(plan, step));
  }
  for (const pool of pools) {
    // Computed anew for each pool, so that pools placed in this loop count too. If the area starts
    // at x 60 and ends at y 260, the next pool goes to x 60, y 310.
    const area = boundingBox(pools.flatMap((other) => (!plan.unplaced.has(other) && other.box) || []));
    if (plan.unplaced.has(pool)) {
      plan.place(pool, area ? { x: area.x, y: bottom(area) + poolGap } : corner);
    }
  }

  const poolArea = boundingBox(pools.flatMap(({ box }) => box ?? []));
  // A sub-process without bounds also starts its steps at the corner; placing it later moves them
  // along.
  const { x, y } = scope?.box ?? (poolArea ? { x: poolArea.x, y: bottom(poolArea) + poolGap } : corner);
  placeSteps(plan, scope, { x, y });
  makeRoom(plan, scope, sizes);
}

/** Lines from one pool or sub-process to another have to follow when these change on their own. */
function watchLinesAcross(plan: Plan): () => void {
  const places = new Map<Piece | undefined, Point>(
    plan.nodes.flatMap((node) => (node.box ? [[node, center(node.box)]] : [])),
  );
  // Gives nothing for an end that had no box at the start or isn't a node, so such lines are left
  // alone.
  const offsetOf = ({ piece }: End): Point | undefined => {
    const before = places.get(piece);
    return before && piece?.isNode && piece.box ? movedBack(center(piece.box), before) : undefined;
  };
  return () => {
    // Lines within one scope are excluded, because the plan already moves them together with their
    // holder.
    const inside = new Set([undefined, ...plan.nodes].flatMap((scope) => plan.linesIn(scope)));
    for (const edge of plan.edges) {
      const [from, to] = [offsetOf(edge.source), offsetOf(edge.target)];
      if (!edge.isDrawn || inside.has(edge) || !from || !to) continue;
      // If both ends moved by (30, 0), the bends follow by 30. If only one did, the old bends no
      // longer fit, and the line counts as unknown again.
      if (near(from, to, 0.01)) moveLine(edge, from);
      else edge.isDrawn = false;
    }
  };
}

/** The editor's canvas begins at zero. */
function moveIntoView(plan: Plan): void {
  const labels = [...plan.nodes, ...plan.edges].flatMap(({ label }) => label ?? []);
  const bends = plan.edges.flatMap((edge) => edge.bends);
  const area = boundingBox([...plan.nodes.flatMap(({ box }) => box ?? []), ...labels, ...bends]);
  if (!area || (area.x >= 0 && area.y >= 0)) return;
  // Each axis is corrected only if it is negative: a left edge at -35 gives an offset of 55 and
  // ends up at 20.
  const offset = {
    x: area.x < 0 ? Math.ceil(20 - area.x) : 0,
    y: area.y < 0 ? Math.ceil(20 - area.y) : 0,
  };
  // The list already contains nested nodes, so moving each with its contents would shift them
  // repeatedly.
  for (const node of plan.nodes) moveAlone(node, offset);
  for (const edge of plan.edges) {
    moveLine(edge, offset);
    // Aims at a piece are relative to its corner and follow by themselves; only free ends hold
    // canvas coordinates.
    for (const end of [edge.source, edge.target]) if (!end.piece) end.aim = moved(end.aim, offset);
  }
}
