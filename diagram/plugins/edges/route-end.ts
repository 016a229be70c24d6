import type { Bounds, Point, SideWeights } from "#diagram/core";

export type Side = keyof SideWeights;

export const allSides: readonly Side[] = ["r", "b", "l", "t"];

/** Of a longer side nobody looks for the middle: edges meet it anywhere, and need not keep off each other. */
export const longSide = 140;

/** One end of an edge that wants a route. */
export interface RouteEnd {
  /** Of the shape at which the edge ends. */
  readonly bounds: Bounds;
  /** The point on the shape at which the edge aims. */
  readonly aim: Point;
  /** Where else on the shape it could aim. */
  readonly aimArea: Bounds;
  /** By which the edge can meet the shape: all, unless it aims at one of them. */
  readonly sides: readonly Side[];
  /** How much the edge likes each side of the shape; 0 for a side that another edge takes up the wrong way. */
  readonly weights: SideWeights;
}

/** The side by which a level or upright line leaves. */
export function sideTowards(from: Point, to: Point): Side {
  const { x, y } = { x: to.x - from.x, y: to.y - from.y };
  if (Math.abs(x) > Math.abs(y)) return x > 0 ? "r" : "l";
  return y > 0 ? "b" : "t";
}

/** How much an edge likes the sides by which this line leaves and enters; 0 if one of them is taken. */
export function weightOfSides(source: RouteEnd, target: RouteEnd, line: readonly Point[]): number {
  const [start = source.aim, next = target.aim] = line;
  const [before = source.aim, end = target.aim] = line.slice(-2);
  const [leaving, entering] = [sideTowards(start, next), sideTowards(end, before)];
  if (!source.sides.includes(leaving) || !target.sides.includes(entering)) return 0;
  const [out, into] = [source.weights[leaving], target.weights[entering]];
  return out === 0 || into === 0 ? 0 : out + into;
}
