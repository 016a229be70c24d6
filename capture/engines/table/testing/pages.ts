/** Small pages and rows, written as text. */
import { TableCell } from "../cells/cell.ts";
import { TableLine } from "../cells/line.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { FulltextContainerSimple, type OcrWord } from "../page/fulltext.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import { TableParams } from "../params.ts";

const [characterWidth, lineHeight, textHeight] = [20, 50, 32];

/** The words of a typewritten page. */
export const typed = (...lines: string[]): OcrWord[] =>
  lines.flatMap((line, row) =>
    [...line.matchAll(/\S+/g)].map(({ 0: text, index }) => ({
      text,
      left: 100 + index * characterWidth,
      top: 100 + row * lineHeight,
      width: text.length * characterWidth,
      height: textHeight,
    })),
  );

export const storeOf = (words: OcrWord[], params = new TableParams()) =>
  new FulltextContainerSimple([words], undefined, params).GetNthPage(0) as GeowordStore;

/** The cell that a user gets by drawing a box around a text in one line of a typewritten page. */
export function picked(
  lines: string[],
  row: number,
  text: string,
  column: string | ColumnDescription,
  start = lines[row]?.indexOf(text) ?? 0,
): TableCell {
  const left = 100 + start * characterWidth;
  const zone = new Rectangle(left, 100 + row * lineHeight, text.length * characterWidth, textHeight).Inflate(
    5,
  );
  return new TableCell(typeof column === "string" ? new ColumnDescription(column) : column, zone);
}

/** A row of a typewritten page whose cells are two or more blanks apart. */
export function pickedRow(
  lines: string[],
  row: number,
  columns: (string | ColumnDescription)[],
  page = 0,
): TableLine {
  const texts = [...(lines[row] ?? "").matchAll(/\S+( \S+)*/g)];
  return new TableLine(
    columns.map((column, index) => picked(lines, row, texts[index]?.[0] ?? "", column, texts[index]?.index)),
    page,
  );
}

/** A cell from "left top width height". */
export const cellAt = (zone: string, column = new ColumnDescription("a"), value = "") =>
  new TableCell(column, Rectangle.ReadZone(zone), value);

export const lineAt = (zone: string, changes: Partial<TableLine> = {}) =>
  Object.assign(new TableLine([cellAt(zone)], 0), changes);
