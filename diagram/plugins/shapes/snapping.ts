import { type Bounds, CONFIG, type Point } from "#diagram/core";

type Axis = "x" | "y";
type Side = "start" | "middle" | "end";

/** The positions of the vertical and the horizontal guide. */
export type Guides = { readonly [axis in Axis]?: number | undefined };

/** How near the lines of two boxes must be to align, in canvas units. */
const snapDistance = { middle: 10, side: 5 };
/** The step of the grid where there is nothing to align with, in pixels. */
const step = CONFIG.GRID_DISTANCE / 2;

/**
 * The offset that aligns a box with the centers of others or, at a shorter distance, with their sides. Otherwise its
 * upper left corner snaps to the grid.
 */
export function snapToGrid(
  box: Bounds,
  offset: Point,
  others: readonly Bounds[],
  zoom: number,
): { readonly offset: Point; readonly guides: Guides } {
  const moved = box.moveBy(offset);
  const along = (axis: Axis) => {
    const sides = (["start", "end"] as const).map((side) =>
      findSnapLine(moved, axis, side, others, snapDistance.side),
    );
    const found =
      findSnapLine(moved, axis, "middle", others, snapDistance.middle) ??
      sides.find((each) => each !== undefined);
    if (found) return { length: offset[axis] + found.distance, line: found.line };
    const place = (Math.trunc((moved.upperLeft[axis] * zoom) / step) * step) / zoom;
    return { length: place - box.upperLeft[axis], line: undefined };
  };
  const [x, y] = [along("x"), along("y")];
  return { offset: { x: x.length, y: y.length }, guides: { x: x.line, y: y.line } };
}

interface Line {
  readonly line: number;
  /** How far it is from the box. */
  readonly distance: number;
}

/** The nearest line of the other boxes, if it is closer than the reach. */
export function findSnapLine(
  box: Bounds,
  axis: Axis,
  side: Side,
  others: readonly Bounds[],
  snapDistance: number,
): Line | undefined {
  const at = lineOf(box, axis, side);
  let found: Line | undefined;
  for (const other of others) {
    const line = lineOf(other, axis, side);
    if (Math.abs(line - at) < Math.abs(found?.distance ?? snapDistance))
      found = { line, distance: line - at };
  }
  return found;
}

function lineOf({ left, top, right, bottom }: Bounds, axis: Axis, side: Side): number {
  const [start, end] = axis === "x" ? [left, right] : [top, bottom];
  return side === "start" ? start : side === "end" ? end : (start + end) / 2;
}
