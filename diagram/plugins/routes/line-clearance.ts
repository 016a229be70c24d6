import type { Bounds, Point } from "#diagram/core";
import type { Obstacles } from "./obstacles.ts";

/** A part of a line between two consecutive points. */
export type Segment = readonly [Point, Point];

/** How close to a shape a line may run. */
const margin = 4;
/** Lines may touch a shape on whose border their own end sits. */
const maxOverlap = 8;
/** Lines closer than this read as one. */
const spacing = 7;

export const segmentsOf = (points: readonly Point[]): Segment[] =>
  points.slice(1).map((point, index) => [points[index] ?? point, point]);

/** Whether an orthogonal line avoids all obstacles. */
export function isClear(points: readonly Point[], { shapes, lines }: Obstacles): boolean {
  return segmentsOf(points).every(
    (segment) =>
      !shapes.some((box) => runsThrough(segment, box)) && !lines.some((other) => runsAlong(segment, other)),
  );
}

/** Whether a horizontal or vertical segment runs through the box, or close along its border. */
export function runsThrough([a, b]: Segment, { left, top, right, bottom }: Bounds): boolean {
  const width = Math.min(Math.max(a.x, b.x), right + margin) - Math.max(Math.min(a.x, b.x), left - margin);
  const height = Math.min(Math.max(a.y, b.y), bottom + margin) - Math.max(Math.min(a.y, b.y), top - margin);
  return width >= 0 && height >= 0 && width + height > maxOverlap;
}

/** Whether another segment runs beside a horizontal or vertical one so closely that they can't be told apart. */
export function runsAlong([a, b]: Segment, [c, d]: Segment): boolean {
  const [along, across] =
    Math.abs(a.y - b.y) < Math.abs(a.x - b.x) ? (["x", "y"] as const) : (["y", "x"] as const);
  if (Math.abs(c[across] - a[across]) >= spacing || Math.abs(d[across] - a[across]) >= spacing) return false;
  const end = Math.min(Math.max(a[along], b[along]), Math.max(c[along], d[along]));
  return end - Math.max(Math.min(a[along], b[along]), Math.min(c[along], d[along])) > spacing;
}
