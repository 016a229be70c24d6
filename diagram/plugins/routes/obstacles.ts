import type { Bounds } from "#diagram/core";
import { type Canvas, Edge, Node, type Parent, type Shape } from "#diagram/shapes";
import { type Segment, segmentsOf } from "./line-clearance.ts";

/** What an edge's route must avoid. */
export interface Obstacles {
  /** The bounds of other shapes. */
  readonly shapes: readonly Bounds[];
  /** The segments of other edges. */
  readonly lines: readonly Segment[];
}

export const noObstacles: Obstacles = { shapes: [], lines: [] };

/** How far beyond an edge's ends obstacles are searched. */
const searchMargin = 100;

/** An edge may cross lanes and the containers of its ends. */
export function obstaclesOf(canvas: Canvas, edge: Edge, ends: Bounds): Obstacles {
  const region = ends.widen(searchMargin);
  const docked = new Set([edge.getSource(), edge.getTarget()]);
  const ancestors = new Set<Parent>(Array.from(docked).flatMap(ancestorsOf));
  const shapes: Bounds[] = [];
  const lines: Segment[] = [];
  const collect = (parent: Parent) => {
    for (const child of parent.children) {
      if (!(child instanceof Node) || docked.has(child)) continue;
      const box = child.absoluteBounds;
      if (!region.intersects(box)) continue;
      if (ancestors.has(child) || /(Pool|Lane)$/.test(child.stencil.idWithoutNs)) {
        // A route may cross a border, but not run along it.
        lines.push(...outlineOf(box));
        collect(child);
      } else shapes.push(box);
    }
  };
  collect(canvas);

  for (const other of canvas.children) {
    if (!(other instanceof Edge) || other === edge || !region.intersects(other.bounds)) continue;
    // An edge begins at the border of its source, so what is inside isn't in its way.
    if (ancestorsOf(other.getSource()).some((each) => docked.has(each))) continue;
    // Edges that begin or end at the same shape may share a segment, unless they join the same two shapes.
    if (docked.has(other.getSource()) !== docked.has(other.getTarget())) continue;
    lines.push(...segmentsOf(other.points));
  }
  return { shapes, lines };
}

const outlineOf = ({ upperLeft: a, lowerRight: b }: Bounds): Segment[] =>
  segmentsOf([a, { x: b.x, y: a.y }, b, { x: a.x, y: b.y }, a]);

function ancestorsOf(shape: Shape | undefined): Node[] {
  const parent = shape?.parent;
  return parent instanceof Node ? [parent, ...ancestorsOf(parent)] : [];
}
