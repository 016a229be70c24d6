// A merge is recorded in `data-colspan` and `data-rowspan`, and the merged neighbors leave their rows.

import { type CellArea, isText } from "#richtext/html";
import { createDivElement } from "#richtext/ui";
import {
  areasOf,
  cellContent,
  cellsOf,
  createCell,
  createRow,
  insertAtColumn,
  isHeaderRow,
  locate,
  rowOf,
  rowsOf,
  setSpan,
  tableOf,
} from "../structure.ts";
import { makeEditable } from "../table-builder.ts";
import { DeleteTableCommand } from "./rows-and-columns.ts";
import type { TableCommand } from "./table-command.ts";

type Direction = "horizontal" | "vertical";
type Side = "left" | "right" | "top" | "bottom";
type Bounds = Omit<CellArea, "cell">;

/** Joins the cell with the next one, and with all others that the rectangle around both touches. */
export class MergeCellsCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly direction: Direction = "horizontal",
  ) {}

  execute(): void {
    const { cell, direction } = this;
    const { rows, grid, area } = locate(cell);
    const neighbor =
      direction === "horizontal"
        ? grid[area.row]?.[area.column + area.columns]
        : grid[area.row + area.rows]?.[area.column];
    if (!neighbor) return;
    let merged = [area, neighbor];
    for (let count = 0; count < merged.length; ) {
      count = merged.length;
      const bounds = enclose(merged);
      merged = areasOf(grid).filter((other) => overlap(other, bounds));
    }
    joinInto(
      cell,
      merged.map((other) => other.cell),
    );
    const bounds = enclose(merged);
    setSpan(cell, "colspan", bounds.columns);
    setSpan(cell, "rowspan", bounds.rows);
    if (bounds.row < area.row) insertAtColumn(rows[bounds.row], grid[bounds.row], bounds.column, cell);
  }
}

/** The content stays in the split cell. */
export class SplitCellCommand implements TableCommand {
  constructor(
    private readonly cell: HTMLElement,
    private readonly direction: Direction = "horizontal",
  ) {}

  execute(): void {
    const { cell } = this;
    const { rows, grid, area } = locate(cell);
    if (this.direction === "horizontal") {
      setSpan(cell, "colspan", 1);
      for (let count = 1; count < area.columns; count++) cell.after(createPart(cell, "rowspan", area.rows));
    } else {
      setSpan(cell, "rowspan", 1);
      for (let row = area.row + 1; row < area.row + area.rows; row++)
        insertAtColumn(rows[row], grid[row], area.column, createPart(cell, "colspan", area.columns));
    }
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
    const added = makeEditable(createCell(isSideways && isHeaderRow(row)));
    Object.assign(added.dataset, { colspan: "1", rowspan: "1" });
    if (isSideways) cell[side === "left" ? "before" : "after"](added);
    else insertInNextRow(cell, side, added);
    for (const other of rowsOf(table)) {
      for (const [index, { dataset }] of cellsOf(other).entries()) dataset.cellIndex = String(index);
    }
  }

  redo(): void {
    this.execute();
  }
}

/** A row goes with its last cell, and a table with its last row. */
export class DeleteCellCommand implements TableCommand {
  #removed: { part: HTMLElement; parent: ParentNode | null; next: ChildNode | null } | undefined;

  constructor(private readonly cell: HTMLElement) {}

  execute(): void {
    const { cell } = this;
    const [table, row] = [tableOf(cell), rowOf(cell)];
    const { grid, area } = locate(cell);
    const isAlone = !grid[area.row]?.some((other) => other && other.cell !== cell);
    const part = (isAlone && (rowsOf(table).length === 1 ? table : row)) || cell;
    this.#removed = { part, parent: part.parentNode, next: part.nextSibling };
    if (part === table) new DeleteTableCommand(table).execute();
    else part.remove();
  }

  undo(): void {
    const { part, parent, next } = this.#removed ?? {};
    if (part) parent?.insertBefore(part, next ?? null);
  }
}

function enclose(areas: Bounds[]): Bounds {
  const row = Math.min(...areas.map((area) => area.row));
  const column = Math.min(...areas.map((area) => area.column));
  const rows = Math.max(...areas.map((area) => area.row + area.rows)) - row;
  const columns = Math.max(...areas.map((area) => area.column + area.columns)) - column;
  return { row, column, rows, columns };
}

function overlap(one: Bounds, other: Bounds): boolean {
  return (
    one.row < other.row + other.rows &&
    other.row < one.row + one.rows &&
    one.column < other.column + other.columns &&
    other.column < one.column + one.columns
  );
}

/** Moves the nodes of all the cells into one of them, so that links, images and formatting stay. */
function joinInto(cell: HTMLElement, cells: HTMLElement[]): void {
  const last = cells.at(-1);
  cell.replaceChildren(
    ...cells.flatMap((part) => (part === last ? cellContent(part) : [...withoutFinalBreak(part), " "])),
  );
  cell.normalize();
  cell.style.whiteSpace = cells.find(({ style }) => style.whiteSpace)?.style.whiteSpace ?? "";
  for (const part of cells) if (part !== cell) part.remove();
}

/** A break at the end of a cell doesn't show, but would once something follows it. */
function withoutFinalBreak(cell: HTMLElement): ChildNode[] {
  const nodes = cellContent(cell).filter((node) => !isText(node) || node.length > 0);
  return nodes.at(-1)?.nodeName === "BR" ? nodes.slice(0, -1) : nodes;
}

/** An empty cell for a place that a split cell gives up. In the other direction it is as long as that one. */
function createPart(cell: HTMLElement, span: "colspan" | "rowspan", length: number): HTMLElement {
  const part = makeEditable(createDivElement(cell.className));
  part.classList.remove("selected", "hover");
  setSpan(part, span, length);
  return part;
}

function insertInNextRow(cell: HTMLElement, side: "top" | "bottom", added: HTMLElement): void {
  const { rows, grid, area } = locate(cell);
  const index = side === "top" ? area.row - 1 : area.row + area.rows;
  const row = rows[index] ?? createRow([]);
  if (!rows[index]) (side === "top" ? rows[0] : rows.at(-1))?.[side === "top" ? "before" : "after"](row);
  insertAtColumn(row, grid[index], area.column, added);
}
