import type { Bounds, Point } from "#diagram/core";
import { runsAlong, runsThrough, type Segment, segmentsOf } from "./line-clearance.ts";
import { type RouteEnd, weightOfSides } from "./route-end.ts";
import type { Surroundings } from "./surroundings.ts";

/** How far around shapes a detour runs: an arrow head has room, and the line stays when a shape moves a little. */
const distance = 25;
/** Between lines that run side by side. */
const gap = 12;

/** What makes a route worse, in units of length. */
const cost = { corner: 40, throughShape: 1000, alongLine: 400, takenSide: 300, lessLikedSide: 10 };

/** What stands behind more obstacles than this is reached through them. */
const mostTurns = 8;

/**
 * The cheapest route with up to four corners that runs through neither shape and avoids what stands around. Both
 * ends may be at the same shape. Nothing if the shapes are too close.
 */
export function findDetour(
  source: RouteEnd,
  target: RouteEnd,
  around: Surroundings,
): readonly Point[] | undefined {
  const lines = around.lines.flatMap(segmentsOf);
  const places = new TurningPlaces();
  places.goAround(source.bounds);
  places.goAround(target.bounds);
  let line: readonly Point[] | undefined;
  // Only what a route runs into gives places to turn at, so that their number stays small.
  for (let turn = 0; turn < mostTurns; turn++) {
    line = findCheapest(source, target, places, { shapes: around.shapes, lines });
    if (!line) return undefined;
    const segments = segmentsOf(line);
    const { size } = places;
    for (const box of around.shapes) {
      if (segments.some((segment) => runsThrough(segment, box))) places.goAround(box);
    }
    for (const line of lines)
      if (segments.some((segment) => runsAlong(segment, line))) places.stepAside(line);
    if (places.size === size) break;
  }
  return line;
}

/** Where a route may turn: upright stretches run at these x, level ones at these y. */
class TurningPlaces {
  readonly xs = new Set<number>();
  readonly ys = new Set<number>();

  get size(): number {
    return this.xs.size + this.ys.size;
  }

  goAround({ left, top, right, bottom }: Bounds): void {
    this.xs.add(right + distance).add(left - distance);
    this.ys.add(bottom + distance).add(top - distance);
  }

  stepAside([a, b]: Segment): void {
    const isUpright = Math.abs(a.x - b.x) < Math.abs(a.y - b.y);
    const [places, at] = isUpright ? [this.xs, a.x] : [this.ys, a.y];
    places.add(at + gap).add(at - gap);
  }
}

interface Obstacles {
  readonly shapes: readonly Bounds[];
  readonly lines: readonly Segment[];
}

function findCheapest(
  source: RouteEnd,
  target: RouteEnd,
  places: TurningPlaces,
  { shapes, lines }: Obstacles,
): readonly Point[] | undefined {
  let best: readonly Point[] | undefined;
  let bestCost = Number.POSITIVE_INFINITY;
  const mostLiked = Math.max(...Object.values(source.weights)) + Math.max(...Object.values(target.weights));
  for (const corners of routesBy(source.aim, target.aim, [...places.xs], [...places.ys])) {
    const line = [source.aim, ...corners, target.aim];
    const segments = segmentsOf(line);
    let total = lengthOf(segments) + corners.length * cost.corner;
    if (total >= bestCost || !isPossible(segments, source.bounds, target.bounds)) continue;
    const weight = weightOfSides(source, target, line);
    total += weight === 0 ? cost.takenSide : (mostLiked - weight) * cost.lessLikedSide;
    for (const segment of segments) {
      total += shapes.filter((box) => runsThrough(segment, box)).length * cost.throughShape;
      total += lines.filter((other) => runsAlong(segment, other)).length * cost.alongLine;
    }
    if (total < bestCost) [best, bestCost] = [line, total];
  }
  return best;
}

/** All right-angled routes between two points that turn at these places, those with few corners first. */
function* routesBy(p: Point, q: Point, xs: readonly number[], ys: readonly number[]): Generator<Point[]> {
  yield [{ x: q.x, y: p.y }];
  yield [{ x: p.x, y: q.y }];
  for (const y of ys) yield at([p.x, y], [q.x, y]);
  for (const x of xs) yield at([x, p.y], [x, q.y]);
  for (const x of xs) {
    for (const y of ys) {
      yield at([x, p.y], [x, y], [q.x, y]);
      yield at([p.x, y], [x, y], [x, q.y]);
    }
  }
  for (const x of xs) {
    for (const y of ys) {
      for (const last of xs) yield at([x, p.y], [x, y], [last, y], [last, q.y]);
      for (const last of ys) yield at([p.x, y], [x, y], [x, last], [q.x, last]);
    }
  }
}

const at = (...corners: [number, number][]): Point[] => corners.map(([x, y]) => ({ x, y }));

const lengthOf = (segments: readonly Segment[]): number =>
  segments.reduce((sum, [a, b]) => sum + Math.abs(a.x - b.x) + Math.abs(a.y - b.y), 0);

/** Only the ends of the line may touch the shapes, and an arrow head needs room. */
function isPossible(segments: readonly Segment[], source: Bounds, target: Bounds): boolean {
  const [firstCorner, lastCorner] = [segments[0]?.[1], segments.at(-1)?.[0]];
  if (!firstCorner || !lastCorner) return false;
  if (source.contains(firstCorner, distance - 1) || target.contains(lastCorner, distance - 1)) return false;
  if (segments.some(([a, b]) => a.x === b.x && a.y === b.y)) return false;
  const isLoop = source.equals(target);
  const beyondSource = segments.slice(1, isLoop ? -1 : undefined);
  const beforeTarget = isLoop ? [] : segments.slice(0, -1);
  return (
    !beyondSource.some((segment) => runsThrough(segment, source)) &&
    !beforeTarget.some((segment) => runsThrough(segment, target))
  );
}
