import { type EdgeStencil, type Point, placeOnFigure } from "#diagram/core";
import { Edge, type Edit, Node, newResourceId, type Shape } from "#diagram/shapes";
import { route } from "../edges/follow-move.ts";

/** Draws a new edge from one shape to another, by the route that it likes best. */
export function joinShapes(edit: Edit, stencil: EdgeStencil, source: Shape, target: Shape): Edge {
  const edge = new Edge(newResourceId(), stencil);
  edit.add(edge, edit.canvas);
  edit.dock(edge, "source", source, dockingPoint(source));
  edit.dock(edge, "target", target, dockingPoint(target));
  edit.bend(edge, []);
  route(edit, edge);
  return edge;
}

/** Where new edges dock, relative to the shape's upper left corner. */
export function dockingPoint(shape: Shape): Point {
  const { width, height } = shape.bounds;
  const figure = shape instanceof Node ? shape.stencil.figure : undefined;
  const magnet = figure?.magnets[0];
  return magnet ? placeOnFigure(figure, magnet, { width, height }) : { x: width / 2, y: height / 2 };
}
