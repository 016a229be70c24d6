import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { isTrue } from "#modelers/values";
import type { ListRules } from "../lists/list-value.ts";
import { storedLists } from "../stored-lists.ts";
import { incompleteListenerMessage, mailInfoOf, mandatoryMailMembers } from "./mail-info.ts";

/** A way to rethrow an event, other than as a mail. */
interface RethrowKind {
  readonly label: string;
  /** The member that says what is thrown, and its label. */
  readonly member: string;
  readonly memberLabel: string;
  /** What precedes the member's value in `implementation`, which is stored. */
  readonly prefix: string;
}

const signal = { member: "signalname", memberLabel: "Signal name", prefix: "Rethrow as signal" };

/** By `rethrowType`. */
export const rethrowKinds: ReadonlyMap<string, RethrowKind> = new Map([
  ["error", { label: "Error", member: "errorcode", memberLabel: "Error code", prefix: "Rethrow as error" }],
  [
    "message",
    { label: "Message", member: "messagename", memberLabel: "Message name", prefix: "Rethrow as message" },
  ],
  ["signal", { label: "Signal", ...signal }],
  ["globalSignal", { label: "Global signal", ...signal }],
  [
    "expression",
    { label: "Expression", member: "expression", memberLabel: "Expression", prefix: "Rethrow as" },
  ],
]);

export const newEventListener = (): JsonRecord => ({
  event: "",
  implementation: "",
  className: "",
  delegateExpression: "",
  rethrowEvent: false,
  mailInfo: mailInfoOf({}),
  fields: [],
  events: [{ event: "" }],
});

/** The kind alone decides, also while `rethrowEvent` is off. */
export const isMailListener = (listener: JsonRecord): boolean => listener.rethrowType === "email";

/** A listener that is stored without `events` has those that its text names. */
export const eventsOf = (listener: JsonRecord): JsonRecord[] =>
  Array.isArray(listener.events)
    ? listener.events.map(readRecord)
    : readText(listener.event)
        .split(",")
        .map((event) => ({ event: event.trim() }));

/** Derives the texts `event` and `implementation` after an edit. */
export function eventListenerChanged(listener: JsonRecord): JsonRecord {
  const events = eventsOf(listener);
  const rethrows = isTrue(listener.rethrowEvent);
  return {
    ...listener,
    event: events.map(({ event }) => readText(event)).join(", "),
    implementation: rethrows
      ? rethrowText(listener)
      : readText(listener.className) || readText(listener.delegateExpression),
    fields: readList(listener.fields),
    events,
    ...(rethrows && isMailListener(listener) && { emailmessage: "email" }),
  };
}

function rethrowText(listener: JsonRecord): string {
  if (isMailListener(listener)) return "Rethrow as email";
  const kind = rethrowKinds.get(readText(listener.rethrowType));
  const value = kind && readText(listener[kind.member]);
  return value ? `${kind.prefix} ${value}` : "";
}

function mandatoryEmailFieldsValidation(listener: JsonRecord): string | undefined {
  const mailInfo = mailInfoOf(listener);
  const isIncomplete = mandatoryMailMembers.some((member) => readText(mailInfo[member]) === "");
  return isMailListener(listener) && isIncomplete ? incompleteListenerMessage : undefined;
}

export const eventListenerRules: ListRules = {
  ...storedLists["event-listeners"],
  validate: mandatoryEmailFieldsValidation,
  writeRow(listener) {
    const { mailInfo: _, ...withoutMail } = listener;
    return listener.rethrowType && !isMailListener(listener) ? withoutMail : listener;
  },
};
