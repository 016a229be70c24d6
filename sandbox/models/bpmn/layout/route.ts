import { type Box, bottom, center, type Point, right } from "../model/geometry.ts";
import type { SpatialIndex } from "./spatial-index.ts";

/** Clearance between a line and the shapes that it passes. */
const clearance = 15;

/** How many alternative heights are tried. */
const maxLevels = 12;

export type Side = "right" | "above" | "below";

/** The bends of a flow that leaves one box at a side and enters another at its left. */
export function routeFlow(from: Box, to: Box, obstacles: SpatialIndex, side: Side): Point[] {
  const [start, end] = [center(from), center(to)];
  const distance = to.x - right(from);
  const step = distance > 0 ? Math.min(distance / 2, 25) : 25;
  const ways = levelsBetween(from, to, obstacles)
    .filter((level) => side === "right" || (side === "below" ? level > bottom(from) : level < from.y))
    .map((level) => {
      const away = clearOf(obstacles, right(from) + step, start.y, level, 1);
      const near = clearOf(obstacles, to.x - step, level, end.y, -1);
      const lead =
        side === "right"
          ? [
              { x: away, y: start.y },
              { x: away, y: level },
            ]
          : [{ x: start.x, y: level }];
      return withoutCollinearPoints([start, ...lead, { x: near, y: level }, { x: near, y: end.y }, end]);
    })
    .map((offset) => ({ offset, cost: costOf(offset, from, to, obstacles) }));
  const best = ways.reduce((a, b) => (b.cost < a.cost ? b : a));
  return best.offset.slice(1, -1);
}

/** This x, or the nearest one at which a vertical line hits no shape. */
function clearOf(obstacles: SpatialIndex, x: number, fromY: number, toY: number, side: 1 | -1): number {
  let clear = x;
  for (let turn = 0; turn < 4; turn++) {
    const blocking = [...obstacles.on({ x: clear, y: fromY }, { x: clear, y: toY })];
    if (blocking.length === 0) return clear;
    clear =
      side > 0
        ? Math.max(...blocking.map(right)) + clearance
        : Math.min(...blocking.map((box) => box.x)) - clearance;
  }
  return x;
}

/** The bends of a message flow or association, which run vertically. */
export function routeVertically(from: Box, to: Box): Point[] {
  const [start, end] = [center(from), center(to)];
  const isApart = bottom(from) < to.y || bottom(to) < from.y;
  if (!isApart || Math.abs(start.x - end.x) < 1) return [];
  const level = from.y < to.y ? (bottom(from) + to.y) / 2 : (bottom(to) + from.y) / 2;
  return [
    { x: start.x, y: level },
    { x: end.x, y: level },
  ];
}

/** Candidate heights for a horizontal segment: those of both ends, and just above or below each obstacle. */
function levelsBetween(from: Box, to: Box, obstacles: SpatialIndex): number[] {
  const [start, end] = [center(from), center(to)];
  const left = Math.min(from.x, to.x) - clearance;
  const far = Math.max(right(from), right(to)) + clearance;
  const top = Math.min(from.y, to.y);
  const low = Math.max(bottom(from), bottom(to));
  const between = obstacles.at({ x: left, y: top, width: far - left, height: low - top });
  const levels = [from, to, ...between].flatMap((box) => [bottom(box) + clearance, box.y - clearance]);
  const middle = (start.y + end.y) / 2;
  const nearest = [...new Set(levels)].sort((a, b) => Math.abs(a - middle) - Math.abs(b - middle));
  return [end.y, start.y, ...nearest.slice(0, maxLevels), low + clearance, top - clearance];
}

/** Removes collinear points, except where the line reverses. */
function withoutCollinearPoints(offset: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const point of offset) {
    const [before, last] = kept.slice(-2);
    if (before && last && isBetween(before, last, point)) kept.pop();
    const end = kept.at(-1);
    if (end?.x !== point.x || end.y !== point.y) kept.push(point);
  }
  return kept;
}

const isBetween = (a: Point, { x, y }: Point, b: Point): boolean =>
  (a.x === x && x === b.x && (y - a.y) * (b.y - y) >= 0) ||
  (a.y === y && y === b.y && (x - a.x) * (b.x - x) >= 0);

function costOf(offset: readonly Point[], from: Box, to: Box, obstacles: SpatialIndex): number {
  let cost = offset.length * 30;
  for (const [index, end] of offset.entries()) {
    const start = offset[index - 1];
    if (!start) continue;
    cost += Math.abs(start.x - end.x) + Math.abs(start.y - end.y);
    for (const box of obstacles.on(start, end)) {
      const isOwnEnd = (index === 1 && box === from) || (index === offset.length - 1 && box === to);
      if (!isOwnEnd) cost += 10_000;
    }
  }
  return cost;
}
