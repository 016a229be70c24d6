import { type JsonRecord, readRecord, storedValue } from "#base/json";
import { readRows, writeRows } from "../lists/stored-list.ts";

/** The class through which the engine runs a task listener's script. */
export const taskScriptClass = "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptTaskListener";

/** The modeler generates these for user tasks that follow agent tasks. Developers don't see them. */
export const isAgentAutoListener = (listener: JsonRecord): boolean => listener.isAgentAutoListener === true;

/** JSON texts that stand for a list without entries. */
const emptyLists: readonly unknown[] = ["null", "false", "0", '""'];

/** All listeners of a task, or `undefined` for an unreadable value, which must never be overwritten. */
export function tryParseTaskListeners(value: unknown): JsonRecord[] | undefined {
  const { taskListeners } = readRecord(storedValue(value));
  if (taskListeners === "") return undefined;
  return emptyLists.includes(taskListeners) ? [] : readRows(value, "taskListeners");
}

/** The value that replaces `before`. */
export const toPropertyValue = (listeners: readonly JsonRecord[], before: unknown): unknown =>
  writeRows(listeners, before, "taskListeners");
