/*
 * Checks how listener records are read, derived, validated and written, without rendering any
 * form. Most checks are tables of cases that feed one function. Derived records are compared with
 * `toMatchObject`, so a case names only the members it is about, while parsed lists and incomplete
 * groups have to match in full.
 */
import { expect, test } from "vitest";
import type { JsonRecord } from "#base/json";
import { eventListenerChanged, eventListenerRules } from "./event-listener.ts";
import { executionListeners, taskListeners } from "./listener-kinds.ts";
import { incompleteGroups, type ListenerGroup, listenerDetailsChanged } from "./listener-record.ts";
import { tryParseTaskListeners } from "./task-listeners.ts";

const one = [{ event: "create" }];

// An empty list and undefined mean different things: no listeners, or a value that can't be read.
// A null list counts as empty, also as the text "null" inside the object, but the bare text "null"
// is unreadable. The fifth case is encoded twice, the list within the object and the object
// itself.
test.for<[unknown, unknown]>([
  ["", []],
  [{ taskListeners: null }, []],
  [{ taskListeners: "null" }, []],
  [one, one],
  [JSON.stringify({ taskListeners: JSON.stringify(one) }), one],
  ["null", undefined],
  ["[{", undefined],
  [{ taskListeners: "" }, undefined],
  [{ taskListeners: 3 }, undefined],
])("task listeners stored as %j are read as %j", ([value, listeners]) => {
  expect(tryParseTaskListeners(value)).toEqual(listeners);
});

/**
 * Written out instead of taken from `taskListeners`, so a change of the class there makes the
 * cases below fail.
 */
const scriptClass = "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptTaskListener";
const script = (text: string) => ({ scriptInfo: { scriptType: "javascript", script: text } });
/**
 * A fixed text is stored twice, in `implementation` and in `stringValue`.
 */
const textField = (name: string, text: string) => ({
  name,
  implementation: text,
  stringValue: text,
  expression: "",
  string: "",
});
/**
 * An expression leaves both texts empty and fills `expression` alone.
 */
const expressionField = (name: string, expression: string) => ({ ...textField(name, ""), expression });

// Each case gives a title, the edited group, the listener before derivation and the members
// expected afterwards. In the case with five fields, the old `eventData` is replaced rather than
// doubled, and `own` moves behind the generated ones. Arrays have to agree in length even under
// `toMatchObject`, so `fields: []` does assert that no field is left.
test.for<[string, ListenerGroup, JsonRecord, JsonRecord]>([
  [
    "a script brings its class",
    "scriptGroup",
    script("a()"),
    { className: scriptClass, isExecuteScriptEnabled: true },
  ],
  [
    "a cleared script takes its class and fields along",
    "scriptGroup",
    {
      ...script(""),
      className: scriptClass,
      fields: [textField("language", "javascript"), textField("script", "a()")],
    },
    { className: "", isExecuteScriptEnabled: false, fields: [] },
  ],
  [
    "the developer's class stays",
    "scriptGroup",
    { ...script("a()"), className: "acme.A" },
    { className: "acme.A" },
  ],
  [
    "generated fields have a fixed order, and hand-made ones survive",
    "publishListGroup",
    {
      ...script("a()"),
      eventInfo: { eventData: "event" },
      tracingInfo: { tracingData: "trace" },
      fields: [textField("own", "1"), expressionField("eventData", "old")],
    },
    {
      publishToEventService: true,
      fields: [
        expressionField("eventData", "event"),
        expressionField("tracingData", "trace"),
        textField("language", "javascript"),
        textField("script", "a()"),
        textField("own", "1"),
      ],
    },
  ],
  [
    "the class wins",
    "expressionGroup",
    { className: "acme.A", expression: "e" },
    { implementation: "acme.A" },
  ],
  [
    "the script class doesn't",
    "expressionGroup",
    { className: scriptClass, delegateExpression: "d" },
    { implementation: "d" },
  ],
  ["any mail text counts", "mailGroup", { mailInfo: { mailtaskcc: "a" } }, { isMailNotification: true }],
  ["null doesn't", "mailGroup", { mailInfo: { mailtaskcc: null } }, { isMailNotification: false }],
])("after an edit, %s", ([, group, listener, derived]) => {
  expect(listenerDetailsChanged(listener, group, taskListeners)).toMatchObject(derived);
});

test("only an execution listener that publishes goes on tracing without tracing data", () => {
  // Both kinds get the same listener, which has an event type but no tracing data.
  // `tracesPublishedEvents` is false for the first and true for the second, hence the order of the
  // expected values.
  const tracing = [taskListeners, executionListeners].map(
    (kind) => listenerDetailsChanged({ eventTypeId: "paid" }, "additionalTracing", kind).additionalTracing,
  );
  expect(tracing).toEqual([false, true]);
});

// A mandatory text that is present but empty or null makes the mail incomplete, while a mail
// holding just `mailtaskcc` passes. With `isMailNotification` off, the empty text doesn't count.
// Publishing lacks something until `eventTypeId` is set.
test.for<[JsonRecord, ListenerGroup[]]>([
  [{ isMailNotification: true, mailInfo: { mailtaskfrom: "" } }, ["mailGroup"]],
  [{ isMailNotification: true, mailInfo: { mailtaskcc: "x" } }, []],
  [
    { isMailNotification: true, mailInfo: { mailtaskfrom: "a", mailtaskto: "b", mailtasktext: null } },
    ["mailGroup"],
  ],
  [{ isMailNotification: true, mailInfo: { mailtaskfrom: "a", mailtaskto: "b", mailtasktext: "c" } }, []],
  [{ isMailNotification: false, mailInfo: { mailtaskfrom: "" } }, []],
  [{ publishToEventService: true }, ["publishListGroup"]],
  [{ publishToEventService: true, eventTypeId: "paid" }, []],
])("%j has the incomplete groups %j", ([listener, groups]) => {
  expect(incompleteGroups(listener)).toEqual(groups);
});

/**
 * The class "A" must not turn up in `implementation` during a rethrow: without an error code the
 * text is empty, not "A".
 */
const rethrow = (rethrowType: string, more = {}) => ({
  rethrowEvent: true,
  rethrowType,
  className: "A",
  ...more,
});

// An empty event keeps its place in the text, so "start" and an empty one give "start, ". The
// other way round, "A, B" is split at the comma and trimmed into two events. The third case has a
// `rethrowType` but no `rethrowEvent`, so the class is shown and the error code ignored.
test.for<[JsonRecord, JsonRecord]>([
  [{ events: [{ event: "start" }, { event: "" }] }, { event: "start, " }],
  [{ event: "A, B" }, { event: "A, B", events: [{ event: "A" }, { event: "B" }] }],
  [
    { className: "A", delegateExpression: "d", rethrowType: "error", errorcode: "E" },
    { implementation: "A" },
  ],
  [rethrow("error"), { implementation: "" }],
  [rethrow("error", { errorcode: "E" }), { implementation: "Rethrow as error E" }],
  [rethrow("message", { messagename: "M" }), { implementation: "Rethrow as message M" }],
  [rethrow("globalSignal", { signalname: "S" }), { implementation: "Rethrow as signal S" }],
  [rethrow("expression", { expression: "X" }), { implementation: "Rethrow as X" }],
  [rethrow("email"), { implementation: "Rethrow as email", emailmessage: "email" }],
])("the event listener %j gets %j", ([listener, derived]) => {
  expect(eventListenerChanged(listener)).toMatchObject(derived);
});

test("an event listener loses its mail on saving only if it has another kind", () => {
  // `writeRow` is optional in the type, hence the `?.`. Were it missing, the results would be
  // undefined and the first two expectations would fail.
  const saved = [undefined, "email", "message"].map((rethrowType) =>
    eventListenerRules.writeRow?.({ rethrowType, mailInfo: {} }),
  );
  expect(saved.map((listener) => listener?.mailInfo)).toEqual([{}, {}, undefined]);
});
