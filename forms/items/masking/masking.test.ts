/*
 * Drives forms whose mocked hooks add or strip bullets, and checks what is then stored, read,
 * given out as data and passed to the hooks. The tests share one schema, but `createForm` makes
 * new hooks for each form, so recorded calls don't carry over from one test to the next. Several
 * tests hold back or nest a hook's answer, because the order in which answers and commits arrive
 * decides which value survives.
 */
import { expect, test, vi } from "vitest";
import type { JsonSchema } from "#forms/definition";
import { ROW_ID } from "#forms/protocol";
import type { MaskAnswer, MaskHook } from "../hooks.ts";
import { createTestForm } from "../testing/test-form.ts";

const secret: JsonSchema = { type: "string", qvMaxLength: 4, qvFormat: { masked: true } };
/**
 * The items refer to a schema by its id, which `createForm` has to supply. That schema holds
 * `rows` again, so rows can nest to any depth.
 */
const rows: JsonSchema = { type: "array", items: { $ref: "row" } };
const schema: JsonSchema = {
  properties: {
    pin: secret,
    pins: {
      ...secret,
      type: "array",
      items: { type: "string" },
      qvFormat: { masked: true, repeating: true },
    },
    memo: { type: "string", qvFormat: { masked: true, presentationType: "textarea" } },
    card: { type: "object", properties: { pin: secret } },
    rows,
  },
};

/** The hidden form of "12" is "•••••12", which is too long to be valid. */
const hide = (text: string) => text && `•••••${text}`;
/**
 * Lists are converted entry by entry. The answer says `isMasked: true` even when it unmasks:
 * `unmaskValue` ignores that flag, while `settleMaskedChange` hides nothing without it.
 */
const hook = (convert: (text: string) => string) =>
  vi.fn<MaskHook>((_path, value) => ({
    isMasked: true,
    value: Array.isArray(value) ? value.map(convert) : convert(String(value)),
  }));

function createForm(mode = "masked") {
  const hooks = {
    maskDataCallback: hook(hide),
    unmaskDataCallback: hook((text) => text.replaceAll("•", "")),
    onMaskedFieldChangeCallback: hook(hide),
  };
  const pin = hide("12");
  // Masked values are loaded in their hidden form, except `memo`, which the tests expect to be
  // treated as an ordinary value despite its `masked` flag.
  const data = {
    pin,
    pins: ["1", "2", "3"].map(hide),
    memo: "plain",
    card: { pin },
    rows: [{ [ROW_ID]: "r1", pin, rows: [{ [ROW_ID]: "r2", pin }] }],
  };
  const additionalSchemas = [{ $id: "row", properties: { pin: secret, rows } }];
  return { ...createTestForm({ schema, additionalSchemas, data, mode, hooks }), ...hooks };
}

test("hidden values have no errors and never leave as data, at any depth", async () => {
  const form = createForm();
  expect(await form.validate()).toEqual([]);
  // Only the hidden values drop out. Objects and rows are copied even when nothing else is left in
  // them, so `card` stays as an empty object and rows keep their ids.
  const bare = { memo: "plain", card: {}, rows: [{ [ROW_ID]: "r1", rows: [{ [ROW_ID]: "r2" }] }] };
  expect(form.getData()).toEqual(bare);
  // The row index joins the row ids from the outer to the inner row, so only the pin of "r2" is
  // revealed and that of "r1" stays out of the data.
  await form.mask("rows.rows.pin", "unmaskValue", { rowIndex: "r1.r2" });
  expect(form.getData().rows).toEqual([{ [ROW_ID]: "r1", rows: [{ [ROW_ID]: "r2", pin: "12" }] }]);
});

test("in clear mode nothing is masked", async () => {
  const form = createForm("clear");
  await form.commit("pin", "34");
  expect(await form.read("pin")).toMatchObject({ value: "34", isMaskedProperty: false });
});

test("auto-mask brings the hidden form back without a hook, once", async () => {
  const form = createForm();
  await Promise.all([form.mask("pin", "unmaskValue"), form.mask("pin", "unmaskValue")]);
  expect(await form.read("pin")).toMatchObject({ value: "12", isInMaskedState: false });
  await form.mask("pin", "autoMask");
  expect(await form.read("pin")).toMatchObject({ value: hide("12"), isInMaskedState: true });
  // Only the commands are cleared. The recorded hook calls are not, so the check below also proves
  // that the first `autoMask` used the kept hidden form instead of asking the hook.
  form.commands.length = 0;
  await form.mask("pin", "autoMask");
  await form.mask("pin", "maskValue");
  expect([form.commands, form.maskDataCallback.mock.calls]).toEqual([[], []]);
});

test("a failed hook changes nothing", async () => {
  const form = createForm();
  // An error without a value makes `unmaskValue` return before it writes or rebinds anything.
  form.unmaskDataCallback.mockReturnValue({ error: "denied" });
  await form.mask("pin", "unmaskValue");
  expect(form.commands).toEqual([]);
  expect(await form.mask("pin", "getMaskedState")).toMatchObject({ value: true });
});

test("an invalid typed value stays shown, whatever comes after", async () => {
  const form = createForm();
  const place = { rowIndex: "r1" };
  await form.mask("rows.pin", "unmaskValue", place);
  // Five characters exceed the limit of 4, so the value isn't passed to the hook that would hide
  // it.
  await form.commit("rows.pin", "12345", place);
  await form.ask("rows", { type: "getRows", ...place });
  await form.mask("rows.pin", "autoMask", place);
  expect(await form.read("rows.pin", place)).toMatchObject({ value: "12345", disableMasking: true });
  await form.commit("rows.pin", "34", place);
  expect(await form.read("rows.pin", place)).toMatchObject({ value: hide("34"), isInMaskedState: true });
  expect(form.errors()).toEqual([]);
});

test.each(["unmaskDataCallback", "onMaskedFieldChangeCallback"] as const)(
  "a late answer of %s doesn't overwrite a newer value",
  async (name) => {
    const form = createForm();
    // Applies to one call only. In the second case the nested commit calls the same hook, and
    // would otherwise nest without end.
    form[name].mockImplementationOnce(async () => {
      await form.commit("pin", "new");
      return { isMasked: true, value: "late" };
    });
    await (name === "unmaskDataCallback" ? form.mask("pin", "unmaskValue") : form.commit("pin", "old"));
    expect(await form.read("pin")).toMatchObject({ value: hide("new"), isInMaskedState: true });
  },
);

test("a list masked as one has one button, and its hooks get only plain values", async () => {
  const form = createForm();
  expect(await form.read("pins", { repeatIndex: 1 })).toMatchObject({
    isMaskedProperty: false,
    isInMaskedState: true,
  });
  // Fetches the plain values of the whole list first, so that the commit of "9" can pass "1" and
  // "3" to the hook in place of their hidden forms.
  await form.mask("pins", "startTypingOverMaskedValue", { repeatIndex: 1 });
  await form.commit("pins", [hide("1"), "9", hide("3")], { repeatIndex: 1 });
  await form.ask("pins", { event: "repeatingEntryRemoved", controlIndex: 0 });
  await form.commit("pins", ["9", "3"].map(hide));
  expect(form.onMaskedFieldChangeCallback.mock.calls.map((call) => call[1])).toEqual([
    ["1", "9", "3"],
    ["9", "3"],
  ]);
  // The index names one entry, but a list masked as one is revealed whole.
  await form.mask("pins", "unmaskValue", { repeatIndex: 0 });
  expect(form.getData().pins).toEqual(["9", "3"]);
});

test("removing an entry doesn't wait for the plain values, which still reach the entries that they belong to", async () => {
  const form = createForm();
  let answer = (_plain: MaskAnswer) => {};
  form.unmaskDataCallback.mockReturnValue(
    new Promise((resolve) => {
      // The promise runs this at once, so `answer` is already the real resolver when it is called
      // below.
      answer = resolve;
    }),
  );
  await form.ask("pins", { event: "repeatingEntryRemoved", controlIndex: 0 });
  // Not awaited here, since the commit itself waits for the answer given on the next line.
  const committed = form.commit("pins", ["2", "3"].map(hide));
  // The answer has the order from before the removal. Each slot keeps its old index, so the entry
  // now at 0 still takes "2" from position 1.
  answer({ value: ["1", "2", "3"] });
  await committed;
  expect(form.onMaskedFieldChangeCallback.mock.lastCall?.[1]).toEqual(["2", "3"]);
});

test("a list that the host commits whole isn't taken for the hidden one that it replaces", async () => {
  const form = createForm();
  // Plain values of the old list. If the new entries passed for hidden ones, the hook would get
  // "1" and "2" instead of "7" and "8".
  form.unmaskDataCallback.mockReturnValue({ value: ["1", "2", "3"] });
  await form.manager.setValue("pins", ["7", "8"], {}, true, form.itemId);
  expect(form.stored("pins")).toEqual(["7", "8"].map(hide));
});

test("entries masked one by one change alone, and their state moves with them", async () => {
  const form = createForm();
  form.manager.maskAtArrayLevel = false;
  // Each request watches its own entry alone, so revealing one doesn't make the answer for the
  // other count as outdated.
  await Promise.all([1, 2].map((repeatIndex) => form.mask("pins", "unmaskValue", { repeatIndex })));
  expect(form.unmaskDataCallback).toHaveBeenCalledWith(
    "pins",
    hide("2"),
    undefined,
    form.itemId,
    undefined,
    1,
  );
  await form.ask("pins", { event: "repeatingEntryRemoved", controlIndex: 0 });
  await form.commit("pins", ["2", "3"]);
  // After the removal, "3" stands at index 1 and has brought its kept hidden form along. "2" stays
  // revealed.
  await form.mask("pins", "autoMask", { repeatIndex: 1 });
  expect(form.stored("pins")).toEqual(["2", hide("3")]);
});

test("undo brings a hidden form back as hidden, not as a typed value", async () => {
  const form = createForm();
  await form.commit("pin", "12345");
  await form.ask("pins", { event: "repeatingEntryRemoved", controlIndex: 2 });
  await form.commit("pins", ["1", "2"].map(hide));
  // The first undo brings back the removed entry, the second the pin from before "12345" was
  // typed.
  await form.undo();
  await form.undo();
  expect(await form.read("pins", { repeatIndex: 2 })).toMatchObject({ isInMaskedState: true });
  expect([form.stored("pin"), form.getData().pin, form.errors()]).toEqual([hide("12"), undefined, []]);
  await form.redo();
  expect(form.getData().pin).toBe("12345");
});

test("an empty loaded value isn't hidden, unless its list is hidden as one", async () => {
  const data = { pin: "", pins: ["", hide("2")] };
  // The two empty values differ: `pin` stands alone and stays unmarked, so its error shows, while
  // the empty entry shares the state of a list that has a non-empty entry.
  const form = createTestForm({ schema: { ...schema, required: ["pin"] }, data, mode: "masked" });
  await form.validate();
  expect(form.errors()).toEqual(["pin: is required"]);
  expect(await form.read("pins", { repeatIndex: 0 })).toMatchObject({ isInMaskedState: true });
});
