import type { Point } from "#diagram/core";
import type { Plugin } from "#diagram/editor";
import { type Docker, Edge } from "#diagram/shapes";
import { formsNamespace } from "#diagram/stencilsets";
import { dragDocker, dragNewBend, dragSegment } from "./drag-edges.ts";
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
    const { view } = editor;
    let selected = new EdgeHandles(editor);
    let hovered = new EdgeHandles(editor);

    editor.registerOnEvent("selectionchanged", ({ elements: [shape, ...others] }) => {
      // A handle that is being pressed stays.
      if (shape === hovered.edge) [selected, hovered] = [hovered, selected];
      selected.show(shape instanceof Edge && others.length === 0 ? shape : undefined);
      hovered.show(undefined);
    });
    editor.registerOnEvent("dragTheDocker", ({ uiEvent }, docker) => {
      const edges = editor.getCanvas().children.filter((shape) => shape instanceof Edge);
      for (const edge of edges) {
        const index = edge.dockers.indexOf(docker as Docker);
        if (index >= 0) dragDocker(editor, uiEvent, edge, index);
      }
    });
    editor.registerOnEvent("mouseover", (event, shape) => {
      if (event.buttons > 0 || shape === hovered.edge) return;
      hovered.show(shape instanceof Edge && shape !== selected.edge ? shape : undefined, -1);
    });
    editor.registerOnEvent("mousemove", (event, shape) => {
      const segment = event.buttons === 0 ? findSegment(shape, editor.eventCoordinates(event)) : undefined;
      view.element.style.cursor = segment ? cursors[segment.axis ?? "both"] : "";
    });
    editor.registerOnEvent("mousedown", (event, shape) => {
      if (!(event instanceof PointerEvent) || event.button !== 0 || event.defaultPrevented) return;
      const segment =
        shape === selected.edge ? findSegment(shape, editor.eventCoordinates(event)) : undefined;
      if (!segment) return;
      const { edge, index, axis } = segment;
      if (axis && !event.altKey) dragSegment(editor, event, edge, index);
      else dragNewBend(editor, event, edge);
    });
  },
};

const cursors = { x: "ew-resize", y: "ns-resize", both: "move" };

/** The part of an edge that can be dragged at the point. An edge with free ends moves as a whole. */
function findSegment(edge: unknown, point: Point) {
  if (!(edge instanceof Edge) || (!edge.getSource() && !edge.getTarget())) return undefined;
  const index = findBend(edge, point);
  const [start, end] = index === undefined ? [] : edge.points.slice(index - 1);
  return index !== undefined && start && end ? { edge, index, axis: axisOf(start, end) } : undefined;
}
