/** Applies the item manager's commands to a grid's rows and cells. The caller renders. */
import {
  type CommandData,
  DISABLED_CELL_CLASS,
  HIDDEN_CELL_CLASS,
  lastSegment,
  parentPath,
  ROW_ID,
} from "#forms/protocol";
import { areValuesEqual, descendantControls, InputControlElement } from "../core/index.ts";
import { type Cell, getCell, getCellDefinition, toggleMarker, withCell } from "./cells.ts";
import type { Column } from "./columns.ts";
import type { Grid } from "./grid.ts";

const markers: Partial<Record<CommandData["type"], [marker: string, isSet: boolean]>> = {
  hide: [HIDDEN_CELL_CLASS, true],
  show: [HIDDEN_CELL_CLASS, false],
  disable: [DISABLED_CELL_CLASS, true],
  enable: [DISABLED_CELL_CLASS, false],
};

/** Handles a command that names a column, in any of its three paths. False for all others. */
export async function processCellCommand(grid: Grid, command: CommandData): Promise<boolean> {
  const { type, columnPropertyPath, innerPropertyPath, propertyPath } = command;
  const path = columnPropertyPath ?? innerPropertyPath ?? propertyPath;
  const columns = grid.config.columns.filter(({ controlData }) => path && controlData.propertyPath === path);
  if (columns.length === 0) return false;
  const keys = getAddressedRows(grid, columnPropertyPath ? "*" : command.rowIndex);
  const marker = markers[type];
  for (const column of columns) {
    if (marker) {
      changeCells(grid, keys, column, (cell) => ({ class: toggleMarker(cell, ...marker) }));
      // A command that names no row reaches no control in a selected one.
      for (const key of grid.selection.keys)
        if (keys.has(key)) await grid.getCellControl(key, column)?.processMessage({ type });
    } else if (type === "change-presentation") changePresentation(grid, keys, column, command);
    else if (type === "clearErrors" && columnPropertyPath) clearColumnErrors(grid, keys, column);
    else await refreshRows(grid, keys);
  }
  const [key] = keys;
  if (command.setFocus && key !== undefined && keys.size === 1 && columns[0]) {
    grid.update();
    const control = grid.getCellControl(key, columns[0]);
    await control?.loaded;
    control?.focus();
  }
  return true;
}

/** A rule whose source stands outside the grid names no row of it, and holds for all. */
function getAddressedRows({ rows, rowIndex: ownPath }: Grid, rowPath = ""): Set<string> {
  if (rowPath === "*" || rowPath === ownPath) return rows.keys;
  const key = lastSegment(rowPath);
  return new Set(parentPath(rowPath) === ownPath && rows.find(key) ? [key] : []);
}

function changeCells(grid: Grid, keys: Set<string>, column: Column, change: (cell: Cell) => Partial<Cell>) {
  grid.rows.replace((row) =>
    keys.has(row[ROW_ID]) ? withCell(row, column, change(getCell(row, column))) : row,
  );
}

function changePresentation(grid: Grid, keys: Set<string>, column: Column, command: CommandData): void {
  const { newType, additionalPropertyChanges: changes } = command;
  changeCells(grid, keys, column, (cell) => {
    const changed = {
      ...cell,
      type: newType ?? cell.type,
      additionalPropertyChanges: { ...cell.additionalPropertyChanges, ...changes },
    };
    const isSame = areValuesEqual(getCellDefinition(column, changed), getCellDefinition(column, cell));
    return isSame ? changed : { ...changed, ...changes, class: toggleMarker(cell, HIDDEN_CELL_CLASS, false) };
  });
  const index = grid.config.columns.indexOf(column);
  for (const key of keys) {
    // Adopting replaces the column.
    const current = grid.config.columns[index];
    if (current && (keys.size === 1 || grid.selection.keys.has(key)))
      grid.selection.adoptDefinition(key, current);
  }
}

function clearColumnErrors(grid: Grid, keys: Set<string>, column: Column): void {
  changeCells(grid, keys, column, () => ({ errors: undefined }));
  for (const key of grid.selection.keys) grid.getCellControl(key, column)?.hideError();
}

/** The controls of a selected row get the commands themselves, and reading it would mask its revealed values. */
async function refreshRows(grid: Grid, keys: Set<string>): Promise<void> {
  grid.rows.invalidate();
  if (keys.size > 1 && !editsMaskedValue(grid)) return void (await grid.rows.load());
  for (const key of keys) if (!grid.selection.keys.has(key)) await grid.rows.refresh(key);
}

function editsMaskedValue(grid: Grid): boolean {
  return [...descendantControls(grid)].some(
    (control) => control instanceof InputControlElement && control.mask.isMaskedProperty,
  );
}
