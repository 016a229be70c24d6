/*
 * Converts between page boxes, whose y runs downward from the top, and world units.
 */
import { type Box, boxAround, type Rotation, type Size } from "#sandbox/documents";

/* World units are points from the page's lower left corner, y upward. */

interface Point {
  x: number;
  y: number;
}

/** `ll` to `lr` is the reading direction. */
export type Quad = Record<"ll" | "lr" | "ur" | "ul", Point>;

export type Extents = Record<"llx" | "lly" | "urx" | "ury", number>;

export function toQuad({ left, top, width, height }: Box, rotation: Rotation, page: Size): Quad {
  const point = (x: number, y: number) => ({ x: round(x), y: round(page.height - y) });
  const clockwise = [
    point(left, top),
    point(left + width, top),
    point(left + width, top + height),
    point(left, top + height),
  ];
  // Turning the text by 90 moves each corner one place on. At 0 `ll` is the box's bottom left, and
  // at 90 its top left, with `lr` at the bottom left, so the text reads downward.
  const corner = (index: number) => clockwise[(index + rotation / 90) % 4] as Point;
  return { ll: corner(3), lr: corner(2), ur: corner(1), ul: corner(0) };
}

export function toPageBox({ llx, lly, urx, ury }: Extents, page: Size): Box {
  return boxAround([
    { x: llx, y: page.height - lly },
    { x: urx, y: page.height - ury },
  ]);
}

export function round(value: number): number {
  return Math.round(value * 100) / 100;
}
