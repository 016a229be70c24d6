import { cellsOf, columnOf, indexOfCell, rowOf, tableOf } from "../structure.ts";
import type { TableCommand } from "./table-command.ts";

/** Sets only the class; the cells enter no list of selected cells. */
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
