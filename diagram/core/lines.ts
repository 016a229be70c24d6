import { Bounds } from "./bounds.ts";
import {
  getDistancePointToPoint,
  getPointOfIntersectionPointLine,
  type Point,
  subtract,
} from "./geometry.ts";

export const getVector = (a: Point, b: Point): Point => subtract(b, a);

/** How far a point of the segment lies from a, as a part of the segment. */
export const getDistanceBetweenTwoPoints = (a: Point, b: Point, point: Point): number =>
  getDistancePointToPoint(point, a) / getDistancePointToPoint(a, b);

/** The direction from a to b as a vector of length 1; without a length, the zero vector. */
export function getIdentityVector(a: Point, b: Point): Point {
  const { x, y } = getVector(a, b);
  const length = Math.hypot(x, y) || 1;
  return { x: x / length, y: y / length };
}

/** The same, turned by a quarter to the left on the screen. */
export function getOrthogonalIdentityVector(a: Point, b: Point): Point {
  const { x, y } = getIdentityVector(a, b);
  return { x: y, y: -x };
}

/** The distance of the point from the line; with `toSegmentOnly`, if its perpendicular meets the segment. */
export function distancePointLinie(
  a: Point,
  b: Point,
  point: Point,
  toSegmentOnly = false,
): number | undefined {
  const foot = getPointOfIntersectionPointLine(a, b, point, toSegmentOnly);
  return foot && getDistancePointToPoint(point, foot);
}

export function pointIsLeftOfLine(a: Point, b: Point, point: Point): boolean {
  const [line, other] = [subtract(b, a), subtract(point, a)];
  return line.x * other.y - other.x * line.y > 0;
}

/** The part of the segment that lies in the rectangle, from a's side to b's. */
export function clipLineOnRect(a: Point, b: Point, rect: Bounds): { a: Point; b: Point } | undefined {
  const { x, y } = subtract(b, a);
  // For each side: how fast the line goes outwards there, and how far inside it begins.
  const sides = [
    [-x, a.x - rect.left],
    [x, rect.right - a.x],
    [-y, a.y - rect.top],
    [y, rect.bottom - a.y],
  ] as const;
  let [from, to] = [0, 1];
  for (const [speed, room] of sides) {
    if (speed === 0 && room < 0) return undefined;
    if (speed < 0) from = Math.max(from, room / speed);
    if (speed > 0) to = Math.min(to, room / speed);
  }
  const at = (fraction: number) => ({ x: a.x + fraction * x, y: a.y + fraction * y });
  return from <= to ? { a: at(from), b: at(to) } : undefined;
}

export const isRectOverLine = (a: Point, b: Point, rect: Bounds): boolean =>
  clipLineOnRect(a, b, rect) !== undefined;

/** An affine transformation as SVG has it: x becomes a·x + c·y + e, and y becomes b·x + d·y + f. */
type Matrix = Pick<DOMMatrixReadOnly, "a" | "b" | "c" | "d" | "e" | "f">;

export const getTranslatedPoint = ({ x, y }: Point, { a, b, c, d, e, f }: Matrix): Point => ({
  x: a * x + c * y + e,
  y: b * x + d * y + f,
});

export const getDeterminant = ({ a, b, c, d }: Matrix): number => a * d - c * b;

export function getInverseMatrix(matrix: Matrix): Matrix {
  const { a, b, c, d, e, f } = matrix;
  const by = getDeterminant(matrix);
  return {
    a: d / by,
    b: -b / by,
    c: -c / by,
    d: a / by,
    e: (c * f - e * d) / by,
    f: (e * b - a * f) / by,
  };
}

/** The box around the corners of an element's own box, where its transformation takes them. */
export function getTranslatedBoundingBox(element: SVGGraphicsElement): Bounds {
  const { x, y, width, height } = element.getBBox();
  const matrix = element.getCTM() ?? new DOMMatrix();
  const { left, top, right, bottom } = Bounds.at({ x, y }, { width, height });
  const corners = [
    [left, top],
    [right, top],
    [left, bottom],
    [right, bottom],
  ] as const;
  return Bounds.around(corners.map(([x, y]) => getTranslatedPoint({ x, y }, matrix)));
}
