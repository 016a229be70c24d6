/** How a model proposes rows: it finds start cells in its steadiest column and builds a row around each. */
import { at, GetMedian, type Limits, largest, NoBottomLimit, NoLimits, NoTopLimit } from "../arithmetic.ts";
import type { TableCell } from "../cells/cell.ts";
import { cellOfWords, expandCell, GetCellFromExternalCells } from "../cells/construct-cell.ts";
import { type Cells, LineIsNew, TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import type { ColumnDescription } from "../columns/column-description.ts";
import type { StatisticsNumber } from "../columns/statistics.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { type Geoword, SelectGeowordsInZone } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import { wholeNumbers } from "../page/whole-numbers.ts";
import type { TableParams } from "../params.ts";
import { GetCell } from "./cell-search.ts";
import { InitCellFeatureResults } from "./features.ts";
import type { RowPages } from "./half-model.ts";
import type { TableModel } from "./table-model.ts";
import { Vector } from "./vector.ts";

/** Rows come in vertical order, so a duplicate is among the last few. */
const duplicateWindow = 12;

/** Fills `TempLinesPositive` with the model's confirmed rows and a start row for each start cell after them. */
export function FindStartLines(
  model: TableModel,
  container: FulltextContainer,
  confirmed: readonly TableLine[],
  params: TableParams,
  lastPage: number,
): void {
  const bottom = largest(confirmed.filter((line) => line.PageNumber === lastPage).map((line) => line.Bottom));
  const pages = Array.from({ length: container.Length }, (_, number) => {
    const page = number >= lastPage && container.GetNthPage(number);
    // On a skewed page the next row begins above the far end of the last one.
    const lowestTop = number === lastPage ? bottom - params.CellTolerance : NoTopLimit;
    return page ? startLinesOnPage(model, page, lowestTop, model.paramsFor(params)) : [];
  });
  const own = confirmed
    .filter((line) => line.CreatorModelId === model.Id)
    .flatMap((line) => line.ResortCells(model) ?? []);
  model.TempLinesPositive = [...pages.flat(), ...own].sort(TableLineComparerByVerPos);
}

/** A row may lack its cell in the first searched column, so the second one starts rows on the other lines. */
function startLinesOnPage(
  model: TableModel,
  page: GeowordStore,
  lowestTop: number,
  params: TableParams,
): TableLine[] {
  const [first = -1, second = -1] = [0, 1].map((order) =>
    model.ColumnDescriptions.findIndex((column) => column.SearchOrder === order),
  );
  if (first < 0) return [];
  const words = page.Geowords.filter(({ Zone }) => Zone.Top >= lowestTop);
  const cells = FindStartCells(model, first, words, page, params);
  const lines = cells.map((cell) => startLine(model, first, cell, page));
  if (model.NumColumns < 3 || !model.ColumnDescriptions[second]?.Active || model.PageBreak !== "False")
    return lines;

  const step = params.TextHeight / 2;
  const drop = model.Positive.vector(first, second).DistVer.Average;
  const inPlace = cells.filter(
    (cell) => Math.abs(cell.ColumnDescription.offsetOf(cell.Zone)) <= params.DefaultHorOffset,
  );
  const taken = new Set(inPlace.map(({ Zone }) => Math.round((Zone.Top + drop) / step)));
  const isFree = ({ Zone }: Geoword) =>
    !taken.has(Math.floor(Zone.Top / step)) && !taken.has(Math.ceil(Zone.Top / step));
  return lines.concat(
    FindStartCells(model, second, words.filter(isFree), page, params).map((cell) =>
      startLine(model, second, cell, page),
    ),
  );
}

/** A row that holds only its start cell. */
export const startLine = (model: TableModel, index: number, cell: TableCell, page: GeowordStore) =>
  new TableLine(
    model.ColumnDescriptions.map((_, slot) => (slot === index ? cell : undefined)),
    page.PageNumber,
  );

/** Each word near the column's learned edges, alone and as part of a cell of the usual size. */
export function FindStartCells(
  model: TableModel,
  index: number,
  words: readonly Geoword[],
  page: GeowordStore,
  params: TableParams,
): TableCell[] {
  const column = at(model.ColumnDescriptions, index);
  const isNear = (edge: number, learned: StatisticsNumber) =>
    Math.abs(learned.Average - edge) - params.DefaultHorOffset <=
    params.MaxHorOffsetStddeviations * learned.StdDev;
  const anchors = words.filter(
    ({ Zone }) => isNear(Zone.Left, column.HorOffsetL) || isNear(Zone.Right, column.HorOffsetR),
  );
  const firsts = anchors.map((word) =>
    params.UseExternalCells
      ? GetCellFromExternalCells(page, word.Zone, column, params)
      : cellOfWords(page, column.HoldsNumbers ? numberOf(word, page, params) : [word], column, params),
  );
  // A word that stands alone can't be part of a larger cell.
  const seconds = anchors
    .filter(
      (word, position) =>
        firsts[position]?.IsNormalizable === false || page.completeShortline([word]).length > 1,
    )
    .map((word) => ConstructSecondStartCell(model, word, index, page, params));
  const zones = new Set<string>();
  return [...firsts, ...seconds]
    .filter((cell) => cell !== undefined)
    .filter(
      ({ Zone: { Left, Top, Right, Bottom } }) =>
        zones.size < zones.add(`${Left} ${Top} ${Right} ${Bottom}`).size,
    );
}

const numberOf = (word: Geoword, page: GeowordStore, params: TableParams) =>
  wholeNumbers(page.completeShortline([word]), params).find((number) => number.includes(word)) ?? [word];

function ConstructSecondStartCell(
  model: TableModel,
  { Zone }: Geoword,
  index: number,
  page: GeowordStore,
  params: TableParams,
): TableCell | undefined {
  const column = at(model.Positive.ColumnModels, index);
  const { Alignment } = column.Description;
  const width = Math.trunc(column.Width.Average);
  const top = Math.trunc(Zone.Top + (Zone.Height - column.Height.Average) / 2);
  const vector = new Vector(params.StartDeviationVectorHor, params.StartDeviationVectorVer);
  vector.Train(
    Zone,
    new Rectangle(
      Alignment === "Left" ? Zone.Left : Zone.Right - width,
      top,
      width,
      Math.trunc(column.Height.Average),
    ),
  );
  vector.FinishTrain();
  return GetCell({
    ...model.Positive.PredictCell(Zone, vector, Alignment, index, params),
    column,
    page,
    params,
  });
}

/** Builds a row from each start row of one page. With expansions, its neighbors limit it. */
export function FindLineCandidates(
  model: TableModel,
  starts: readonly TableLine[],
  pages: RowPages,
  withExpansions: boolean,
  params: TableParams,
): TableLine[] {
  const candidates: TableLine[] = [];
  const maxMissing =
    model.allowedDefects() +
    model.Positive.ColumnModels.filter((column) => model.isOptional(column) || column.isText).length;
  for (const [index, start] of starts.entries()) {
    if (start.CreatorModelId !== undefined && start.CreatorModelId !== model.Id) continue;
    if (start.Confirmed) {
      candidates.push(start);
      continue;
    }
    const limits =
      withExpansions && index + 1 < starts.length ? GetLimits(model, starts, index, params) : NoLimits;
    const line = ConstructLine(model, start, limits, pages, params, maxMissing);
    if (!line || !LineIsNew(line, candidates.slice(-duplicateWindow))) continue;
    if (withExpansions) AddExpansions(pages, line, limits.lower, params);
    candidates.push(line);
  }
  return candidates;
}

/** The room that the rows before and after leave to a row. */
export function GetLimits(
  model: TableModel,
  lines: readonly TableLine[],
  index: number,
  { CellTolerance }: TableParams,
): Limits {
  if (model.PageBreak !== "False") return NoLimits;
  const { PageNumber, Top, Bottom } = at(lines, index);
  const [previous, next] = [lines[index - 1], lines[index + 1]];
  return {
    upper:
      previous?.PageNumber === PageNumber && previous.Bottom < Top
        ? previous.Bottom - CellTolerance
        : NoTopLimit,
    lower: next?.PageNumber === PageNumber && next.Top > Bottom ? next.Top + CellTolerance : NoBottomLimit,
  };
}

/** The row may lack a few cells; whether it is still a row is for the scoring to say. */
export function ConstructLine(
  model: TableModel,
  start: TableLine,
  limits: Limits,
  pages: RowPages,
  params: TableParams,
  maxMissing: number,
): TableLine | undefined {
  const { ColumnModels } = model.Positive;
  const found = model.Positive.ConstructLine(pages, start.Cells, limits, params, maxMissing);
  if (!found) return undefined;
  const placed = withoutMisplaced(withoutSharedWords(found, pages.page, params), params);
  const cells = withoutNextRow(model, placed, pages.page, params);
  if (!cells.some(Boolean)) return undefined;
  cells.forEach((cell, index) => {
    const page = cell && pageOf(cell.ColumnDescription, pages);
    // Cells from the first round keep their results.
    if (cell && page && !cell.FeatureResults.length)
      InitCellFeatureResults(cell, at(ColumnModels, index), page, params);
  });
  return new TableLine(cells, pages.page.PageNumber, model.Id);
}

/** A word that two columns found stays in the smaller cell, or in the one whose place it fits better. */
function withoutSharedWords(cells: Cells, page: GeowordStore, params: TableParams): Cells {
  const misfit = (cell: TableCell) => Math.abs(cell.ColumnDescription.offsetOf(cell.Zone));
  const yieldsTo = (cell: TableCell, other: TableCell) => {
    if (other === cell || cell.OnFollowingPage || !cell.IntersectsWith(other)) return false;
    const [a, b] = [cell.ColumnDescription, other.ColumnDescription];
    const areApart =
      a.HorOffsetR.Average <= b.HorOffsetL.Average || b.HorOffsetR.Average <= a.HorOffsetL.Average;
    return areApart && (cell.Zone.Width - other.Zone.Width || misfit(cell) - misfit(other)) > 0;
  };
  const present = cells.filter((cell) => cell !== undefined);
  return cells.map((cell) => {
    if (!cell || !present.some((other) => yieldsTo(cell, other))) return cell;
    const taken = present.filter((other) => yieldsTo(cell, other)).map(({ Zone }) => Zone);
    const words = SelectGeowordsInZone(page.GetGeowordCandidates(cell.Zone, taken), cell.Zone, false);
    return words.length ? cellOfWords(page, words, cell.ColumnDescription, params) : undefined;
  });
}

/** A scan displaces all cells of a row alike. A cell that is displaced otherwise isn't its column's. */
function withoutMisplaced(cells: Cells, params: TableParams): Cells {
  const offsets = cells.map((cell) => cell?.ColumnDescription.offsetOf(cell.Zone));
  const usual = GetMedian(offsets.filter((offset) => offset !== undefined));
  const isPlaced = (offset = 0) =>
    Math.min(Math.abs(offset), Math.abs(offset - usual)) <= params.DefaultHorOffset;
  return cells.map((cell, index) => (isPlaced(offsets[index]) ? cell : undefined));
}

/** A row that lacks its second line finds the next row there, which shows by repeating all its numbers. */
function withoutNextRow(model: TableModel, cells: Cells, page: GeowordStore, params: TableParams): Cells {
  const amount = cells[model.amountColumn]?.Zone;
  if (!amount || model.PageBreak !== "False") return cells;
  const isBelow = (cell?: TableCell) => cell !== undefined && cell.Zone.Top - amount.Top > params.TextHeight;
  if (!cells.some(isBelow)) return cells;
  const zones = cells.flatMap((cell) => cell?.Zone ?? []);
  const numbers = cells.flatMap((cell, index) =>
    cell && !isBelow(cell) && !at(model.Positive.ColumnModels, index).isText ? cell.Zone : [],
  );
  const repeatsNumbers = ({ Top, Height }: Rectangle) =>
    numbers.every(({ Left, Width }) =>
      page
        .GetGeowordCandidates(new Rectangle(Left, Top + Height / 4, Width, Height / 2), zones)
        .some(({ Value }) => /\d/.test(Value)),
    );
  return cells.map((cell) => (cell && isBelow(cell) && repeatsNumbers(cell.Zone) ? undefined : cell));
}

const pageOf = (column: ColumnDescription, pages: RowPages) =>
  column.OnFollowingPage ? pages.nextPage : pages.page;

/** How far a cell may grow to the right: up to the next cell, if that lies on the same page. */
export function rightBoundOf(cells: Readonly<Cells>, index: number): number | undefined {
  const next = cells[index + 1];
  return next && next.OnFollowingPage === cells[index]?.OnFollowingPage ? next.Zone.Left - 1 : undefined;
}

function AddExpansions(pages: RowPages, { Cells }: TableLine, lowerLimit: number, params: TableParams): void {
  for (const [index, cell] of Cells.entries()) {
    const page = cell && pageOf(cell.ColumnDescription, pages);
    if (!cell || !page) continue;
    const { ExpandRight, ExpandBottom } = cell.ColumnDescription;
    const right = ExpandRight.Decide ? rightBoundOf(Cells, index) : undefined;
    const bottom = ExpandBottom.Decide && lowerLimit !== NoBottomLimit ? lowerLimit : undefined;
    if (right === undefined && bottom === undefined) continue;
    const expanded = expandCell(page, cell, right ?? cell.Zone.Right, bottom ?? cell.Zone.Bottom, params);
    if (!expanded.equals(cell) && expanded.IsNormalizable !== false) cell.Expanded = expanded;
  }
}
