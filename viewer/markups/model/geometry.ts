import { applyToPoint, compose, type Matrix, type Point, rotation, scaling, translation } from "#base/matrix";
import type { Rectangle } from "./markup.ts";

/** An upright box by its lower left and upper right corner. */
export interface Box {
  ll: Point;
  ur: Point;
}

/** Clockwise from the top left corner of the screen. */
export const handles = [
  "topLeft",
  "top",
  "topRight",
  "right",
  "bottomRight",
  "bottom",
  "bottomLeft",
  "left",
] as const;
export type Handle = (typeof handles)[number];

export const origin: Point = { x: 0, y: 0 };

export const unitBox: Rectangle = cornersOf({ ll: origin, ur: { x: 1, y: 1 } });

const isNearlyZero = (value: number): boolean => Math.abs(value) < 1e-9;

export const difference = (to: Point, from: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

export const distance = (one: Point, other: Point): number => Math.hypot(one.x - other.x, one.y - other.y);

export const between = (from: Point, to: Point, share = 0.5): Point => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
});

export const mapPoints = (matrix: Matrix, points: Point[] = []): Point[] =>
  points.map((point) => applyToPoint(matrix, point));

/** By how much a matrix scales lengths, on average. */
export const scaleOf = ({ a, b, c, d }: Matrix): number => Math.sqrt(Math.abs(a * d - b * c));

/** The direction of a vector, in degrees from the x axis toward the y axis. */
export const degreesOf = (vector: Point): number => (new Vector(vector).getAngle() * 180) / Math.PI;

/** Applies `matrix` as if `center` were the origin. */
export const about = ({ x, y }: Point, matrix: Matrix): Matrix =>
  compose(translation(x, y), matrix, translation(-x, -y));

export function boxAround(points: Point[]): Box {
  const [ll, ur] = [{ ...(points[0] ?? origin) }, { ...(points[0] ?? origin) }];
  for (const { x, y } of points) {
    [ll.x, ll.y] = [Math.min(ll.x, x), Math.min(ll.y, y)];
    [ur.x, ur.y] = [Math.max(ur.x, x), Math.max(ur.y, y)];
  }
  return { ll, ur };
}

export function cornersOf({ ll, ur }: Box): Rectangle {
  return [ll, { x: ur.x, y: ll.y }, ur, { x: ll.x, y: ur.y }];
}

export const boundingBox = (points: Point[]): Rectangle => cornersOf(boxAround(points));

export const centerOf = ({ ll, ur }: Box): Point => between(ll, ur);

export const sizeOf = ({ ll, ur }: Box) => ({ width: Math.abs(ur.x - ll.x), height: Math.abs(ur.y - ll.y) });

export const overlaps = (one: Box, other: Box): boolean =>
  one.ll.x <= other.ur.x && other.ll.x <= one.ur.x && one.ll.y <= other.ur.y && other.ll.y <= one.ur.y;

/** The edges of a path, with the closing one if it is `closed`. */
export function edgesOf(points: Point[], closed: boolean): [Point, Point][] {
  const edges = points.map((from, n): [Point, Point] => [from, points[(n + 1) % points.length] ?? from]);
  return closed ? edges : edges.slice(0, -1);
}

/** Positive for a counterclockwise polygon, where y grows upward. */
export const signedArea = (polygon: Point[]): number =>
  edgesOf(polygon, true).reduce((sum, [from, to]) => sum + from.x * to.y - to.x * from.y, 0) / 2;

export class Vector {
  i = 0;
  j = 0;

  constructor(first?: number | Point, j?: number) {
    if (typeof first === "object") [this.i, this.j] = [first.x, first.y];
    else if (first !== undefined && j !== undefined) [this.i, this.j] = [first, j];
  }

  clone(): Vector {
    return new Vector(this.i, this.j);
  }

  getLength(): number {
    return Math.hypot(this.i, this.j);
  }

  /** The null vector has no direction, and stays as it is. */
  setLength(length: number): void {
    const factor = length / (this.getLength() || 1);
    [this.i, this.j] = [this.i * factor, this.j * factor];
  }

  /** Radians. */
  getAngle(): number {
    return Math.atan2(this.j, this.i);
  }

  setAngle(angle: number): this {
    const length = this.getLength();
    [this.i, this.j] = [length * Math.cos(angle), length * Math.sin(angle)];
    return this;
  }

  rotate(delta: number): this {
    return this.setAngle(this.getAngle() + delta);
  }
}

const sides = ["top", "right", "bottom", "left"] as const;

/** The sides of a box that a handle on the screen moves, on a page that is turned clockwise by `degrees`. */
export function sidesOfHandle(handle: Handle, degrees: number): Record<(typeof sides)[number], boolean> {
  const turns = [0, 90, 180].indexOf((degrees + 360) % 360);
  const moves = (side: number) => handle.toLowerCase().includes(sides.at((side + turns) % 4) ?? "");
  return { top: moves(0), right: moves(1), bottom: moves(2), left: moves(3) };
}

/** Stretches points as their box is stretched when a handle moves by `delta`, in page units. */
export function resizeByHandle(
  points: Point[],
  handle: Handle,
  delta: Point,
  box: Box,
  degrees = 0,
): Point[] {
  const { top, right, bottom, left } = sidesOfHandle(handle, degrees);
  const { width, height } = sizeOf(box);
  const factor = (moves: boolean, length: number, change: number) =>
    moves && !isNearlyZero(length) ? (length + change) / length : 1;
  const fx = factor(left || right, width, left ? -delta.x : delta.x);
  const fy = factor(top || bottom, height, bottom ? -delta.y : delta.y);
  if (fx === 1 && fy === 1) return points;
  const anchor = { x: left ? box.ur.x : box.ll.x, y: bottom ? box.ur.y : box.ll.y };
  return mapPoints(about(anchor, scaling(fx, fy)), points);
}

/** Maps one upright rectangle onto another, center to center, turned by `degrees`. Three corners give each. */
export function rectToRectMatrix(target: Point[], source: Point[], degrees = 0): Matrix {
  const [to, from] = [boxAround(target.slice(0, 3)), boxAround(source.slice(0, 3))];
  const { width, height } = sizeOf(to);
  const [newWidth, newHeight] = degrees % 180 === 0 ? [width, height] : [height, width];
  const ratio = (length: number, old: number) => (isNearlyZero(old) ? 1 : length / old);
  return compose(
    translation(centerOf(to).x, centerOf(to).y),
    rotation(degrees),
    scaling(ratio(newWidth, sizeOf(from).width), ratio(newHeight, sizeOf(from).height)),
    translation(-centerOf(from).x, -centerOf(from).y),
  );
}

/** The arc from the first point through the second to the third, as a path. Collinear points stay as they are. */
export function threePointArc(points: Point[]): Point[] {
  const [start, middle, end] = points;
  if (!start || !middle || !end) return points;
  const [p, q] = [difference(middle, start), difference(end, start)];
  const determinant = 2 * (p.x * q.y - p.y * q.x);
  if (isNearlyZero(determinant)) return points;
  const [pp, qq] = [p.x ** 2 + p.y ** 2, q.x ** 2 + q.y ** 2];
  const center = {
    x: start.x + (q.y * pp - p.y * qq) / determinant,
    y: start.y + (p.x * qq - q.x * pp) / determinant,
  };
  const counterclockwise =
    (degreesOf(difference(end, center)) - degreesOf(difference(start, center)) + 360) % 360;
  const sweep = determinant > 0 ? counterclockwise : counterclockwise - 360;
  const steps = 64;
  return Array.from({ length: steps + 1 }, (_, step) =>
    applyToPoint(about(center, rotation((sweep * step) / steps)), start),
  );
}
