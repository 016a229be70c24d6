import { Bounds, fittingSize, type Point, type Size } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import type { Edit, Node } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { moveNodes, movingNodes } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";
import { boundsOf } from "./selection-frame.ts";

/** Aligns several nodes on their common center, or gives them the same size. */
export const alignShapes: Plugin = {
  name: "DIAGRAM.Plugins.Arrangement",
  notUsesIn: [formsNamespace],
  start(editor) {
    const add = (id: string, label: string, change: (edit: Edit, nodes: readonly Node[]) => void) =>
      editor.addCommand({
        id,
        label,
        canRun: ({ selection }) => movingNodes(selection).length > 1,
        run: ({ selection }) => editor.apply(label, (edit) => change(edit, movingNodes(selection))),
      });
    add("alignHorizontal", "Alignment Middle", (edit, nodes) => alignMiddles(edit, nodes, "y"));
    add("alignVertical", "Alignment Center", (edit, nodes) => alignMiddles(edit, nodes, "x"));
    add("sameSize", "Alignment Same Size", applySameSize);
  },
};

export function alignMiddles(edit: Edit, nodes: readonly Node[], axis: "x" | "y"): void {
  const middle = boundsOf(nodes).center[axis];
  const offset = (node: Node): Point => ({ x: 0, y: 0, [axis]: middle - node.absoluteBounds.center[axis] });
  moveNodes(edit, new Map(nodes.map((node) => [node, offset(node)])));
}

/** The largest width and height among the nodes, within each stencil's limits. */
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
