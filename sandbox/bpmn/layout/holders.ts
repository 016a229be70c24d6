import { isFlowNode } from "../language/stencils.ts";
import { center, covers, holds } from "../model/geometry.ts";
import type { NodePiece } from "../read/piece.ts";
import type { Plan } from "./plan.ts";

/** Lets the drawing tell what lies in what. */
export function settle(plan: Plan): void {
  for (const node of plan.nodes) if (!node.host) plan.putInto(node, holderOf(plan, node));
  for (const node of plan.nodes) if (node.host) plan.putInto(node, node.host.parent);
}

/** Pools hold steps in lanes only, also those that stand beside all of them. */
export function putIntoLanes(plan: Plan): void {
  for (const node of plan.nodes) {
    if (node.parent?.kind !== "Pool" || node.kind === "Lane") continue;
    plan.putInto(node, plan.leafLanes(node.parent)[0] ?? node.parent);
  }
}

/** Files don't say in which lane notes and data lie, and not always where a step does. The drawing tells. */
function holderOf(plan: Plan, { kind, parent, box }: NodePiece): NodePiece | undefined {
  if (!box || kind === "Pool" || kind === "Lane" || (parent && parent.kind !== "Pool")) return parent;
  const isInside = isFlowNode(kind)
    ? (lane: NodePiece) => lane.box && covers(lane.box, center(box))
    : (lane: NodePiece) => lane.box && holds(lane.box, box);
  const pools = parent ? [parent] : plan.inside(undefined).filter((other) => other.kind === "Pool");
  const lane = pools.flatMap((pool) => plan.leafLanes(pool)).find(isInside);
  if (lane || !parent?.box) return lane ?? parent;
  return isFlowNode(kind) || covers(parent.box, center(box)) ? parent : undefined;
}
