import { cellsOf, cellText } from "../structure.ts";
import { fitColumns } from "../table-builder.ts";
import type { TableCommand } from "./table-command.ts";

/** Pixels that a column is wider than its longest text. */
const textMargin = 20;

export class AutoResizeColumnsCommand implements TableCommand {
  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    autoResizeColumns(this.table);
  }

  undo(): void {
    for (const { style } of cellsOf(this.table)) style.width = "";
  }
}

export class AutoFitTableCommand implements TableCommand {
  constructor(private readonly table: HTMLElement) {}

  execute(): void {
    autoFitTable(this.table);
  }

  /** The sizes aren't restored. */
  undo(): void {
    this.table.style.tableLayout = "fixed";
  }
}

/** Measures on a canvas, which costs no layout for each cell. */
function autoResizeColumns(table: HTMLElement): void {
  const context = document.createElement("canvas").getContext("2d");
  if (!context) return;
  fitColumns(table, (cell) => {
    const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(cell);
    context.font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
    return Math.ceil(context.measureText(cellText(cell)).width) + textMargin;
  });
}

function autoFitTable(table: HTMLElement): void {
  for (const { style } of [table, ...cellsOf(table)]) Object.assign(style, { width: "", height: "" });
  table.style.tableLayout = "auto";
}
