import { Bounds } from "#diagram/core";
import type { Segment } from "./line-clearance.ts";

export type Direction = "horizontal" | "vertical";

/** What each unit of length costs more than in the open. */
const extra = { inShape: 20, alongLine: 10, inEnd: 1e6 };

/** A route that costs as much runs through one of its own ends. */
export const blockedCost = 1e5;

/** How close to shapes and lines a route may run. */
const margin = { shape: 4, line: 7 };

interface Area {
  readonly box: Bounds;
  readonly cost: number;
}

/** Knows what the straight stretches of a route cost. */
export class RouteCosts {
  readonly #areas: Readonly<Record<Direction, readonly Area[]>>;

  constructor(ends: readonly Bounds[], shapes: readonly Bounds[], lines: readonly Segment[]) {
    const boxes = [
      ...ends.map((box) => ({ box: box.widen(margin.shape), cost: extra.inEnd })),
      ...shapes.map((box) => ({ box: box.widen(margin.shape), cost: extra.inShape })),
    ];
    // To cross a line costs nothing.
    const along = (direction: Direction) =>
      lines
        .filter(([a, b]) => Math.abs(direction === "horizontal" ? a.y - b.y : a.x - b.x) < 1)
        .map((line) => ({ box: Bounds.around(line).widen(margin.line), cost: extra.alongLine }));
    this.#areas = {
      horizontal: [...boxes, ...along("horizontal")],
      vertical: [...boxes, ...along("vertical")],
    };
  }

  /** The costs of the steps from stop to stop along a level or upright track. */
  stepsOn(direction: Direction, at: number, stops: readonly number[]): number[] {
    const isHorizontal = direction === "horizontal";
    const areas = this.#areas[direction].filter(({ box }) =>
      isHorizontal ? at >= box.top && at <= box.bottom : at >= box.left && at <= box.right,
    );
    return stops.slice(1).map((stop, index) => {
      const before = stops[index] ?? stop;
      const [start, end] = [Math.min(before, stop), Math.max(before, stop)];
      let cost = end - start;
      for (const { box, cost: more } of areas) {
        const [first, last] = isHorizontal ? [box.left, box.right] : [box.top, box.bottom];
        cost += Math.max(0, Math.min(end, last) - Math.max(start, first)) * more;
      }
      return cost;
    });
  }
}
