/**
 * Plain values and pure functions for positions in a drawing, where y grows downwards and a box is
 * its upper left corner plus a size. Boxes are read-only, so changes produce new objects and an
 * old box stays valid for comparison.
 */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Box extends Point, Size {}

export const right = ({ x, width }: Box): number => x + width;
export const bottom = ({ y, height }: Box): number => y + height;
export const center = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

/**
 * Other fields are kept, so a moved box keeps its size. Rounding stops small errors from adding up
 * over repeated moves.
 */
export const moved = <Place extends Point>(place: Place, { x, y }: Point): Place => ({
  ...place,
  x: rounded(place.x + x),
  y: rounded(place.y + y),
});

export const movedBack = <Place extends Point>(place: Place, { x, y }: Point): Place =>
  moved(place, { x: -x, y: -y });

export const centeredAt = ({ x, y }: Point, { width, height }: Size): Box => ({
  x: x - width / 2,
  y: y - height / 2,
  width,
  height,
});

/**
 * Shared borders count as inside, so a box holds itself.
 */
export const holds = (outer: Box, inner: Box): boolean =>
  outer.x <= inner.x && outer.y <= inner.y && right(outer) >= right(inner) && bottom(outer) >= bottom(inner);

export const covers = (box: Box, { x, y }: Point): boolean =>
  box.x <= x && box.y <= y && right(box) >= x && bottom(box) >= y;

/**
 * Each axis is compared separately, so the range is a square and not a circle.
 */
export const near = (a: Point, b: Point, distance: number): boolean =>
  Math.abs(a.x - b.x) <= distance && Math.abs(a.y - b.y) <= distance;

/** The bounding box; undefined for an empty list. */
export function boundingBox(boxes: Iterable<Point & Partial<Size>>): Box | undefined {
  let [left, top, far, low] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y, width = 0, height = 0 } of boxes) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    far = Math.max(far, x + width);
    low = Math.max(low, y + height);
  }
  return left === Infinity ? undefined : { x: left, y: top, width: far - left, height: low - top };
}

/** The middle of a polyline, where other edges dock. */
export function middleOf(line: readonly Point[]): Point {
  // Counted in points, not length: four points give the middle of the second segment, three that
  // of the first. A single point is returned as it is.
  const half = Math.floor(line.length / 2);
  const [before, after] = [line[half - 1], line[half]];
  return before && after
    ? { x: rounded((before.x + after.x) / 2), y: rounded((before.y + after.y) / 2) }
    : (line[0] ?? { x: 0, y: 0 });
}

/** Rounds away floating-point error. */
export const rounded = (value: number): number => Math.round(value * 1e6) / 1e6;
