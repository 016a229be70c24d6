import { hasContent } from "#richtext/html";
import { createBreakElement, createDivElement } from "#richtext/ui";
import {
  cellsOf,
  columnOf,
  createCell,
  createRow,
  indexOfCell,
  isHeaderRow,
  rowOf,
  rowsOf,
} from "../structure.ts";
import { makeEditable } from "../table-builder.ts";
import type { TableCommand } from "./table-command.ts";

const TableOperations = {
  /** A body row with as many cells as the given cell's row. */
  addRow(cell: HTMLElement, before = false): HTMLElement {
    const neighbor = rowOf(cell);
    const row = createRow(cellsOf(neighbor).map(() => ""));
    cellsOf(row).forEach(makeEditable);
    neighbor?.[before ? "before" : "after"](row);
    return row;
  },

  /** A row that is too short gets its new cell at the end. */
  addColumn(table: HTMLElement, cell: HTMLElement, before = false): HTMLElement[] {
    const index = indexOfCell(cell) + (before ? 0 : 1);
    return rowsOf(table).map((row) => insertCellAt(row, index, createCell(isHeaderRow(row))));
  },

  /** The last row stays. */
  deleteRow(table: HTMLElement, row: HTMLElement): void {
    if (rowsOf(table).some((other) => other !== row)) row.remove();
  },

  /** Refused when the first row has a single cell. */
  deleteColumn(table: HTMLElement, index: number): void {
    if (cellsOf(rowsOf(table)[0]).length <= 1) return;
    for (const cell of columnOf(table, index)) cell.remove();
  },

  /** Leaves an empty line where nothing else could hold the caret. */
  deleteTable(table: HTMLElement): void {
    const parent = table.parentElement;
    table.remove();
    if (!parent || parent.firstElementChild || hasContent(parent)) return;
    const line = parent.matches(".html-editor") ? parent.appendChild(createDivElement()) : parent;
    line.append(createBreakElement());
  },
};

/** Makes the cell editable and puts it at this index, or at the end of a shorter row. */
export function insertCellAt(row: HTMLElement, index: number, cell: HTMLElement): HTMLElement {
  const next = cellsOf(row)[index];
  if (next) next.before(cell);
  else row.append(cell);
  return makeEditable(cell);
}

export class AddRowCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly before: boolean,
  ) {}

  execute(): void {
    TableOperations.addRow(this.cell, this.before);
  }
}

export class AddColumnCommand implements TableCommand {
  constructor(
    private readonly table: HTMLElement,
    private readonly cell: HTMLElement,
    private readonly before: boolean,
  ) {}

  execute(): void {
    TableOperations.addColumn(this.table, this.cell, this.before);
  }
}

export class DeleteRowCommand implements TableCommand {
  constructor(
    private readonly table: HTMLElement,
    private readonly cell: HTMLElement,
  ) {}

  execute(): void {
    const row = rowOf(this.cell);
    if (row) TableOperations.deleteRow(this.table, row);
  }
}

export class DeleteColumnCommand implements TableCommand {
  constructor(
    private readonly table: HTMLElement,
    private readonly cell: HTMLElement,
  ) {}

  execute(): void {
    TableOperations.deleteColumn(this.table, indexOfCell(this.cell));
  }
}

export class DeleteTableCommand implements TableCommand {
  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    TableOperations.deleteTable(this.table);
  }
}
