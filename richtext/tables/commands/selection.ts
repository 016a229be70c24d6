import { cellsOf, columnOf, indexOfCell, rowOf, tableOf } from "../structure.ts";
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
    super(cellsOf(rowOf(cell)));
  }
}

export class SelectColumnCommand extends SelectCellsCommand {
  constructor(cell: HTMLElement) {
    super(columnOf(tableOf(cell), indexOfCell(cell)));
  }
}
