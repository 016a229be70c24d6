/** Lays out several controls as one block: for a drop, a paste, or a grid that has lost columns. */
import { type GridLayout, isDropZoneFree } from "./displacement.ts";
import {
  byPosition,
  countRows,
  type GridReference,
  getBounds,
  isInsideGrid,
  keepControlWithinBoundariesOfParent,
  lastColumn,
  type Placement,
  shift,
} from "./grid-reference.ts";

export type Cell = Pick<GridReference, "gridRowStart" | "gridColumnStart">;

/** Puts the block's top left corner on `cell`, or as near to it as the grid allows. */
export function placeBlock(controls: readonly Placement[], cell: Cell, columns: number): Placement[] {
  if (controls.length === 0) return [];
  const block = setControlsWithinBoundariesOfParent(controls, columns);
  const bounds = getBounds(block);
  const { gridRowStart, gridColumnStart } = cell;
  const target = keepControlWithinBoundariesOfParent({ ...bounds, gridRowStart, gridColumnStart }, columns);
  return block.map((control) => shift(control, target.gridRowStart - 1, target.gridColumnStart - 1));
}

/** One below the other in the first column. */
export function stack(controls: readonly Placement[], firstRow = 1): Placement[] {
  let row = firstRow;
  return controls.map((control) => {
    const placement = { ...control, gridRowStart: row, gridColumnStart: 1 };
    row += control.gridRowEnd;
    return placement;
  });
}

/** The first free place for an area from its own start on: to the right, then down. */
export function getGridReferenceOnFirstFreePosition(layout: GridLayout, start: GridReference): GridReference {
  let area = { ...start, gridColumnEnd: Math.min(start.gridColumnEnd, layout.columns) };
  while (lastColumn(area) > layout.columns || !isDropZoneFree(layout.placements, area)) {
    area = lastColumn(area) >= layout.columns ? shift(area, 1, 1 - area.gridColumnStart) : shift(area, 0, 1);
  }
  return area;
}

/** The layout for a new column count. When a control sticks out, all are laid out again in reading order. */
export function rearrangeControls({ placements, columns }: GridLayout): Placement[] {
  if (placements.every((control) => isInsideGrid(control, columns))) return [...placements];
  const groups: Placement[][] = [];
  for (const control of placements.toSorted(byPosition)) {
    const group = groups.at(-1) ?? [];
    const isLikeGroup =
      group[0]?.gridRowStart === control.gridRowStart && group[0].gridRowEnd === control.gridRowEnd;
    if (isLikeGroup) group.push(control);
    else groups.push([control]);
  }
  const placed: Placement[] = [];
  for (const group of groups) placed.push(...placeSameHeightControls(group, columns, countRows(placed) + 1));
  return placed;
}

/** Fills lines from left to right, starting in `firstRow`. */
function placeSameHeightControls(controls: Placement[], columns: number, firstRow: number): Placement[] {
  let row = firstRow;
  let column = 1;
  return controls.map((control) => {
    const width = Math.min(control.gridColumnEnd, columns);
    if (column + width - 1 > columns) {
      row += control.gridRowEnd;
      column = 1;
    }
    const placement = { ...control, gridRowStart: row, gridColumnStart: column, gridColumnEnd: width };
    column += width;
    return placement;
  });
}

/**
 * The block with its corner in row 1, column 1. Controls that would stick out start at column 1 below the
 * others, and so do those that overlap, as controls from different grids can.
 */
function setControlsWithinBoundariesOfParent(controls: readonly Placement[], columns: number): Placement[] {
  const { gridRowStart, gridColumnStart } = getBounds(controls);
  const kept: Placement[] = [];
  const wrapped: Placement[] = [];
  for (const control of controls.toSorted(byPosition)) {
    const relative = shift(control, 1 - gridRowStart, 1 - gridColumnStart);
    if (lastColumn(relative) <= columns && isDropZoneFree(kept, relative)) kept.push(relative);
    else wrapped.push(keepControlWithinBoundariesOfParent(relative, columns));
  }
  const block = [...kept, ...stack(wrapped, countRows(kept) + 1)];
  const corner = getBounds(block);
  return block.map((control) => shift(control, 1 - corner.gridRowStart, 1 - corner.gridColumnStart));
}
