import type { Point } from "#base/matrix";
import { between, difference, distance, edgesOf, signedArea, Vector } from "../model/geometry.ts";

const sample = (count: number, at: (share: number) => Point): Point[] =>
  Array.from({ length: count }, (_, n) => at(n / count));

/** Fills the unit square. */
export const unitEllipse = sample(96, (share) => ({
  x: (1 + Math.cos(share * 2 * Math.PI)) / 2,
  y: (1 + Math.sin(share * 2 * Math.PI)) / 2,
}));

/** Half an ellipse over a segment of length 1. */
export const cloudBump = sample(10, (share) => ({
  x: (1 - Math.cos(share * Math.PI)) / 2,
  y: 0.4 * Math.sin(share * Math.PI),
}));

/** A note and its folded corner, in the unit square. */
export const changeMarkOutlines: [Point[], Point[]] = [
  [
    { x: 0, y: 1 },
    { x: 1, y: 1 },
    { x: 1, y: 0.25 },
    { x: 0.75, y: 0 },
    { x: 0, y: 0 },
  ],
  [
    { x: 1, y: 0.25 },
    { x: 0.75, y: 0.25 },
    { x: 0.75, y: 0 },
  ],
];

const maximumBumpsPerEdge = 200;

/** Replaces a polygon's edges by rows of outward bumps, each about `length` long and shaped like `ratios`. */
export function segmented(polygon: Point[], ratios: Point[], length: number): Point[] {
  const outward = signedArea(polygon) < 0 ? -1 : 1;
  return edgesOf(polygon, true).flatMap(([from, to]) => {
    const count = Math.min(Math.max(1, Math.round(distance(from, to) / length)), maximumBumpsPerEdge);
    const edge = difference(to, from);
    return Array.from({ length: count }, (_, bump) =>
      ratios.map((ratio) => {
        const { x, y } = between(from, to, (bump + ratio.x) / count);
        const height = (outward * ratio.y) / count;
        return { x: x + edge.y * height, y: y - edge.x * height };
      }),
    ).flat();
  });
}

/**
 * The start point and the control points of cubic segments that zigzag across the unit square.
 * The same seed gives the same scribble, so that a markup looks alike on every screen and in exports.
 */
export function scribble(seed: string): Point[] {
  let state = [...seed].reduce((sum, character) => (sum * 31 + character.charCodeAt(0)) % 65_537, 1);
  const advance = ({ x, y }: Point): Point => {
    state = (state * 75 + 74) % 65_537;
    const { i, j } = new Vector(0.1, 0).rotate((0.1 * state) / 65_537);
    return { x: x + i, y: y + j };
  };
  const strokes = 18;
  const turn = (n: number): Point => ({ x: (0.9 * n) / strokes, y: n % 2 });
  const segments = Array.from({ length: strokes }, (_, n) => [
    advance(between(turn(n), turn(n + 1), 0.1)),
    advance(between(turn(n), turn(n + 1), 0.9)),
    turn(n + 1),
  ]);
  return [turn(0), ...segments.flat()];
}
