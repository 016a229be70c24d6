/** The top-down extraction finds rows by the white space of the page instead of learned statistics. */
import { at, largest, mean, minBy, sum } from "../arithmetic.ts";
import type { TableCell } from "../cells/cell.ts";
import { cellOfWords } from "../cells/construct-cell.ts";
import { TableLineCostsTopDown } from "../cells/costs.ts";
import { groupByPage, TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import { endTable } from "../extraction/finish.ts";
import { RemoveOverlappingLines } from "../extraction/overlaps.ts";
import { growTextCells } from "../extraction/text-cells.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { GetCircumscribingZoneFromGeowords, SelectGeowordsInZone } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import type { GraphicalLine } from "../page/graphical-cell.ts";
import { wholeNumbers } from "../page/whole-numbers.ts";
import type { TableParams } from "../params.ts";
import { grow, PageSource, ToGraphicalLine } from "./growth.ts";

/** The rows of the last page that has confirmed ones, these included. None is marked as confirmed. */
export function completeTopDown(
  container: FulltextContainer,
  confirmed: readonly TableLine[],
  models: readonly TableModel[],
  params: TableParams,
): TableLine[] {
  const lines = confirmed.filter((line) => !line.WithPageBreak);
  const lastPage = largest(lines.map((line) => line.PageNumber));
  return extractTopDown(
    container,
    lines.filter((line) => line.PageNumber === lastPage),
    models,
    false,
    params,
  );
}

/** Grows a table on each page that has seed rows. */
export function extractTopDown(
  container: FulltextContainer,
  seeds: readonly TableLine[],
  models: readonly TableModel[],
  bothDirections: boolean,
  params: TableParams,
): TableLine[] {
  return [...groupByPage(seeds)].flatMap(([number, lines]) => {
    const page = container.GetNthPage(number);
    if (!page) return [];
    const linesPerModel = models.map((model) =>
      lines
        .filter((line) => line.CreatorModelId === model.Id)
        .flatMap((line) => line.ResortCells(model) ?? []),
    );
    return ExtractPageForAllModels(
      container,
      new PageSource(page, params),
      models,
      linesPerModel,
      bothDirections,
      params,
    );
  });
}

function ExtractPageForAllModels(
  container: FulltextContainer,
  source: PageSource,
  models: readonly TableModel[],
  linesPerModel: readonly TableLine[][],
  bothDirections: boolean,
  params: TableParams,
): TableLine[] {
  const lines = models.flatMap((model, index) => {
    const seeds = at(linesPerModel, index);
    const found = ExtractPageForOneModel(source, seeds, bothDirections, params).filter(
      (line) => !line.Confirmed && line.presentCells.every(isNumberWhereExpected),
    );
    const rows = endTable(model, seeds.filter((line) => line.Confirmed).concat(found), container, params);
    growTextCells(model, rows, container, params);
    return rows;
  });
  for (const line of lines) {
    line.Confirmed = false;
    line.RearrangeCells();
  }
  return RemoveOverlappingLines(lines, models, params);
}

/** A heading has words above the numbers. */
const isNumberWhereExpected = ({ ColumnDescription: { HoldsNumbers }, Value }: TableCell) =>
  !HoldsNumbers || /\d/.test(Value);

/** The rows of the first seed that gives any. */
function ExtractPageForOneModel(
  source: PageSource,
  seeds: readonly TableLine[],
  bothDirections: boolean,
  params: TableParams,
): TableLine[] {
  const limit = largest(seeds.filter((line) => line.Confirmed).map((line) => line.Bottom));
  // The last confirmed row is nearest to the rows wanted, and a fuller row gives more columns.
  const ordered = (bothDirections ? [...seeds] : seeds.toReversed()).sort(
    (a, b) => b.presentCells.length - a.presentCells.length,
  );
  for (const seed of ordered) {
    const first = ToGraphicalLine(seed, source, params);
    if (!first) continue;
    const grown = [first];
    grow(grown, source, true, limit, params);
    if (bothDirections) grow(grown, source, false, limit, params);
    const aligned = CheckHorizontalAlignment(
      grown.filter((line) => line.IsComplete),
      params,
    );
    const lines = CreateResultLines(source.page, seed, aligned, params);
    if (lines.length) return lines.sort(TableLineComparerByVerPos);
  }
  return [];
}

/** Removes, worst first, the unconfirmed rows whose cells overlap those of the other rows too little. */
function CheckHorizontalAlignment(lines: readonly GraphicalLine[], params: TableParams): GraphicalLine[] {
  const kept = new Map(lines.map((line) => [line, { total: 0, count: 0 }]));
  const countOverlaps = (line: GraphicalLine, sign: 1 | -1) => {
    for (const [other, overlaps] of kept) {
      const overlap = other === line ? 0 : other.AvrgHorOverlap(line);
      overlaps.total += sign * overlap;
      if (overlap) overlaps.count += sign;
    }
  };
  for (const line of lines) countOverlaps(line, 1);
  for (;;) {
    const poor = [...kept].filter(
      ([line, { total, count }]) => !line.Confirmed && count && total / count < params.TopDownMinHorOverlap,
    );
    const [worst] = minBy(poor, ([, { total, count }]) => total / count) ?? [];
    if (!worst) return [...kept.keys()];
    kept.delete(worst);
    countOverlaps(worst, -1);
  }
}

function CreateResultLines(
  page: GeowordStore,
  seed: TableLine,
  lines: readonly GraphicalLine[],
  params: TableParams,
): TableLine[] {
  const rows = FilterFooterLines(lines, params).map(({ presentCells: pieces, Confirmed }) => {
    const zones = pieces.map(({ Zone }) => Zone);
    const cells = seed.Cells.map((cell) => {
      if (!cell) return undefined;
      const zone = at(zones, seed.presentCells.indexOf(cell));
      const words = SelectGeowordsInZone(page.GetGeowordCandidates(zone), zone, false);
      // White space doesn't part a number from its unit, nor from a near number of another column.
      const column = cell.ColumnDescription;
      const numbers = column.HoldsNumbers ? wholeNumbers(words, params) : [];
      const nearest = minBy(numbers, (number) =>
        Math.abs(column.offsetOf(GetCircumscribingZoneFromGeowords(number))),
      );
      return cellOfWords(page, nearest ?? words, column, params);
    });
    const row = new TableLine(cells, seed.PageNumber, seed.CreatorModelId);
    row.Confirmed = Confirmed;
    row.Costs = new TableLineCostsTopDown(sum(pieces.map(({ DepthSum }) => DepthSum)));
    return row;
  });
  return FilterHeaderLine(rows);
}

/** Removes unconfirmed rows from the end while their cell margins differ much from the mean. */
export function FilterFooterLines(
  lines: readonly GraphicalLine[],
  { TopDownFooterTolerance: tolerance }: TableParams,
): GraphicalLine[] {
  const usual = mean(lines.map((line) => line.GetAvrgHorDist()));
  const isFooter = (line: GraphicalLine) => {
    const ratio = line.GetAvrgHorDist() / usual;
    return !line.Confirmed && (ratio > tolerance || ratio < 1 / tolerance);
  };
  return lines.slice(0, lines.findLastIndex((line) => !isFooter(line)) + 1);
}

/** Removes the first and the last row if they have words in a column where the rows between have numbers. */
function FilterHeaderLine(lines: readonly TableLine[]): TableLine[] {
  if (lines.length < 2) return [...lines];
  const WholeColumnIsNumeric = (rows: readonly TableLine[], column: number) =>
    rows.every((row) => row.Cells[column]?.IsNumeric);
  const isHeader = (line: TableLine, index: number) => {
    const body = lines.length === 2 ? [at(lines, 1 - index)] : lines.slice(1, -1);
    return (
      !line.Confirmed &&
      line.Cells.some((cell, column) => cell && !cell.IsNumeric && WholeColumnIsNumeric(body, column))
    );
  };
  return lines.filter((line, index) => (index > 0 && index < lines.length - 1) || !isHeader(line, index));
}
