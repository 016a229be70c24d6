/** Reads the whole column of amounts, to add the rows that lack many cells and to drop the sums. */
import { at, type Limits, NoBottomLimit, NoTopLimit } from "../arithmetic.ts";
import { cellOfWords } from "../cells/construct-cell.ts";
import { groupByPage, type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import { ConstructLine, FindStartCells, startLine } from "../model/candidates.ts";
import { LineFits } from "../model/features.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { splitIntoTextLines } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { withoutOtherTables } from "./other-tables.ts";
import { type AmountLine, readAmount, selectItems } from "./sums.ts";

/** More words than this in the column between two rows belong to something other than the table. */
const maxWordsInGap = 100;

/** The rows are the model's own, in vertical order. `isBare` tells those with only a label and an amount. */
export function reconcileWithSums(
  model: TableModel,
  rows: readonly TableLine[],
  isBare: (line: TableLine) => boolean,
  container: FulltextContainer,
  params: TableParams,
): TableLine[] {
  const { amountColumn, labelColumn } = model;
  const amountOf = (line: TableLine) => readAmount(line.Cells[amountColumn]?.Value ?? "");
  const formats = new Set(rows.map((line) => amountOf(line)?.decimals));
  formats.delete(undefined);
  if (labelColumn < 0 || !formats.size) return [...rows];

  const describe = (line: TableLine, kind: AmountLine["kind"]) => ({
    line,
    kind,
    amount: amountOf(line)?.amount ?? 0,
    label: line.Cells[labelColumn]?.Value ?? "",
    page: line.PageNumber,
  });
  const labels = at(model.Positive.ColumnModels, labelColumn).Description;
  const between = [...groupByPage(rows)].flatMap(([number, own]) => {
    const page = container.GetNthPage(number);
    return page ? linesBetweenRows(model, own, page, params) : [];
  });
  const own = new Set(withoutOtherTables([...rows, ...between], container, params));
  const last = at(rows, rows.length - 1);
  const isInTable = (line: TableLine) => own.has(line) || TableLineComparerByVerPos(line, last) < 0;
  const others = between
    .filter((line) => formats.has(amountOf(line)?.decimals))
    .map((line) => {
      const label = line.Cells[labelColumn]?.Zone;
      const isLabeled = label && Math.abs(labels.offsetOf(label)) <= params.DefaultHorOffset;
      return describe(line, isLabeled && isInTable(line) ? "short" : "foreign");
    });
  // Whole numbers may be quantities, which add up by chance too often.
  const mayBeSum = (line: TableLine) => !line.Confirmed && !!amountOf(line)?.decimals && isBare(line);
  const lines = rows.map((line) => describe(line, mayBeSum(line) ? "bare" : "row"));
  return selectItems(lines.concat(others).sort((a, b) => TableLineComparerByVerPos(a.line, b.line))).map(
    ({ line }) => line,
  );
}

/** A line for each entry in the column of amounts that lies in no row, from the last confirmed row on. */
function linesBetweenRows(
  model: TableModel,
  rows: readonly TableLine[],
  page: GeowordStore,
  params: TableParams,
): TableLine[] {
  const { amountColumn } = model;
  const column = at(model.ColumnDescriptions, amountColumn);
  const { HorOffsetL, HorOffsetR } = column;
  const first = rows.findLastIndex((line) => line.Confirmed) + 1;
  const lines: TableLine[] = [];
  for (let gap = first; gap <= rows.length; gap++) {
    const [above, below] = [rows[gap - 1], rows[gap]];
    const [top, bottom] = [above?.Bottom ?? page.Zone.Top, below?.Top ?? page.Zone.Bottom];
    const words = page
      .GetGeowordCandidates(Rectangle.FromEdges(HorOffsetL.Average, top, HorOffsetR.Average, bottom))
      .filter(({ Zone }) => Zone.VerCenter > top && Zone.VerCenter < bottom);
    if (!words.length || words.length > maxWordsInGap) continue;
    // On a skewed page a line reaches a little into the height of its neighbors.
    const limits: Limits = {
      upper: above ? top - params.TextHeight / 2 : NoTopLimit,
      lower: below ? bottom + params.TextHeight / 2 : NoBottomLimit,
    };
    // A currency sign may stand far from its number, so all words of a line in the column are tried too.
    const cells = (column.HoldsNumbers ? [] : splitIntoTextLines(words))
      .map((line) => cellOfWords(page, line, column, params))
      .concat(FindStartCells(model, amountColumn, words, page, params))
      .filter(({ Value }) => readAmount(Value))
      .sort((a, b) => b.Zone.Width - a.Zone.Width);
    const found: TableLine[] = [];
    for (const cell of cells) {
      if (found.some((line) => line.Cells[amountColumn]?.Zone.VerticalOverlap(cell.Zone))) continue;
      const start = startLine(model, amountColumn, cell, page);
      const line = ConstructLine(
        model,
        start,
        limits,
        { page, nextPage: undefined },
        params,
        model.NumColumns,
      );
      if (!line || [above, below].some((row) => row?.OverlapsWith(line, params))) continue;
      if (LineFits(line, model, params) >= 0) found.push(line);
    }
    lines.push(...found);
  }
  return lines;
}
