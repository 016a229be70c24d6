import { Bounds, type NodeStencil, type Stencil } from "#diagram/core";
import type { Editor, Plugin } from "#diagram/editor";
import { Node, provideId, type Shape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { addInView } from "../edges/append-node.ts";
import { newEdges } from "../edges/draw-edges.ts";
import { connectShapes } from "../shapes/connect-shapes.ts";
import { dropNodes } from "../shapes/drop-target.ts";
import { startShapeDrag } from "../shapes/shape-drag.ts";
import { addNode, limitMessage } from "./add-node.ts";

export interface NewShapes {
  /** Drags a new shape from the press on a palette entry to the canvas. */
  drag(stencil: Stencil, press: PointerEvent): void;
  /** For a click or Enter: adds a new shape where it most likely belongs, at what is selected or in the middle. */
  add(stencil: Stencil): void;
}

/** Adds shapes from a palette, by pointer and by keyboard. */
export const newShapes: Plugin<NewShapes> = {
  name: "NewShapes",
  start: (editor) => ({
    drag(stencil, press) {
      if (stencil.type === "node") dragNewNode(editor, stencil, press);
      else editor.service(newEdges)?.drag(stencil, press);
    },
    add(stencil) {
      if (stencil.type === "node") add(editor, stencil);
      else editor.service(newEdges)?.add(stencil);
    },
  }),
};

/** @param before a shape to connect the new node to, if the rules allow it */
export function dragNewNode(editor: Editor, stencil: NodeStencil, press: PointerEvent, before?: Shape): void {
  const grabPoint = { x: 0, y: 0 };
  const node = new Node(provideId(), stencil, Bounds.centered(grabPoint, stencil.figure.size));
  startShapeDrag(editor, press, {
    nodes: [node],
    grabPoint,
    drop(offset, target) {
      editor.apply("Add shape", (edit) => {
        edit.moveBy(node, offset);
        dropNodes(edit, [node], target);
        const edge = before && edit.rules.connectMorph(before, node);
        if (edge) connectShapes(edit, edge, before, node);
        edit.selection = [node];
      });
    },
  });
}

function add(editor: Editor, stencil: NodeStencil): void {
  const { diagram, selection, view } = editor;
  const selected = selection.length === 1 ? selection[0] : undefined;
  const middle = view.visible.center;
  if (addInView(editor, (edit) => addNode({ diagram, edit, stencil, selected, middle }))) return;
  editor.showProblem(
    limitMessage(diagram, stencil) ??
      `"${textOf(stencil.title)}" can't stand here. Select what it belongs to first.`,
  );
}
