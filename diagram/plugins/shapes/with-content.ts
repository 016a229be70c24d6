import { type AbstractShape, type Canvas, Edge, Node, Shape } from "#diagram/shapes";

/**
 * The shapes that a copy or deletion covers: the given ones, their border nodes and the edges inside them.
 * Descendants aren't listed, since they go with their parents.
 */
export function getAllShapesToConsider(canvas: Canvas, shapes: readonly Shape[]): Shape[] {
  const chosen = new Set<AbstractShape>(shapes);
  const isInside = ({ parent }: Shape): boolean =>
    parent instanceof Shape && (chosen.has(parent) || isInside(parent));
  const outer = new Set<Shape>();
  for (const shape of shapes) {
    if (isInside(shape)) continue;
    outer.add(shape);
    for (const host of [shape, ...shape.getChildShapes(true)]) {
      for (const borderNode of host.outgoing) {
        if (borderNode instanceof Node && borderNode.dock?.shape === host && !shape.contains(borderNode))
          outer.add(borderNode);
      }
    }
  }

  const members = new Set([...outer].flatMap((shape) => shape.getChildShapes(true)));
  for (const shape of outer) if (shape instanceof Edge) members.add(shape);
  // Edges can end at edges; the loop also visits those that it adds.
  for (const member of members) {
    for (const edge of member.getAllDockedShapes()) {
      if (!(edge instanceof Edge)) continue;
      const ends = [edge.getSource(), edge.getTarget()].filter((end) => end !== undefined);
      if (ends.every((end) => members.has(end))) members.add(edge);
    }
  }
  return [
    ...outer,
    ...canvas.children.filter((shape) => shape instanceof Edge && members.has(shape) && !outer.has(shape)),
  ];
}
