/** A position in canvas units; y grows downwards. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export const add = (a: Point, b: Point): Point => ({ x: a.x + b.x, y: a.y + b.y });
export const subtract = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y });
export const midPoint = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
export const getDistancePointToPoint = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);
export const roundPoint = ({ x, y }: Point): Point => ({ x: Math.round(x), y: Math.round(y) });
export const samePoint = (a: Point, b: Point): boolean => a.x === b.x && a.y === b.y;

/** The point at a fraction of the way from a to b; the fraction is clamped to 0 to 1. */
export function getPointBetweenTwoPoints(a: Point, b: Point, fraction: number): Point {
  const t = Math.min(1, Math.max(0, fraction));
  return { x: a.x + t * (b.x - a.x), y: a.y + t * (b.y - a.y) };
}

/** The direction from a to b in degrees, from 0 up to 360: 0 points right and 90 up. */
export function getAngle(a: Point, b: Point): number {
  const degrees = (Math.atan2(a.y - b.y, b.x - a.x) * 180) / Math.PI;
  return degrees < 0 ? degrees + 360 : degrees;
}

/** The fraction of the way from a to b at which the perpendicular from the point meets the line. */
export function fractionOnLine(a: Point, b: Point, point: Point): number | undefined {
  const square = (b.x - a.x) ** 2 + (b.y - a.y) ** 2;
  if (square === 0) return undefined;
  return ((point.x - a.x) * (b.x - a.x) + (point.y - a.y) * (b.y - a.y)) / square;
}

/** The foot of the perpendicular from the point to the line; with `onSegmentOnly`, if it lies between a and b. */
export function getPointOfIntersectionPointLine(
  a: Point,
  b: Point,
  point: Point,
  onSegmentOnly = false,
): Point | undefined {
  const fraction = fractionOnLine(a, b, point);
  if (fraction === undefined || (onSegmentOnly && (fraction < 0 || fraction > 1))) return undefined;
  return { x: a.x + fraction * (b.x - a.x), y: a.y + fraction * (b.y - a.y) };
}

/**
 * Whether the point lies on the segment. Horizontal and vertical segments reach beyond their ends by the tolerance;
 * on sloped ones it is measured vertically.
 */
export function isPointInLine(point: Point, a: Point, b: Point, offset = 1): boolean {
  const tolerance = Math.abs(offset) || 1;
  const within = (value: number, from: number, to: number, slack: number) =>
    value >= Math.min(from, to) - slack && value <= Math.max(from, to) + slack;
  const isVertical = Math.abs(a.x - b.x) <= tolerance;
  if (isVertical && Math.abs(point.x - a.x) <= tolerance && within(point.y, a.y, b.y, tolerance)) return true;
  const isHorizontal = Math.abs(a.y - b.y) <= tolerance;
  if (isHorizontal && Math.abs(point.y - a.y) <= tolerance && within(point.x, a.x, b.x, tolerance))
    return true;
  if (!within(point.x, a.x, b.x, 0) || !within(point.y, a.y, b.y, 0) || a.x === b.x) return false;
  const slope = (a.y - b.y) / (a.x - b.x);
  return Math.abs(point.y - (a.y + slope * (point.x - a.x))) < tolerance;
}

/** Points on the outline are outside. */
export function isPointInEllipse(point: Point, center: Point, radiusX: number, radiusY: number): boolean {
  return ((point.x - center.x) / radiusX) ** 2 + ((point.y - center.y) / radiusY) ** 2 < 1;
}

/** Points on an edge or a corner are inside. */
export function isPointInPolygone(point: Point, corners: readonly Point[]): boolean {
  let inside = false;
  let a = corners.at(-1);
  for (const b of corners) {
    if (a === undefined) return false;
    const side = (point.y - a.y) * (b.x - a.x) - (point.x - a.x) * (b.y - a.y);
    const onLine =
      side === 0 &&
      Math.min(a.x, b.x) <= point.x &&
      point.x <= Math.max(a.x, b.x) &&
      Math.min(a.y, b.y) <= point.y &&
      point.y <= Math.max(a.y, b.y);
    if (onLine) return true;
    if (a.y >= point.y !== b.y >= point.y && (b.y >= a.y ? side >= 0 : side <= 0)) inside = !inside;
    a = b;
  }
  return inside;
}
