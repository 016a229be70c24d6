import type { Bounds, Point } from "#diagram/core";
import type { Surroundings } from "./surroundings.ts";

/** A stretch of a line from one point to the next. */
export type Segment = readonly [Point, Point];

/** How close to a shape a line may run. */
const margin = 4;
/** Lines may touch a shape on whose border their own end sits. */
const mostInside = 8;
/** Lines closer than this read as one. */
const spacing = 7;

export const segmentsOf = (points: readonly Point[]): Segment[] =>
  points.slice(1).map((point, index) => [points[index] ?? point, point]);

/** Whether a level and upright line meets nothing that stands around. */
export function isClear(points: readonly Point[], { shapes, lines }: Surroundings): boolean {
  const segments = segmentsOf(points);
  return (
    !segments.some((segment) => shapes.some((box) => runsThrough(segment, box))) &&
    !segments.some((segment) =>
      lines.some((line) => segmentsOf(line).some((other) => runsAlong(segment, other))),
    )
  );
}

/** Whether a level or upright segment runs through the box, or close along its border. */
export function runsThrough([a, b]: Segment, { left, top, right, bottom }: Bounds): boolean {
  const width = Math.min(Math.max(a.x, b.x), right + margin) - Math.max(Math.min(a.x, b.x), left - margin);
  const height = Math.min(Math.max(a.y, b.y), bottom + margin) - Math.max(Math.min(a.y, b.y), top - margin);
  return width >= 0 && height >= 0 && width + height > mostInside;
}

/** Whether two segments run side by side so closely that they can't be told apart. */
export function runsAlong([a, b]: Segment, [c, d]: Segment): boolean {
  const areInLine = (axis: "x" | "y") =>
    [b, c, d].every((point) => Math.abs(point[axis] - a[axis]) < spacing);
  const overlap = (axis: "x" | "y") =>
    Math.min(Math.max(a[axis], b[axis]), Math.max(c[axis], d[axis])) -
    Math.max(Math.min(a[axis], b[axis]), Math.min(c[axis], d[axis]));
  return (areInLine("y") && overlap("x") > spacing) || (areInLine("x") && overlap("y") > spacing);
}
