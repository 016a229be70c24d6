import type { CellArea } from "#richtext/html";
import { areasOf, cellsOf, locate } from "../structure.ts";
import type { TableCommand } from "./table-command.ts";

/** Adds to the marked cells. The next plain press on a cell unmarks them. */
class SelectCellsCommand implements TableCommand {
  constructor(private readonly cells: HTMLElement[]) {}

  execute(): void {
    for (const cell of this.cells) cell.classList.add("selected");
  }

  undo(): void {
    for (const cell of this.cells) cell.classList.remove("selected");
  }
}

export class SelectAllCellsCommand extends SelectCellsCommand {
  constructor(table: HTMLElement) {
    super(cellsOf(table));
  }
}

export class SelectRowCommand extends SelectCellsCommand {
  constructor(cell: HTMLElement) {
    const { grid, area } = locate(cell);
    const isBeside = ({ row, rows }: CellArea) => row < area.row + area.rows && area.row < row + rows;
    super(areasOf(grid).flatMap((other) => (isBeside(other) ? other.cell : [])));
  }
}

export class SelectColumnCommand extends SelectCellsCommand {
  constructor(cell: HTMLElement) {
    const { grid, area } = locate(cell);
    const isBelow = ({ column, columns }: CellArea) =>
      column < area.column + area.columns && area.column < column + columns;
    super(areasOf(grid).flatMap((other) => (isBelow(other) ? other.cell : [])));
  }
}
