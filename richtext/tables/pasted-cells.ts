import type { HtmlEditor } from "#richtext/core";
import { copyRange, leaveTouchedAreas } from "#richtext/editing";
import {
  type CellArea,
  closestElement,
  hasContent,
  layOutCells,
  parseDocument,
  parseInert,
  parsePiece,
  textNodesOf,
  textsByColumn,
} from "#richtext/html";
import { AddColumnCommand, AddRowCommand } from "./commands/rows-and-columns.ts";
import {
  cellContent,
  cellSelector,
  cellsOf,
  cellText,
  createCell,
  isHeaderRow,
  locate,
  rowSelector,
  rowsOf,
  setCellText,
  tableOf,
} from "./structure.ts";
import { makeEditable } from "./table-builder.ts";

/** By row and column. Where a merged cell only reaches to, there is none. `null` leaves a cell as it is. */
type CopiedCells = (HTMLElement | null | undefined)[][];

export const anyCell = `td, th, ${cellSelector}`;

/** What the markup of cells doesn't tell that the browser has copied. */
interface CellCopy {
  /** Shows whether this is still what was last copied: an editor without this plugin can have copied other cells. */
  letters: string;
  /** Whether the copy starts, and ends, in the midst of a cell's text. */
  isTorn?: { start: boolean; end: boolean };
  /** Whether it starts in the midst of a row and goes on in the next, so that its cells aren't a rectangle. */
  isStaggered?: boolean;
}

let lastCopy: CellCopy | undefined;

function copyOf(lines: DocumentFragment | undefined): Partial<CellCopy> {
  return (lines && lettersOf(lines.textContent) === lastCopy?.letters && lastCopy) || {};
}

export function rememberCopy(selected: Range): void {
  const range = selected.cloneRange();
  leaveTouchedAreas(range);
  const [first, last] = [range.startContainer, range.endContainer].map((node) =>
    closestElement(node, anyCell),
  );
  if (range.collapsed || !(first || last)) return;
  const [head, tail] = [range.cloneRange(), range.cloneRange()];
  head.collapse(true);
  if (first) head.setStart(first, 0);
  tail.collapse(false);
  if (last) tail.setEnd(last, last.childNodes.length);
  lastCopy = {
    letters: lettersOf(parsePiece(copyRange(selected)).textContent),
    isTorn: { start: hasContent(head.cloneContents()), end: hasContent(tail.cloneContents()) },
    isStaggered: !!first?.previousElementSibling && first.parentElement !== last?.parentElement,
  };
}

/**
 * The marked cells as a table, in which they keep their places. The attribute `data-gap` tells which cells only stand in
 * place of those that weren't marked. Loading drops it.
 */
export function copyCells(marked: [HTMLElement, ...HTMLElement[]]): { text: string; html: string } {
  const [first] = marked;
  const { rows, grid } = locate(first);
  const isMarked = (area: CellArea | undefined) => area !== undefined && marked.includes(area.cell);
  const columns = grid.flatMap((places) => [...places.keys()].filter((column) => isMarked(places[column])));
  const [left, right] = [Math.min(...columns), Math.max(...columns)];
  const [top, bottom] = [
    grid.findIndex((places) => places.some(isMarked)),
    grid.findLastIndex((places) => places.some(isMarked)),
  ];
  const table = tableOf(first)?.cloneNode() as HTMLElement;
  for (let index = top; index <= bottom; index++) {
    const row = table.appendChild(rows[index]?.cloneNode() as HTMLElement);
    const places = Array.from({ length: right - left + 1 }, (_, column) => grid[index]?.[left + column]);
    for (const [column, area] of places.entries())
      if (!area || !isMarked(area)) row.appendChild(createCell(isHeaderRow(row))).dataset.gap = "";
      else if (area.row === index && area.column === left + column) row.append(area.cell.cloneNode(true));
  }
  const texts = textsByColumn(rowsOf(table).map(cellsOf), cellText);
  lastCopy = undefined;
  return { text: texts.map((row) => row.join("\t")).join("\n"), html: table.outerHTML };
}

/** Like `writeCells`, but a part of a cell's text leaves the text that is in its place. The caret ends up between them. */
export function pasteCells(
  editor: HtmlEditor,
  data: DataTransfer,
  start: HTMLElement,
  copied: CopiedCells,
  caret: Range,
): void {
  const { start: keepsFirst, end: keepsLast } = copyOf(editor.getCopiedLines(data)).isTorn ?? {};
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
  if (copyOf(own).isStaggered) return undefined;
  const html = data.getData("text/html");
  const rows = cellsByRow(own ?? parseDocument(html));
  const cells = rows.flat();
  const text = cells.map(({ textContent }) => textContent).join("");
  if (cells.length === 0 || lettersOf(text) !== lettersOf(data.getData("text/plain"))) return undefined;
  if (!own) cells.forEach(keepText);
  const copied = cellsByRow(parseInert(html)).flat();
  const gaps = new Set(cells.filter((_, index) => copied[index]?.hasAttribute("data-gap")));
  const cellAt = (area: CellArea | undefined, row: number, column: number) => {
    if (area && gaps.has(area.cell)) return null;
    return area?.row === row && area.column === column ? area.cell : undefined;
  };
  return layOutCells(rows).map((places, row) =>
    Array.from(places, (area, column) => cellAt(area, row, column)),
  );
}

/** Without those of nested tables. */
function cellsByRow(source: ParentNode): HTMLElement[][] {
  return [...source.querySelectorAll(`tr, ${rowSelector}`)]
    .filter((row) => !row.parentElement?.closest(anyCell))
    .map((row) => [...row.children].filter((cell) => cell.matches(anyCell)) as HTMLElement[]);
}

/**
 * Replaces the contents from a cell on, in a table that grows as needed. The cell gets those of the first copied one,
 * unless cells further left don't fit in front of it. Returns the last cell that was written.
 */
function writeCells(start: HTMLElement, copied: CopiedCells): HTMLElement {
  // Cells of other rows can have stood further left.
  const gap = copied[0]?.findIndex(Boolean) ?? 0;
  if (!start.matches(cellSelector)) return writeForeignCells(start as HTMLTableCellElement, copied, gap);
  const { area, grid: before } = locate(start);
  const firstColumn = Math.max(0, area.column - gap);
  const width = Math.max(...copied.map(({ length }) => length));
  for (let count = before.length; count < area.row + copied.length; count++) {
    const last = locate(start).grid.at(-1)?.find(Boolean);
    if (last) new AddRowCommand(last.cell, false).execute();
  }
  for (let count = before[area.row]?.length ?? 0; count < firstColumn + width; count++) {
    const last = locate(start).grid[area.row]?.at(-1);
    if (last) new AddColumnCommand(last.cell, false).execute();
  }
  const { rows, grid } = locate(start);
  const written = new Set<HTMLElement>();
  for (const [y, sources] of copied.entries()) {
    const row = rows[area.row + y];
    for (const [x, source] of sources.entries()) {
      if (source === null) continue;
      const place = grid[area.row + y]?.[firstColumn + x];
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
function writeForeignCells(start: HTMLTableCellElement, copied: CopiedCells, gap: number): HTMLElement {
  const table = start.closest("table");
  const firstRow = (start.parentElement as HTMLTableRowElement).rowIndex;
  const firstColumn = Math.max(0, start.cellIndex - gap);
  let last: HTMLElement = start;
  for (const [y, sources] of copied.entries()) {
    const row = table?.rows[firstRow + y] ?? table?.insertRow();
    for (const [x, source] of sources.entries()) {
      while (row && row.cells.length <= firstColumn + x) row.insertCell();
      if (source === null) continue;
      last = row?.cells[firstColumn + x] ?? last;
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
