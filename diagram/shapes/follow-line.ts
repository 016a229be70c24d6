import {
  fractionOnLine,
  getDistancePointToPoint,
  getPointBetweenTwoPoints,
  type Point,
  samePoint,
} from "#diagram/core";
import type { LabelJson } from "./model-json.ts";

interface Projection {
  /** Of the point behind the segment. */
  readonly index: number;
  /** Of the way along the segment. */
  readonly fraction: number;
  readonly point: Point;
}

/** The place on a line that is nearest to a point. Of equal ones the first counts. */
export function nearestOnLine(line: readonly Point[], to: Point): Projection {
  let nearest: Projection = { index: 1, fraction: 0, point: line[0] ?? to };
  for (const [index, end] of line.entries()) {
    const start = line[index - 1];
    if (!start) continue;
    const fraction = Math.min(1, Math.max(0, fractionOnLine(start, end, to) ?? 0));
    const point = getPointBetweenTwoPoints(start, end, fraction);
    if (getDistancePointToPoint(point, to) < getDistancePointToPoint(nearest.point, to))
      nearest = { index, fraction, point };
  }
  return nearest;
}

/**
 * Where a node on a line goes when that changes. A new bend point splits the node's segment by the lengths of the two
 * halves; where one is removed, the node keeps its fraction on the merged segment.
 */
export function followSegment(on: Point, before: readonly Point[], after: readonly Point[]): Point {
  const { index, fraction } = nearestOnLine(before, on);
  const at = (end: number, part: number) =>
    getPointBetweenTwoPoints(after[end - 1] ?? on, after[end] ?? on, part);
  const removed = extraPoint(before, after);
  if (removed) return at(index > removed ? index - 1 : index, fraction);
  const added = extraPoint(after, before);
  if (!added) return followLine(on, before, after);
  if (index !== added) return at(index > added ? index + 1 : index, fraction);
  const [start = on, bend = on, end = on] = after.slice(added - 1);
  const split =
    getDistancePointToPoint(start, bend) /
      (getDistancePointToPoint(start, bend) + getDistancePointToPoint(bend, end)) || 0;
  return fraction < split
    ? at(added, fraction / split)
    : at(added + 1, (fraction - split) / (1 - split) || 0);
}

/** The index of the one bend point that the longer line has beyond those of the shorter; else nothing. */
function extraPoint(longer: readonly Point[], shorter: readonly Point[]): number | undefined {
  if (longer.length !== shorter.length + 1) return undefined;
  const [more, fewer] = [longer.slice(1, -1), shorter.slice(1, -1)];
  const index = more.findIndex((_, skipped) =>
    more.toSpliced(skipped, 1).every((point, at) => samePoint(point, fewer[at] ?? point)),
  );
  return index < 0 ? undefined : index + 1;
}

/** To the same fraction of the same segment, or to the nearest point if the line now has other segments. */
function followLine(on: Point, before: readonly Point[], after: readonly Point[]): Point {
  const foot = nearestOnLine(before, on);
  const [start, end] = [after[foot.index - 1], after[foot.index]];
  return before.length === after.length && start && end
    ? getPointBetweenTwoPoints(start, end, foot.fraction)
    : nearestOnLine(after, foot.point).point;
}

/** The labels of an edge whose line has changed. Those at a named position need nothing. */
export const followLabels = (
  labels: readonly LabelJson[],
  before: readonly Point[],
  after: readonly Point[],
) =>
  labels.map((label): LabelJson => {
    const { x, y, distance: offset } = label;
    if (x === undefined || y === undefined) return label;
    const foot = nearestOnLine(before, { x, y }).point;
    const moved = followLine(foot, before, after);
    if (offset === undefined) return { ...label, x: x + moved.x - foot.x, y: y + moved.y - foot.y };
    const { index } = nearestOnLine(after, moved);
    return { ...label, ...moved, from: index - 1, to: index };
  });
