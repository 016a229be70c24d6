import { type Edit, Node, type Parent } from "#diagram/shapes";
import { isLane } from "../lanes/swimlanes.ts";
import { moveShapes } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";

/** What containers keep right of and below their content when they grow. */
const padding = 20;

/** Moves all that begins right of a line on, in the containers around the node and in the lanes beside them. */
export function makeSpace(edit: Edit, node: Node, line: number, length: number): void {
  const beyond = (parent: Parent): Node[] =>
    parent.children
      .filter((child) => child instanceof Node)
      .filter((child) => child !== node && !child.dock)
      .flatMap((child) => {
        if (child.holds(node) || isLane(child)) return beyond(child);
        return child.absoluteBounds.left >= line ? [child] : [];
      });
  const moved = beyond(edit.canvas);
  moveShapes(edit, moved, { x: length, y: 0 });
  for (const each of moved) growAncestors(edit, each);
}

/** Lets the containers of a node grow to the right and down until it has room in them. What follows them moves on. */
export function growAncestors(edit: Edit, node: Node): void {
  const { parent, bounds } = node;
  if (!(parent instanceof Node)) return;
  const { width, height } = parent.bounds;
  // Lanes fill what holds them.
  const room = isLane(node) ? 0 : padding;
  const wider = bounds.right > width ? bounds.right + room - width : 0;
  const higher = bounds.bottom > height ? bounds.bottom + room - height : 0;
  if (wider > 0 && !isLane(parent)) makeSpace(edit, parent, parent.absoluteBounds.right, wider);
  resizeNode(edit, parent, parent.absoluteBounds.resize({ width: width + wider, height: height + higher }));
  growAncestors(edit, parent);
}
