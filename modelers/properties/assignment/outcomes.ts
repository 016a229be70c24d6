import { type JsonRecord, readText } from "#base/json";
import type { EditedList } from "#modelers/kit";

export interface OutcomeRow {
  readonly outcome: string;
  /** What an approval task stores instead of "Approve" or "Reject". */
  readonly customizedValue?: string;
  /** The percentage of instances that must choose the outcome to end the task early. */
  readonly conditionForCompletion?: number | undefined;
}

/** How a task can end. Both lists are kept, so that changing the task type loses nothing. */
export interface Outcomes {
  /** "default" or "approval". Any other type has no outcomes that can be edited here. */
  readonly taskType: string;
  readonly outcomeVariable: string;
  readonly outcomesArray: EditedList<OutcomeRow>;
  readonly outcomeApprovalArray: EditedList<OutcomeRow>;
  /** The text of the input row for a new outcome; `undefined` while that is closed. */
  readonly newOutcome: string | undefined;
  /** A completion condition that isn't a percentage of one outcome. It stays until a percentage is set. */
  readonly customCondition: string;
}

export const outcomeNameRule = "Use only letters, digits and underscores.";

export const isOutcomeName = (text: string): boolean => /^[\p{L}\p{M}\p{N}_]*$/u.test(text);

/** @param task the task's properties, as in the model JSON */
export function readOutcomes(task: JsonRecord): Outcomes {
  const taskType = readText(task.tasktype) || "default";
  const condition = readText(task.multiinstance_condition);
  const [, option, percentage] =
    /^\$\{\(.+\.([\p{L}\p{M}\p{N}_]+)\/nrOfInstances\)\*100 *>= *(\d+)\}$/u.exec(condition) ?? [];
  const rows = readText(task.possibleoutcomes)
    .split(",")
    .filter(Boolean)
    .map((item): OutcomeRow => (taskType === "approval" ? approvalRow(item) : { outcome: item }))
    .map((row) => (optionOf(row) === option ? { ...row, conditionForCompletion: Number(percentage) } : row));
  const listOf = (type: string, initial: OutcomeRow[]) => ({
    items: taskType === type && rows.length > 0 ? rows : initial,
    selected: -1,
  });
  return {
    taskType,
    outcomeVariable: readText(task.outcomevariable),
    outcomesArray: listOf("default", []),
    outcomeApprovalArray: listOf("approval", ["Approve", "Reject"].map(approvalRow)),
    newOutcome: undefined,
    customCondition: rows.some((row) => optionOf(row) === option) ? "" : condition,
  };
}

export function writeOutcomes(outcomes: Outcomes): Record<string, string> {
  const { taskType, outcomeVariable } = outcomes;
  const items = rowsOf(outcomes).map(({ outcome, customizedValue }) =>
    customizedValue === undefined ? outcome : `${outcome}:${customizedValue}`,
  );
  return {
    outcomevariable: outcomeVariable.trim(),
    ...(["default", "approval"].includes(taskType) && { possibleoutcomes: items.join(",") }),
  };
}

/** The completion condition of a multi-instance task. */
export function writeCondition(outcomes: Outcomes): string {
  const row = rowsOf(outcomes).find(({ conditionForCompletion }) => conditionForCompletion);
  if (!row) return outcomes.customCondition;
  const variable = outcomes.outcomeVariable.trim() || "$OUTCOME";
  return `\${(${variable}.${optionOf(row)}/nrOfInstances)*100 >=${row.conditionForCompletion}}`;
}

export function findOutcomeError(outcomes: Outcomes): string | undefined {
  const options = rowsOf(outcomes).map(optionOf);
  const subject = outcomes.taskType === "approval" ? "Customized values of outcomes" : "Outcomes";
  if (new Set(options).size < options.length) return `${subject} must be unique.`;
  if (options.includes("")) return `${subject} can't be empty.`;
  return outcomes.taskType === "default" ? findNewOutcomeError(outcomes) : undefined;
}

/** Why the completion condition would be an expression that no engine can read. */
export function findConditionError(outcomes: Outcomes): string | undefined {
  const row = rowsOf(outcomes).find(({ conditionForCompletion }) => conditionForCompletion);
  if (!row) return undefined;
  if (/^\d/.test(optionOf(row))) return "An outcome with a percentage can't begin with a digit.";
  return /^([\p{L}_$][\p{L}\p{N}_$]*)?$/u.test(outcomes.outcomeVariable.trim())
    ? undefined
    : "Begin the outcome variable with a letter, and use only letters, digits and underscores.";
}

/** Why the text of the input row can't be added. */
export function findNewOutcomeError({ newOutcome, outcomesArray }: Outcomes): string | undefined {
  if (!newOutcome) return undefined;
  if (!isOutcomeName(newOutcome)) return outcomeNameRule;
  const exists = outcomesArray.items.some(({ outcome }) => outcome === newOutcome);
  return exists ? `The outcome ${newOutcome} exists already.` : undefined;
}

/** Only one outcome can end the task early: a percentage on one row clears all others. */
export const setCondition = (
  { items }: EditedList<OutcomeRow>,
  selected: number,
  percentage: number | undefined,
): EditedList<OutcomeRow> => ({
  items: items.map((row, index) => ({
    ...row,
    conditionForCompletion: index === selected ? percentage : undefined,
  })),
  selected,
});

/** The value that the outcome variable receives. */
export const optionOf = ({ outcome, customizedValue }: OutcomeRow): string => customizedValue ?? outcome;

/** What the outcome variable could receive before, but no longer. */
export function lostOptions(before: Outcomes, now: Outcomes): string[] {
  const options = rowsOf(now).map(optionOf);
  return rowsOf(before)
    .map(optionOf)
    .filter((option) => !options.includes(option));
}

/** The rows of the current task type. A name that is still in the input row counts. */
function rowsOf({ taskType, outcomesArray, outcomeApprovalArray, newOutcome }: Outcomes) {
  if (taskType === "approval") return outcomeApprovalArray.items;
  return newOutcome ? [...outcomesArray.items, { outcome: newOutcome }] : outcomesArray.items;
}

function approvalRow(item: string): OutcomeRow {
  const [outcome = "", customizedValue] = item.split(":");
  return { outcome, customizedValue: customizedValue || outcome };
}
