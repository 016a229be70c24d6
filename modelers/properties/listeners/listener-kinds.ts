import type { ListenerKind, ListenerTrigger } from "./listener-record.ts";
import { isAgentAutoListener, taskScriptClass, tryParseTaskListeners } from "./task-listeners.ts";

export const taskListeners: ListenerKind = {
  member: "taskListeners",
  noun: "task listener",
  triggers: [
    { member: "event", title: "Event", values: ["create", "assignment", "complete"], initial: "create" },
  ],
  scriptClass: taskScriptClass,
  tracesPublishedEvents: false,
  fieldClass: "task-listener-fields",
  parse: tryParseTaskListeners,
  isHidden: isAgentAutoListener,
};

export const executionListeners: ListenerKind = {
  member: "executionListeners",
  noun: "execution listener",
  triggers: [{ member: "event", title: "Event", values: ["start", "end", "take"], initial: "start" }],
  scriptClass: "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptExecutionListener",
  tracesPublishedEvents: true,
  fieldClass: "execution-linstener-fields",
};

/** The states of a plan item in CMMN. */
const states = [
  "available",
  "enabled",
  "disabled",
  "active",
  "suspended",
  "failed",
  "completed",
  "terminated",
];

export const stateTriggers: readonly ListenerTrigger[] = [
  { member: "sourceState", title: "Source state", values: states, initial: "available" },
  { member: "targetState", title: "Target state", values: states, initial: "active" },
];

/** Listeners for a plan item's change of state. */
export const stateListeners = (scriptClass: string): ListenerKind => ({
  ...executionListeners,
  member: "planItemLifecycleListeners",
  noun: "lifecycle listener",
  triggers: stateTriggers,
  scriptClass,
  tracesPublishedEvents: false,
});
