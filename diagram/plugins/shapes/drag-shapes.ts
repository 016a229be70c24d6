import { type Point, subtract } from "#diagram/core";
import { type Editor, type Plugin, trackPointer } from "#diagram/editor";
import { moveShapes, movingNodes } from "./move-shapes.ts";
import { boundsOf, SelectionFrame } from "./selection-frame.ts";

/** Moves the selected shapes with the pointer. */
export const dragShapes: Plugin = {
  name: "DIAGRAM.Plugins.DragDropResize",
  start(editor) {
    const frame = new SelectionFrame(editor.view.marks);
    const showSelection = () =>
      editor.selection.length > 0 ? frame.show(boundsOf(editor.selection)) : frame.hide();
    editor.events.on("selectionchanged", showSelection);
    editor.events.on("mousedown", ({ event, shape, point }) => {
      if (!(event instanceof PointerEvent) || event.button !== 0 || !shape) return;
      if (!editor.selection.includes(shape)) return;
      const bounds = boundsOf(editor.selection);
      trackPointer(editor, event, {
        move: (at) => frame.show(bounds.moveBy(within(editor, subtract(at, point)))),
        end: (at, _, moved) => {
          if (moved) drop(editor, within(editor, subtract(at, point)));
        },
        cancel: showSelection,
      });
    });
  },
};

/** The part of the offset that leaves the selection on the canvas. */
function within({ selection, diagram }: Editor, { x, y }: Point): Point {
  const { left, top, right, bottom } = boundsOf(selection);
  const { width, height } = diagram.canvas.bounds;
  return {
    x: Math.max(-left, Math.min(x, width - right)),
    y: Math.max(-top, Math.min(y, height - bottom)),
  };
}

function drop(editor: Editor, offset: Point): void {
  const shapes = editor.selection;
  const label = movingNodes(shapes).length > 1 ? "Move shapes" : "Move shape";
  editor.apply(label, (edit) => moveShapes(edit, shapes, offset));
}
