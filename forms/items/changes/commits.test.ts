/*
 * Tests the way of a value from a control's request into the form's data: conversion by schema,
 * the host's hooks, storing, the commands sent back, and undo. The tests drive a form made by
 * createTestForm, mostly with the schema below, and then compare the stored data, the list of
 * commands and the undo cache. Requests are also sent without waiting for each other, to check
 * that late answers and shared transactions don't mix up values.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { readList } from "#base/json";
import type { JsonSchema } from "#forms/definition";
import { createTestForm } from "../testing/test-form.ts";

const text = (qvFormat = {}): JsonSchema => ({ type: "string", qvFormat });
/**
 * The two properties called `name` differ on purpose: the outer one is a string of at most 5
 * characters, the one in `address` an integer.
 */
const schema: JsonSchema = {
  type: "object",
  required: ["name", "tags"],
  properties: {
    name: { type: "string", qvMaxLength: 5 },
    note: text(),
    count: { type: "integer" },
    price: text({ dataType: "currency", currencyCode: "EUR", precision: 6, scale: 2 }),
    share: { type: "string", qvFormat: { dataType: "decimal", precision: 2, scale: 2 } },
    serial: text({ dataType: "bigint" }),
    day: text({ dataType: "date" }),
    tags: { type: "array", items: { type: "integer" }, qvFormat: { repeating: true } },
    address: { type: "object", properties: { name: { type: "integer" } } },
  },
};
const createForm = () => createTestForm({ schema, data: { name: "Ann", note: "old", tags: [1] } });

test("a commit is stored, rebound, checked and recorded; the same value again does nothing", async () => {
  const form = createForm();
  form.manager.unsavedChangesCallback = vi.fn();
  // The value has 7 characters and the limit is 5, yet it is stored: validation comes after
  // storing and reports the problem without refusing the value.
  expect(await form.commit("name", "a < b c")).toEqual({ action: "", value: "a < b c" });
  expect(form.commands).toMatchObject([
    { type: "rebind", propertyPath: "name", itemId: form.itemId },
    { type: "validate", errorCollection: ["must NOT be longer than 5 characters"], repeatIndex: "" },
  ]);
  expect(await form.read("name")).toMatchObject({ value: "a < b c", errors: { repeatIndex: "" } });
  expect(form.manager.unsavedChangesCallback).toHaveBeenCalledWith("name", "control", "a < b c");

  // An equal value ends the commit before the undo entry, so both counts stay as they were.
  await form.commit("name", "a < b c");
  expect([form.commands.length, form.manager.undoCache.length]).toEqual([2, 1]);
  await form.commit("name", "Bob");
  expect(form.commands.at(-1)?.type).toBe("clearErrors");
  expect(form.errors()).toEqual([]);
});

// Text that can't be converted, such as "twelve" or February 31, is stored as entered. The serial
// number stays a string because a JavaScript number is exact only up to about 9 quadrillion.
// Precision 2 with scale 2 leaves no digit before the point, hence ".25".
test.each([
  ["note", "", null],
  ["name", "", ""],
  ["count", "12", 12],
  ["count", "twelve", "twelve"],
  ["price", "01234.50", "1234.50"],
  ["share", "0.25", ".25"],
  ["serial", "12345678901234567890", "12345678901234567890"],
  ["day", "2024-05-01T00:00:00.000Z", "2024-05-01"],
  ["day", "2023-02-31", "2023-02-31"],
  ["tags", ["1", "", "3"], [1, null, 3]],
  ["tags", [null], []],
  ["address", { name: 7 }, { name: 7 }],
])("%s entered as %j is stored as %j", async (path, entered, stored) => {
  const form = createForm();
  await form.commit(path, entered);
  expect(form.getData()[path]).toEqual(stored);
});

test("a member of an inline object goes by its own schema, not by its namesake's", async () => {
  const form = createForm();
  // By the outer schema, "7" would stay a string.
  await form.commit("address.name", "7");
  expect(form.stored("address.name")).toBe(7);
});

test.each([{ qvExternalReferences: {} }, { qvReferences: [null] }, { if: true }])(
  "a form whose schema holds %j still takes values",
  async (damage) => {
    const schema = { properties: { a: { type: "string" } }, ...damage } as JsonSchema;
    const form = createTestForm({ schema });
    await form.read("a", { withOptions: true });
    await form.commit("a", "x");
    expect(form.stored("a")).toBe("x");
  },
);

test("lists are never shared with controls", async () => {
  const form = createForm();
  const list = [1, 2];
  await form.commit("tags", list);
  // Changes the list that went in; the next line changes the one that came out. Either 3 or 4
  // would show up in the stored list if it were shared.
  list.push(3);
  readList((await form.read("tags"))?.value).push(4);
  expect(form.stored("tags")).toEqual([1, 2]);
});

test.each(["__proto__.polluted", "constructor.prototype.polluted", "__proto__"])(
  "%s is no path",
  async (path) => {
    // JSON.parse makes "__proto__" an own property, whereas an object literal would set the
    // prototype.
    const form = createTestForm({ schema, data: JSON.parse('{"__proto__": {"polluted": 1}}') });
    await form.commit(path, { polluted: 1 });
    form.manager.setMetadata(path, 1, {}, form.itemId);
    expect(await form.read(path)).toMatchObject({ value: "" });
    // `in` also searches the prototype chain, so it notices a polluted prototype and not just an
    // own property.
    expect("polluted" in form.getData() || form.manager.undoCache.length > 0).toBe(false);
  },
);

test.each([{ source: "other" }, { target: "other" }, { request: false }, { itemId: "" }])(
  "a request with %j is ignored",
  async (envelope) => {
    const form = createForm();
    expect(await form.send("note", { event: "change", value: "new" }, envelope)).toBeUndefined();
    expect(form.stored("note")).toBe("old");
  },
);

test("the host can refuse a value, and the control then shows the old one", async () => {
  const form = createForm();
  const errorHandler = vi.fn();
  // Answering with the old value leaves nothing to store, so there is a rebind to reset the
  // control, but no validation and no undo entry.
  form.manager.beforeValueChangeCallback = (_path, oldValue) => ({ returnValue: oldValue, errorHandler });
  expect(await form.commit("note", "new")).toMatchObject({ value: "old" });
  expect(form.commands.map(({ type }) => type)).toEqual(["rebind"]);
  expect([errorHandler.mock.calls.length, form.manager.undoCache.length]).toEqual([1, 0]);
});

// One hook throws and the other rejects, because the two failures are caught in different places.
test.each([
  () => {
    throw new Error("No connection");
  },
  () => Promise.reject(new Error("No connection")),
])("a value is stored although the host's hook fails", async (hook) => {
  const form = createForm();
  const report = vi.spyOn(console, "error").mockReturnValue();
  onTestFinished(() => report.mockRestore());
  form.manager.beforeValueChangeCallback = hook;
  expect(await form.commit("note", "new")).toMatchObject({ value: "new" });
  expect(report).toHaveBeenCalledOnce();
});

test("a commit that waited for the host doesn't overwrite a later one", async () => {
  const form = createForm();
  // Only "slow" waits for a timer, so "fast" is stored first. When the slow commit resumes, it
  // finds that a newer one has begun for the same property and gives up.
  form.manager.beforeValueChangeCallback = (_path, _old, value) =>
    value === "slow" ? new Promise<undefined>((resolve) => setTimeout(resolve)) : undefined;
  await Promise.all([form.commit("note", "slow"), form.commit("note", "fast")]);
  expect(form.stored("note")).toBe("fast");
});

test("display texts, placeholders and schema values", async () => {
  const form = createForm();
  const data = { value: "1234.50", dataType: "currency", locale: "de", systemConfig: {} };
  const answers = await Promise.all([
    form.ask("price", { event: "formatDisplayValue", data }),
    form.ask("price", { event: "getDefaultPlaceholder", locale: "en" }),
    form.ask("day", { event: "getDefaultPlaceholder", locale: "en" }),
    form.ask("price", { event: "getSchemaValue", schemaPath: "qvFormat.currencyCode" }),
  ]);
  // Precision 6 and scale 2 leave four digits before the point and two after it, as in "#,###.##".
  expect(answers.map((answer) => answer?.value)).toEqual(["1.234,50", "#,###.##", "M/D/YYYY", "EUR"]);
});

test("undo goes by transaction, also when requests overlap, and a new edit empties redo", async () => {
  const form = createForm();
  const commit = (path: string, value: unknown, transactionId: string) =>
    form.send(path, { event: "change", value }, { transactionId });
  // The asynchronous hook makes all three commits wait before they write their undo entries. By
  // then the state's current transaction is "two", so each entry has to use the id of its own
  // request.
  form.manager.beforeValueChangeCallback = async () => undefined;
  await Promise.all([
    commit("name", "Bob", "one"),
    commit("tags", [1, 2], "one"),
    commit("note", "new", "two"),
  ]);
  const values = () => ["name", "tags", "note"].map((path) => form.stored(path));
  await form.undo();
  // Only "two" is undone; both changes of "one" are still in place.
  expect(values()).toEqual(["Bob", [1, 2], "old"]);
  // Run in order, the first undo takes back "one", the second finds nothing left, and the redo
  // restores "one". Overlapping runs could end differently.
  await Promise.all([form.undo(), form.undo(), form.redo()]);
  expect(values()).toEqual(["Bob", [1, 2], "old"]);
  await form.undo();
  expect(values()).toEqual(["Ann", [1], "old"]);
  // The new edit drops "one" and "two" from redo, so the redo that follows changes nothing.
  await form.commit("count", 1);
  await form.redo();
  expect(values()).toEqual(["Ann", [1], "old"]);
});
