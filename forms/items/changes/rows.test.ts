/*
 * Drives the row operations through a whole form: requests go in by ask and commit, and the tests
 * check the answers, the stored rows, the error list and the commands sent. The data is a grid of
 * orders in which an order can hold its own grid of items, so a nested row is named by a path of
 * ids such as p1.c7. A test builds its own form and adds only the hooks and rules that it needs.
 */
import { expect, test, vi } from "vitest";
import { type JsonRecord, readList } from "#base/json";
import type { JsonSchema } from "#forms/definition";
import { HIDDEN_CELL_CLASS, type ResponseData, ROW_ID } from "#forms/protocol";
import type { FormHostOptions } from "../form-host.ts";
import { createTestForm } from "../testing/test-form.ts";

const grid = ($ref: string): JsonSchema => ({
  type: "array",
  items: { $ref },
  qvFormat: { presentationType: "datagrid" },
  qvUniqueItemProperties: ["code"],
});
/**
 * Three orders are loaded, so the limit is just met and one added row breaks it.
 */
const schema: JsonSchema = {
  properties: { orders: { ...grid("order"), qvMaxItems: 3 } },
  qvExternalReferences: [{ propertyPath: "orders.owner", target: { dataSource: "users" } }],
};
const additionalSchemas: JsonSchema[] = [
  {
    $id: "order",
    properties: {
      code: { type: "string" },
      state: { type: "string", default: "n", qvOptions: [{ value: "n", text: "New" }] },
      owner: { type: "string" },
      total: { type: "string", qvFormat: { dataType: "currency" } },
      items: grid("item"),
    },
  },
  { $id: "item", properties: { code: { type: "string", qvMaxLength: 3 } } },
];
const row = (id: string, code: string, more?: JsonRecord) => ({ [ROW_ID]: id, code, ...more });
/**
 * The id c7 occurs under p1 and under p2, so code that looked at the last id alone could hit the
 * wrong row.
 */
const orders = [
  row("p1", "A", { state: "n", owner: "u1", items: [row("c1", "x"), row("c7", "y")] }),
  row("p2", "B", { owner: "u1", items: [row("c7", "z")] }),
  row("p3", "C"),
];
const createForm = (more?: Partial<FormHostOptions>) =>
  createTestForm({ schema, additionalSchemas, data: { orders }, ...more });
const ids = (rows: unknown) => readList(rows).map((entry) => (entry as JsonRecord)[ROW_ID]);
const rowsOf = (answer?: ResponseData) => (answer?.action === "setRows" ? answer.value : []);

test("cells carry texts, currency and rule results; outside options are fetched once a column", async () => {
  const fetchFromExternalReference = vi.fn(() => [{ id: "u1", name: "Ann" } as never]);
  const target = { targetPropertyPath: "orders", innerPropertyPath: "orders.total" };
  // The rule's target is the grid, and innerPropertyPath names the column. Its source orders.code
  // is B in p2 alone, so one total cell gets the hidden class.
  const form = createForm({
    hooks: { fetchFromExternalReference },
    rules: [{ propertyPath: "orders.code", operator: "===", value: "B", action: "hide", ...target }],
  });
  expect(rowsOf(await form.ask("orders", { type: "getRows" }))).toMatchObject([
    { state: { value: "n", text: "New" }, owner: { text: "Ann" }, total: { class: "", currencyCode: "" } },
    { total: { class: HIDDEN_CELL_CLASS }, items: { value: [{ code: { text: "z" } }] } },
    { total: { class: "" } },
  ]);
  // p1 and p2 both name owner u1, yet one call serves the column.
  expect(fetchFromExternalReference).toHaveBeenCalledOnce();
});

test("a cell that the host takes over gets no options", async () => {
  const form = createForm({ hooks: { readOnlyDataInterceptor: () => false } });
  const [first] = rowsOf(await form.ask("orders", { type: "getRows", rowIndex: "p1" }));
  // With the interceptor answering false, text stays the stored n; the same cell reads New in the
  // test above.
  expect(first?.state).toEqual({ value: "n", text: "n", class: "" });
});

test("rows of a nested grid are added, moved and deleted in their own list", async () => {
  const afterAddRowCallback = vi.fn();
  const form = createForm({ hooks: { afterAddRowCallback } });
  const [added] = ids(rowsOf(await form.ask("orders.items", { event: "addRow", rowIndex: "p1" })));
  expect(afterAddRowCallback).toHaveBeenCalledWith("orders.items", "control", `p1.${added}`, form.itemId);
  // The rows stand as c1, c7, added. Exchanging the two ends gives added, c7, c1, whereas shifting
  // c1 to the end would give c7, added, c1.
  const move = { event: "change-grid-row-position", oldRowIndex: "p1.c1", newRowIndex: `p1.${added}` };
  await form.ask("orders.items", { ...move, rowIndex: "p1" });
  expect(ids(form.stored("orders.items", "p1"))).toEqual([added, "c7", "c1"]);

  const answer = await form.ask("orders.items.delete-action", { event: "click", rowIndex: "p1.c7" });
  expect(answer).toEqual({ action: "deleteRow", value: "p1.c7" });
  expect(ids(form.stored("orders.items", "p1"))).toEqual([added, "c1"]);
  expect(ids(form.stored("orders.items", "p2"))).toEqual(["c7"]);
});

test("errors of a nested row keep their whole row path, also when the row is read again", async () => {
  const form = createForm();
  // Four characters break the item's limit of 3.
  await form.commit("orders.items.code", "long", { rowIndex: "p2.c7" });
  const codeOf = async (rowIndex: string) =>
    rowsOf(await form.ask("orders.items", { type: "getRows", rowIndex }))[0]?.code;
  expect(await codeOf("p2.c7")).toHaveProperty("errors.errorCollection.length", 1);
  expect(await codeOf("p1.c7")).not.toHaveProperty("errors");
});

test("duplicates are marked in all rows from one question, and cleared when they go", async () => {
  const form = createForm();
  await form.commit("orders.code", "A", { rowIndex: "p3" });
  const ask = vi.spyOn(form.manager, "postMessageToClient");
  // p1 and p3 already share A. A small a with a trailing space counts as the same code, so p2
  // joins them.
  await form.commit("orders.code", "a ", { rowIndex: "p2" });
  expect(form.errors()).toEqual(["p1", "p2", "p3"].map((id) => `orders.code ${id}: is duplicated`));
  expect(ask).toHaveBeenCalledOnce();

  await form.commit("orders.code", "B", { rowIndex: "p2" });
  // p2 no longer collides, so p1 and p3 are the last pair; removing p3 must free p1, a row that
  // this step does not touch.
  await form.ask("orders.delete-action", { event: "click", rowIndex: "p3" });
  expect(form.errors()).toEqual([]);
  expect(form.commands.at(-1)).toMatchObject({ type: "clearErrors", rowIndex: "p1" });
});

test("deleting a row drops its undo entries and a count error, and runs the rules; the host can refuse", async () => {
  const path = "orders.delete-action";
  const form = createForm({
    rules: [{ propertyPath: path, operator: "===", value: "delete", action: "show" }],
    hooks: { beforeDeleteRowCallback: (_grid, _id, rowIndex) => rowIndex !== "p2" },
  });
  // These two edits leave undo entries under p1 and p2, and the row added next is the fourth.
  await form.commit("orders.items.code", "new", { rowIndex: "p1.c1" });
  await form.commit("orders.code", "new", { rowIndex: "p2" });
  await form.ask("orders", { event: "addRow" });
  await form.validate();
  expect(form.errors()).toEqual(["orders: must NOT have more than 3 items"]);

  expect(await form.ask(path, { event: "click", rowIndex: "p2" })).toBeUndefined();
  await form.ask(path, { event: "click", rowIndex: "p1" });
  expect(form.manager.undoCache.map((entry) => entry.rowId)).toEqual(["p2"]);
  expect(form.errors()).toEqual([]);
  // Two clicks give one command, because the refused one returns before the rules run.
  expect(form.commands.filter(({ type }) => type === "show")).toHaveLength(1);
});

test("loaded rows with a repeated or dotted id can be edited each by itself", async () => {
  const form = createForm({ data: { orders: [row("p", "A"), row("p", "B"), row("1.5", "C")] } });
  // The ids are read from the stored rows, not from the data above, and each must lead to one row:
  // a shared p, or the dot that also separates the steps of a row path, would otherwise misdirect
  // an edit.
  for (const [index, id] of ids(form.stored("orders")).entries())
    await form.commit("orders.code", `new ${index}`, { rowIndex: String(id) });
  expect(form.stored("orders")).toMatchObject([{ code: "new 0" }, { code: "new 1" }, { code: "new 2" }]);
});
