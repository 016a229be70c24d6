import { Bounds, type Point, type Size } from "#diagram/core";
import { type Diagram, Edge, type Parent, Shape } from "#diagram/shapes";

/** The free margin around a new shape. */
const margin = 10;
/** Between rows of shapes. */
const rowGap = 30;

/**
 * The wanted position, or the nearest free one above or below. If the parent is full, one below its border, since it
 * can grow.
 */
export function findFreeRow(diagram: Diagram, wanted: Bounds, parent: Parent): Bounds {
  const { top, bottom } = parent.absoluteBounds;
  const rows = Array.from({ length: 40 }, (_, row) => {
    const length = (wanted.height + rowGap) * Math.ceil(row / 2);
    return wanted.moveBy({ x: 0, y: row % 2 ? length : -length });
  }).filter((row) => row.top >= top && isFree(diagram, row, parent));
  return rows.find((row) => row.bottom <= bottom) ?? rows[0] ?? wanted;
}

/** The place in the parent that is free and as near as possible to a point. */
export function findFreePosition(diagram: Diagram, center: Point, size: Size, parent: Parent): Bounds {
  const area = parent.absoluteBounds;
  const wanted = Bounds.centered(center, size).moveInside(area);
  const steps = Array.from({ length: 41 }, (_, index) => index * 20 - 400);
  const places = steps
    .flatMap((x) => steps.map((y) => ({ x, y })))
    .sort((a, b) => Math.hypot(a.x, a.y) - Math.hypot(b.x, b.y))
    .map((offset) => wanted.moveBy(offset));
  return (
    places.find((place) => place.equals(place.moveInside(area)) && isFree(diagram, place, parent)) ?? wanted
  );
}

/** Whether neither a child of the parent nor an edge is in the box. The parent's own flows give way when it grows. */
const isFree = ({ shapes }: Diagram, place: Bounds, parent: Parent): boolean =>
  [...shapes.within(place.widen(margin))].every((shape) =>
    shape instanceof Edge
      ? shape.getSource() === parent || !crosses(shape, place)
      : shape.contains(parent) || (parent instanceof Shape && !parent.contains(shape)),
  );

/** Edges mostly run horizontal and vertical, so the boxes of their segments will do. */
const crosses = ({ points }: Edge, place: Bounds): boolean =>
  points.some((end, index) => Bounds.around([points[index - 1] ?? end, end]).intersects(place));
