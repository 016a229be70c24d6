import type { EdgeStencil, Point } from "#diagram/core";
import { Edge, type Edit, getMagnets, provideId, type Shape } from "#diagram/shapes";
import { route } from "../routes/route-edge.ts";

/** Adds and routes a new edge between two shapes. */
export function connectShapes(edit: Edit, stencil: EdgeStencil, source: Shape, target: Shape): Edge {
  const edge = new Edge(provideId(), stencil);
  edit.add(edge, edit.canvas);
  edit.dock(edge, "source", source, dockingPoint(source));
  edit.dock(edge, "target", target, dockingPoint(target));
  edit.bend(edge, []);
  route(edit, edge);
  return edge;
}

/** Where new edges dock, relative to the shape's upper left corner. */
export const dockingPoint = (shape: Shape): Point => getMagnets(shape)[0];
