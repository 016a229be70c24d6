import { Bounds } from "#diagram/core";
import type { Segment } from "./line-clearance.ts";

export type Direction = "horizontal" | "vertical";

/** Penalties per unit of length. */
const extra = { inShape: 20, nearShape: 1, alongLine: 10, inEnd: 1e6 };

/** A route of this cost runs through one of its own end shapes. */
export const blockedCost = 1e5;

/** How close to shapes and lines a route may run. */
const margin = { shape: 4, line: 7 };
/** A route that runs closer to a shape's border is hard to tell from it, and covers labels. */
export const nearShape = 12;

interface Area {
  readonly box: Bounds;
  readonly cost: number;
}

/** Computes the costs of a route's segments. */
export class RouteCosts {
  readonly #areas: Readonly<Record<Direction, readonly Area[]>>;

  constructor(ends: readonly Bounds[], shapes: readonly Bounds[], lines: readonly Segment[]) {
    const boxes = [
      ...ends.map((box) => ({ box: box.widen(margin.shape), cost: extra.inEnd })),
      ...shapes.map((box) => ({ box: box.widen(margin.shape), cost: extra.inShape })),
      ...shapes.map((box) => ({ box: box.widen(nearShape), cost: extra.nearShape })),
    ];
    // Crossing a line is free.
    const along = (direction: Direction) =>
      lines
        .filter(([a, b]) => Math.abs(direction === "horizontal" ? a.y - b.y : a.x - b.x) < 1)
        .map((line) => ({ box: Bounds.around(line).widen(margin.line), cost: extra.alongLine }));
    this.#areas = {
      horizontal: [...boxes, ...along("horizontal")],
      vertical: [...boxes, ...along("vertical")],
    };
  }

  /** The costs between consecutive stops on a horizontal or vertical grid line. */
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
