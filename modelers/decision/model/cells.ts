/** What a cell shows and allows. All of it derives from its rule, so the grid keeps no state for each cell. */
import type { ColumnDefinition, Input, Output } from "./columns.ts";
import type { RuleRecord } from "./decision-table-json.ts";
import { isLegacyOperator } from "./operators.ts";
import { anyValue, isJuel, isValidValue, startsAsExpression } from "./value-rules.ts";

/** Stored rules may lack a key, or hold a number or a boolean under it. */
export const cellText = (rule: RuleRecord, key: string): string => String(rule[key] ?? "");

/** Empty for an output. */
export const operatorOf = (rule: RuleRecord, column: Input | Output): string =>
  column.columnType === "input" ? cellText(rule, column.operatorKey) : "";

/** Whether the value cell carries the badge "Expression". */
export const isExpression = (rule: RuleRecord, column: Input | Output): boolean =>
  ["JUEL", "FEEL"].includes(cellText(rule, column.languageKey)) || isJuel(cellText(rule, column.valueKey));

/** An operator doesn't apply to "-" or to an expression. */
export const isOperatorDisabled = (rule: RuleRecord, input: Input): boolean =>
  !isLegacyOperator(operatorOf(rule, input)) && !hasFixedValue(rule, input);

export function isEditable(rule: RuleRecord, { ref, expressionType, choices }: ColumnDefinition): boolean {
  if (ref.columnType === "output" || expressionType !== "input-operator") return true;
  return !isOperatorDisabled(rule, ref) && choices?.length !== 0;
}

export function isValidCell(rule: RuleRecord, definition: ColumnDefinition): boolean {
  const { ref, key, choices, expressionType } = definition;
  const text = cellText(rule, key);
  const operator = operatorOf(rule, ref);
  if (isLegacyOperator(operator) || !hasFixedValue(rule, ref)) return true;
  if (expressionType === "input-operator" && choices?.length === 0) return true;
  if (choices) return choices.includes(text);
  return (ref.type === "date" && isExpression(rule, ref)) || isValidValue(ref.type, text, operator);
}

function hasFixedValue(rule: RuleRecord, { valueKey, languageKey }: Input | Output): boolean {
  const text = cellText(rule, valueKey);
  return text !== anyValue && !startsAsExpression(text) && rule[languageKey] !== "FEEL";
}
