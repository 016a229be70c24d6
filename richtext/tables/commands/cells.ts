// A merge is recorded only in `data-colspan` and `data-rowspan`: the neighbor leaves its row, and no grid is computed.

import { isText } from "#richtext/html";
import { createDivElement } from "#richtext/ui";
import {
  cellContent,
  cellsOf,
  createCell,
  createRow,
  indexOfCell,
  isHeaderRow,
  rowOf,
  rowsOf,
  tableOf,
} from "../structure.ts";
import { insertCellAt } from "./rows-and-columns.ts";
import type { TableCommand } from "./table-command.ts";

type Direction = "horizontal" | "vertical";
type Side = "left" | "right" | "top" | "bottom";
type Span = "colspan" | "rowspan";

export class MergeCellsCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly direction: Direction = "horizontal",
  ) {}

  execute(): void {
    (this.direction === "horizontal" ? mergeRight : mergeDown)(this.cell);
  }
}

/** The content stays in the split cell. */
export class SplitCellCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly direction: Direction = "horizontal",
  ) {}

  execute(): void {
    (this.direction === "horizontal" ? splitRight : splitDown)(this.cell);
  }
}

/** Adds one cell to one row. Above the first row and below the last, that row is new. */
export class InsertCellCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly side: Side,
  ) {}

  execute(): void {
    const { cell, side } = this;
    const [table, row] = [tableOf(cell), rowOf(cell)];
    if (!table || !row) return;
    const isSideways = side === "left" || side === "right";
    const added = createCell(isSideways && isHeaderRow(row));
    Object.assign(added.dataset, { colspan: "1", rowspan: "1" });
    const target = isSideways ? row : adjacentRow(row, side);
    insertCellAt(target, indexOfCell(cell) + (side === "right" ? 1 : 0), added);
    updateCellIndexes(table);
  }

  redo(): void {
    this.execute();
  }
}

export class DeleteCellCommand implements TableCommand {
  readonly #row: HTMLElement | null;
  #index: number | undefined;

  constructor(private readonly cell: HTMLElement) {
    this.#row = rowOf(cell);
  }

  execute(): void {
    this.#index = indexOfCell(this.cell);
    this.cell.remove();
  }

  undo(): void {
    if (this.#row && this.#index !== undefined) insertCellAt(this.#row, this.#index, this.cell);
  }
}

function mergeRight(cell: HTMLElement): void {
  merge(cell, cellsOf(rowOf(cell))[indexOfCell(cell) + 1], "colspan");
}

function mergeDown(cell: HTMLElement): void {
  merge(cell, cellsOf(rowsBelow(cell)[0])[indexOfCell(cell)], "rowspan");
}

/** Moves the nodes, so that links, images and formatting stay. */
function merge(cell: HTMLElement, neighbor: HTMLElement | undefined, span: Span): void {
  if (!neighbor) return;
  cell.replaceChildren(...withoutFinalBreak(cell), " ", ...cellContent(neighbor));
  cell.normalize();
  if (neighbor.style.whiteSpace) cell.style.whiteSpace = neighbor.style.whiteSpace;
  cell.dataset[span] = String(spanOf(cell, span) + spanOf(neighbor, span));
  neighbor.remove();
}

/** A break at the end of a cell doesn't show, but would once something follows it. */
function withoutFinalBreak(cell: HTMLElement): ChildNode[] {
  const nodes = cellContent(cell).filter((node) => !isText(node) || node.length > 0);
  return nodes.at(-1)?.nodeName === "BR" ? nodes.slice(0, -1) : nodes;
}

function splitRight(cell: HTMLElement): void {
  const row = rowOf(cell);
  if (row) for (const part of split(cell, "colspan")) insertCellAt(row, indexOfCell(cell) + 1, part);
}

function splitDown(cell: HTMLElement): void {
  const rows = rowsBelow(cell);
  for (const [distance, part] of split(cell, "rowspan").entries()) {
    const row = rows[distance];
    if (row) insertCellAt(row, indexOfCell(cell), part);
  }
}

/** Resets the span and returns the empty cells that take its place. */
function split(cell: HTMLElement, span: Span): HTMLElement[] {
  const length = spanOf(cell, span) - 1;
  if (length > 0) cell.dataset[span] = "1";
  const parts = Array.from({ length }, () => createDivElement(cell.className));
  for (const part of parts) part.classList.remove("selected", "hover");
  return parts;
}

function spanOf(cell: HTMLElement, span: Span): number {
  return Number(cell.dataset[span]) || 1;
}

function rowsBelow(cell: HTMLElement): HTMLElement[] {
  const rows = rowsOf(tableOf(cell));
  return rows.slice(rows.findIndex((row) => row.contains(cell)) + 1);
}

function adjacentRow(row: HTMLElement, side: "top" | "bottom"): HTMLElement {
  const rows = rowsOf(tableOf(row));
  const adjacent = rows[rows.indexOf(row) + (side === "top" ? -1 : 1)];
  if (adjacent) return adjacent;
  const added = createRow([]);
  row[side === "top" ? "before" : "after"](added);
  return added;
}

function updateCellIndexes(table: HTMLElement): void {
  for (const row of rowsOf(table)) {
    for (const [index, cell] of cellsOf(row).entries()) cell.dataset.cellIndex = String(index);
  }
}
