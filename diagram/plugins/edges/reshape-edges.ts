import type { Point } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { Edge, type Shape } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { dragNewBend, dragSegment } from "./drag-edges.ts";
import { EdgeHandles } from "./edge-handles.ts";
import { axisOf, findBend } from "./reshape-edge.ts";

/**
 * Reshapes edges: by the handles of the one that is selected and the one under the pointer, and by dragging the line
 * itself, which moves a horizontal or vertical segment and bends a slanted one.
 */
export const reshapeEdges: Plugin = {
  name: "DIAGRAM.Plugins.DragDocker",
  notUsesIn: [formsNamespace],
  start(editor) {
    const { events, view } = editor;
    const selected = new EdgeHandles(editor, 0);
    const hovered = new EdgeHandles(editor, -1);

    events.registerOnEvent("selectionchanged", ({ elements: [shape, ...others] }) => {
      selected.show(shape instanceof Edge && others.length === 0 ? shape : undefined);
      hovered.show(undefined);
    });
    events.registerOnEvent("mouseover", ({ shape, event }) => {
      if (event.buttons > 0 || shape === hovered.edge) return;
      hovered.show(shape instanceof Edge && shape !== selected.edge ? shape : undefined);
    });
    events.registerOnEvent("mousemove", ({ shape, event, point }) => {
      const segment = event.buttons === 0 ? findSegment(shape, point) : undefined;
      view.element.style.cursor = segment ? cursors[segment.axis ?? "both"] : "";
    });
    events.registerOnEvent("mousedown", ({ event, shape, point }) => {
      if (!(event instanceof PointerEvent) || event.button !== 0 || event.defaultPrevented) return;
      const segment = shape === selected.edge ? findSegment(shape, point) : undefined;
      if (!segment) return;
      const { edge, index, axis } = segment;
      if (axis && !event.altKey) dragSegment(editor, event, edge, index);
      else dragNewBend(editor, event, edge);
    });
  },
};

const cursors = { x: "ew-resize", y: "ns-resize", both: "move" };

/** The part of an edge that can be dragged at the point. An edge with free ends moves as a whole. */
function findSegment(edge: Shape | undefined, point: Point) {
  if (!(edge instanceof Edge) || (!edge.source && !edge.target)) return undefined;
  const index = findBend(edge, point);
  const [start, end] = index === undefined ? [] : edge.points.slice(index - 1);
  return index !== undefined && start && end ? { edge, index, axis: axisOf(start, end) } : undefined;
}
