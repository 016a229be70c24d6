import { applyToPoint, compose, type Matrix, type Point, rotation, scaling, translation } from "#base/matrix";

/** A rectangle in page world units: points (1/72 inch), x to the right and y upward. */
export interface WorldBox {
  llx: number;
  lly: number;
  urx: number;
  ury: number;
}

/** The lower and upper, left and right corner of a piece of text, in page world units. */
export type Quad = Record<"ll" | "lr" | "ur" | "ul", Point>;

export interface Size {
  width: number;
  height: number;
}

/** A rectangle in screen pixels. */
export interface Rect extends Size {
  left: number;
  top: number;
}

/** A page, by its publication and its index there. */
export interface PageRef {
  pid: string;
  index: number;
}

export const pageKey = ({ pid, index }: PageRef): string => `${pid}-${index}`;

export function parsePageKey(key: string): PageRef {
  const hyphen = key.lastIndexOf("-");
  return { pid: key.slice(0, hyphen), index: Number(key.slice(hyphen + 1)) };
}

export const boxOfSize = ({ width, height }: Size): WorldBox => ({ llx: 0, lly: 0, urx: width, ury: height });

/** US Letter. Stands in for a page whose size isn't known yet. */
export const standardPage = boxOfSize({ width: 612, height: 792 });

/** Screen pixels per world unit at a zoom of 100 %. */
export const actualSizeScale = 96 / 72;

/** The size of a page after a clockwise rotation by a multiple of 90 degrees. */
export function rotatedSize({ llx, lly, urx, ury }: WorldBox, degrees = 0, scale = 1): Size {
  const [width, height] = [(urx - llx) * scale, (ury - lly) * scale];
  return degrees % 180 === 0 ? { width, height } : { width: height, height: width };
}

/** Maps world units to pixels from the top left corner of the page as it is shown. */
export function worldToDevice(world: WorldBox, scale: number, degrees: number): Matrix {
  const { width, height } = rotatedSize(world, degrees, scale);
  return compose(
    translation(width / 2, height / 2),
    rotation(degrees),
    scaling(scale, -scale),
    translation(-(world.llx + world.urx) / 2, -(world.lly + world.ury) / 2),
  );
}

export const quadOfBox = ({ llx, lly, urx, ury }: WorldBox): Quad => ({
  ll: { x: llx, y: lly },
  lr: { x: urx, y: lly },
  ur: { x: urx, y: ury },
  ul: { x: llx, y: ury },
});

/** The upright rectangle around a quadrilateral on the screen. */
export function deviceRectOf({ ll, lr, ur, ul }: Quad, matrix: Matrix): Rect {
  const corners = [ll, lr, ur, ul].map((corner) => applyToPoint(matrix, corner));
  const [xs, ys] = [corners.map(({ x }) => x), corners.map(({ y }) => y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top };
}

/** Turns the line from `anchor` to `point` to the nearest multiple of 45 degrees and keeps its length. */
export function constrainDirection(point: Point, anchor: Point): Point {
  const [x, y] = [point.x - anchor.x, point.y - anchor.y];
  const degrees = Math.round(Math.atan2(y, x) / (Math.PI / 4)) * 45;
  return applyToPoint(compose(translation(anchor.x, anchor.y), rotation(degrees)), {
    x: Math.hypot(x, y),
    y: 0,
  });
}
