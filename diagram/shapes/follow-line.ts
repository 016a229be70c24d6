import { between, distance, fractionOnLine, type Point } from "#diagram/core";
import type { LabelJson } from "./model-json.ts";

interface Foot {
  /** Of the point behind the segment. */
  readonly index: number;
  /** Of the way along the segment. */
  readonly share: number;
  readonly point: Point;
}

/** The place on a line that is nearest to a point. Of equal ones the first counts. */
export function nearestOnLine(line: readonly Point[], to: Point): Foot {
  let nearest: Foot = { index: 1, share: 0, point: line[0] ?? to };
  for (const [index, end] of line.entries()) {
    const start = line[index - 1];
    if (!start) continue;
    const share = Math.min(1, Math.max(0, fractionOnLine(start, end, to) ?? 0));
    const point = between(start, end, share);
    if (distance(point, to) < distance(nearest.point, to)) nearest = { index, share, point };
  }
  return nearest;
}

/**
 * Where something goes that stands on a line when that changes: to the same share of the same segment, or to the
 * nearest place if the line has got other segments.
 */
export function followLine(on: Point, before: readonly Point[], after: readonly Point[]): Point {
  const foot = nearestOnLine(before, on);
  const [start, end] = [after[foot.index - 1], after[foot.index]];
  return before.length === after.length && start && end
    ? between(start, end, foot.share)
    : nearestOnLine(after, foot.point).point;
}

/** The labels of an edge whose line has changed. Those at a named position need nothing. */
export const followLabels = (
  labels: readonly LabelJson[],
  before: readonly Point[],
  after: readonly Point[],
) =>
  labels.map((label): LabelJson => {
    const { x, y, distance: standsOff } = label;
    if (x === undefined || y === undefined) return label;
    const foot = nearestOnLine(before, { x, y }).point;
    const moved = followLine(foot, before, after);
    if (standsOff === undefined) return { ...label, x: x + moved.x - foot.x, y: y + moved.y - foot.y };
    const { index } = nearestOnLine(after, moved);
    return { ...label, ...moved, from: index - 1, to: index };
  });
