// A table is a tree of `div` elements whose class names are part of the stored format.

import {
  type CellArea,
  changeTag,
  closestElement,
  isBlockElement,
  isElement,
  isText,
  layOutCells,
  type TableGrid,
  unwrap,
} from "#richtext/html";
import { createDivElement } from "#richtext/ui";

/** The texts of a table. Rows may differ in length. */
export interface TableTexts {
  header?: string[];
  rows: string[][];
}

export const cellSelector = ".table-cell, .table-header-cell";
export const rowSelector = ".table-row, .table-header-row";
export const tableSelector = ".html-editor-table";

/** Marks the row that reports a failed load. It holds no data, so row lists leave it out. */
export const errorRowClass = "table-error-row";

/** Marks the row that is shown in place of a table's rows during a load. It is never stored. */
export const loadingRowClass = "table-loading-row";

export const tableOf = (start: EventTarget | null) => closestElement(start, tableSelector);
export const rowOf = (cell: HTMLElement) => closestElement(cell, rowSelector);
export const cellOf = (start: EventTarget | null) => closestElement(start, cellSelector);
export const isHeaderRow = (row: HTMLElement) => row.classList.contains("table-header-row");

/** Without the rows of nested tables. */
export function rowsOf(table: HTMLElement | null): HTMLElement[] {
  return ownParts(table, rowSelector).filter((row) => !row.matches(`.${errorRowClass}, .${loadingRowClass}`));
}

/** The cells of a row or a table, without those of nested tables. */
export function cellsOf(parent: HTMLElement | null | undefined): HTMLElement[] {
  return ownParts(parent, cellSelector);
}

/** The position among the cells of the row. Merged cells can put it under another column. */
export function indexOfCell(cell: HTMLElement): number {
  return cellsOf(rowOf(cell)).indexOf(cell);
}

/** Which cell the reader sees where. */
export function gridOf(table: HTMLElement | null): TableGrid {
  return layOutCells(rowsOf(table).map(cellsOf));
}

/** Each area once, in reading order. */
export function areasOf(grid: TableGrid): CellArea[] {
  return [...new Set(grid.flat())].filter((area) => area !== undefined);
}

/** The grid of the cell's table, and the cell's place in it. */
export function locate(cell: HTMLElement): { rows: HTMLElement[]; grid: TableGrid; area: CellArea } {
  const table = tableOf(cell);
  const grid = gridOf(table);
  const area = areasOf(grid).find((candidate) => candidate.cell === cell);
  return { rows: rowsOf(table), grid, area: area ?? { cell, row: 0, column: 0, rows: 1, columns: 1 } };
}

/** Puts a cell into a row in front of those that start in the column or after it. */
export function insertAtColumn(
  row: HTMLElement | undefined,
  places: TableGrid[number] | undefined,
  column: number,
  cell: HTMLElement,
): HTMLElement {
  const next = places?.find((area) => area && area.column >= column && rowOf(area.cell) === row);
  if (next) next.cell.before(cell);
  else row?.append(cell);
  return cell;
}

export function setSpan(cell: HTMLElement, span: "colspan" | "rowspan", length: number): void {
  if (length !== (Number(cell.dataset[span]) || 1)) cell.dataset[span] = String(length);
}

/** Its first column lies where its text begins: at the right in Hebrew. */
export function createTable(): HTMLElement {
  const table = createDivElement("html-editor-table table-modern");
  table.dir = "auto";
  return table;
}

export function createRow(texts: string[], isHeader = false): HTMLElement {
  const row = createDivElement(isHeader ? "table-header-row" : "table-row");
  for (const text of texts) row.append(createCell(isHeader, text));
  return row;
}

export function createCell(isHeader: boolean, text = ""): HTMLElement {
  const cell = createDivElement(isHeader ? "table-header-cell" : "table-cell");
  setCellText(cell, text);
  return cell;
}

/**
 * An exported document has real tables, which become the editor's own again when it comes back: a parser would take the rows
 * and cells that are added as `div` elements out of a real one.
 */
export function restoreTables(content: HTMLElement): void {
  for (const native of content.querySelectorAll(`table${tableSelector}`)) {
    const table = changeTag(native, "div");
    for (const cell of cellsOf(table)) {
      for (const span of ["colspan", "rowspan"] as const) {
        setSpan(cell, span, Number(cell.getAttribute(span)) || 1);
        cell.removeAttribute(span);
      }
      changeTag(cell, "div");
    }
    for (const row of rowsOf(table)) changeTag(row, "div");
    for (const part of [...table.children]) if (part.matches("thead, tbody")) unwrap(part);
  }
}

/** Replaces all rows. */
export function writeRows(table: HTMLElement, { header, rows }: TableTexts): void {
  table.replaceChildren(...(header ? [createRow(header, true)] : []));
  for (const texts of rows) table.append(createRow(texts));
}

/** The cell's plain text, with a line feed for each of its line breaks. The number of a footnote is no part of it. */
export function cellText(cell: HTMLElement): string {
  let text = "";
  /** A break counts only when something follows it: the last one of a block just holds the line open. */
  let isLineEnded = false;
  const write = (part: string) => {
    text += isLineEnded ? `\n${part}` : part;
    isLineEnded = false;
  };
  const visit = (node: Node) => {
    if (isText(node) && node.data !== "") write(node.data);
    if (!isElement(node) || isResizeHandle(node) || node.matches(".footnote-ref")) return;
    if (node.localName === "br") {
      write("");
      isLineEnded = true;
    }
    isLineEnded ||= isBlockElement(node) && text !== "";
    node.childNodes.forEach(visit);
    isLineEnded ||= isBlockElement(node) && text !== "";
  };
  cell.childNodes.forEach(visit);
  return text;
}

export function setCellText(cell: HTMLElement, text: string): void {
  cell.textContent = text;
  // Only under an inline style are line breaks and outer blanks both shown and stored.
  if (/[\n\t]|^ | $| {2}/.test(text)) cell.style.whiteSpace = "pre-wrap";
}

/** The children that the user wrote. */
export function cellContent(cell: HTMLElement): ChildNode[] {
  return [...cell.childNodes].filter((node) => !isResizeHandle(node));
}

function isResizeHandle(node: Node): boolean {
  return isElement(node) && node.classList.contains("resize-handle");
}

function ownParts(parent: HTMLElement | null | undefined, selector: string): HTMLElement[] {
  if (!parent) return [];
  const table = tableOf(parent);
  return [...parent.querySelectorAll<HTMLElement>(selector)].filter((part) => tableOf(part) === table);
}
