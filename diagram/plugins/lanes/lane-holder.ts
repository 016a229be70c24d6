import { type Canvas, Edge, Node } from "#diagram/shapes";
import { isLane, isPool } from "./swimlanes.ts";

/** What takes lanes that are let go over a shape: they become neighbours of the lane there. */
export function laneHolder(under: Canvas | Node): Canvas | Node {
  if (!(under instanceof Node) || isPool(under)) return under;
  const { parent } = under;
  if (!parent || parent instanceof Edge) return under;
  return isLane(under) ? parent : laneHolder(parent);
}
