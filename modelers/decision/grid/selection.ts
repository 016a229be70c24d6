/** A cell by its row and grid column. The headers have the indexes below. */
export interface Position {
  readonly row: number;
  readonly col: number;
}

/** The upper header row, which holds the add button and the columns' menu buttons. */
export const headerRow = -2;
/** The column of the rule numbers. */
export const headerColumn = -1;

/** From the upper left to the lower right cell, both included. */
export interface NormalizedRange {
  readonly start: Position;
  readonly end: Position;
}

export interface Selection {
  /** Whether it was made in the cells, from the rule numbers or from the column headers. */
  readonly origin: "cells" | "rows" | "columns";
  /** Where the latest range began. Typing goes to this cell. */
  readonly anchor: Position;
  /** The corner of the latest range that moves when it is extended. */
  readonly head: Position;
  /** In the order of their selection; the last one is the latest. */
  readonly ranges: readonly NormalizedRange[];
}

/** A new selection, more of the latest range, or one more range. */
export type SelectionMode = "replace" | "extend" | "add";

export interface GridShape {
  readonly rows: number;
  readonly columns: number;
  readonly inputs: number;
}

/** The selection after a press on a cell or a header. */
export function select(
  current: Selection | undefined,
  target: Position,
  mode: SelectionMode,
  shape: GridShape,
): Selection {
  const extended = mode === "extend" ? current : undefined;
  const origin =
    extended?.origin ??
    (target.row === headerRow ? "columns" : target.col === headerColumn ? "rows" : "cells");
  const head = clampTo(shape, target);
  const anchor = extended?.anchor ?? head;
  const start = { row: Math.min(anchor.row, head.row), col: Math.min(anchor.col, head.col) };
  const end = { row: Math.max(anchor.row, head.row), col: Math.max(anchor.col, head.col) };
  if (origin === "rows") [start.col, end.col] = [0, shape.columns - 1];
  if (origin === "columns") {
    [start.row, end.row] = [0, shape.rows - 1];
    // An input is selected with both its columns.
    if (start.col < 2 * shape.inputs) start.col -= start.col % 2;
    if (end.col < 2 * shape.inputs) end.col += 1 - (end.col % 2);
  }
  const earlier = mode === "add" ? current?.ranges : extended?.ranges.slice(0, -1);
  return { origin, anchor, head, ranges: [...(earlier ?? []), { start, end }] };
}

export const clampTo = ({ rows, columns }: GridShape, { row, col }: Position): Position => ({
  row: Math.max(0, Math.min(row, rows - 1)),
  col: Math.max(0, Math.min(col, columns - 1)),
});

export const coversRow = ({ start, end }: NormalizedRange, row: number): boolean =>
  row >= start.row && row <= end.row;

export const coversColumn = ({ start, end }: NormalizedRange, col: number): boolean =>
  col >= start.col && col <= end.col;

/** The next or previous cell in reading order; `undefined` beyond the first and the last one. */
export function adjacentCell({ rows, columns }: GridShape, { row, col }: Position, step: 1 | -1) {
  const index = row * columns + col + step;
  return index >= 0 && index < rows * columns
    ? { row: Math.floor(index / columns), col: index % columns }
    : undefined;
}
