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
    add("alignHorizontal", "Alignment Middle", (edit, nodes) => alignNodes(edit, nodes, "middle"));
    add("alignVertical", "Alignment Center", (edit, nodes) => alignNodes(edit, nodes, "center"));
    add("sameSize", "Alignment Same Size", applySameSize);
  },
};

/** The axis along which nodes move, and the line of each that comes to where the line of all is. */
const alignments = {
  top: { axis: "y", lineOf: ({ top }: Bounds) => top },
  middle: { axis: "y", lineOf: ({ center }: Bounds) => center.y },
  bottom: { axis: "y", lineOf: ({ bottom }: Bounds) => bottom },
  left: { axis: "x", lineOf: ({ left }: Bounds) => left },
  center: { axis: "x", lineOf: ({ center }: Bounds) => center.x },
  right: { axis: "x", lineOf: ({ right }: Bounds) => right },
} as const;

export function alignNodes(edit: Edit, nodes: readonly Node[], alignment: keyof typeof alignments): void {
  const { axis, lineOf } = alignments[alignment];
  const line = lineOf(boundsOf(nodes));
  const offset = (node: Node): Point => ({ x: 0, y: 0, [axis]: line - lineOf(node.absoluteBounds) });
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
