import type { CellChange, DecisionChange } from "../changes.ts";
import { cellText, isOperatorDisabled, operatorOf } from "../model/cells.ts";
import type { ColumnDefinition, Input, Output } from "../model/columns.ts";
import type { RuleRecord } from "../model/decision-table-json.ts";
import type { Model } from "../model/model.ts";
import { notApplicable } from "../model/operators.ts";
import type { Position } from "./selection.ts";

export interface CellWrite extends Position {
  readonly text: string;
  /** Replaces the cell's language mark. */
  readonly language?: "" | "JUEL" | "FEEL";
}

/**
 * Writes cells and lets the operators follow their values. An edited rule is replaced by a new record, so that
 * the view can skip the others.
 * @returns the changes to announce: the values, then the operators that followed
 */
export function writeCells(model: Model, writes: readonly CellWrite[]): DecisionChange[] {
  const wasEmpty = model.rules.length === 0;
  const values: CellChange[] = [];
  const operators: CellChange[] = [];
  for (const { row, col, text, language: given } of writes) {
    const shown = model.getTableRowData()[row];
    const definition = model.columnDefinitions[col];
    if (!shown || !definition) continue;
    const { key, ref } = definition;
    const language = given ?? languageOfChoice(definition, text);
    const previous = cellText(shown, key);
    const keepsLanguage = language === undefined || language === cellText(shown, ref.languageKey);
    if (text === previous && keepsLanguage) continue;
    const rule = { ...shown };
    if (language !== undefined) rule[ref.languageKey] = language;
    model.rules[row] = rule;
    model.modifyRowData(row, key, previous, text);
    values.push([row, key, previous, text]);
    const operator = followingOperator(rule, ref, row);
    if (operator) {
      model.modifyRowData(...operator);
      operators.push(operator);
    }
  }
  const changes = [values, operators]
    .filter((batch) => batch.length > 0)
    .map((batch): DecisionChange => ({ change: "rules", values: batch }));
  // The first edit makes the row that an empty table shows a rule.
  return wasEmpty && changes.length > 0 ? [{ change: "addedNewRule", at: 0 }, ...changes] : changes;
}

/** An option of a dropdown is a fixed value, also where an expression was before. Typed text keeps the cell's mark. */
const languageOfChoice = ({ key, ref, choices }: ColumnDefinition, text: string): "" | undefined =>
  key === ref.valueKey && choices && (text === "" || choices.includes(text)) ? "" : undefined;

/** Inserts a rule with the default values. @returns the changes to announce */
export function insertRule(model: Model, at: number): DecisionChange[] {
  const texts = model.addDefaultRow();
  const values = model.columnDefinitions.map(({ key }, col): CellChange => [at, key, null, texts[col] ?? ""]);
  model.rules.splice(at, 0, {});
  for (const change of values) model.modifyRowData(...change);
  return [
    { change: "addedNewRule", at },
    { change: "rules", values },
  ];
}

/** An operator that applies again starts from the default, not from what was chosen before. */
function followingOperator(rule: RuleRecord, column: Input | Output, row: number): CellChange | undefined {
  if (column.columnType === "output") return undefined;
  const current = operatorOf(rule, column);
  const isDisabled = isOperatorDisabled(rule, column);
  if (isDisabled === (current === notApplicable)) return undefined;
  return [row, column.operatorKey, current, isDisabled ? notApplicable : column.defaultOperator];
}
