import { type FigureLabel, labelText } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type AbstractShape, type Edit, Node } from "#diagram/shapes";
import type { CanvasView } from "#diagram/view";
import { pushSiblings } from "./make-space.ts";
import { resizeNode } from "./resize-node.ts";

/**
 * A task or an annotation grows downward when an edit changes its text or makes it narrower, until the text fits.
 * Opening, pasting or moving it keeps its size.
 */
export const growToText: Plugin = {
  name: "GrowToText",
  partOf: "DIAGRAM.Plugins.RenameShapes",
  start({ diagram, view }) {
    diagram.editRules.push((edit) => {
      for (const node of [...edit.changes.targets]) if (node instanceof Node) grow(edit, node, view);
    });
  },
};

function grow(edit: Edit, node: Node, view: CanvasView): void {
  if (!node.parent || !edit.changes.before(node, "parent")) return;
  for (const label of node.stencil.figure.labels) {
    const overflow =
      label.growsNode && needsMoreRoom(edit, node, label) ? view.labelOverflow(node, label) : 0;
    if (overflow === 0) continue;
    const before = node.absoluteBounds;
    resizeNode(
      edit,
      node,
      before.resize({ width: before.width, height: Math.ceil(before.height + overflow) }),
    );
    pushSiblings(edit, node, before, "y");
  }
}

/** Whether the edit has made the node narrower, or changed the label's text. */
function needsMoreRoom(edit: Edit, node: Node, label: FigureLabel): boolean {
  const { stencil, properties, bounds } = node;
  // Moving a node can change its width by a rounding error.
  if (bounds.width < edit.boundsBefore(node).width - 0.5) return true;
  const before = edit.changes.before<AbstractShape, "properties">(node, "properties");
  return before !== properties && labelText(stencil, before, label) !== labelText(stencil, properties, label);
}
