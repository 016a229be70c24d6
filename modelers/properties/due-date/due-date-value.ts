import { isRecord, isSameJson, type JsonRecord, readRecord, readText, storedValue } from "#base/json";
import { formatCount, variableNameOf } from "#modelers/values";

export type DueDateOption = "none" | "expression" | "static" | "field";

export interface DueDateDraft {
  readonly selectedDueDateOption: DueDateOption;
  readonly duedateExpression: string;
  /** The members of `fixed` or of `field`, whichever is chosen. */
  readonly members: JsonRecord;
}

/** The members of `fixed` and `field` that hold the time span, as whole numbers. */
export const units = ["years", "months", "days", "hours", "minutes"] as const;

/** `undefined` for an unreadable value. */
export function readDueDate(value: unknown): DueDateDraft | undefined {
  const stored = storedValue(value) ?? "";
  if (typeof stored !== "string" && !isRecord(stored)) return undefined;
  const { duedate, duedateExpression } = isRecord(stored)
    ? stored
    : { duedate: null, duedateExpression: stored };
  const { fixed, field } = readRecord(duedate);
  if (isRecord(fixed)) return { selectedDueDateOption: "static", duedateExpression: "", members: fixed };
  if (isRecord(field)) return { selectedDueDateOption: "field", duedateExpression: "", members: field };
  // A due date in any other form isn't "none".
  if (fixed || field || (duedate && !isRecord(duedate)) || isRecord(duedateExpression)) return undefined;
  const text = duedate ? "" : readText(duedateExpression);
  return { selectedDueDateOption: text ? "expression" : "none", duedateExpression: text, members: {} };
}

/** Unknown members of `previous` are kept, unless the due date is removed. */
export function writeDueDate(draft: DueDateDraft, previous: unknown): unknown {
  const stored = storedValue(previous) ?? "";
  const isUnchanged = isSameJson(draft, readDueDate(previous));
  const { duedate, duedateExpression, ...others } = readRecord(stored);
  // A plain text is always written as a record, and an expression beside a due date is dropped.
  const isNormalized = stored === "" || (isRecord(stored) && !(duedate && duedateExpression));
  if (isUnchanged && isNormalized) return previous;

  const { fixed, field, ...unknown } = readRecord(duedate);
  switch (draft.selectedDueDateOption) {
    case "static":
      return { duedate: { fixed: draft.members, ...unknown }, ...others };
    case "field":
      return { duedate: { field: withPlainFieldName(draft.members), ...unknown }, ...others };
    default:
      return draft.duedateExpression.trim() ? { duedateExpression: draft.duedateExpression, ...others } : "";
  }
}

const withPlainFieldName = (field: JsonRecord): JsonRecord =>
  typeof field.taskDueDateField === "string"
    ? { ...field, taskDueDateField: variableNameOf(field.taskDueDateField) }
    : field;

/** Each kind starts empty. */
export const dueDateOptionChanged = (selectedDueDateOption: DueDateOption): DueDateDraft => ({
  selectedDueDateOption,
  duedateExpression: "",
  members: {},
});

export function summarize({ selectedDueDateOption, duedateExpression, members }: DueDateDraft): string {
  if (selectedDueDateOption === "none") return "No due date";
  if (selectedDueDateOption === "expression") return duedateExpression;
  const span = units
    .filter((unit) => Number(members[unit]) > 0)
    .map((unit) => formatCount(Number(members[unit]), unit.slice(0, -1)))
    .join(", ");
  const origin =
    selectedDueDateOption === "static" ? span && "the start" : readText(members.taskDueDateField);
  if (!origin) return "Due date defined";
  const direction = members.taskDueDateCalculationType === "subtract" ? "before" : "after";
  return span ? `${span} ${direction} ${origin}` : `On ${origin}`;
}
