import { Bounds, fittingSize, type Point, type Size } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import type { Edit, Node } from "#diagram/shapes";
import { moveNodes, movingNodes } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";
import { boundsOf } from "./selection-frame.ts";

/** Puts several nodes in line with the middle of all, or gives them one size. */
export const alignShapes: Plugin = {
  name: "DIAGRAM.Plugins.Arrangement",
  start(editor) {
    const add = (id: string, label: string, change: (edit: Edit, nodes: readonly Node[]) => void) =>
      editor.addCommand({
        id,
        label,
        canRun: ({ selection }) => movingNodes(selection).length > 1,
        run: ({ selection }) => editor.apply(label, (edit) => change(edit, movingNodes(selection))),
      });
    add("alignHorizontal", "Align on a level line", (edit, nodes) => alignMiddles(edit, nodes, "y"));
    add("alignVertical", "Align on an upright line", (edit, nodes) => alignMiddles(edit, nodes, "x"));
    add("sameSize", "Same size", applySameSize);
  },
};

export function alignMiddles(edit: Edit, nodes: readonly Node[], axis: "x" | "y"): void {
  const middle = boundsOf(nodes).center[axis];
  const offset = (node: Node): Point => ({ x: 0, y: 0, [axis]: middle - node.absoluteBounds.center[axis] });
  moveNodes(edit, new Map(nodes.map((node) => [node, offset(node)])));
}

/** The greatest width and height among them, as far as each can take it. */
export function applySameSize(edit: Edit, nodes: readonly Node[]): void {
  const size: Size = {
    width: Math.max(...nodes.map(({ bounds }) => bounds.width)),
    height: Math.max(...nodes.map(({ bounds }) => bounds.height)),
  };
  for (const node of nodes) {
    const bounds = Bounds.centered(node.absoluteBounds.center, fittingSize(node.stencil.figure, size));
    resizeNode(edit, node, bounds.moveInside(edit.canvas.bounds));
  }
}
