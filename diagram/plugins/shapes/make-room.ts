import { type Edit, Node, type Parent } from "#diagram/shapes";
import { moveShapes } from "./move-shapes.ts";

/** What containers keep right of and below their content when they grow. */
const padding = 20;

/** Moves all that stands right of a line on, in the containers around the node and the lanes beside them. */
export function makeRoom(edit: Edit, node: Node, line: number, length: number): void {
  const beyond = (parent: Parent): Node[] =>
    parent.children
      .filter((child) => child instanceof Node)
      .flatMap((child) => {
        if (child !== node && (child.holds(node) || child.stencil.localId.endsWith("Lane")))
          return beyond(child);
        return child !== node && !child.dock && child.absoluteBounds.left >= line ? [child] : [];
      });
  const moved = beyond(edit.canvas);
  moveShapes(edit, moved, { x: length, y: 0 });
  for (const each of moved) growAround(edit, each);
}

/** Lets the containers of a node grow to the right and down until it has room in them. */
export function growAround(edit: Edit, node: Node): void {
  const { parent } = node;
  if (!(parent instanceof Node)) return;
  const { right, bottom } = node.bounds;
  const { width, height } = parent.bounds;
  if (right > width || bottom > height) {
    const grown = { width: Math.max(width, right + padding), height: Math.max(height, bottom + padding) };
    edit.setBounds(parent, parent.bounds.resize(grown));
  }
  growAround(edit, parent);
}
