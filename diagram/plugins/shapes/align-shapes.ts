/*
 * Lines up the selected nodes or makes them equally large, through menu commands and through a
 * function for other callers. Both ways end in one runner, which reads the selection at that
 * moment and applies a single labelled edit. A table maps each mode to its label and to the
 * function that changes the nodes, so a new mode needs an entry there, and a command only if it is
 * to be offered as one.
 */
import { Bounds, CONFIG, fittingSize, I18N, type Point, type Size } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import type { Edit, Node } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { moveNodes, movingNodes } from "./move-shapes.ts";
import { resizeNode } from "./resize-node.ts";
import { boundsOf } from "./selection-frame.ts";

interface Arrangement {
  /** Does for the selected nodes what one of the codes `EDITOR_ALIGN_…` says; it may stand in a list. */
  alignShapes(mode: AlignmentMode | readonly [AlignmentMode]): void;
}

/** Aligns several nodes on their common center, or gives them the same size. */
export const alignShapes: Plugin<Arrangement> = {
  name: "DIAGRAM.Plugins.Arrangement",
  notUsesIn: [formsNamespace],
  start(editor) {
    // Counts the nodes that would move, not the selected shapes, since a single node has nothing
    // to be aligned with.
    const canAlign = () => movingNodes(editor.selection).length > 1;
    const run = (mode: AlignmentMode) =>
      editor.apply(I18N.Arrangement[alignments[mode].label], (edit) =>
        alignNodes(edit, movingNodes(editor.selection), mode),
      );
    const add = (id: string, mode: AlignmentMode) => {
      const { label } = alignments[mode];
      editor.addCommand({
        id,
        group: I18N.Arrangement.groupA,
        label: I18N.Arrangement[label],
        description: I18N.Arrangement[`${label}Desc`],
        canRun: canAlign,
        run: () => run(mode),
      });
    };
    // Only these three modes become commands; the other four are reached through alignShapes.
    // Nodes aligned horizontally share a horizontal line, so they move along y.
    add("alignHorizontal", CONFIG.EDITOR_ALIGN_MIDDLE);
    add("alignVertical", CONFIG.EDITOR_ALIGN_CENTER);
    add("sameSize", CONFIG.EDITOR_ALIGN_SIZE);
    return {
      alignShapes(mode) {
        // A caller can bypass canRun, so the same condition is checked here, and the call does
        // nothing if it fails.
        if (canAlign()) run(typeof mode === "number" ? mode : mode[0]);
      },
    };
  },
};

type Align = (edit: Edit, nodes: readonly Node[]) => void;

/** Moves nodes along an axis until a line of each is where that line of all is. */
const along =
  (axis: "x" | "y", lineOf: (bounds: Bounds) => number): Align =>
  (edit, nodes) => {
    // The line comes from the box around all nodes. If that box ends at 180, a node whose bottom
    // is at 60 gets the offset 120 on y and 0 on x.
    const line = lineOf(boundsOf(nodes));
    const offset = (node: Node): Point => ({ x: 0, y: 0, [axis]: line - lineOf(node.absoluteBounds) });
    moveNodes(edit, new Map(nodes.map((node) => [node, offset(node)])));
  };

/** The largest width and height among the nodes, within each stencil's limits. */
const applySameSize: Align = (edit, nodes) => {
  // Width and height are taken separately and may come from different nodes: 50 by 90 and 120 by
  // 40 give 120 by 90. Both are fixed before the loop resizes anything.
  const size: Size = {
    width: Math.max(...nodes.map(({ bounds }) => bounds.width)),
    height: Math.max(...nodes.map(({ bounds }) => bounds.height)),
  };
  for (const node of nodes) {
    const bounds = Bounds.centered(node.absoluteBounds.center, fittingSize(node.stencil.figure, size));
    resizeNode(edit, node, bounds.moveInside(edit.canvas.bounds));
  }
};

/**
 * The calls of along run while the module loads, so along has to be defined above this table.
 */
const alignments = {
  [CONFIG.EDITOR_ALIGN_TOP]: { label: "at", align: along("y", ({ top }) => top) },
  [CONFIG.EDITOR_ALIGN_MIDDLE]: { label: "am", align: along("y", ({ center }) => center.y) },
  [CONFIG.EDITOR_ALIGN_BOTTOM]: { label: "ab", align: along("y", ({ bottom }) => bottom) },
  [CONFIG.EDITOR_ALIGN_LEFT]: { label: "al", align: along("x", ({ left }) => left) },
  [CONFIG.EDITOR_ALIGN_CENTER]: { label: "ac", align: along("x", ({ center }) => center.x) },
  [CONFIG.EDITOR_ALIGN_RIGHT]: { label: "ar", align: along("x", ({ right }) => right) },
  [CONFIG.EDITOR_ALIGN_SIZE]: { label: "as", align: applySameSize },
} as const;

type AlignmentMode = keyof typeof alignments;

export const alignNodes = (edit: Edit, nodes: readonly Node[], mode: AlignmentMode): void =>
  alignments[mode].align(edit, nodes);
