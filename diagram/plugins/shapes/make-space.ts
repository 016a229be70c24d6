import type { Bounds } from "#diagram/core";
import { type Edit, Node, type Parent } from "#diagram/shapes";
import { isLane } from "../lanes/swimlanes.ts";
import { moveShapes, outerBounds } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";

/** The space that a growing container keeps right of and below its content. */
const padding = 20;

/**
 * Moves every node that begins right of `x` by `distance`: in the containers around `node` and in the lanes beside
 * them, so that a process over several lanes keeps its order.
 */
export function makeSpace(edit: Edit, node: Node, x: number, distance: number): void {
  const nodesBeyond = (parent: Parent): Node[] =>
    freeNodesIn(parent, node).flatMap((child) => {
      if (child.contains(node) || isLane(child)) return nodesBeyond(child);
      return child.absoluteBounds.left >= x ? [child] : [];
    });
  const moved = nodesBeyond(edit.canvas);
  moveShapes(edit, moved, { x: distance, y: 0 });
  for (const each of moved) growAncestors(edit, each);
}

/** Grows the containers of a node to the right and down until it fits. They push away only their own siblings. */
export function growAncestors(edit: Edit, node: Node): void {
  const { parent } = node;
  if (!(parent instanceof Node)) return;
  const before = parent.absoluteBounds;
  const { right, bottom } = outerBounds(node);
  if (right <= before.right && bottom <= before.bottom) return;
  const size = {
    width: right > before.right ? Math.ceil(right + padding - before.left) : before.width,
    height: bottom > before.bottom ? Math.ceil(bottom + padding - before.top) : before.height,
  };
  resizeNode(edit, parent, before.resize(size));
  // The pool's layout follows a lane.
  if (isLane(parent)) return;
  const pushed = [...pushSiblings(edit, parent, before, "x"), ...pushSiblings(edit, parent, before, "y")];
  for (const each of [parent, ...pushed]) growAncestors(edit, each);
}

/** If a grown node reaches a sibling beyond its old right or bottom side, moves all siblings there by its growth. */
export function pushSiblings(edit: Edit, node: Node, before: Bounds, axis: "x" | "y"): Node[] {
  const [start, end] = axis === "x" ? (["left", "right"] as const) : (["top", "bottom"] as const);
  const now = node.absoluteBounds;
  const beyond = freeNodesIn(node.parent ?? edit.canvas, node).filter(
    ({ absoluteBounds }) => absoluteBounds[start] >= before[end],
  );
  const isReached = beyond.some(({ absoluteBounds }) => absoluteBounds.intersects(now));
  if (now[end] <= before[end] || !isReached) return [];
  moveShapes(edit, beyond, { x: 0, y: 0, [axis]: now[end] - before[end] });
  return beyond;
}

/** Border nodes are left out, because they follow their hosts. */
const freeNodesIn = ({ children }: Parent, except: Node): Node[] =>
  children.filter((child) => child instanceof Node).filter((child) => child !== except && !child.dock);
