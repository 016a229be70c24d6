/*
 * Runs the listener popups in a browser, from a stored property value through user input to the
 * value that is saved. The table given to `testPopups` pairs stored values with their summary,
 * visible texts, an edit and the expected result. The separate tests cover what needs more than
 * one popup edit: error reporting, focus, hidden listeners and a host's own stencil set. Their
 * steps build on each other, since a popup keeps its draft between clicks.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bpmnStencilSet } from "#diagram/stencilsets";
import { flow, model } from "#diagram/testing";
import {
  alertText,
  choose,
  control,
  dialog,
  fill,
  find,
  modeler,
  mountModelerForEachTest,
  ofShape,
  open,
  openPopup,
  press,
  select,
  selectRow,
  shape,
} from "../testing/modeler-page.ts";
import { testPopups } from "../testing/popup-table.ts";

mountModelerForEachTest();

/**
 * Equals what `mailInfoOf` returns for a listener without mail, which is what a new listener
 * stores.
 */
const mailInfo = {
  mailtaskheaders: "",
  mailtaskto: "",
  mailtaskfrom: "",
  mailtaskcc: "",
  mailtaskbcc: "",
  mailtasksubject: "",
  mailtasktext: "",
  mailtasktextvar: "",
  mailtaskhtml: "",
  mailtaskhtmlvar: "",
  mailtaskcharset: "",
};
/**
 * The stored form of a field with a text value, where `implementation` and `stringValue` hold the
 * same text.
 */
const field = (name: string, text: string) => ({
  name,
  implementation: text,
  stringValue: text,
  expression: "",
  string: "",
});
/**
 * `note` is a member the editor doesn't know. It has to survive an edit.
 */
const audit = { event: "create", className: "acme.Audit", note: "kept" };
/**
 * The flag is a text here, and `isAgentAutoListener` accepts only the boolean `true`, so this
 * listener stays visible and counts in the summary.
 */
const notify = { event: "complete", delegateExpression: "notifier", isAgentAutoListener: "true" };
/**
 * With the boolean flag, this one is hidden.
 */
const automatic = { event: "create", isAgentAutoListener: true };
/**
 * Spelled out instead of imported, so a change to the message's wording shows up here.
 */
const incomplete = "Fill in the required fields of the listener.";

const configure = (index: number) => control("button", "Configure").nth(index).click();
const expand = (group: string) => dialog.getByRole("button", { name: group }).click();
/**
 * The ids of the marked inputs in document order, or an empty list without a dialog.
 */
const invalidInputs = () =>
  [...(find("dialog")?.querySelectorAll("[aria-invalid=true]") ?? [])].map(({ id }) => id);

testPopups([
  {
    stencil: "UserTask",
    property: "tasklisteners",
    stored: JSON.stringify([audit, notify]),
    summary: "2 task listeners",
    shows: ["acme.Audit", "notifier"],
    // The event is changed first because the table, with its comboboxes, gives way to the
    // configuration. Both expected rows gain an `implementation`, though neither edit touches it:
    // it is derived on reading, from the class for one and from the delegate expression for the
    // other.
    async edit() {
      await control("combobox", "Event").nth(1).selectOptions("assignment");
      await configure(0);
      await press("Add");
      await fill("String value", "3");
    },
    edited: {
      taskListeners: [
        { ...audit, implementation: "acme.Audit", fields: [field("fieldName", "3")] },
        { ...notify, event: "assignment", implementation: "notifier" },
      ],
    },
  },
  {
    property: "executionlisteners",
    stored: "",
    summary: "Add",
    shows: ["There are no listeners yet."],
    // A script alone sets the flag and the script class and generates the `language` and `script`
    // fields. Empty event and tracing data generate none, and `implementation` stays empty because
    // the script group doesn't derive it.
    async edit() {
      await press("Add");
      await configure(0);
      await expand("Script");
      await fill("Script", "go()");
    },
    edited: {
      executionListeners: [
        {
          event: "start",
          implementation: "",
          className: "org.workflow.scripting.secure.listener.WorkflowSecureJavascriptExecutionListener",
          expression: "",
          delegateExpression: "",
          isMailNotification: false,
          isExecuteScriptEnabled: true,
          scriptInfo: { scriptType: "javascript", script: "go()" },
          mailInfo,
          publishToEventService: false,
          additionalTracing: false,
          eventTypeId: "",
          eventInfo: { eventData: "" },
          tracingInfo: { tracingData: "" },
          fields: [field("language", "javascript"), field("script", "go()")],
        },
      ],
    },
  },
  {
    property: "eventlisteners",
    stored: {
      eventListeners: JSON.stringify([
        { event: "start", events: [{ event: "start" }], implementation: "A", className: "A", mailInfo },
      ]),
    },
    summary: "1 event listener",
    shows: ["start"],
    // Two events are joined into `event` as "start, end". Rethrowing determines `implementation`,
    // while the class "A" is kept.
    async edit() {
      await selectRow("start");
      await press("Add event");
      await control("combobox", "Event 2").fill("end");
      await userEvent.keyboard("{Tab}");
      await control("switch", "Rethrow the event").click();
      await choose("Rethrow as", "Message");
      await fill("Message name", "done");
    },
    edited: {
      eventListeners: [
        {
          event: "start, end",
          events: [{ event: "start" }, { event: "end" }],
          implementation: "Rethrow as message done",
          className: "A",
          rethrowEvent: true,
          rethrowType: "message",
          messagename: "done",
          fields: [],
        },
      ],
    },
  },
  {
    stencil: "agentTask",
    property: "agentinputmapping",
    stored: [{ name: "claim", value: "1", type: "kept" }],
    summary: "1 input parameter",
    shows: ["claim"],
    // The stored value is a bare list, but the edited one is wrapped in `inputParameters`. The
    // unedited `type` is kept.
    async edit() {
      await selectRow("claim");
      await fill("Value or expression", "2");
    },
    edited: { inputParameters: [{ name: "claim", value: "2", type: "kept" }] },
  },
]);

test("an incomplete listener is shown and marked, on the way back to the table and on saving", async () => {
  const onError = vi.fn();
  // With this attribute, errors reach the host as events, so the modeler's own alert must stay
  // empty.
  modeler.setAttribute("vscode", "true");
  modeler.shadowRoot?.addEventListener("wfModelerErrorDialog", (event) =>
    onError((event as CustomEvent).detail),
  );
  // The second listener publishes without an event type, so it is incomplete from the start.
  const tasklisteners = [audit, { event: "complete", publishToEventService: true }];
  await open({ childShapes: [shape("task", "UserTask", 100, { tasklisteners })] });
  await select("task");
  await openPopup("tasklisteners");
  await configure(0);
  await expand("Mail");
  // One filled mail member turns the mail notification on, which makes "From" and "Text" mandatory
  // as well.
  await fill("To", "a@example.com");
  await press("All listeners");
  expect(onError.mock.calls).toEqual([[{ type: "error", message: incomplete }]]);
  expect(alertText()).toBe("");
  expect(invalidInputs()).toEqual(["mailtaskfrom", "mailtasktext"]);
  expect(find("#notificationHeader + #notificationError")).not.toBeNull();

  // Clearing the only mail text turns the notification off again. The first listener is then
  // complete, and saving moves on to the second one's event type.
  await fill("To", "");
  await press("Save");
  expect(onError).toHaveBeenCalledTimes(2);
  expect(invalidInputs()).toEqual(["eventType"]);

  await fill("Event type", "paid");
  await press("All listeners");
  // The check left index 1 selected, so the focus lands on the table's second row.
  expect(modeler.shadowRoot?.activeElement).toBe(find(".listener-grid tbody tr:nth-child(2)"));
}, 60_000);

test("an incomplete mail blocks adding an event listener, even while rethrowing is off", async () => {
  await open({
    properties: { eventlisteners: { eventListeners: [{ event: "start", rethrowType: "email" }] } },
  });
  await openPopup("eventlisteners");
  await press("Add");
  // No "vscode" attribute is set in this test, so the message is expected in the modeler's alert.
  await expect.poll(alertText).toBe(incomplete);
  expect(invalidInputs()).toEqual(["mailtaskto", "mailtaskfrom", "mailtasktext"]);
}, 60_000);

test("the agents' option needs an agent, and its listener is hidden but kept", async () => {
  const shapes = [
    shape("agent", "agentTask", 100),
    shape("task", "UserTask", 300, { tasklisteners: [audit] }),
    shape("alone", "UserTask", 500),
  ];
  await open(model(...shapes, flow("agent", "task")));
  const option = () => find("[data-property=includeagentsdetails] input");
  await select("alone");
  // Waits for another property to appear first. Otherwise the option could be missing merely
  // because the panel isn't rendered yet.
  await vi.waitUntil(() => find("[data-property=assignment]"));
  expect(option()).toBeNull();
  await select("task");
  await userEvent.click(await vi.waitUntil(option));

  await openPopup("tasklisteners");
  // The task now has two listeners, but only `audit` is shown.
  expect(control("button", "Configure").elements()).toHaveLength(1);
  await press("Add");
  await press("Save");
  // Hidden rows are written after the shown ones, so the new listener comes before the automatic
  // one. `toMatchObject` tolerates derived members such as `implementation`.
  expect(ofShape("task").tasklisteners).toMatchObject({
    taskListeners: [audit, { className: "" }, automatic],
  });
}, 60_000);

test("a host's stencil set can offer lifecycle listeners", async () => {
  // A copy, because replacing the task's properties would otherwise change the stencil set that
  // other tests share.
  const stencilSet = structuredClone(bpmnStencilSet);
  const task = stencilSet.stencils.find(({ id }) => id === "UserTask");
  if (task)
    task.properties = [{ id: "lifecycle", type: "plan-item-lifecycle-listeners", title: "Lifecycle" }];
  await open({ childShapes: [shape("task", "UserTask", 100)] }, { customPaletteJSON: stencilSet });
  await select("task");
  await openPopup("lifecycle");
  await press("Add");
  await choose("Target state", "completed");
  await fill("Expression", "e");
  await fill("Class", "A");
  await press("Save");
  // Class and expression are both filled in, and the class wins as `implementation`. The source
  // state is never chosen, so "available" is the initial one.
  const listener = {
    sourceState: "available",
    targetState: "completed",
    implementation: "A",
    className: "A",
    expression: "e",
  };
  expect(ofShape("task").lifecycle).toEqual({
    planItemLifecycleListeners: [{ ...listener, delegateExpression: "", fields: [] }],
  });
}, 60_000);
