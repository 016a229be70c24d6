/** Where a document's values and table rows lie on one page. Everything is in page coordinates. */
import {
  type CaptureDocument,
  type DocumentField,
  type DocumentFieldValue,
  type FieldSelection,
  PageRectangle,
  type TableSection,
} from "#capture/library";
import type { Point } from "../page/coordinates.ts";

export interface LocatedCell extends FieldSelection {
  value: DocumentFieldValue;
}

/** A band runs across the whole page, so it has only a start and an end. */
export type Band = readonly [start: number, end: number];

const _singleRowHeightExpansion = 3;
const _singleRowPadding = 3;

/** The pitch of a table whose text is this high. */
const estimateRowHeight = (height: number) => height + _singleRowHeightExpansion + 2 * _singleRowPadding;

/** The values of these fields that have a box on the page. */
export function locatedCells(fields: readonly DocumentField[], pageId: number | undefined): LocatedCell[] {
  return fields.flatMap((documentField) =>
    [...documentField.data].flatMap((value, index) =>
      value.pageId === pageId && !value.locationRect.isEmpty ? [{ documentField, index, value }] : [],
    ),
  );
}

/** The value under the point, or the empty table cell that belongs there. */
export function findFieldAt(
  document: CaptureDocument,
  pageId: number,
  point: Point,
): FieldSelection | undefined {
  const captured = locatedCells(document.visibleNodeList, pageId);
  const hit = captured.find(({ value }) => value.locationRect.contains(point.x, point.y));
  if (hit) return { documentField: hit.documentField, index: hit.index };
  const tables = new Set(
    captured.flatMap(({ documentField }) => document.getTableSection(documentField) ?? []),
  );
  const table = [...tables].find((section) => tableArea(section, pageId).contains(point.x, point.y));
  const cell = table && findCell(table, pageId, point);
  return cell?.documentField.data.get(cell.index)?.locationRect.isEmpty ? cell : undefined;
}

/** For a row without located values, the room that its neighbors leave for it. */
export function rowBand(table: TableSection, { documentField, index }: FieldSelection, pageId: number) {
  const own = rowBorders(table, index, pageId);
  if (!own.isEmpty) return [own.top, own.bottom] as Band;
  if (isOnOtherPage(documentField.data.get(index), pageId)) return undefined;
  const [above, below] = [boundingRow(table, index, -1, pageId), boundingRow(table, index, 1, pageId)];
  if (above) return [above.bottom, below?.top ?? above.bottom + estimateRowHeight(above.height)] as Band;
  return below && ([below.top - estimateRowHeight(below.height), below.top] as Band);
}

export function columnBand(column: DocumentField, pageId: number): Band | undefined {
  const area = PageRectangle.union(...locatedCells([column], pageId).map(({ value }) => value.locationRect));
  return area.isEmpty ? undefined : [area.left, area.right];
}

/** A value without a place lies on no page, and may go to any. */
const isOnOtherPage = (value: DocumentFieldValue | undefined, pageId: number) =>
  value !== undefined && value.pageId >= 0 && value.pageId !== pageId;

function rowBorders({ visibleFields }: TableSection, row: number, pageId: number): PageRectangle {
  const values = visibleFields.flatMap(({ data }) => data.get(row) ?? []);
  return PageRectangle.union(
    ...values.flatMap((value) => (value.pageId === pageId ? value.locationRect : [])),
  );
}

/** With room for one more row above and below. */
function tableArea(table: TableSection, pageId: number): PageRectangle {
  const rows = Array.from({ length: table.rowCount }, (_, row) => rowBorders(table, row, pageId)).filter(
    ({ isEmpty }) => !isEmpty,
  );
  const area = PageRectangle.union(...rows);
  const [above = 0, below = 0] = [rows[0], rows.at(-1)].map((row) => row && estimateRowHeight(row.height));
  area.top -= above;
  area.height += above + below;
  return area;
}

/** The nearest located row in one direction, up to the first value on another page. */
function boundingRow(table: TableSection, from: number, step: 1 | -1, pageId: number) {
  for (let row = from + step; row >= 0 && row < table.rowCount; row += step) {
    if (isOnOtherPage(table.visibleFields[0]?.data.get(row), pageId)) break;
    const borders = rowBorders(table, row, pageId);
    if (!borders.isEmpty) return borders;
  }
  return undefined;
}

function findCell(table: TableSection, pageId: number, { x, y }: Point): FieldSelection | undefined {
  const cells = locatedCells(table.visibleFields, pageId).map((cell) => ({
    ...cell,
    box: cell.value.locationRect,
  }));
  const documentField = cells.find(({ box }) => x >= box.left && x <= box.right)?.documentField;
  if (!documentField) return undefined;
  const level = cells.find(({ box }) => y >= box.top && y <= box.bottom);
  if (level) return { documentField, index: level.index };

  const [above] = cells.filter(({ box }) => box.bottom <= y).sort((a, b) => b.box.bottom - a.box.bottom);
  const [below] = cells.filter(({ box }) => box.top >= y).sort((a, b) => a.box.top - b.box.top);
  if (above && below) return { documentField, index: above.index + 1 };
  const nearest = above ?? below;
  if (!nearest) return undefined;
  const row = rowBorders(table, nearest.index, pageId);
  const distance = above ? y - row.bottom : row.top - y;
  const index = nearest.index + (above ? 1 : -1);
  const isNextRow = distance > 0 && distance <= estimateRowHeight(row.height);
  return isNextRow && !isOnOtherPage(documentField.data.get(index), pageId)
    ? { documentField, index }
    : undefined;
}
