import { hasContent } from "#richtext/html";
import { createBreakElement, createDivElement } from "#richtext/ui";
import {
  areasOf,
  createCell,
  createRow,
  gridOf,
  insertAtColumn,
  isHeaderRow,
  locate,
  rowsOf,
  setSpan,
} from "../structure.ts";
import { makeEditable } from "../table-builder.ts";
import type { TableCommand } from "./table-command.ts";

/** Merged cells that reach across a new row or column grow, and shrink with one that is deleted. */
const TableOperations = {
  /** A body row with as many columns as the given cell's row. */
  addRow(cell: HTMLElement, before = false): HTMLElement {
    const { rows, grid, area } = locate(cell);
    const index = area.row + (before ? 0 : area.rows);
    const crossing = areasOf(grid).filter((other) => other.row < index && other.row + other.rows > index);
    for (const other of crossing) setSpan(other.cell, "rowspan", other.rows + 1);
    const isFree = (column: number) =>
      !crossing.some((other) => other.column <= column && column < other.column + other.columns);
    const row = createRow([...(grid[area.row] ?? []).keys()].filter(isFree).map(() => ""));
    row.querySelectorAll<HTMLElement>(".table-cell").forEach(makeEditable);
    if (before) rows[index]?.before(row);
    else rows[index - 1]?.after(row);
    return row;
  },

  /** A row that is too short gets its new cell at the end. */
  addColumn(cell: HTMLElement, before = false): HTMLElement[] {
    const { rows, grid, area } = locate(cell);
    const index = area.column + (before ? 0 : area.columns);
    const crossing = areasOf(grid).filter(
      (other) => other.column < index && other.column + other.columns > index,
    );
    for (const other of crossing) setSpan(other.cell, "colspan", other.columns + 1);
    return [...rows.entries()]
      .filter(([row]) => !crossing.some((other) => other.row <= row && row < other.row + other.rows))
      .map(([row, element]) =>
        insertAtColumn(element, grid[row], index, makeEditable(createCell(isHeaderRow(element)))),
      );
  },

  /** The last row stays. */
  deleteRow(table: HTMLElement, row: HTMLElement): void {
    const rows = rowsOf(table);
    const grid = gridOf(table);
    const index = rows.indexOf(row);
    if (rows.length <= 1) return;
    for (const area of areasOf(grid)) {
      if (area.rows === 1 || area.row > index || area.row + area.rows <= index) continue;
      setSpan(area.cell, "rowspan", area.rows - 1);
      if (area.row === index) insertAtColumn(rows[index + 1], grid[index + 1], area.column, area.cell);
    }
    row.remove();
  },

  /** Refused when the first row has a single column. */
  deleteColumn(table: HTMLElement, index: number): void {
    const grid = gridOf(table);
    if ((grid[0]?.length ?? 0) <= 1) return;
    for (const { cell, column, columns } of areasOf(grid)) {
      if (column > index || column + columns <= index) continue;
      if (columns > 1) setSpan(cell, "colspan", columns - 1);
      else cell.remove();
    }
    // In a shorter row, it can have been the only one.
    const rest = gridOf(table);
    for (const [row, element] of rowsOf(table).entries()) if (!rest[row]?.some(Boolean)) element.remove();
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
    private readonly cell: HTMLElement,
    private readonly before: boolean,
  ) {}

  execute(): void {
    TableOperations.addColumn(this.cell, this.before);
  }
}

/** Deletes every row that the cell covers, unless none would be left. */
export class DeleteRowCommand implements TableCommand {
  constructor(
    private readonly table: HTMLElement,
    private readonly cell: HTMLElement,
  ) {}

  execute(): void {
    const { rows, area } = locate(this.cell);
    if (area.rows >= rows.length) return;
    for (const row of rows.slice(area.row, area.row + area.rows)) TableOperations.deleteRow(this.table, row);
  }
}

/** Deletes every column that the cell covers, unless the first row would be left without any. */
export class DeleteColumnCommand implements TableCommand {
  constructor(
    private readonly table: HTMLElement,
    private readonly cell: HTMLElement,
  ) {}

  execute(): void {
    const { grid, area } = locate(this.cell);
    if (area.columns >= (grid[0]?.length ?? 0)) return;
    for (let count = 0; count < area.columns; count++) TableOperations.deleteColumn(this.table, area.column);
  }
}

export class DeleteTableCommand implements TableCommand {
  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    TableOperations.deleteTable(this.table);
  }
}
