/** The entries of the grid's three menus. */
import { type DecisionModelerConfig, isShown } from "../configuration.ts";
import type { CommandTable } from "../menus/menu-items.ts";
import type { ColumnType } from "../model/columns.ts";
import type { GridStore } from "./grid-store.ts";
import {
  addNewInput,
  addNewOutput,
  columnsOf,
  moveInputColumn,
  moveOutputColumn,
  moveRuleDownwords,
  moveRuleUpwords,
  openEditHeader,
  removeInputColumn,
  removeOutputColumn,
  removeRule,
  setDataAtAddedRow,
} from "./table-operations.ts";

/** Behind the add button. What is new goes after the selected rules or column, otherwise to the end. */
export function getActionMenuCommands(grid: GridStore, { actionMenu }: DecisionModelerConfig): CommandTable {
  const { selection } = grid.state;
  const lastRow = selection?.ranges.at(-1)?.end.row ?? grid.shape.rows - 1;
  const selected = selection?.origin === "columns" ? selectedColumn(grid) : undefined;
  const positionFor = (type: ColumnType) =>
    selected?.type === type ? selected.position + 1 : columnsOf(grid.model, type).length;
  return {
    items: {
      row_below: {
        name: "Add new rule",
        hidden: !isShown(actionMenu?.showAddRule),
        callback: () => setDataAtAddedRow(grid, lastRow + 1),
      },
      add_new_input: {
        name: "Add new input variable",
        hidden: !isShown(actionMenu?.showAddInput),
        callback: () => addNewInput(grid, positionFor("input")),
      },
      add_new_output: {
        name: "Add new output variable",
        hidden: !isShown(actionMenu?.showAddOutput),
        callback: () => addNewOutput(grid, positionFor("output")),
      },
    },
  };
}

/** Behind a column's caret. Inputs and outputs never trade sides, and one of each stays. */
export function getHeaderMenuCommands(grid: GridStore, { columnMenu }: DecisionModelerConfig): CommandTable {
  const selected = selectedColumn(grid);
  if (!selected) return { items: {} };
  const { col, type, position, count } = selected;
  const move = type === "input" ? moveInputColumn : moveOutputColumn;
  const remove = type === "input" ? removeInputColumn : removeOutputColumn;
  return {
    items: {
      edit: {
        name: "Edit",
        hidden: !isShown(columnMenu?.showEdit),
        callback: () => openEditHeader(grid, col),
      },
      move_to_right: {
        name: "Move to the right",
        hidden: !isShown(columnMenu?.showMoveRight) || position === count - 1,
        callback: () => move(grid, position, position + 1),
      },
      move_to_left: {
        name: "Move to the left",
        hidden: !isShown(columnMenu?.showMoveLeft) || position === 0,
        callback: () => move(grid, position, position - 1),
      },
      remove_criteria: {
        name: "Remove criteria",
        hidden: !isShown(columnMenu?.showRemoveCriteria) || count === 1,
        callback: () => remove(grid, position),
      },
    },
  };
}

/** On a rule's number. */
export function getRowMenuCommands(grid: GridStore, { rowMenu }: DecisionModelerConfig): CommandTable {
  const range = grid.state.selection?.ranges.at(-1);
  if (!range) return { items: {} };
  const { start, end } = range;
  const count = grid.model.rules.length;
  return {
    items: {
      row_below: {
        name: "Add new rule",
        hidden: !isShown(rowMenu?.showAddNewRule),
        callback: () => setDataAtAddedRow(grid, end.row + 1),
      },
      move_rule_up: {
        name: "Move rule up",
        hidden: !isShown(rowMenu?.showMoveUp) || start.row === 0,
        callback: () => moveRuleUpwords(grid, start.row),
      },
      move_rule_down: {
        name: "Move rule down",
        hidden: !isShown(rowMenu?.showMoveDown) || start.row + 1 >= count,
        callback: () => moveRuleDownwords(grid, start.row),
      },
      delete_rule: {
        name: "Delete rule",
        hidden: !isShown(rowMenu?.showDeleteRule) || count < 2,
        callback: () => removeRule(grid, end.row),
      },
    },
  };
}

/** The input or output at which the first selected range starts. */
function selectedColumn({ state, model }: GridStore) {
  const col = state.selection?.ranges[0]?.start.col ?? -1;
  const ref = model.columnDefinitions[col]?.ref;
  if (!ref) return undefined;
  const columns = columnsOf(model, ref.columnType);
  return {
    col,
    type: ref.columnType,
    position: columns.indexOf(ref),
    count: columns.length,
  };
}
