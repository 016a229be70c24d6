import type { HtmlEditor } from "#richtext/core";
import { leaveTouchedAreas } from "#richtext/editing";
import { closestElement, hasContent, layOutCells, parseDocument, textNodesOf } from "#richtext/html";
import { AddColumnCommand, AddRowCommand } from "./commands/rows-and-columns.ts";
import {
  cellContent,
  cellSelector,
  cellText,
  createCell,
  isHeaderRow,
  locate,
  rowSelector,
  setCellText,
} from "./structure.ts";
import { makeEditable } from "./table-builder.ts";

/** By row and column. Where a merged cell only reaches to, there is none. */
type CopiedCells = (HTMLElement | undefined)[][];

export const anyCell = `td, th, ${cellSelector}`;

/** Whether what was last copied from an editor of this page started, and ended, in the midst of a cell's text. */
let isTorn = { start: false, end: false };
/** Whether it started in the midst of a row and went on in the next, so that its cells aren't a rectangle. */
let isStaggered = false;

export function rememberEnds(selected: Range): void {
  const range = selected.cloneRange();
  leaveTouchedAreas(range);
  const isCellBeyond = (isStart: boolean) => {
    const cell = closestElement(isStart ? range.startContainer : range.endContainer, anyCell);
    const rest = range.cloneRange();
    if (cell && isStart) rest.setStart(cell, 0);
    if (cell && !isStart) rest.setEnd(cell, cell.childNodes.length);
    if (isStart) rest.setEnd(range.startContainer, range.startOffset);
    else rest.setStart(range.endContainer, range.endOffset);
    return cell !== null && hasContent(rest.cloneContents());
  };
  isTorn = { start: isCellBeyond(true), end: isCellBeyond(false) };
  const [first, last] = [range.startContainer, range.endContainer].map((node) =>
    closestElement(node, anyCell),
  );
  isStaggered = !!first?.previousElementSibling && first.parentElement !== last?.parentElement;
}

/** Like `writeCells`, but a part of a cell's text leaves the text that is in its place. The caret ends up between them. */
export function pasteCells(
  editor: HtmlEditor,
  data: DataTransfer,
  start: HTMLElement,
  copied: CopiedCells,
  caret: Range,
): void {
  const { start: keepsFirst, end: keepsLast } = editor.getCopiedLines(data) ? isTorn : {};
  const cells = [...editor.getContainer().querySelectorAll<HTMLElement>(anyCell)].filter(hasContent);
  const contents = new Map(cells.map((cell) => [cell, cellContent(cell)]));
  const last = writeCells(start, copied);
  if (keepsFirst) start.prepend(...(contents.get(start) ?? []));
  caret.selectNodeContents(last);
  caret.collapse(false);
  if (keepsLast) last.append(...(contents.get(last) ?? []));
}

/** The cells that the data holds, if it holds nothing else. Those of other programs come as plain text. */
export function copiedCells(editor: HtmlEditor, data: DataTransfer): CopiedCells | undefined {
  const own = editor.getCopiedLines(data);
  // They become lines in one cell: other cells would lose their text.
  if (own && isStaggered) return undefined;
  const source = own ?? parseDocument(data.getData("text/html"));
  const rows = [...source.querySelectorAll(`tr, ${rowSelector}`)]
    .filter((row) => !row.parentElement?.closest(anyCell))
    .map((row) => [...row.children].filter((cell) => cell.matches(anyCell)) as HTMLElement[]);
  const cells = rows.flat();
  const text = cells.map(({ textContent }) => textContent).join("");
  if (cells.length === 0 || lettersOf(text) !== lettersOf(data.getData("text/plain"))) return undefined;
  if (!own) cells.forEach(keepText);
  return layOutCells(rows).map((places, row) =>
    Array.from(places, (area, column) =>
      area?.row === row && area.column === column ? area.cell : undefined,
    ),
  );
}

/** Replaces the contents from a cell on, in a table that grows as needed. Returns the last cell that was written. */
function writeCells(start: HTMLElement, copied: CopiedCells): HTMLElement {
  if (!start.matches(cellSelector)) return writeForeignCells(start as HTMLTableCellElement, copied);
  const { area, grid: before } = locate(start);
  const width = Math.max(...copied.map(({ length }) => length));
  for (let count = before.length; count < area.row + copied.length; count++) {
    const last = locate(start).grid.at(-1)?.find(Boolean);
    if (last) new AddRowCommand(last.cell, false).execute();
  }
  for (let count = before[area.row]?.length ?? 0; count < area.column + width; count++) {
    const last = locate(start).grid[area.row]?.at(-1);
    if (last) new AddColumnCommand(last.cell, false).execute();
  }
  const { rows, grid } = locate(start);
  const written = new Set([start]);
  start.replaceChildren();
  for (const [y, sources] of copied.entries()) {
    const row = rows[area.row + y];
    for (const [x, source] of sources.entries()) {
      const place = grid[area.row + y]?.[area.column + x];
      const cell = place?.cell ?? row?.appendChild(createCell(isHeaderRow(row)));
      if (!cell) continue;
      // A merged cell takes the contents of all that it covers.
      if (!written.has(cell)) cell.replaceChildren();
      else if (source && cell.hasChildNodes()) cell.append(" ");
      written.add(cell);
      cell.append(...(source ? cellContent(source) : []));
      if (source?.style.whiteSpace) cell.style.whiteSpace = source.style.whiteSpace;
    }
  }
  for (const cell of written) makeEditable(cell);
  return [...written].at(-1) ?? start;
}

/** In a `table` of another program, where merged cells count once. */
function writeForeignCells(start: HTMLTableCellElement, copied: CopiedCells): HTMLElement {
  const table = start.closest("table");
  const firstRow = (start.parentElement as HTMLTableRowElement).rowIndex;
  let last: HTMLElement = start;
  for (const [y, sources] of copied.entries()) {
    const row = table?.rows[firstRow + y] ?? table?.insertRow();
    for (const [x, source] of sources.entries()) {
      while (row && row.cells.length <= start.cellIndex + x) row.insertCell();
      last = row?.cells[start.cellIndex + x] ?? last;
      last.replaceChildren(...(source ? cellContent(source) : []));
      if (source?.style.whiteSpace) last.style.whiteSpace = source.style.whiteSpace;
    }
  }
  const rows = [...(table?.rows ?? [])];
  const grid = layOutCells(rows.map(({ cells }) => [...cells]));
  const width = Math.max(...grid.map(({ length }) => length));
  for (const [index, row] of rows.entries())
    for (let count = grid[index]?.length ?? 0; count < width; count++) row.insertCell();
  return last;
}

/** Their markup breaks lines where none show. */
function keepText(cell: HTMLElement): void {
  if (!cell.style.whiteSpace.startsWith("pre"))
    for (const text of textNodesOf(cell)) text.data = text.data.replace(/[ \t\r\n]+/g, " ");
  setCellText(cell, cellText(cell).trim());
}

/** Spreadsheet programs put quotes around a cell with line breaks. */
const lettersOf = (text: string) => text.replace(/["\s]/g, "");
