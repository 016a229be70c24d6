/** What the menus do to a table. Each operation announces its change and selects the rule or column concerned. */
import type { DecisionChange } from "../changes.ts";
import type { ColumnDialogData } from "../dialogs/column-form.ts";
import { type ColumnData, type ColumnType, columnFields, type Input, type Output } from "../model/columns.ts";
import type { Model } from "../model/model.ts";
import { insertRule } from "./cell-writes.ts";
import type { GridStore } from "./grid-store.ts";
import { headerColumn, headerRow, type Position } from "./selection.ts";

export const addNewInput = (grid: GridStore, position: number): void => addColumn(grid, "input", position);

export const addNewOutput = (grid: GridStore, position: number): void => addColumn(grid, "output", position);

/**
 * `index` is a grid column, not a position within a side, and is announced as such: with two
 * inputs, the first output has index 4. An index without a column does nothing.
 */
export function openEditHeader(grid: GridStore, index: number): void {
  const { model } = grid;
  const ref = model.columnDefinitions[index]?.ref;
  if (!ref) return;
  const header = { row: headerRow, col: index };
  const { columnType } = ref;
  openColumnDialog(
    grid,
    { columnType, column: ref, columns: columnsOf(model, columnType) },
    header,
    (modifiedData) => {
      model.editColumn(ref, modifiedData);
      grid.updateTable(header, [{ change: `${columnType}DefChanged`, value: { index, modifiedData } }]);
    },
  );
}

/**
 * `from` and `to` count inputs, not grid columns. The model changes first, because the column to
 * select is worked out from its new state.
 */
export function moveInputColumn(grid: GridStore, from: number, to: number): void {
  grid.model.moveInput(from, to);
  showColumn(grid, "input", to, { change: "inputMoved", from, to });
}

export function moveOutputColumn(grid: GridStore, from: number, to: number): void {
  grid.model.moveOutput(from, to);
  showColumn(grid, "output", to, { change: "outputMoved", value: { from, to } });
}

/**
 * Afterwards `at` refers to the column that moved up into the gap, or to the new last one:
 * removing input 1 of two selects input 0.
 */
export function removeInputColumn(grid: GridStore, at: number): void {
  grid.model.removeInput(at);
  showColumn(grid, "input", at, { change: "inputDeleted", at });
}

export function removeOutputColumn(grid: GridStore, at: number): void {
  grid.model.removeOutput(at);
  showColumn(grid, "output", at, { change: "outputDleted", at });
}

/** Inserts a rule. In an empty table it takes the place of the row shown. */
export function setDataAtAddedRow(grid: GridStore, row: number): void {
  // With no rules, adding below the displayed row 0 asks for 1, which is lowered to 0.
  const at = Math.min(row, grid.model.rules.length);
  // `insertRule` runs before `updateTable` is entered and returns the changes to announce: the
  // insertion, then the initial cell values.
  grid.updateTable(ruleHeader(at), insertRule(grid.model, at));
}

/**
 * The target isn't checked here, so row 0 must not be passed; its menu offers no such move.
 */
export const moveRuleUpwords = (grid: GridStore, row: number): void => moveRule(grid, row, row - 1);

export const moveRuleDownwords = (grid: GridStore, row: number): void => moveRule(grid, row, row + 1);

/** Selects the last rule afterwards. */
export function removeRule(grid: GridStore, at: number): void {
  grid.model.removeRule(at);
  // The row count is read after the removal: deleting one of six rules selects row 4.
  grid.updateTable(ruleHeader(grid.shape.rows - 1), [{ change: "ruleDeleted", at }]);
}

export const columnsOf = (model: Model, type: ColumnType): readonly (Input | Output)[] =>
  type === "input" ? model.inputs : model.outputs;

/**
 * `at` is fixed when the dialog opens, while the id is made only on submission. Cancelling leaves
 * the model untouched.
 */
function addColumn(grid: GridStore, columnType: ColumnType, at: number): void {
  const { model } = grid;
  const addButton = { row: headerRow, col: headerColumn };
  openColumnDialog(grid, { columnType, columns: columnsOf(model, columnType) }, addButton, (data) => {
    const value = { id: newColumnId(model, columnType), ...columnFields(data) };
    // The model gets its own copy, so later edits to the column can't alter the value that was
    // announced.
    if (columnType === "input") model.createNewInput(at, structuredClone(value));
    else model.createNewOutput(at, structuredClone(value));
    showColumn(grid, columnType, at, {
      change: columnType === "input" ? "newInput" : "newOutput",
      at,
      value,
    });
  });
}

/** `focus` takes the focus unless the dialog is submitted. */
function openColumnDialog(
  grid: GridStore,
  data: ColumnDialogData,
  focus: Position,
  onSubmit: (data: ColumnData) => void,
): void {
  // The dialog is cleared before the submission is handled, so the position selected by `onSubmit`
  // comes last and replaces `focus`. A call without a result is a cancellation.
  const onClose = (result?: ColumnData) => {
    grid.update({ dialog: undefined, focus });
    if (result) onSubmit(result);
  };
  grid.update({ dialog: { ...data, onClose } });
}

function newColumnId(model: Model, type: ColumnType): string {
  let time = Date.now();
  // Two columns added within one millisecond would share an id, so the number is raised until it
  // is free: if 1000 is taken, 1001 is tried.
  while (model.columnDefinitions.some(({ ref }) => ref.id === `${type}_${time}`)) time++;
  return `${type}_${time}`;
}

/** A position beyond the last input or output stands for that one. */
function showColumn(grid: GridStore, type: ColumnType, position: number, change: DecisionChange): void {
  const { model } = grid;
  // The length is read after the model has changed, so this must run last.
  const index = Math.min(position, columnsOf(model, type).length - 1);
  // Each input fills two grid columns and each output one: with two inputs, input 1 is at column 2
  // and output 1 at 2 * 2 + 1 = 5.
  grid.updateTable({ row: headerRow, col: type === "input" ? 2 * index : 2 * model.inputs.length + index }, [
    change,
  ]);
}

function moveRule(grid: GridStore, from: number, to: number): void {
  grid.model.moveRule(from, to);
  grid.updateTable(ruleHeader(to), [{ change: "ruleMoved", from, to }]);
}

const ruleHeader = (row: number): Position => ({ row, col: headerColumn });
