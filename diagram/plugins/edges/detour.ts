import type { Bounds, Point } from "#diagram/core";
import { withoutNeedless } from "./edge-line.ts";
import { runsAlong, runsThrough, type Segment, segmentsOf } from "./line-clearance.ts";
import type { RouteEnd, Side } from "./route-end.ts";
import { RouteField } from "./route-field.ts";
import { findCorners, type Port } from "./route-search.ts";
import type { Surroundings } from "./surroundings.ts";

/** How far around shapes a detour runs: an arrow head has room, and the line stays when a shape moves a little. */
const distance = 25;
/** Between lines that run side by side. */
const gap = 12;
/** What sides cost, in units of length. */
const cost = { taken: 300, lessLiked: 10, top: 5 };

/** What stands behind more obstacles than this is reached through them. */
const mostTurns = 8;

/**
 * The cheapest right-angled line that runs through neither shape and avoids what stands around. Both ends may be at
 * the same shape. Nothing if the shapes are too close.
 */
export function findDetour(
  source: RouteEnd,
  target: RouteEnd,
  around: Surroundings,
): readonly Point[] | undefined {
  const isLoop = source.bounds.equals(target.bounds);
  // A border node touches its host, but its middle lies outside.
  const isInside = source.bounds.contains(target.aim, -1) || target.bounds.contains(source.aim, -1);
  if (isInside && !isLoop) return undefined;
  const field = new RouteField([source.bounds, target.bounds], around.shapes, around.lines);
  // An edge to its own shape has to come back by another side.
  const starts = portsOf(field, source, isLoop ? ["r"] : source.sides);
  const ends = portsOf(field, target, isLoop ? ["b", "t", "l"] : target.sides);
  const places = new TurningPlaces([...starts, ...ends]);

  let line: readonly Point[] | undefined;
  // Only what a route runs into gives places to turn at, so that their number stays small.
  for (let turn = 0; turn < mostTurns; turn++) {
    const corners = findCorners(field, places.xs, places.ys, starts, ends);
    if (!corners) return undefined;
    line = withoutNeedless([source.aim, ...corners, target.aim]);
    const segments = segmentsOf(line);
    const { size } = places;
    for (const box of around.shapes) {
      if (segments.some((segment) => runsThrough(segment, box))) places.goAround(box);
    }
    for (const other of around.lines) {
      if (segments.some((segment) => runsAlong(segment, other))) places.stepAside(other);
    }
    if (places.size === size) break;
  }
  return line;
}

function portsOf(field: RouteField, { bounds, aim, weights }: RouteEnd, wanted: readonly Side[]): Port[] {
  const most = Math.max(...Object.values(weights));
  const [near, far] = [bounds.widen(5), bounds.widen(distance)];
  const ways = {
    t: { direction: "upright", at: { x: aim.x, y: far.top }, way: [near.top, far.top] },
    r: { direction: "level", at: { x: far.right, y: aim.y }, way: [near.right, far.right] },
    b: { direction: "upright", at: { x: aim.x, y: far.bottom }, way: [near.bottom, far.bottom] },
    l: { direction: "level", at: { x: far.left, y: aim.y }, way: [near.left, far.left] },
  } as const;
  return wanted.map((side) => {
    const { direction, at, way } = ways[side];
    const [length = 0] = field.stepsOn(direction, direction === "level" ? at.y : at.x, way);
    const liking = weights[side] === 0 ? cost.taken : (most - weights[side]) * cost.lessLiked;
    // People look for the way back below.
    return { at, direction, cost: length + liking + (side === "t" ? cost.top : 0) };
  });
}

/** Where a route may turn: upright stretches run at these x, level ones at these y. */
class TurningPlaces {
  readonly #xs: Set<number>;
  readonly #ys: Set<number>;

  constructor(ports: readonly Port[]) {
    this.#xs = new Set(ports.map(({ at }) => at.x));
    this.#ys = new Set(ports.map(({ at }) => at.y));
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

  goAround(box: Bounds): void {
    const { left, top, right, bottom } = box.widen(distance);
    this.#xs.add(left).add(right);
    this.#ys.add(top).add(bottom);
  }

  stepAside([a, b]: Segment): void {
    const isUpright = Math.abs(a.x - b.x) < Math.abs(a.y - b.y);
    const [places, at] = isUpright ? [this.#xs, a.x] : [this.#ys, a.y];
    places.add(at + gap).add(at - gap);
  }
}
