import type { ListenerKind } from "./listener-record.ts";
import { isAgentAutoListener, taskScriptClass, tryParseTaskListeners } from "./task-listeners.ts";

export const taskListeners: ListenerKind = {
  member: "taskListeners",
  noun: "task listener",
  events: ["create", "assignment", "complete"],
  scriptClass: taskScriptClass,
  tracesPublishedEvents: false,
  fieldClass: "task-listener-fields",
  parse: tryParseTaskListeners,
  isHidden: isAgentAutoListener,
};

export const executionListeners: ListenerKind = {
  member: "executionListeners",
  noun: "execution listener",
  events: ["start", "end", "take"],
  scriptClass: "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptExecutionListener",
  tracesPublishedEvents: true,
  fieldClass: "execution-linstener-fields",
};
