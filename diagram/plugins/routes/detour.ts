import type { Bounds, Point } from "#diagram/core";
import { simplifyLine } from "./edge-line.ts";
import { runsAlong, runsThrough, type Segment, segmentsOf } from "./line-clearance.ts";
import type { Obstacles } from "./obstacles.ts";
import { nearShape, RouteCosts } from "./route-costs.ts";
import { gapMiddle, type RouteEnd, type Side } from "./route-end.ts";
import { findCorners, type Port } from "./route-search.ts";

/** Distance of a detour from shapes: room for an arrowhead, and for small moves without rerouting. */
const distance = 25;
/** Between parallel lines. */
const gap = 12;
/** The cost of side weights, in units of length. */
const cost = { taken: 300, lowerWeight: 10, top: 5 };

/** Obstacles beyond this number are ignored. */
const maxPasses = 8;

/**
 * The cheapest orthogonal route that avoids both end shapes and the obstacles. Both ends may be at the same shape.
 * Undefined if the shapes are too close.
 */
export function findDetour(
  source: RouteEnd,
  target: RouteEnd,
  obstacles: Obstacles,
): readonly Point[] | undefined {
  const isLoop = source.bounds.equals(target.bounds);
  // A border node touches its host, but its middle lies outside.
  const isInside =
    source.bounds.widen(-1).isIncluded(target.aim) || target.bounds.widen(-1).isIncluded(source.aim);
  if (isInside && !isLoop) return undefined;
  const costs = new RouteCosts([source.bounds, target.bounds], obstacles.shapes, obstacles.lines);
  // A self-loop must return by another side.
  const starts = portsOf(costs, source, isLoop ? ["r"] : source.sides);
  const ends = portsOf(costs, target, isLoop ? ["b", "t", "l"] : target.sides);
  const grid = new GridLines([...starts, ...ends], {
    x: gapMiddle(source, target, "left", "right"),
    y: gapMiddle(source, target, "top", "bottom"),
  });

  let line: readonly Point[] | undefined;
  // Only obstacles that a route hits add grid lines, which keeps the grid small.
  for (let pass = 0; pass < maxPasses; pass++) {
    const corners = findCorners(costs, grid.xs, grid.ys, starts, ends);
    if (!corners) return undefined;
    line = simplifyLine([source.aim, ...corners, target.aim]);
    const segments = segmentsOf(line);
    const { size } = grid;
    for (const box of obstacles.shapes) {
      if (segments.some((segment) => runsThrough(segment, box.widen(nearShape)))) grid.addAround(box);
    }
    for (const other of obstacles.lines) {
      if (segments.some((segment) => runsAlong(segment, other))) grid.addBeside(other);
    }
    if (grid.size === size) break;
  }
  return line;
}

function portsOf(costs: RouteCosts, { bounds, aim, weights }: RouteEnd, wanted: readonly Side[]): Port[] {
  const maxWeight = Math.max(...Object.values(weights));
  const [near, far] = [bounds.widen(5), bounds.widen(distance)];
  const ways = {
    t: { direction: "vertical", at: { x: aim.x, y: far.top }, way: [near.top, far.top] },
    r: { direction: "horizontal", at: { x: far.right, y: aim.y }, way: [near.right, far.right] },
    b: { direction: "vertical", at: { x: aim.x, y: far.bottom }, way: [near.bottom, far.bottom] },
    l: { direction: "horizontal", at: { x: far.left, y: aim.y }, way: [near.left, far.left] },
  } as const;
  return wanted.map((side) => {
    const { direction, at, way } = ways[side];
    const [length = 0] = costs.stepsOn(direction, direction === "horizontal" ? at.y : at.x, way);
    const sideCost = weights[side] === 0 ? cost.taken : (maxWeight - weights[side]) * cost.lowerWeight;
    // By convention, backward flows run below.
    return { at, direction, cost: length + sideCost + (side === "t" ? cost.top : 0) };
  });
}

/** The routing grid: the x of vertical segments and the y of horizontal ones. */
class GridLines {
  readonly #xs: Set<number>;
  readonly #ys: Set<number>;

  /** @param middle lies in the gap between the shapes, which may be too narrow for the ports */
  constructor(ports: readonly Port[], middle: Point) {
    this.#xs = new Set([middle.x, ...ports.map(({ at }) => at.x)]);
    this.#ys = new Set([middle.y, ...ports.map(({ at }) => at.y)]);
  }

  get xs(): readonly number[] {
    return [...this.#xs].sort((a, b) => a - b);
  }

  get ys(): readonly number[] {
    return [...this.#ys].sort((a, b) => a - b);
  }

  get size(): number {
    return this.#xs.size + this.#ys.size;
  }

  addAround(box: Bounds): void {
    const { left, top, right, bottom } = box.widen(distance);
    this.#xs.add(left).add(right);
    this.#ys.add(top).add(bottom);
  }

  addBeside([a, b]: Segment): void {
    const isVertical = Math.abs(a.x - b.x) < Math.abs(a.y - b.y);
    const [grid, at] = isVertical ? [this.#xs, a.x] : [this.#ys, a.y];
    grid.add(at + gap).add(at - gap);
  }
}
