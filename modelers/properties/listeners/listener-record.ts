import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { isTrue } from "#modelers/values";
import type { ListRules } from "../lists/list-value.ts";
import { mailInfoOf, mandatoryMailMembers } from "./mail-info.ts";

/** A member that says when a listener runs. */
export interface ListenerTrigger {
  readonly member: string;
  readonly title: string;
  readonly values: readonly string[];
  /** The value of a new listener. */
  readonly initial: string;
}

/** Everything in which task, execution and lifecycle listeners differ. */
export interface ListenerKind extends Pick<ListRules, "member" | "noun" | "parse" | "isHidden"> {
  readonly triggers: readonly ListenerTrigger[];
  /** The class through which the engine runs a listener's script. */
  readonly scriptClass: string;
  /** Whether an event type keeps `additionalTracing` on after the tracing data is cleared. */
  readonly tracesPublishedEvents: boolean;
  /** The class of the inputs, for hosts' stylesheets. */
  readonly fieldClass: string;
}

/** The kinds of work that one listener can combine. */
export type ListenerGroup =
  "expressionGroup" | "mailGroup" | "scriptGroup" | "publishListGroup" | "additionalTracing";

export const initialTriggers = (triggers: readonly ListenerTrigger[]): JsonRecord =>
  Object.fromEntries(triggers.map(({ member, initial }) => [member, initial]));

export const newListener = ({ triggers }: ListenerKind): JsonRecord => ({
  ...initialTriggers(triggers),
  implementation: "",
  className: "",
  expression: "",
  delegateExpression: "",
  isMailNotification: false,
  isExecuteScriptEnabled: false,
  scriptInfo: scriptInfoOf({}),
  mailInfo: mailInfoOf({}),
  publishToEventService: false,
  additionalTracing: false,
  eventTypeId: "",
  eventInfo: { eventData: "" },
  tracingInfo: { tracingData: "" },
  fields: [],
});

export const scriptInfoOf = (listener: JsonRecord): JsonRecord => ({
  scriptType: "javascript",
  script: "",
  ...readRecord(listener.scriptInfo),
});

/** What the listener calls, as one text. The script class isn't the developer's choice, so it doesn't count. */
export function implementationOf(listener: JsonRecord, scriptClass?: string): string {
  const className = listener.className === scriptClass ? "" : readText(listener.className);
  return className || readText(listener.expression) || readText(listener.delegateExpression);
}

/** Derives `implementation` on opening. A listener that calls nothing keeps the stored one. */
export function readListener(listener: JsonRecord, scriptClass?: string): JsonRecord {
  const implementation = implementationOf(listener, scriptClass);
  return implementation ? { ...listener, implementation } : listener;
}

/** Derives the flags, the class and the generated fields after an input of the group was edited. */
export function listenerDetailsChanged(
  listener: JsonRecord,
  group: ListenerGroup,
  { scriptClass, tracesPublishedEvents }: ListenerKind,
): JsonRecord {
  const hasEventType = readText(listener.eventTypeId) !== "";
  switch (group) {
    case "expressionGroup":
      return { ...listener, implementation: implementationOf(listener, scriptClass) };
    case "mailGroup": {
      const isMailNotification = Object.values(mailInfoOf(listener)).some((text) => readText(text) !== "");
      return { ...listener, isMailNotification };
    }
    case "scriptGroup":
      return setEventFieldData(checkForExecuteScript(listener, scriptClass));
    case "publishListGroup": {
      const publishToEventService = hasEventType || eventDataOf(listener) !== "";
      return setEventFieldData({ ...listener, publishToEventService });
    }
    case "additionalTracing": {
      const additionalTracing = tracingDataOf(listener) !== "" || (tracesPublishedEvents && hasEventType);
      return setEventFieldData({ ...listener, additionalTracing });
    }
  }
}

export const isExpressionConfigured = (listener: JsonRecord): boolean => readText(listener.expression) !== "";

/** The groups that are in use but lack a mandatory value. */
export function incompleteGroups(listener: JsonRecord): ListenerGroup[] {
  const groups: ListenerGroup[] = [];
  const mailInfo = readRecord(listener.mailInfo);
  // A listener from another tool may leave members out.
  const lacksMail = mandatoryMailMembers.some(
    (member) => member in mailInfo && readText(mailInfo[member]) === "",
  );
  if (isTrue(listener.isMailNotification) && lacksMail) groups.push("mailGroup");
  if (isTrue(listener.publishToEventService) && readText(listener.eventTypeId) === "")
    groups.push("publishListGroup");
  return groups;
}

/** False for a script that shares its listener with an expression or a mail. This doesn't block saving. */
export const validateScriptGroup = (listener: JsonRecord): boolean =>
  !isTrue(listener.isExecuteScriptEnabled) ||
  !(isExpressionConfigured(listener) || isTrue(listener.isMailNotification));

const eventDataOf = (listener: JsonRecord) => readText(readRecord(listener.eventInfo).eventData);
const tracingDataOf = (listener: JsonRecord) => readText(readRecord(listener.tracingInfo).tracingData);

/** The script class comes and goes with the script. Any other class stays. */
function checkForExecuteScript(listener: JsonRecord, scriptClass: string): JsonRecord {
  const isExecuteScriptEnabled = readText(scriptInfoOf(listener).script) !== "";
  const ownClass = listener.className === scriptClass ? "" : readText(listener.className);
  const className = ownClass || (isExecuteScriptEnabled ? scriptClass : "");
  return { ...listener, isExecuteScriptEnabled, className };
}

/** Replaces the generated fields, through which the engine receives the groups' data. Other fields follow them. */
function setEventFieldData(listener: JsonRecord): JsonRecord {
  const { scriptType, script } = scriptInfoOf(listener);
  const fields = [
    { name: "eventData", expression: eventDataOf(listener) },
    { name: "tracingData", expression: tracingDataOf(listener) },
    { name: "language", text: readText(script) && readText(scriptType) },
    { name: "script", text: readText(script) },
  ];
  const generated = fields
    .filter(({ text, expression }) => text || expression)
    .map(({ name, text = "", expression = "" }) => ({
      name,
      implementation: text,
      stringValue: text,
      expression,
      string: "",
    }));
  const own = readList(listener.fields).filter(
    (field) => !fields.some(({ name }) => name === readRecord(field).name),
  );
  return { ...listener, fields: [...generated, ...own] };
}
