/*
 * Describes the kinds of listeners as data: what triggers them, which class runs their scripts and
 * whether publishing an event also traces it. Each kind starts from its entry in `storedLists` and
 * adds its own members. Forms and `listenerDetailsChanged` receive a kind as an argument, so they
 * need no branch for each type.
 */
import { storedLists } from "../stored-lists.ts";
import type { ListenerKind, ListenerTrigger } from "./listener-record.ts";
import { taskScriptClass } from "./task-listeners.ts";

export const taskListeners: ListenerKind = {
  ...storedLists["task-listeners"],
  triggers: [
    { member: "event", title: "Event", values: ["create", "assignment", "complete"], initial: "create" },
  ],
  scriptClass: taskScriptClass,
  tracesPublishedEvents: false,
  fieldClass: "task-listener-fields",
};

/**
 * Here an `eventTypeId` without tracing data still turns `additionalTracing` on; for
 * `taskListeners` the same listener gets false.
 */
export const executionListeners: ListenerKind = {
  ...storedLists["execution-listeners"],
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

/**
 * Shared by the plain popup and `stateListeners`, so both offer the same eight states and start
 * from "available" to "active".
 */
export const stateTriggers: readonly ListenerTrigger[] = [
  { member: "sourceState", title: "Source state", values: states, initial: "available" },
  { member: "targetState", title: "Target state", values: states, initial: "active" },
];

/** Listeners for a plan item's change of state. */
export const stateListeners = (scriptClass: string): ListenerKind => ({
  ...executionListeners,
  ...storedLists["plan-item-lifecycle-listeners"],
  triggers: stateTriggers,
  scriptClass,
  tracesPublishedEvents: false,
});
