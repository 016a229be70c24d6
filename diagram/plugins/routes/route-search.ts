import type { Point } from "#diagram/core";
import { blockedCost, type Direction, type RouteCosts } from "./route-costs.ts";

/** What a corner costs, in units of length. */
const corner = 40;
/** Limits the passes of the search. */
const maxRounds = 8;

/** A point at which a route leaves the margin of its source, or enters that of its target. */
export interface Port {
  readonly at: Point;
  readonly direction: Direction;
  /** The cost between the shape and the port. */
  readonly cost: number;
}

/** The cheapest known path to a cell. */
interface Arrival {
  readonly cost: number;
  /** The start of the last segment; undefined at a port. */
  readonly from: Cell | undefined;
}

/** A grid point, with the paths that reach it. */
interface Cell extends Point, Record<Direction, Arrival> {}

/**
 * The corners of the cheapest route on the grid from a start port to an end port. Sweeps each grid line in both
 * directions until no cost improves.
 */
export function findCorners(
  costs: RouteCosts,
  xs: readonly number[],
  ys: readonly number[],
  starts: readonly Port[],
  ends: readonly Port[],
): readonly Point[] | undefined {
  const nowhere: Arrival = { cost: Number.POSITIVE_INFINITY, from: undefined };
  const rows = ys.map((y) => xs.map((x): Cell => ({ x, y, horizontal: nowhere, vertical: nowhere })));
  const cellAt = ({ x, y }: Point) => rows[ys.indexOf(y)]?.[xs.indexOf(x)];
  for (const { at, direction, cost } of starts) {
    const cell = cellAt(at);
    if (cell) cell[direction] = { cost, from: undefined };
  }
  const tracks = [
    ...rows.map((cells, index) =>
      newTrack("horizontal", cells, costs.stepsOn("horizontal", ys[index] ?? 0, xs)),
    ),
    ...xs.map((x, index) => {
      const cells = rows.flatMap((row) => row[index] ?? []);
      return newTrack("vertical", cells, costs.stepsOn("vertical", x, ys));
    }),
  ].flat();
  for (let round = 0; round < maxRounds; round++) {
    if (!tracks.map(relax).includes(true)) break;
  }

  let best: { cell: Cell; direction: Direction; cost: number } | undefined;
  for (const end of ends) {
    const cell = cellAt(end.at);
    for (const direction of ["horizontal", "vertical"] as const) {
      const turning = direction === end.direction ? 0 : corner;
      const cost = (cell?.[direction].cost ?? blockedCost) + turning + end.cost;
      if (cell && cost < (best?.cost ?? blockedCost)) best = { cell, direction, cost };
    }
  }
  return best && trace(best.cell, best.direction);
}

interface Track {
  readonly direction: Direction;
  readonly cells: readonly Cell[];
  /** The cost of the step to each cell after the first. */
  readonly steps: readonly number[];
}

const newTrack = (direction: Direction, cells: readonly Cell[], steps: readonly number[]): Track[] => [
  { direction, cells, steps },
  { direction, cells: cells.toReversed(), steps: steps.toReversed() },
];

/** Returns whether any cost improved. */
function relax({ direction, cells, steps }: Track): boolean {
  const across = otherDirection[direction];
  let best: Arrival | undefined;
  let isImproved = false;
  for (const [index, cell] of cells.entries()) {
    if (best) {
      const cost = best.cost + (steps[index - 1] ?? 0);
      if (cost < cell[direction].cost) {
        cell[direction] = { cost, from: best.from };
        isImproved = true;
      }
    }
    const turned = cell[across].cost + corner;
    best = turned < cell[direction].cost ? { cost: turned, from: cell } : cell[direction];
  }
  return isImproved;
}

const otherDirection = { horizontal: "vertical", vertical: "horizontal" } as const;

/** The corners of the path to a cell, and the cell itself. */
function trace(cell: Cell, direction: Direction): Point[] {
  const before = cell[direction].from;
  const here = { x: cell.x, y: cell.y };
  return before ? [...trace(before, otherDirection[direction]), here] : [here];
}
