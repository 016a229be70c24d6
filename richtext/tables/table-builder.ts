import type { HtmlEditor } from "#richtext/core";
import type { CellArea } from "#richtext/html";
import type { ElementResizerOptions } from "#richtext/ui";
import { areasOf, cellsOf, createTable, gridOf, locate, tableOf, writeRows } from "./structure.ts";

export interface TableSize {
  /** Body rows. */
  rows: number;
  cols: number;
  hasHeader: boolean;
}

/** The texts of new cells. Rows and columns count from 1. */
export interface Placeholders {
  header(column: number): string;
  cell(row: number, column: number): string;
}

const defaultPlaceholders: Placeholders = {
  header: (column) => `Column ${column}`,
  cell: (row, column) => `Cell ${row} - ${column}`,
};

export class TableBuilder {
  readonly #table = createTable();

  constructor(
    { rows, cols, hasHeader }: TableSize,
    private readonly editor: HtmlEditor,
    placeholders = defaultPlaceholders,
  ) {
    const upTo = (length: number) => Array.from({ length }, (_, index) => index + 1);
    writeRows(this.#table, {
      header: hasHeader ? upTo(cols).map(placeholders.header) : undefined,
      rows: upTo(rows).map((row) => upTo(cols).map((column) => placeholders.cell(row, column))),
    });
    cellsOf(this.#table).forEach(makeEditable);
  }

  getElement(): HTMLElement {
    return this.#table;
  }

  focusFirstCell(): void {
    const [first] = cellsOf(this.#table);
    if (first) new EditableCell(first, this.editor).focus();
  }

  /** Fixes each column at the width of its widest cell. */
  adjustColumnWidths(): void {
    fitColumns(this.#table, (cell) => cell.offsetWidth);
  }
}

export class EditableCell {
  constructor(
    private readonly element: HTMLElement,
    private readonly editor: HtmlEditor,
  ) {
    makeEditable(element);
  }

  /** Puts the caret at the cell's start. The focus itself stays with the outermost editable element. */
  focus(): void {
    this.editor.getContainer().focus({ preventScroll: true });
    this.editor.getSelector().setCaret(makeEditable(this.element), 0);
  }

  getElement(): HTMLElement {
    return this.element;
  }
}

export function makeEditable(cell: HTMLElement): HTMLElement {
  cell.contentEditable = "true";
  if (!cell.hasChildNodes()) cell.append("");
  return cell;
}

/** Gives each column the largest width, in pixels, that one of its cells needs. Cells of several columns follow. */
export function fitColumns(table: HTMLElement, widthOf: (cell: HTMLElement) => number): void {
  const grid = gridOf(table);
  const areas = areasOf(grid);
  const measured = [...(grid[0] ?? [])].map((_, index) => {
    const cells = areas
      .filter(({ column, columns }) => column === index && columns === 1)
      .map(({ cell }) => cell);
    return { cells, width: Math.max(...cells.map(widthOf)) };
  });
  for (const { cell, columns } of areas) if (columns > 1) cell.style.width = "";
  for (const { cells, width } of measured) for (const cell of cells) cell.style.width = `${width}px`;
}

/**
 * Lets a column of a table with merged cells take the width that a cell is dragged to, and the others share the rest. A
 * table without merged cells does so by itself.
 */
export function shareWidths(cell: HTMLElement): ElementResizerOptions {
  const table = tableOf(cell);
  let areas = new Map<HTMLElement, { width: number; isDragged: boolean }>();
  return {
    onResizeStart: () => {
      const isGrid = table && getComputedStyle(table).display === "grid";
      const { grid, area } = locate(cell);
      const isDragged = ({ column }: CellArea) =>
        column >= area.column && column < area.column + area.columns;
      areas = new Map(
        (isGrid ? areasOf(grid) : []).map((other) => [
          other.cell,
          { width: other.cell.offsetWidth, isDragged: isDragged(other) },
        ]),
      );
    },
    onResize: (width) => {
      const before = areas.get(cell)?.width;
      if (!table || !before) return;
      const rest = Math.max(table.clientWidth - width, 0) / Math.max(table.clientWidth - before, 1);
      fitColumns(table, (other) => {
        const area = areas.get(other);
        return area ? Math.floor(area.width * (area.isDragged ? width / before : rest)) : 0;
      });
    },
  };
}

/** Replaces the selection by the table, and leaves the caret after it. */
export function insertAtCaret(editor: HtmlEditor, table: HTMLElement): void {
  editor.insertContent(table);
  ensureLineAfter(table);
}

/** The caret can't get past a table that nothing follows. */
export function ensureLineAfter(table: HTMLElement): void {
  if (!table.nextElementSibling && !table.nextSibling?.textContent) table.after(document.createElement("br"));
}
