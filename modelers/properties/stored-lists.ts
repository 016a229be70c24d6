/*
 * Holds one table of rules, by property type, for reading stored lists: the member with the rows,
 * the nouns for them and, for task listeners, a parser and a test for hidden rows. The function
 * below uses the same rules to tell which of two lists a plan item's value holds.
 */
import { isAgentAutoListener, tryParseTaskListeners } from "./listeners/task-listeners.ts";
import type { ListRules } from "./lists/list-value.ts";
import { readRows } from "./lists/stored-list.ts";

/** How the lists of each property type are stored, and what their rows are called. */
export const storedLists = {
  "signal-definitions": { noun: "signal" },
  "message-definitions": { noun: "message" },
  "escalation-definitions": { noun: "escalation" },
  "data-properties": { member: "items", noun: "data object" },
  "form-properties": { member: "formProperties", noun: "form property", plural: "form properties" },
  fields: { member: "fields", noun: "field" },
  "task-listeners": {
    member: "taskListeners",
    noun: "task listener",
    parse: tryParseTaskListeners,
    isHidden: isAgentAutoListener,
  },
  "execution-listeners": { member: "executionListeners", noun: "execution listener" },
  "plan-item-lifecycle-listeners": { member: "planItemLifecycleListeners", noun: "lifecycle listener" },
  "event-listeners": { member: "eventListeners", noun: "event listener" },
  "agent-input-mapping": { member: "inputParameters", noun: "input parameter" },
  "in-parameters": { member: "inParameters", noun: "parameter" },
  "out-parameters": { member: "outParameters", noun: "parameter" },
  "variable-aggregations": { member: "aggregations", noun: "aggregation" },
  exceptions: { member: "exceptions", noun: "exception mapping" },
  "event-in-parameters": { member: "inParameters", noun: "parameter" },
  "event-out-parameters": { member: "outParameters", noun: "parameter" },
  "event-correlation-parameters": { member: "correlationParameters", noun: "parameter" },
} satisfies Readonly<Record<string, ListRules>>;

/**
 * The table is checked with `satisfies` instead of being annotated, so this stays a union of its
 * literal keys. An annotation as a record of strings would widen it to `string`.
 */
export type ListType = keyof typeof storedLists;

type PlanItemList = "plan-item-lifecycle-listeners" | "execution-listeners";

/** The list that a plan item's value holds: of lifecycle listeners, unless it has only execution listeners. */
export function planItemList(value: unknown): PlanItemList {
  // If no rows can be read, the length is undefined rather than 0, so such a list doesn't count as
  // empty.
  const isEmpty = (type: PlanItemList) => readRows(value, storedLists[type].member)?.length === 0;
  // No lifecycle rows and one execution row give "execution-listeners". With both lists empty, or
  // both filled, the lifecycle listeners win.
  return isEmpty("plan-item-lifecycle-listeners") && !isEmpty("execution-listeners")
    ? "execution-listeners"
    : "plan-item-lifecycle-listeners";
}
