import type { Bounds, Point } from "#diagram/core";
import { type Canvas, Edge, Node, type Parent, Shape } from "#diagram/shapes";

/** What stands around an edge and matters for its route. */
export interface Surroundings {
  /** Shapes that it goes around. */
  readonly shapes: readonly Bounds[];
  /** Lines that it keeps apart from. */
  readonly lines: readonly (readonly Point[])[];
}

export const nothingAround: Surroundings = { shapes: [], lines: [] };

/** How far beyond its ends an edge looks for what is in its way. */
const horizon = 200;

/** An edge may run through what holds one of its ends, and through lanes. */
export function surroundingsOf(canvas: Canvas, edge: Edge, ends: Bounds): Surroundings {
  const region = ends.widen(horizon);
  const docked = new Set([edge.source, edge.target]);
  const holders = new Set<Parent>(Array.from(docked).flatMap(holdersOf));
  const shapes: Bounds[] = [];
  const collect = (parent: Parent) => {
    for (const child of parent.children) {
      if (!(child instanceof Node) || docked.has(child)) continue;
      if (holders.has(child) || /(Pool|Lane)$/.test(child.stencil.localId)) collect(child);
      else if (region.meets(child.absoluteBounds)) shapes.push(child.absoluteBounds);
    }
  };
  collect(canvas);

  const lines = canvas.children
    .filter((other) => other instanceof Edge)
    .filter((other) => other !== edge && region.meets(other.bounds) && staysApart(edge, other))
    .map((other) => other.points);
  return { shapes, lines };
}

/** Edges that begin or end at the same shape may share a stretch, unless they join the same two shapes. */
function staysApart(edge: Edge, other: Edge): boolean {
  const ends = new Set([edge.source, edge.target]);
  return ends.has(other.source) === ends.has(other.target);
}

function holdersOf(shape: Shape | undefined): Parent[] {
  const parent = shape?.parent;
  return parent instanceof Shape ? [parent, ...holdersOf(parent)] : [];
}
