/** The column that holds each row's whole text, and the columns that are found in it by pattern. */
import { BoundedRegExp } from "#base/pattern";
import { single } from "../arithmetic.ts";
import { TableCell } from "../cells/cell.ts";
import { cellInZone } from "../cells/construct-cell.ts";
import type { TableLine } from "../cells/line.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { findModel, type TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";

/** Adds the cell to each row that lacks it. The rows must be in vertical order. */
export function CreateItemText(
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): void {
  if (params.CreateItemText === undefined) return;
  const column = new ColumnDescription(params.CreateItemText);
  for (const [index, line] of lines.entries()) {
    const page = container.GetNthPage(line.PageNumber);
    if (!page || itemTextOf(line, params)) continue;
    const own = Rectangle.GetCircumscribingRectangle(
      line.presentCells.filter((cell) => !cell.OnFollowingPage).map(({ Zone }) => Zone),
    );
    const neighbor = [lines[index + 1], lines[index - 1]].find(
      (other) => other?.PageNumber === line.PageNumber,
    );
    const band = page.band(own.Top, own.Top + (neighbor ? Math.abs(neighbor.Top - line.Top) : own.Height));
    const { Value } = cellInZone(page, band, column, false, params);
    line.AddCell(new TableCell(column, band, Value.replace(/[\t\n]/g, " ")));
  }
}

/** Gives each row a cell, possibly empty, for every pattern column of its model. */
export function FillRegexpColumns(
  lines: readonly TableLine[],
  container: FulltextContainer,
  models: readonly TableModel[],
  params: TableParams,
): void {
  if (params.CreateItemText === undefined) return;
  for (const line of lines) {
    for (const column of findModel(models, line.CreatorModelId)?.ColumnDescriptionsRegExp ?? []) {
      if (line.RegexpCells.some(({ Name }) => Name === column.Name)) continue;
      line.AddCell(FillRegexpCell(line, container.GetNthPage(line.PageNumber), column, params));
    }
  }
}

function FillRegexpCell(
  line: TableLine,
  page: GeowordStore | undefined,
  column: ColumnDescription,
  params: TableParams,
): TableCell {
  const zone = itemTextOf(line, params)?.Zone;
  const chars = zone && page ? page.GetCharsInZone(zone) : [];
  const { Regex, RegExpReplacement } = column;
  // One entry for each position in the text, since an OCR character may be a ligature.
  const positions = chars.flatMap((character) =>
    character.Value.split("").map((Value) => ({ ...character, Value })),
  );
  const match = positions.length ? Regex?.exec(TableCell.FromChars(column, positions).Value) : undefined;
  const cell = TableCell.FromChars(
    column,
    match ? positions.slice(match.index, match.index + match[0].length) : [],
  );
  if (Regex && RegExpReplacement !== undefined)
    cell.Value = cell.Value.replace(new BoundedRegExp(Regex, "g"), RegExpReplacement);
  return cell;
}

const itemTextOf = (line: TableLine, params: TableParams) =>
  single(line.presentCells, ({ Name }) => Name === params.CreateItemText, `cell ${params.CreateItemText}`);
