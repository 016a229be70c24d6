import { type Point, subtract } from "#diagram/core";
import { type Diagram, type Edge, type EdgeEnd, type Edit, getMagnets, type Shape } from "#diagram/shapes";
import { route } from "../routes/route-edge.ts";
import { longSide } from "../routes/route-end.ts";

/** The shape under the end of an edge, and whether that may dock there. */
export interface DockTarget {
  readonly shape: Shape;
  readonly accepts: boolean;
}

/** Snap distance of magnets, on each axis. */
const snapDistance = 8;

/**
 * The topmost valid target at the point, or else the topmost shape. So shapes can be reached under flows, and
 * containers under their content. An end never docks to its own edge or that edge's children.
 */
export function findDockTarget(
  { shapes }: Diagram,
  point: Point,
  edge: Edge | undefined,
  fits: (shape: Shape) => boolean,
): DockTarget | undefined {
  const under = shapes.getAbstractShapesAtPosition(point).filter((shape) => !edge?.contains(shape));
  const fit = under.findLast(fits);
  if (fit) return { shape: fit, accepts: true };
  const topmost = under.at(-1);
  return topmost && { shape: topmost, accepts: false };
}

/** Docks the end to the shape, exactly at the point or at a nearby magnet. */
export function dockAt(
  edit: Edit,
  edge: Edge,
  end: EdgeEnd,
  shape: Shape,
  point: Point,
  isExact: boolean,
): void {
  const at = subtract(point, shape.absoluteXY);
  edit.dock(edge, end, shape, isExact ? at : (findMagnet(shape, at) ?? at));
  if (!isExact) route(edit, edge, end);
}

function findMagnet(shape: Shape, at: Point): Point | undefined {
  const magnets = getMagnets(shape);
  const near = magnets.find(
    ({ x, y }) => Math.abs(x - at.x) <= snapDistance && Math.abs(y - at.y) <= snapDistance,
  );
  const { width, height } = shape.bounds;
  // On a large shape an end stays where it is put.
  return near ?? (Math.max(width, height) > longSide ? undefined : magnets[0]);
}
