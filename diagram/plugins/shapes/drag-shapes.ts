/*
 * Starts a drag when the primary button is pressed on a selected shape, and defines what the drop
 * does to the diagram. The nodes and free edges are picked at the press, while the diagram itself
 * changes only in the drop callback, within one edit.
 */
import type { Plugin } from "#diagram/editor";
import { Shape } from "#diagram/shapes";
import { isBackground } from "./background.ts";
import { dropNodes } from "./drop-target.ts";
import { isFreeEdge, moveShapes, movingNodes } from "./move-shapes.ts";
import { startShapeDrag } from "./shape-drag.ts";

/** Moves the selected shapes with the pointer, also into containers, onto borders and between the ends of flows. */
export const dragShapes: Plugin = {
  name: "DIAGRAM.Plugins.DragDropResize",
  start(editor) {
    editor.registerOnEvent("mousedown", (event, shape) => {
      if (!(event instanceof PointerEvent) || event.button !== 0 || event.defaultPrevented) return;
      const { selection } = editor;
      const grabPoint = editor.eventCoordinates(event);
      if (!(shape instanceof Shape) || !selection.includes(shape)) return;
      // Presses with Shift, or on a part that acts like empty canvas, start no drag even if the
      // shape is selected.
      if (event.shiftKey || isBackground(shape, grabPoint)) return;
      const nodes = movingNodes(selection);
      const edges = selection.filter(isFreeEdge);
      if (nodes.length + edges.length === 0) return;
      startShapeDrag(editor, event, {
        nodes,
        edges,
        grabPoint,
        drop(offset, target) {
          const label = nodes.length + edges.length > 1 ? "Move shapes" : "Move shape";
          editor.apply(label, (edit) => {
            // The whole selection moves first, because dropNodes then fits the nodes into the
            // target from their new places.
            moveShapes(edit, selection, offset);
            dropNodes(edit, nodes, target);
            if (target.kind === "border")
              editor.handleEvents({ type: "arrangement.setToTop", excludeCommand: true });
          });
        },
      });
    });
  },
};
