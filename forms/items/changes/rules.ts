/** Rules change a form's presentation: they send commands when a value changes, and brief a control that renders. */

import { getPropertyObject, isValidPropertyName } from "#forms/definition";
import {
  type CellData,
  type CommandData,
  DISABLED_CELL_CLASS,
  HIDDEN_CELL_CLASS,
  lastSegment,
  type ReadOnlyRow,
} from "#forms/protocol";
import { sendMessageToUIRuntime } from "../commands.ts";
import type { FormState } from "../form-state.ts";
import type { RuleDefinition, RuleTrigger } from "../records.ts";
import { getRuleIndex } from "../schemas/indexes.ts";
import { getValue } from "../values/values.ts";

const cellClasses: Record<string, string> = { hide: HIDDEN_CELL_CLASS, disable: DISABLED_CELL_CLASS };

/** Runs the rules whose source is the request's property, one after another. */
export async function executeRules(
  state: FormState,
  request: RuleTrigger,
  value: unknown,
  itemId: string,
  rules = getRuleIndex(state, itemId).bySource.get(request.data.propertyPath) ?? [],
  isFocusAllowed = true,
): Promise<void> {
  for (const rule of rules) {
    if (rule.propertyPath !== request.data.propertyPath) continue;
    const command = processExecuteRules(request, value, rule, itemId);
    if (command) await sendMessageToUIRuntime(state, isFocusAllowed ? command : withoutFocus(command));
  }
}

/** What the rules that target the request's property say now. Rendering never moves the focus. */
export function executeUIRules(state: FormState, request: RuleTrigger, itemId: string): CommandData[] {
  const rules = getRuleIndex(state, itemId).byTarget.get(request.data.propertyPath) ?? [];
  return rules.flatMap((rule) => {
    const value = getValue(state, rule.propertyPath, request.data, itemId);
    const command = processExecuteRules(request, value, rule, itemId);
    return command ? [withoutFocus(command)] : [];
  });
}

/** Applies a rule's command to the cell that it names, which is made if the row lacks it. */
export function applyRuleToColData(command: CommandData, row: ReadOnlyRow): void {
  const column = lastSegment(command.innerPropertyPath ?? command.propertyPath);
  if (!isValidPropertyName(column)) return;
  const cell = (getPropertyObject(row, column) ?? { value: "", text: "", class: "" }) as CellData;
  row[column] = cell;
  const marker = cellClasses[command.type];
  if (marker && !cell.class.includes(marker)) cell.class = `${cell.class} ${marker}`.trim();
  if (command.type !== "change-presentation") return;
  cell.type = command.newType;
  cell.additionalPropertyChanges = {
    ...cell.additionalPropertyChanges,
    ...command.additionalPropertyChanges,
  };
}

/** Starts the rule's function, or gives its command if that is due. */
function processExecuteRules(
  request: RuleTrigger,
  value: unknown,
  rule: RuleDefinition,
  itemId: string,
): CommandData | undefined {
  // An empty value is stored as null and read as the empty text; a rule may name either.
  const isEqual = value === (rule.value === null ? "" : rule.value);
  if (rule.functionToRun && (rule.value === undefined || isEqual)) {
    rule.functionToRun(request, value, itemId);
    return undefined;
  }
  if (!rule.action || rule.operator !== (isEqual ? "===" : "!==")) return undefined;
  return {
    type: rule.action,
    propertyPath: rule.targetPropertyPath,
    rowIndex: request.data.rowIndex,
    newType: rule.type,
    innerPropertyPath: rule.innerPropertyPath,
    // Controls add members of their own to this record.
    additionalPropertyChanges: rule.additionalPropertyChanges && { ...rule.additionalPropertyChanges },
    setFocus: rule.setFocus,
    itemId,
  };
}

const withoutFocus = (command: CommandData): CommandData => ({ ...command, setFocus: false });
