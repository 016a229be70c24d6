import type { DecisionChange } from "../changes.ts";
import type { ColumnDialogData } from "../dialogs/column-form.ts";
import { cellText, isEditable, operatorOf } from "../model/cells.ts";
import type { ColumnData } from "../model/columns.ts";
import type { Model } from "../model/model.ts";
import { isJuel, readTypedValue, withoutLineEnd } from "../model/value-rules.ts";
import { type CellDraft, draftText, draftValue } from "./cell-draft.ts";
import { type CellWrite, writeCells } from "./cell-writes.ts";
import { type GridShape, type Position, type Selection, type SelectionMode, select } from "./selection.ts";

interface GridState {
  readonly selection?: Selection | undefined;
  readonly draft?: CellDraft | undefined;
  readonly dialog?: (ColumnDialogData & { onClose(result?: ColumnData): void }) | undefined;
  /** Each new object is a request to the view to focus that cell or header. */
  readonly focus?: Position | undefined;
  /** Grows whenever rules or columns are added, moved, redefined or removed. */
  readonly structure: number;
}

/** The state of the grid over one table: its selection, its open editor and its dialog. Knows no DOM. */
export class GridStore {
  readonly model: Model;
  readonly #fireChangeEvent: (change: DecisionChange) => void;
  readonly #listeners = new Set<() => void>();
  #state: GridState = { structure: 0 };

  constructor(model: Model, fireChangeEvent: (change: DecisionChange) => void) {
    this.model = model;
    this.#fireChangeEvent = fireChangeEvent;
  }

  get state(): GridState {
    return this.#state;
  }

  get shape(): GridShape {
    const { rules, columnDefinitions, inputs } = this.model;
    return { rows: Math.max(rules.length, 1), columns: columnDefinitions.length, inputs: inputs.length };
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Updates the view, then announces `changes`, so that a listener finds everything done. */
  update(state: Partial<GridState>, changes: readonly DecisionChange[] = []): void {
    this.#state = { ...this.#state, ...state };
    for (const listener of this.#listeners) listener();
    for (const change of changes) this.#fireChangeEvent(change);
  }

  /** Selects a cell, a rule or a column, and moves the focus there. */
  select(target: Position, mode: SelectionMode = "replace"): void {
    this.commitDraft();
    const selection = select(this.#state.selection, target, mode, this.shape);
    this.update({ selection, focus: selection.origin === "cells" ? { ...selection.head } : { ...target } });
  }

  /** Clears the selection. `focus` is the header that takes the focus. */
  deselect(focus?: Position): void {
    this.commitDraft();
    this.update({ selection: undefined, ...(focus && { focus }) });
  }

  /** Shows the table after its rules or columns have changed, with the given header selected. */
  updateTable(header: Position, changes: readonly DecisionChange[]): void {
    const selection = select(undefined, header, "replace", this.shape);
    this.update({ selection, focus: header, structure: this.#state.structure + 1 }, changes);
  }

  /** Opens the editor of the selection's anchor cell; an empty one if `isTyped`. */
  openEditor(isTyped = false): void {
    const cell = this.#state.selection?.anchor;
    const rule = cell && this.model.getTableRowData()[cell.row];
    const definition = cell && this.model.columnDefinitions[cell.col];
    if (!cell || !rule || !definition || !isEditable(rule, definition)) return;
    const text = isTyped ? "" : draftText(definition, rule);
    this.update({
      selection: select(undefined, cell, "replace", this.shape),
      draft: {
        ...cell,
        text,
        choice: definition.choices?.find((choice) => choice === text),
        isTyped,
        isEdited: false,
      },
    });
  }

  editDraft(edit: Partial<CellDraft>): void {
    const { draft } = this.#state;
    if (draft) this.update({ draft: { ...draft, ...edit, isEdited: true } });
  }

  /** Closes the editor and stores its value if that was edited. The focus is the caller's concern. */
  commitDraft(): void {
    const { draft } = this.#state;
    const definition = draft && this.model.columnDefinitions[draft.col];
    if (!draft || !definition) return;
    const text = draft.isEdited ? draftValue(draft, definition, this.model.rules[draft.row]) : undefined;
    const writes = text === undefined ? [] : [{ row: draft.row, col: draft.col, text }];
    this.update({ draft: undefined }, writeCells(this.model, writes));
  }

  cancelDraft(): void {
    const { draft } = this.#state;
    if (draft) this.update({ draft: undefined, focus: { row: draft.row, col: draft.col } });
  }

  /** Empties the selected value cells. Operators stay. */
  clearSelectedCells(): void {
    const writes: CellWrite[] = [];
    for (const { start, end } of this.#state.selection?.ranges ?? [])
      for (let row = start.row; row <= end.row; row++)
        for (let col = start.col; col <= end.col; col++)
          if (this.model.columnDefinitions[col]?.expressionType !== "input-operator")
            writes.push({ row, col, text: "" });
    this.update({}, writeCells(this.model, writes));
  }

  /** Stores the result of a cell's expression popup. */
  updateExpressionLang(cell: Position, typed: string, isExpression: boolean): void {
    const text = withoutLineEnd(typed);
    const language = isJuel(text) ? "JUEL" : isExpression ? "FEEL" : "";
    const column = this.model.columnDefinitions[cell.col]?.ref;
    const rule = this.model.rules[cell.row] ?? {};
    const isTyped = column && language === "" && text !== cellText(rule, column.valueKey);
    const value = isTyped ? readTypedValue(column.type, text, operatorOf(rule, column)) : text;
    this.update({}, writeCells(this.model, [{ ...cell, text: value, language }]));
  }
}
