/** Grows a list of graphical rows from one seed, row by row, out of the pieces of a subdivided page. */
import { at, type Limits, largest, minBy, NoBottomLimit, NoTopLimit, smallest, sum } from "../arithmetic.ts";
import type { TableLine } from "../cells/line.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import {
  GraphicalCell,
  GraphicalCellComparerByQuality,
  GraphicalCellComparerGeo,
  GraphicalLine,
} from "../page/graphical-cell.ts";
import { Rectangle } from "../page/rectangle.ts";
import { Subdivide } from "../page/whitespace.ts";
import type { TableParams } from "../params.ts";

/** The next row begins within this many text heights. */
const maxRowGap = 20;

/** The pieces of a page, of all levels. */
export class PageSource {
  /** By the top of their text. */
  private readonly pieces: GraphicalCell[];

  constructor(
    readonly page: GeowordStore,
    params: TableParams,
  ) {
    const root = new GraphicalCell(
      page.Zone,
      page.Geowords.map(({ Zone }) => Zone),
    );
    this.pieces = Subdivide(root, params).sort((a, b) => a.GetInnerZone().Top - b.GetInnerZone().Top);
  }

  /** The pieces whose text lies within the limits. */
  within({ upper, lower }: Limits): GraphicalCell[] {
    const pieces = this.pieces.slice(this.firstFrom(upper), this.firstFrom(lower));
    return pieces.filter((piece) => piece.GetInnerZone().Bottom <= lower);
  }

  private firstFrom(y: number): number {
    let [low, high] = [0, this.pieces.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (at(this.pieces, middle).GetInnerZone().Top < y) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}

/** The pieces that hold the row's cells; nothing if the white space doesn't part all of them. */
export function ToGraphicalLine(
  line: TableLine,
  source: PageSource,
  { CellTolerance }: TableParams,
): GraphicalLine | undefined {
  const pieces = source.within({ upper: line.Top - CellTolerance, lower: line.Bottom + CellTolerance });
  const zones = line.presentCells.map(({ Zone }) => Zone);
  const cells = zones.map((zone) => {
    const holdsOnlyThis = (piece: GraphicalCell) =>
      zones.every((other) => piece.GetInnerZone().MainlyOverlapping(other) === (other === zone));
    return minBy(pieces.filter(holdsOnlyThis), (piece) => piece.GetInnerZone().GetDist2(zone))?.clone();
  });
  return cells.length && !cells.includes(undefined) ? new GraphicalLine(cells, line.Confirmed) : undefined;
}

/** Grows the list and fixes its surest cells, as long as it gains cells. No row begins above `limit`. */
export function grow(
  lines: GraphicalLine[],
  source: PageSource,
  downwards: boolean,
  limit: number,
  params: TableParams,
): void {
  const countCells = () => sum(lines.map((line) => line.presentCells.length));
  for (let before = -1; countCells() > before; ) {
    before = countCells();
    ExtractInternal(lines, source, downwards, limit, params);
    ActivateSecurestNodes(lines);
  }
}

function ExtractInternal(
  lines: GraphicalLine[],
  source: PageSource,
  downwards: boolean,
  limit: number,
  params: TableParams,
): void {
  const step = downwards ? 1 : -1;
  for (let index = GetStartI(lines, downwards); ; ) {
    const current = at(lines, index);
    index += step;
    const next =
      lines[index] ??
      new GraphicalLine(
        current.Cells.map(() => undefined),
        false,
      );
    if (next.IsComplete) continue;
    const { upper, lower } = GetLimits(lines, index, params);
    GetNextLine(
      current,
      next,
      { upper: Math.max(upper, limit - params.CellTolerance), lower },
      downwards,
      source,
      params,
    );
    if (!next.presentCells.length) return;
    if (index < 0) lines.unshift(next);
    else lines[index] = next;
    index = Math.max(0, index);
  }
}

/** The first complete row in the direction of growth, so that rows which lost cells get them back. */
function GetStartI(lines: readonly GraphicalLine[], downwards: boolean): number {
  return downwards
    ? lines.findIndex((line) => line.IsComplete)
    : lines.findLastIndex((line) => line.IsComplete);
}

function GetLimits(
  lines: readonly GraphicalLine[],
  index: number,
  { CellTolerance, TextHeight }: TableParams,
): Limits {
  const [above, below] = [lines[index - 1], lines[index + 1]].map((line) =>
    line?.presentCells.length ? line : undefined,
  );
  const reach = maxRowGap * TextHeight;
  return {
    upper: above ? above.Bottom - CellTolerance : below ? below.Top - reach : NoTopLimit,
    lower: below ? below.Top + CellTolerance : above ? above.Bottom + reach : NoBottomLimit,
  };
}

/** Fills the next row's absent cells from the nearest line that has a piece in every column. */
function GetNextLine(
  current: GraphicalLine,
  next: GraphicalLine,
  limits: Limits,
  downwards: boolean,
  source: PageSource,
  params: TableParams,
): void {
  if (!current.IsComplete) return;
  const above = current.presentCells;
  const isBeyond = (piece: GraphicalCell, cell: GraphicalCell) =>
    (piece.GetInnerZone().VerCenter - cell.GetInnerZone().VerCenter) * (downwards ? 1 : -1) >
    params.TextHeight / 2;
  const isInColumn = (piece: GraphicalCell, cell: GraphicalCell) =>
    above.every(
      (other) => piece.GetInnerZone().HorizontalOverlap(other.GetInnerZone()) > 0 === (other === cell),
    );
  const pieces = source
    .within(limits)
    .filter(({ Zone }) => Zone.Bottom > next.range.upper && Zone.Top < next.range.lower);
  const columns = above.map((cell, index) => {
    const fixed = next.Cells[index];
    return fixed
      ? [fixed]
      : FilterHorizontally(
          pieces.filter((piece) => isBeyond(piece, cell) && isInColumn(piece, cell)),
          current,
          next,
          index,
        );
  });

  // Beside a longer text, a column's entries may stand at its end.
  const drops = above.map((cell) => cell.GetInnerZone().Top - at(above, 0).GetInnerZone().Top);
  const beginsAt = (piece: GraphicalCell, top: number, index: number) =>
    [0, at(drops, index)].some(
      (drop) => Math.abs(piece.GetInnerZone().Top - top - drop) <= 0.6 * params.TextHeight,
    );
  const tops = at(columns, 0).map((piece) => piece.GetInnerZone().Top);
  const top = (downwards ? tops : tops.reverse()).find((y) =>
    columns.every((candidates, index) => candidates.some((piece) => beginsAt(piece, y, index))),
  );
  if (top === undefined) return;
  const level = FilterVertically(
    columns.map((candidates, index) => candidates.filter((piece) => beginsAt(piece, top, index))),
    params,
  );
  if (level.every((candidates) => candidates.length)) {
    for (const [index, candidates] of level.entries())
      next.Cells[index] ??= choose(candidates, at(above, index), limits, params);
  }
}

/** A piece of several lines may hold the following rows too, so single lines are preferred. */
function choose(
  candidates: readonly GraphicalCell[],
  cellAbove: GraphicalCell,
  limits: Limits,
  params: TableParams,
): GraphicalCell {
  const cells = candidates.map((piece) => piece.clone());
  for (const cell of cells) {
    cell.TempHasExpectedNumericalSize = cell.GetInnerZone().Height < params.GeowordPossiblyMultilineLimit;
    cell.TempOnExpectedHorPos = cell.GetInnerZone().HorizontalOverlap(cellAbove.GetInnerZone());
    cell.TempVertOverlap = cell.GetInnerZone().Height / cell.Zone.Height;
  }
  const best = at(
    cells.sort(GraphicalCellComparerGeo(cellAbove, limits)).sort(GraphicalCellComparerByQuality),
    0,
  );
  best.NumAlternatives = new Set(cells.map((cell) => cell.IntersectingGeowords.length)).size;
  return best;
}

/** A candidate must touch its neighbors exactly where the current row's cell does. */
function FilterHorizontally(
  candidates: readonly GraphicalCell[],
  current: GraphicalLine,
  next: GraphicalLine,
  column: number,
): GraphicalCell[] {
  const touch = (a?: GraphicalCell, b?: GraphicalCell) =>
    !!a && !!b && Rectangle.AreAdjacentHorizontally(a.Zone, b.Zone);
  return candidates.filter((candidate) =>
    [column - 1, column + 1].every(
      (side) =>
        !next.Cells[side] ||
        touch(candidate, next.Cells[side]) === touch(current.Cells[column], current.Cells[side]),
    ),
  );
}

/** Drops the candidates that share too little height with all of the neighboring column's. */
function FilterVertically(columns: readonly GraphicalCell[][], params: TableParams): GraphicalCell[][] {
  const filled = columns.filter((candidates) => candidates.length);
  const meets = (cell: GraphicalCell, others?: GraphicalCell[]) =>
    !others || largest(others.map(({ Zone }) => Zone.VertOverlap(cell.Zone))) >= params.TopDownMinVerOverlap;
  return columns.map((candidates) => {
    const position = filled.indexOf(candidates);
    return candidates.filter(
      (cell) => meets(cell, filled[position - 1]) && meets(cell, filled[position + 1]),
    );
  });
}

/** Fixes the cells that had the fewest alternatives. The other open cells are dropped, to be found again. */
function ActivateSecurestNodes(lines: readonly GraphicalLine[]): void {
  const fewest = smallest(
    lines.flatMap((line) => line.presentCells.map((cell) => cell.NumAlternatives)).filter(Boolean),
  );
  for (const line of lines) {
    for (const [index, cell] of line.Cells.entries()) {
      if (!cell?.NumAlternatives) continue;
      if (cell.NumAlternatives > fewest) {
        line.Cells[index] = undefined;
        continue;
      }
      if (fewest > 1) {
        line.RestrictTop(cell.GetInnerZone().Top);
        line.RestrictBottom(cell.GetInnerZone().Bottom);
      }
      cell.NumAlternatives = 0;
    }
  }
}
