import { type Box, center, covers, holds } from "../model/geometry.ts";
import { isFlowNode } from "../model/stencils.ts";
import type { NodePiece } from "./piece.ts";
import type { Plan } from "./plan.ts";

/** Derives parents from positions: files name no lane for annotations and data, and not always for flow nodes. */
export function assignParents(plan: Plan): void {
  const pools = plan.inside(undefined).filter(({ kind }) => kind === "Pool");
  const lanes = new Map(pools.map((pool) => [pool, plan.leafLanes(pool)]));
  const all = [...lanes.values()].flat();
  for (const node of plan.nodes) {
    const { kind, parent, box, host } = node;
    const isOpen = parent ? parent.kind === "Pool" : pools.length > 0;
    if (!box || host || !isOpen || kind === "Pool" || kind === "Lane") continue;
    const lane = (parent ? (lanes.get(parent) ?? []) : all).find((other) => liesIn(node, box, other.box));
    const isOutside = parent?.box && !isStep(node) && !covers(parent.box, center(box));
    plan.putInto(node, lane ?? (isOutside ? undefined : parent));
  }
  for (const node of plan.nodes) if (node.host) plan.putInto(node, node.host.parent);
}

const isStep = ({ kind }: NodePiece): boolean => isFlowNode(kind);

/** A note may reach over the border of a lane that it doesn't belong to. */
const liesIn = (node: NodePiece, box: Box, lane: Box | undefined): boolean =>
  lane !== undefined && (isStep(node) ? covers(lane, center(box)) : holds(lane, box));

/** Moves a pool's direct children into its first lane, because models allow nodes only in lanes. */
export function putIntoLanes(plan: Plan): void {
  for (const node of plan.nodes) {
    if (node.parent?.kind !== "Pool" || node.kind === "Lane") continue;
    plan.putInto(node, plan.leafLanes(node.parent)[0] ?? node.parent);
  }
}
