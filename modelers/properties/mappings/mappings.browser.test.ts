/*
 * Edits mapping and event parameter lists through their popups in a mounted modeler. An entry of
 * the table gives the stencil and property, the stored value, the texts to be shown, an edit made
 * through the page and the value expected afterwards. The last test goes through one popup step by
 * step, since it needs several refused actions in a row before a save succeeds.
 */
import { expect, test } from "vitest";
import {
  alertText,
  choose,
  control,
  fill,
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
 * The expected values spread this record, so that they state just what an edit changed.
 */
const parameter = { source: "amount", sourceExpression: "", target: "net", targetExpression: "" };
const payload = (variableName: string, eventName: string) => ({
  variableName,
  eventName,
  eventType: "string",
});

testPopups([
  {
    stencil: "CallActivity",
    property: "inparameters",
    stored: { inParameters: [parameter] },
    summary: "1 parameter",
    shows: ["amount", "net"],
    // The added row comes last and is selected, so "rate" goes into it; one move up then puts it
    // before "net".
    async edit() {
      await press("Add");
      await fill("Target", "rate");
      await press("Move up");
    },
    edited: { inParameters: [{ ...parameter, source: "", target: "rate" }, parameter] },
  },
  {
    stencil: "CallActivity",
    property: "outparameters",
    stored: JSON.stringify({ outParameters: [parameter] }),
    summary: "1 parameter",
    shows: ["amount", "net"],
    async edit() {
      await selectRow("net");
      await fill("Source", "total");
    },
    edited: { outParameters: [{ ...parameter, source: "total" }] },
  },
  {
    stencil: "ServiceTask",
    property: "exceptions",
    stored: "",
    summary: "No exception mappings",
    shows: ["Error code"],
    // An exception row may be saved untouched, with the defaults of a new row.
    edit: () => press("Add"),
    edited: { exceptions: [{ code: "", class: "", children: false }] },
  },
  {
    stencil: "ServiceTask",
    property: "variableaggregations",
    stored: { aggregations: [{ target: "votes", delegateExpression: "counter" }] },
    summary: "1 aggregation",
    shows: ["votes", "counter"],
    selectedRow: "votes",
    async edit() {
      await press("Add");
      await fill("Target", "sum");
      // The new row has a target but no delegate expression yet, which blocks saving.
      await expect.element(control("button", "Save")).toBeDisabled();
      await fill("Delegate expression", "adder");
    },
    edited: {
      aggregations: [
        { target: "votes", delegateExpression: "counter" },
        { target: "sum", delegateExpression: "adder" },
      ],
    },
  },
  {
    stencil: "SendEventTask",
    property: "eventinparameters",
    stored: { inParameters: [payload("Order", "id")] },
    summary: "1 parameter",
    shows: ["Order"],
    // The names "Order" and "order" differ only in case and are both accepted.
    async edit() {
      await press("Add");
      await fill("Variable name", "order");
      await fill("Event name", "id");
    },
    edited: { inParameters: [payload("Order", "id"), payload("order", "id")] },
  },
  {
    stencil: "StartEventRegistryEvent",
    property: "eventoutparameters",
    stored: { outParameters: [payload("count", "size")] },
    summary: "1 parameter",
    shows: ["count", "size"],
    async edit() {
      await selectRow("count");
      await choose("Event type", "integer");
    },
    edited: { outParameters: [{ ...payload("count", "size"), eventType: "integer" }] },
  },
  {
    stencil: "StartEventRegistryEvent",
    property: "eventcorrelationparameters",
    stored: { correlationParameters: [{ name: "claim", type: "long", value: "7" }] },
    summary: "1 parameter",
    shows: ["claim", "long"],
    edit: () => press("Add"),
    edited: {
      correlationParameters: [
        { name: "claim", type: "long", value: "7" },
        { name: "", type: "string", value: "" },
      ],
    },
  },
]);

test("a repeated variable name blocks saving and holds the selection until it is mended", async () => {
  // Toasts show even if the host shows errors itself.
  modeler.setAttribute("vscode", "true");
  // The first and third rows share the name "a". Their event names differ, so the "Event name"
  // field tells which row is selected.
  const inParameters = [payload("a", "one"), payload("b", "two"), payload("a", "three")];
  await open({ childShapes: [shape("send", "SendEventTask", 100, { eventinparameters: { inParameters } })] });
  await select("send");
  await openPopup("eventinparameters");
  await press("Save");
  expect(alertText()).toBe("Each variable name can be used only once.");
  await selectRow("two");
  // The refused save selected the third row, and the click on "two" didn't move the selection away
  // from it.
  await expect.element(control("textbox", "Event name")).toHaveValue("three");
  await fill("Variable name", "");
  // Adding is refused too while the selected row has no variable name.
  await press("Add");
  expect(alertText()).toBe("Each parameter needs a variable name and an event name.");
  await fill("Variable name", "c");
  // The name "c" is unique, so the selection can move again.
  await selectRow("two");
  await expect.element(control("textbox", "Event name")).toHaveValue("two");
  await press("Save");
  expect(ofShape("send").eventinparameters).toEqual({
    inParameters: inParameters.with(2, payload("c", "three")),
  });
  // The message goes away after the successful save, though perhaps not at once, hence the poll.
  await expect.poll(alertText).toBe("");
});
