import { findTypedOption } from "#base/typed-option";
import { cellText, isExpression, operatorOf } from "../model/cells.ts";
import type { ColumnDefinition } from "../model/columns.ts";
import type { RuleRecord } from "../model/decision-table-json.ts";
import { editableValue, readTypedValue } from "../model/value-rules.ts";
import type { Position } from "./selection.ts";

/** The content of the open cell editor. */
export interface CellDraft extends Position {
  readonly text: string;
  /** The highlighted option of a dropdown. */
  readonly choice?: string | undefined;
  /** Typing opened the editor, so the arrow keys leave the cell instead of moving the caret. */
  readonly isTyped: boolean;
  /** Also true once the option that was set before is chosen again, which makes an expression a fixed value. */
  readonly isEdited: boolean;
}

/** The option that a typed text stands for. */
export const matchChoice = (choices: readonly string[] | undefined, text: string): string | undefined =>
  choices && text !== "" ? findTypedOption(choices, text, String) : undefined;

/** What the editor of a cell starts with. */
export function draftText({ key, ref, choices }: ColumnDefinition, rule: RuleRecord): string {
  const text = cellText(rule, key);
  return choices || isExpression(rule, ref) ? text : editableValue(ref.type, text, operatorOf(rule, ref));
}

/** What the draft stores. An operator can only be chosen; other dropdowns keep a text that matches no option. */
export function draftValue(
  { text, choice }: CellDraft,
  { expressionType, ref }: ColumnDefinition,
  rule: RuleRecord = {},
): string | undefined {
  if (expressionType === "input-operator" || choice !== undefined) return choice;
  return isExpression(rule, ref) ? text : readTypedValue(ref.type, text, operatorOf(rule, ref));
}
