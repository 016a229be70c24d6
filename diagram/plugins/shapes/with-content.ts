import { type AbstractShape, type Canvas, Edge, Node, Shape } from "#diagram/shapes";

/**
 * What shapes take along when they are copied or deleted: the nodes on their borders, all that is inside them, and the
 * edges that run there. Shapes inside others aren't listed, since they go with those.
 */
export function getAllShapesToConsider(canvas: Canvas, shapes: readonly Shape[]): Shape[] {
  const chosen = new Set<AbstractShape>(shapes);
  const isInside = ({ parent }: Shape): boolean =>
    parent instanceof Shape && (chosen.has(parent) || isInside(parent));
  const outer = new Set<Shape>();
  for (const shape of shapes) {
    if (isInside(shape)) continue;
    outer.add(shape);
    for (const host of [shape, ...shape.descendants()]) {
      for (const borderNode of host.outgoing) {
        if (borderNode instanceof Node && borderNode.dock?.shape === host && !shape.contains(borderNode))
          outer.add(borderNode);
      }
    }
  }

  const members = new Set([...outer].flatMap((shape) => [...shape.descendants()]));
  for (const shape of outer) if (shape instanceof Edge) members.add(shape);
  // Edges can end at edges: those that are found are looked at in their turn.
  for (const member of members) {
    for (const edge of [...member.incoming, ...member.outgoing]) {
      if (!(edge instanceof Edge)) continue;
      const ends = [edge.source, edge.target].filter((end) => end !== undefined);
      if (ends.every((end) => members.has(end))) members.add(edge);
    }
  }
  return [
    ...outer,
    ...canvas.children.filter((shape) => shape instanceof Edge && members.has(shape) && !outer.has(shape)),
  ];
}
