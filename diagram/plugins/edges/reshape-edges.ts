import type { Plugin } from "#diagram/editor";
import { Edge } from "#diagram/shapes";
import { dragNewBend, dragSegment } from "./drag-edges.ts";
import { EdgeHandles } from "./edge-handles.ts";
import { axisOf, findBend } from "./reshape-edge.ts";

/**
 * Reshapes edges: by the handles of the one that is selected and the one under the pointer, and by dragging the line
 * itself, which moves a level or upright segment and bends a sloped one.
 */
export const reshapeEdges: Plugin = {
  name: "DIAGRAM.Plugins.DragDocker",
  start(editor) {
    const { events } = editor;
    const selected = new EdgeHandles(editor, 0);
    const hovered = new EdgeHandles(editor, -1);

    events.on("selectionchanged", ({ elements: [shape, ...others] }) => {
      selected.show(shape instanceof Edge && others.length === 0 ? shape : undefined);
      hovered.show(undefined);
    });
    events.on("mouseover", ({ shape, event }) => {
      if (event.buttons > 0 || shape === hovered.edge) return;
      hovered.show(shape instanceof Edge && shape !== selected.edge ? shape : undefined);
    });
    events.on("mousedown", ({ event, shape, point }) => {
      if (!(event instanceof PointerEvent) || event.button !== 0 || event.defaultPrevented) return;
      if (!(shape instanceof Edge) || shape !== selected.edge || (!shape.source && !shape.target)) return;
      const index = findBend(shape, point);
      const [start, end] = index === undefined ? [] : shape.points.slice(index - 1);
      if (index === undefined || !start || !end) return;
      if (axisOf(start, end) && !event.altKey) dragSegment(editor, event, shape, index);
      else dragNewBend(editor, event, shape);
    });
  },
};
