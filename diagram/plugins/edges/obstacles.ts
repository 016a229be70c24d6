import type { Bounds } from "#diagram/core";
import { type Canvas, Edge, Node, type Parent, Shape } from "#diagram/shapes";
import { type Segment, segmentsOf } from "./line-clearance.ts";

/** What stands around an edge and matters for its route. */
export interface Obstacles {
  /** Shapes that it goes around. */
  readonly shapes: readonly Bounds[];
  /** Stretches of other edges that it keeps apart from. */
  readonly lines: readonly Segment[];
}

export const noObstacles: Obstacles = { shapes: [], lines: [] };

/** How far beyond its ends an edge looks for what is in its way. */
const searchMargin = 100;

/** An edge may run through what holds one of its ends, and through lanes. */
export function obstaclesOf(canvas: Canvas, edge: Edge, ends: Bounds): Obstacles {
  const region = ends.widen(searchMargin);
  const docked = new Set([edge.source, edge.target]);
  const ancestors = new Set<Parent>(Array.from(docked).flatMap(ancestorsOf));
  const shapes: Bounds[] = [];
  const lines: Segment[] = [];
  const collect = (parent: Parent) => {
    for (const child of parent.children) {
      if (!(child instanceof Node) || docked.has(child)) continue;
      const box = child.absoluteBounds;
      if (!region.intersects(box)) continue;
      if (ancestors.has(child) || /(Pool|Lane)$/.test(child.stencil.localId)) {
        // To cross a border is fine, but not to run along it.
        lines.push(...outlineOf(box));
        collect(child);
      } else shapes.push(box);
    }
  };
  collect(canvas);

  for (const other of canvas.children) {
    if (!(other instanceof Edge) || other === edge || !region.intersects(other.bounds)) continue;
    // Edges that begin or end at the same shape may share a stretch, unless they join the same two shapes.
    if (docked.has(other.source) !== docked.has(other.target)) continue;
    lines.push(...segmentsOf(other.points));
  }
  return { shapes, lines };
}

function outlineOf({ left, top, right, bottom }: Bounds): Segment[] {
  const corners = [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
    { x: left, y: top },
  ];
  return segmentsOf(corners);
}

function ancestorsOf(shape: Shape | undefined): Parent[] {
  const parent = shape?.parent;
  return parent instanceof Shape ? [parent, ...ancestorsOf(parent)] : [];
}
