import type { Bounds, Point, SideWeights } from "#diagram/core";

export type Side = keyof SideWeights;

export const allSides: readonly Side[] = ["r", "b", "l", "t"];

/** On longer sides, edges dock anywhere and may share the side. */
export const longSide = 140;

/** One end of an edge to be routed. */
export interface RouteEnd {
  /** The bounds of the shape at this end. */
  readonly bounds: Bounds;
  /** The reference point on the shape. */
  readonly aim: Point;
  /** The area in which the reference point may move. */
  readonly aimArea: Bounds;
  /** The allowed sides: all, unless the reference point lies on one. */
  readonly sides: readonly Side[];
  /** The weight of each side; 0 for a side used by an edge of the opposite direction. */
  readonly weights: SideWeights;
}

/** The side by which a horizontal or vertical line leaves. */
export function sideTowards(from: Point, to: Point): Side {
  const { x, y } = { x: to.x - from.x, y: to.y - from.y };
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? "r" : "l";
  return y > 0 ? "b" : "t";
}

/** The combined weight of the sides by which the line leaves and enters; 0 if one is taken. */
export function getWeight(source: RouteEnd, target: RouteEnd, line: readonly Point[]): number {
  const [start = source.aim, next = target.aim] = line;
  const [before = source.aim, end = target.aim] = line.slice(-2);
  const [leaving, entering] = [sideTowards(start, next), sideTowards(end, before)];
  if (!source.sides.includes(leaving) || !target.sides.includes(entering)) return 0;
  const [out, into] = [source.weights[leaving], target.weights[entering]];
  return out === 0 || into === 0 ? 0 : out + into;
}

/** Halfway between the shapes at the two ends. */
export function gapMiddle(
  { bounds: a }: RouteEnd,
  { bounds: b }: RouteEnd,
  start: "left" | "top",
  end: "right" | "bottom",
): number {
  const isAhead = a[start] + a[end] < b[start] + b[end];
  return isAhead ? (a[end] + b[start]) / 2 : (b[end] + a[start]) / 2;
}
