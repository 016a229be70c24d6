/*
 * Drives a form client against the designer and runtime elements in a real browser, and checks
 * what ends up in drafts, in form data and on the page. Tests call `setUp` for a client with a
 * host element of its own, make a form with `createForm` or `importForm`, and open it there with
 * `editForm` or `renderForm`. Design changes are read back from the draft, entries in a rendered
 * form through `getFormData`. A design change reaches its draft some time after it is made, so
 * tests poll for it, unless a call such as `disposeDesigner` or `setForm` has to have written it
 * before it resolves.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newId } from "#base/id";
import { getFocusedElement } from "#base/layers";
import type { HeadingList } from "#forms/controls";
import type { JsonSchema } from "#forms/definition";
// The client loads the designer on demand, which would count against the first test's time.
import "#forms/designer";
import { FormClient, type FormClientConfig } from "./index.ts";
import { boundControls, definitionOf, grid, newForm, text } from "./testing/schemas.ts";

/**
 * Cleanup is registered here rather than at the end of a test, so it also runs after a failed
 * expectation and no host stays in the page for the next test.
 */
function setUp(config?: FormClientConfig) {
  const client = new FormClient(config, { supportedLocales: ["en", "de"] });
  const host = document.body.appendChild(document.createElement("div"));
  // An empty `div` has no height of its own. The fixed size gives whatever opens in it the same
  // room from test to test.
  host.style.cssText = "width: 1100px; height: 600px";
  const inHost = { htmlElementId: host };
  onTestFinished(async () => {
    // The designer goes while its host is still in the page. This also runs for tests that only
    // rendered a form or have disposed of their designer already.
    await client.disposeDesigner(inHost);
    host.remove();
  });
  // Asks the client anew on each call, so a poll over it notices writes that come later.
  const draftOf = async (localReference: string) => (await client.getForm({ localReference })).data;
  return {
    client,
    host,
    inHost,
    draftOf,
    // Resolves with the local reference of the new draft, by which the other calls find it.
    // `newId` keeps forms of different tests apart.
    create: (schema?: Parameters<typeof newForm>[1]) => client.createForm(newForm(newId(), schema)),
    placeholderOf: async (reference: string) => boundControls(await draftOf(reference)).title?.placeholder,
    /** A design change whose event is still to come. */
    setPlaceholder(value: string) {
      // The change goes through the designer's own helper, as opposed to `updateForm`, which
      // changes the draft from outside. With no designer in the host, nothing happens here and the
      // test fails at its next expectation.
      const helper = host.querySelector("kzrd-designer")?.context.itemManagerHelper;
      // Needs a form with a control bound to `title`; the control's id tells the helper which item
      // to change.
      const control = helper?.getCanvasModels().find(({ data }) => data.runtime.propertyPath === "title");
      helper?.beginTransaction();
      // Not awaited on purpose: the caller's next step, such as opening another form, has to run
      // while the change is still under way.
      void helper?.change("runtime.placeholder", value, control?.id ?? "");
    },
  };
}

test("each change lands in its own draft, also when forms follow each other at once in one host", async () => {
  const { client, host, inHost, create, placeholderOf, setPlaceholder } = setUp();
  const [a, b] = [await create(), await create()];
  await client.editForm({ ...inHost, localReference: a });
  // This change is still pending when `b` opens in the same host. Were it written to whichever
  // form is open by then, `b` would get it and `a` would lose it.
  setPlaceholder("for a");
  await client.editForm({ ...inHost, localReference: b });
  setPlaceholder("for b");
  // A draft that is open in a designer can't be deleted. The same call at the end succeeds,
  // because the designer has been disposed of by then.
  await expect(client.deleteLocalForm({ localReference: b })).rejects.toThrow("currently open");
  await client.disposeDesigner(inHost);
  // Read without polling, so disposal must not resolve before the last change, "for b", is in its
  // draft.
  expect([await placeholderOf(a), await placeholderOf(b)]).toEqual(["for a", "for b"]);
  // Two forms in a row share one element in the host, and disposal leaves that element in place.
  expect(host.children).toHaveLength(1);
  await client.deleteLocalForm({ localReference: b });
});

test("a design change keeps what `updateForm` has changed since the designer opened", async () => {
  const { client, inHost, create, draftOf, placeholderOf, setPlaceholder } = setUp();
  const localReference = await create();
  await client.editForm({ ...inHost, localReference });
  // The designer opened before this rename. A save that wrote back the whole form as it was at
  // opening would undo it.
  await client.updateForm({ localReference, form: { displayName: "Renamed" } });
  setPlaceholder("first");
  await expect.poll(() => placeholderOf(localReference)).toBe("first");
  // Now the schema changes too. `title` stays in it, so its control is still there for the second
  // change, while `more` is what a stale copy would lose.
  await client.updateForm({
    localReference,
    form: { schema: definitionOf({ title: text(), more: text() }) },
  });
  setPlaceholder("second");
  await expect.poll(() => placeholderOf(localReference)).toBe("second");
  expect(await draftOf(localReference)).toMatchObject({
    displayName: "Renamed",
    content: { schema: { properties: { more: {} } } },
  });
});

test("looking at a translation leaves nothing to save", async () => {
  const afterAutoSaveCallback = vi.fn();
  const { client, host, inHost, create, draftOf, setPlaceholder } = setUp({
    baseUrl: "http://forms.test",
    designConfig: { afterAutoSaveCallback },
    // Plays the service by sending the request's own body back with an id added, or just the id
    // where there is no body.
    request: async (_url, { body } = {}) => Response.json({ ...JSON.parse(`${body ?? "{}"}`), id: "saved" }),
  });
  const localReference = await create();
  // Saving first clears the unsaved state. A draft that had never been saved couldn't show whether
  // the locale switch alone marks it as changed.
  await client.saveForm({ localReference });
  await client.editForm({ ...inHost, localReference });
  // Other designers would open in the same locale.
  onTestFinished(() => host.querySelector("kzrd-designer")?.context.personalization.remove());
  await client.setDesignerLocale({ ...inHost, locale: "de" });
  // The switch itself is written to the draft. Waiting for that keeps the next check from passing
  // merely because nothing has been written yet.
  await expect.poll(() => draftOf(localReference)).toMatchObject({ currentLocale: "de" });
  expect((await draftOf(localReference)).hasUnsavedChanges).toBe(false);
  // The counterpart: a real edit, made in `de`, does count as unsaved.
  setPlaceholder("Titel");
  await expect.poll(() => draftOf(localReference)).toMatchObject({ hasUnsavedChanges: true });
  // The list holds the calls since the start, so its single entry also shows that switching the
  // locale reported no automatic save. A second argument would be an error message.
  await expect.poll(() => afterAutoSaveCallback.mock.calls).toEqual([[localReference]]);
  // In a new form, the first texts are no translation.
  const shown = () =>
    host.querySelector("kzrd-designer")?.context.formClientAPIService.getCurrentFormLocale();
  // The designer was last in `de`. Both new forms must open in `en` all the same, whether their
  // current locale is unset or is `en` itself.
  for (const [currentLocale, locale] of [
    [undefined, "en"],
    ["en", "en"],
  ]) {
    const created = await client.createForm({ ...newForm(newId()), currentLocale });
    await client.editForm({ ...inHost, localReference: created });
    expect(shown()).toBe(locale);
  }
  // Nor are those that somebody else changes in a form of another default language.
  const settings = { defaultLocale: "de", currentLocale: "en" };
  const schemaWithGrid = definitionOf(
    { lines: grid("lines") },
    { defaultLocale: "de", additionalSchemas: [{ $id: "lines", properties: { title: text() } }] },
  );
  const german = await client.createForm({ ...newForm(newId(), schemaWithGrid), ...settings });
  // The round trip through export and import turns the new form into a received one, which is the
  // case at stake from here on. `saveForm: false` keeps it a local draft.
  const form = await client.exportForm({ localReference: german });
  const received = await client.importForm({ form, saveForm: false });
  await client.editForm({ ...inHost, localReference: received });
  // The form asks for `en` as its current locale, yet the designer shows its default, `de`.
  expect(shown()).toBe("de");
  const schema = definitionOf({ title: text(), more: text() });
  // The schema changes from outside while the designer is open, and that must not switch the
  // locale shown either.
  await client.updateForm({ localReference: received, form: { schema } });
  expect(shown()).toBe("de");
});

test("a reload asks while text is being typed, which is in the draft once its field or the designer is left", async () => {
  const { client, host, inHost, create, draftOf } = setUp();
  const localReference = await create();
  await client.editForm({ ...inHost, localReference });
  // `dispatchEvent` returns false when a listener has called `preventDefault`, which works only on
  // a cancelable event. So true here means that the page would ask before it reloads.
  const isHeldBack = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  // One entry for each control in the draft, undefined for those without a grid. That is why the
  // checks look for a number anywhere in the list.
  const columnCounts = async () =>
    (await draftOf(localReference)).content.design?.controls.map(
      ({ data }) => data.runtime.grid?.numberOfColumns,
    );
  const focusField = () => host.querySelector("kzrd-designer")?.propertiesWindow?.focusOnFirstElement();
  await focusField();
  // Selecting everything first makes the typed digit replace the old value instead of being added
  // to it.
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}3");
  // The field still has the focus, so the draft must not know the 3 yet; the blur that follows
  // hands it over.
  expect(await columnCounts()).not.toContain(3);
  getFocusedElement()?.blur();
  expect(await columnCounts()).toContain(3);
  await focusField();
  // Focus alone holds nothing back. Only the typing in the next step does.
  expect(isHeldBack()).toBe(false);
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}5");
  expect(isHeldBack()).toBe(true);
  // The 5 gives way to 7 without the field being left, so disposal has to pick up the 7 from a
  // field that is still focused.
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}7");
  await client.disposeDesigner(inHost);
  await expect.poll(columnCounts).toContain(7);
});

test("a failed write is reported, and its changes can still be exported and stored", async () => {
  const afterAutoSaveCallback = vi.fn();
  const { client, inHost, create, placeholderOf, setPlaceholder } = setUp({
    designConfig: { afterAutoSaveCallback },
  });
  const localReference = await create();
  await client.editForm({ ...inHost, localReference });
  // Only the first `put` throws; later ones reach the real method again. The spy sits on the
  // prototype and thus catches any object store. It is set after the form has opened, so that the
  // write it hits is the one for the design change.
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementationOnce(() => {
    throw new Error("The disk is full");
  });
  onTestFinished(() => put.mockRestore());
  setPlaceholder("kept");
  // With a second argument the same callback reports a failure. An automatic save that worked
  // passes the reference alone.
  await expect.poll(() => afterAutoSaveCallback.mock.calls).toEqual([[localReference, "The disk is full"]]);
  // The store refused the change, yet `getForm` still returns it, so the client must hold on to
  // what it couldn't write.
  expect(await placeholderOf(localReference)).toBe("kept");
  // An update without any change is enough to write what was held back.
  await client.updateForm({ localReference, form: {} });
  // Read through a second client, so that the answer comes from the store and not from what the
  // first client still holds.
  const { data } = await new FormClient().getForm({ localReference });
  expect(boundControls(data).title?.placeholder).toBe("kept");
});

test("without automatic saving only `setForm` stores, and `resetForm` drops what came after", async () => {
  const afterFormDesignChangeCallback = vi.fn();
  const { client, inHost, create, placeholderOf, setPlaceholder } = setUp({
    designConfig: { autoSave: false, formCheckpointCount: 5, afterFormDesignChangeCallback },
  });
  const localReference = await create();
  await client.editForm({ ...inHost, localReference });
  setPlaceholder("set");
  await client.setForm(inHost);
  setPlaceholder("dropped");
  // One event for "set" and one for "dropped". Without this wait, the draft might read "set" only
  // because the second change hadn't arrived yet.
  await expect.poll(() => afterFormDesignChangeCallback).toHaveBeenCalledTimes(2);
  expect(await placeholderOf(localReference)).toBe("set");
  // Storing again right after the reset shows that "dropped" is gone from the designer too: had it
  // survived there, `setForm` would write it to the draft now.
  await client.resetForm(inHost);
  await client.setForm(inHost);
  expect(await placeholderOf(localReference)).toBe("set");

  setPlaceholder("later");
  await client.setForm(inHost);
  const [first] = await client.listCheckpoints({ localReference });
  // Going back to a checkpoint changes the draft at once, with no `setForm` after it. The first
  // one listed holds "set" and outlives the reset, while later checkpoints, such as that for
  // "later", are gone.
  await client.resetForm({ ...inHost, timestamp: first?.timestamp });
  expect(await placeholderOf(localReference)).toBe("set");
  expect(await client.listCheckpoints({ localReference })).toEqual([first]);
});

test("a designer configuration reaches designers and scaffolds, and only another one resets the layout", async () => {
  const { client, host, inHost, create, draftOf } = setUp();
  const properties = { numericInputAlignment: { integer: "start" } };
  // Each call builds a new object with equal contents, so the two calls below differ in identity
  // only. The layout may be reset for the first one and not for the second.
  const configure = () => client.updateAvailableComponents({ designer: { mainWindow: { properties } } });
  // Takes the configuration back, so that it doesn't outlast this test.
  onTestFinished(() => client.updateAvailableComponents({}));
  await client.editForm({ ...inHost, localReference: await create() });
  const designer = host.querySelector("kzrd-designer");
  if (!designer) throw new Error("No designer");
  const reset = vi.spyOn(designer, "resetPersonalization");
  await configure();
  await configure();
  expect(reset).toHaveBeenCalledOnce();
  // Created after the configuration, so the control that is scaffolded for the integer field must
  // carry its alignment. The designer that was open before must offer the same, which the next
  // lookup checks.
  const { count } = boundControls(await draftOf(await create(definitionOf({ count: { type: "integer" } }))));
  const offered = designer.context.availableComponents.getConfigFromAvailableComponents(
    "text-box",
    "integer",
  );
  expect([count?.input?.alignment, offered?.runtime.input?.alignment]).toEqual(["start", "start"]);
});

/**
 * "too long" breaks two rules of `title` at once: its 8 characters exceed the 5 allowed, and the
 * expression refuses exactly that text. "short", with 5 characters, meets both. The German texts
 * cover the label and the message, so a switch of locale shows in either.
 */
const order = definitionOf(
  {
    title: text({
      title: "Title",
      maxLength: 5,
      qvExpressions: {
        constraints: { brief: { type: "feel", expression: '? != "too long"' } },
        message: "is wordy",
      },
    }),
    count: { type: "integer", default: 2 },
    lines: grid("line"),
  },
  {
    additionalSchemas: [{ $id: "line", type: "object", properties: { code: text({ default: "new" }) } }],
    localizations: {
      de: {
        schema: { properties: { title: { title: "Titel", qvExpressions: { message: "ist wortreich" } } } },
      },
    },
  },
);

test("a rendered form takes entries and data, and keeps them in another locale", async () => {
  const { client, inHost, create } = setUp();
  const read = () => client.getFormData({ ...inHost, keepMaskedValues: false });
  // Data given at the start may have a key that the schema lacks, here `foreign`. `setFormData`
  // further down rejects such a key.
  await client.renderForm({ ...inHost, localReference: await create(order), formData: { foreign: 1 } });
  await page.getByRole("textbox", { name: "Title" }).fill("too long");
  // Leaving the field completes the entry.
  await userEvent.tab();
  await page.getByRole("button", { name: /^Add/ }).click();
  // Nobody entered `count` or `code`: the 2 and the "new" of the added row are schema defaults.
  // The two problems are the two rules that `title` breaks.
  await expect.poll(read).toMatchObject({
    formData: { title: "too long", count: 2, lines: [{ code: "new" }] },
    problems: [{ propertyPath: "/title" }, { propertyPath: "/title", isMissingField: false }],
  });
  // The unknown `other` makes the whole call fail. The valid `count: 9` beside it isn't taken
  // either, as the later read still finds 2.
  await expect(client.setFormData({ ...inHost, formData: { count: 9, other: 1 } })).rejects.toThrow(
    "no matching property",
  );
  await expect.element(page.getByText(/is wordy/)).toBeVisible();
  // The message on display must change its language by itself, without a new entry or another
  // read.
  await client.setRuntimeLocale({ ...inHost, locale: "de" });
  await expect.element(page.getByText(/ist wortreich/)).toBeVisible();
  await client.setFormData({ ...inHost, formData: { title: "short" } });
  // `de-AT` isn't supported, so by the rule of `findSupportedLocale` its language `de` is used,
  // and the label stays "Titel".
  await client.setRuntimeLocale({ ...inHost, locale: "de-AT" });
  await expect.element(page.getByRole("textbox", { name: "Titel" })).toHaveValue("short");
  expect(await read()).toMatchObject({ formData: { count: 2 }, problems: [] });

  // With `keepCurrentFormData: false` the new data replaces the old instead of being merged into
  // it. `title` and `count` vanish, no default fills in, and the grid reads as an empty list.
  await client.setFormData({ ...inHost, formData: {}, keepCurrentFormData: false });
  expect((await read()).formData).toEqual({ lines: [] });
  // Now schema defaults count, so `count` is 2 again. `lines` stays empty, since a default inside
  // a row needs a row first.
  await client.setFormData({ ...inHost, formData: {}, ignoreSchemaDefaults: false });
  expect((await read()).formData).toEqual({ count: 2, lines: [] });
});

test("forms read numbers and dates each as in its own region", async () => {
  const english = setUp();
  const british = setUp();
  const german = setUp();
  const schema = definitionOf({
    amount: { type: "number", title: "Amount" },
    due: { type: "string", title: "Due", qvFormat: { dataType: "date" } },
  });
  // The three forms are in the page at the same time and get their region in three ways: none
  // given, `locale` at rendering, and a switch afterwards. Formatting state shared between them
  // would show up in the entries below.
  await english.client.renderForm({ ...english.inHost, localReference: await english.create(schema) });
  const inBritain = { ...british.inHost, localReference: await british.create(schema), locale: "en-GB" };
  await british.client.renderForm(inBritain);
  const localReference = await german.create(schema);
  await german.client.renderForm({ ...german.inHost, localReference });
  await german.client.setRuntimeLocale({ ...german.inHost, locale: "de" });
  const enter = async ({ client, host, inHost }: typeof english, amount: string, due: string) => {
    // All three forms have the same labels, so the search has to stay within one host.
    const form = page.elementLocator(host);
    await form.getByLabelText("Amount").fill(amount);
    await form.getByLabelText("Due").fill(due);
    await userEvent.tab();
    return (await client.getFormData({ ...inHost, keepMaskedValues: false })).formData;
  };
  // The date is compared by its beginning only, which leaves the time part open.
  const entered = { amount: 1234.5, due: expect.stringMatching(/^2024-05-06/) };
  // The three entries mean the same number and day, 6 May 2024: month first here, day first in the
  // other two. The comma groups thousands in "1,234.5" but is the decimal sign in "1234,5".
  // Polling repeats the entry as well as the read, which does no harm because `fill` replaces the
  // old text.
  await expect.poll(() => enter(english, "1234.5", "5/6/2024")).toEqual(entered);
  await expect.poll(() => enter(british, "1,234.5", "06/05/2024")).toEqual(entered);
  await expect.poll(() => enter(german, "1234,5", "6.5.2024")).toEqual(entered);
  // Six decimal places must still be on display after the field is left, rather than be rounded to
  // fewer.
  await enter(german, "52,520008", "6.5.2024");
  await expect.element(page.elementLocator(german.host).getByLabelText("Amount")).toHaveValue("52,520008");
});

test("what is being typed counts when the form is read, locked, shown anew or taken away", async () => {
  const afterFormDataChangeCallback = vi.fn();
  const { client, inHost, create } = setUp({ runtimeConfig: { afterFormDataChangeCallback } });
  const combo = text({ enum: ["red", "green"], qvFormat: { presentationType: "combobox" } });
  const schema = definitionOf({ rate: { type: "number" }, name: text(), other: combo });
  const localReference = await create(schema);
  await client.renderForm({ ...inHost, localReference });
  const read = async () => (await client.getFormData({ ...inHost, keepMaskedValues: true })).formData;
  const [rate, name, other] = [/rate/, /name/, /other/].map((label) => page.getByLabelText(label).first());
  await rate?.click();
  // Stops in the middle of a number. Reading gives 12 but must leave the text alone: were the
  // field rewritten to "12", the 5 typed next would make it 125 and not 12.5.
  await userEvent.keyboard("12.");
  expect(await read()).toEqual({ rate: 12 });
  await userEvent.keyboard("5");
  expect(await read()).toEqual({ rate: 12.5 });
  await other?.click();
  // A combobox also takes text outside its `enum`, and it counts before the field is left.
  await userEvent.keyboard("blue");
  expect(await read()).toEqual({ rate: 12.5, other: "blue" });

  await name?.click();
  await userEvent.keyboard("Ada");
  // Locking comes while "Ada" is still being typed, and must neither drop the text nor show the
  // field as it was before.
  await client.setFormDisabled({ ...inHost, isDisabled: true });
  await expect.element(name as never).toHaveValue("Ada");
  await client.setFormDisabled({ ...inHost, isDisabled: false });
  await name?.click();
  await userEvent.keyboard(" L");
  // The change of locale shows the form anew, again in the middle of typing.
  await client.setRuntimeLocale({ ...inHost, locale: "de" });
  await expect.element(name as never).toHaveValue("Ada L");
  await name?.click();
  await userEvent.keyboard(".");
  // Disposal must report the pending entry before the form is gone. The callback gets the
  // reference, the property, the old value and the new one, so the last call goes from "Ada L" to
  // "Ada L.".
  await client.disposeRuntime(inHost);
  expect(afterFormDataChangeCallback).toHaveBeenLastCalledWith(localReference, "name", "Ada L", "Ada L.");
});

test("a form that is read shows no error in the field that is being typed in, until that is left", async () => {
  const { client, host, inHost, create } = setUp();
  const day = { type: "string", qvFormat: { dataType: "date" } };
  const schema = definitionOf({ due: day, count: { type: "integer" }, name: text() });
  await client.renderForm({ ...inHost, localReference: await create(schema) });
  // The marks of `due` and `count`, in that order, as the page exposes them to assistive
  // technology.
  const errors = () =>
    ["due", "count"].map((label) => page.getByLabelText(new RegExp(label)).first().element().ariaInvalid);
  const read = () => client.getFormData({ ...inHost, keepMaskedValues: true });
  await page.getByLabelText(/due/).first().click();
  await userEvent.keyboard("5/");
  // "5/" is no date yet. The reader gets the raw text with its problem, while the field itself
  // stays unmarked, because somebody is still typing in it.
  expect(await read()).toMatchObject({ formData: { due: "5/" }, problems: [{ propertyPath: "/due" }] });
  expect(errors()).toEqual(["false", "false"]);
  // Clicking into `count` leaves `due`, and only now is `due` marked.
  await page.getByLabelText(/count/).first().click();
  await expect.poll(errors).toEqual(["true", "false"]);
  await userEvent.keyboard("1.5");
  // 1.5 is no integer, so it comes back as the text that was typed. The field isn't marked for
  // that yet.
  expect(await read()).toMatchObject({ formData: { count: "1.5" } });
  expect(errors()).toEqual(["true", "false"]);
  // Asking for the error ends the wait as well: `count` gets its mark without a click elsewhere.
  host.querySelector("qz5mc-form-control")?.focusError();
  await expect.poll(errors).toEqual(["true", "true"]);
});

test("fields that no control shows are told apart, and actions reach the forms of a draft", async () => {
  const { client, inHost, create } = setUp();
  const localReference = await create();
  const schema = definitionOf({ title: text(), unseen: text({ maxLength: 1 }) });
  // Only the schema is replaced. The design keeps its control for `title` and gets none for
  // `unseen`.
  await client.updateForm({ localReference, form: { schema } });
  await client.renderForm({ ...inHost, localReference, formData: { unseen: "long" } });
  const read = (flags: object) => client.getFormData({ ...inHost, keepMaskedValues: true, ...flags });
  expect(await client.getIncludedFields({ localReference })).toMatchObject({
    includedFields: [{ propertyName: "title" }],
  });
  // "long" has 4 characters where 1 is allowed. The flag tells the caller that no control shows
  // this field, so the user can't correct it.
  expect((await read({})).problems).toMatchObject([{ isMissingField: true }]);
  // The two flags differ in what they leave out: this one drops the problem but keeps the value,
  // the next drops the value and its problem with it.
  expect(await read({ validateMissingFields: false })).toEqual({
    formData: { unseen: "long" },
    problems: [],
  });
  expect(await read({ keepMissingFields: false })).toEqual({ formData: {}, problems: [] });

  // Addressed by the draft instead of a host, so the action has to find the form that is rendered
  // from it.
  await client.dispatchFormAction({
    localReference,
    type: "validate",
    propertyPath: "title",
    errorMessage: "is taken",
  });
  await expect.element(page.getByText("is taken").first()).toBeInTheDocument();
  await client.setFormDisabled({ ...inHost, isDisabled: true });
  await expect.element(page.getByRole("textbox")).toBeDisabled();
  await client.disposeRuntime(inHost);
  await expect(read({})).rejects.toThrow("No form runtime client found");
});

test("a hidden column that a grid's users can't make visible never blocks its rows", async () => {
  const request = async () => Response.json({ definitions: [] });
  const { client, inHost, create } = setUp({ baseUrl: "/", request });
  // The rows below come without the required `code`, which makes one problem as long as that rule
  // applies.
  const rows = { $id: "lines", properties: { title: text(), code: text() }, required: ["code"] };
  const localReference = await create(definitionOf({ lines: grid("lines") }, { additionalSchemas: [rows] }));
  const form = await client.exportForm({ localReference });
  const { lines, "lines.code": code } = boundControls(form.data);
  const flags = { keepMaskedValues: true, validateMissingFields: false };
  // Hidden, may be shown by users, expected problems. The missing `code` is let off only if the
  // column is hidden and can't be brought back; a hidden column that users can show still counts.
  for (const [isHidden, allowShowHideColumns, count] of [
    [false, false, 1],
    [true, false, 0],
    [true, true, 1],
  ] as const) {
    // Changes the exported form in place. Each round sets both flags, so nothing is left from the
    // round before.
    Object.assign(code ?? {}, { isHidden });
    Object.assign(lines?.table ?? {}, { allowShowHideColumns });
    // A new name and a new draft for each round, while the host is used again.
    const shown = await client.importForm({ form, name: newId(), saveForm: false });
    await client.renderForm({ ...inHost, localReference: shown, formData: { lines: [{ title: "Door" }] } });
    expect((await client.getFormData({ ...inHost, ...flags })).problems).toHaveLength(count);
  }
});

test("a file is a problem of the data until its upload has succeeded", async () => {
  let [finish, fail] = [() => {}, () => {}];
  // Each upload replaces `finish` and `fail` with those of its own promise. They must therefore be
  // called only after the upload in question has started; before the first one they do nothing.
  const upload = vi.fn(() => new Promise<void>((resolve, reject) => ([finish, fail] = [resolve, reject])));
  const request = async () => Response.json({ definitions: [] });
  const { client, host, inHost, create } = setUp({
    baseUrl: "/",
    request,
    runtimeConfig: { uploadAdapter: { upload } },
  });
  const form = await client.exportForm({ localReference: await create() });
  // The last control of the new form becomes an upload control. The schema of `title` has to
  // follow and become an array, because the value is a list of files.
  const control = form.data.content.design?.controls.at(-1)?.data;
  Object.assign(control?.runtime ?? {}, {
    type: "upload",
    fileUpload: { presets: ["documents"], maxFileSize: 1 },
  });
  form.data.content.schema = { type: "object", properties: { title: { type: "array" } } };
  await client.renderForm({ ...inHost, localReference: await client.importForm({ form, saveForm: false }) });
  const element = host.querySelector("qz5mc-form-control")?.getComponentModel(control?.id ?? "");
  // The file input sits in the component's shadow root and is looked up there directly.
  await userEvent.upload(
    element?.shadowRoot?.querySelector("input[type=file]") as HTMLElement,
    new File(["x"], "a.txt"),
  );
  const read = () => client.getFormData({ ...inHost, keepMaskedValues: true });
  // Until the adapter has been called, `fail` is still the empty function and would settle
  // nothing.
  await expect.poll(() => upload).toHaveBeenCalled();
  expect((await read()).problems).toMatchObject([{ keyword: "upload", message: "is still being uploaded" }]);
  fail();
  await expect.poll(read).toMatchObject({ problems: [{ message: "has a file that wasn't uploaded" }] });
  await page.getByRole("button", { name: "Retry a.txt" }).click();
  // The retry brings a new promise. Calling `finish` before that would resolve the one that has
  // already failed.
  await expect.poll(() => upload).toHaveBeenCalledTimes(2);
  finish();
  await expect.poll(read).toMatchObject({ formData: { title: [{ name: "a.txt" }] }, problems: [] });
  // One file is there already, so a second is turned down, and that is a problem of the data until
  // it is cleared.
  await userEvent.upload(
    element?.shadowRoot?.querySelector("input[type=file]") as HTMLElement,
    new File(["x"], "b.txt"),
  );
  expect((await read()).problems).toMatchObject([{ keyword: "uploadCount", message: "takes no more files" }]);
  await client.dispatchFormAction({ ...inHost, type: "clearErrors", propertyPath: "title" });
  // Unlike `b.txt`, this refused file leaves no problem in the data. It is merely listed by name.
  await userEvent.upload(
    element?.shadowRoot?.querySelector("input[type=file]") as HTMLElement,
    new File(["x"], "c.heic"),
  );
  expect(await read()).toMatchObject({ problems: [], refusedFiles: ["c.heic"] });
});

test("a host that is asked for options can read the form's data for them, also while it sets data", async () => {
  // Uses `client` and `inHost`, which are declared further down. That works because it runs only
  // once the form is being rendered.
  const read = async () => (await client.getFormData({ ...inHost, keepMaskedValues: true })).formData;
  // Reading the data from within the callback must not wait for the rendering or the `setFormData`
  // that is itself waiting for the callback, or neither would finish.
  const beforeOpenDropdownInterceptor = vi.fn(read);
  const { client, inHost, create } = setUp({ runtimeConfig: { beforeOpenDropdownInterceptor } });
  const kind = text({ qvOptions: [{ value: "a", text: "A" }] });
  await client.renderForm({ ...inHost, localReference: await create(definitionOf({ kind })) });
  await expect.poll(() => beforeOpenDropdownInterceptor.mock.settledResults[0]?.value).toEqual({});
  await client.setFormData({ ...inHost, formData: { kind: "a" } });
  // The last call already sees the new value, so the data is in place before the options are asked
  // for.
  expect(beforeOpenDropdownInterceptor.mock.settledResults.at(-1)?.value).toEqual({ kind: "a" });
});

test("a heading list gets the host's facets", async () => {
  const facets = [{ title: "Kind", propertyName: "kind", type: "multi" as const, options: [] }];
  const request = async () => Response.json({ definitions: [] });
  const { client, host, inHost, create } = setUp({
    baseUrl: "/",
    request,
    runtimeConfig: {
      async getFacets() {
        // The host reads the form while it is still being rendered. If that read waited for the
        // rendering to end, `renderForm` would never resolve.
        await client.getFormData({ ...inHost, keepMaskedValues: true });
        return facets;
      },
    },
  });
  const form = await client.exportForm({ localReference: await create() });
  const list = form.data.content.design?.controls.at(-1)?.data;
  Object.assign(list?.runtime ?? {}, { type: "ul-list", allowFacetedFiltering: true });
  await client.renderForm({ ...inHost, localReference: await client.importForm({ form, saveForm: false }) });
  const element = host.querySelector("qz5mc-form-control")?.getComponentModel(list?.id ?? "");
  // Checked without polling: the facets are in place once `renderForm` has resolved.
  expect((element as HeadingList).facets).toEqual(facets);
});

test("a form through which somebody only passes with Tab still has its initial data", async () => {
  const { client, host, inHost, create } = setUp();
  // Most fields below are texts that differ only in their format, so this takes the format first
  // and other keywords, such as `enum`, after it.
  const formatted = (qvFormat: JsonSchema["qvFormat"], more?: JsonSchema) => text({ qvFormat, ...more });
  const colors = { items: text({ enum: ["red", "green"] }) };
  // One property for each kind of field, because each could rewrite its value in its own way when
  // it loses the focus.
  const properties = {
    name: text({ default: "Ann" }),
    count: { type: "integer" },
    rate: { type: "number" },
    big: formatted({ dataType: "bigint" }),
    price: formatted({ dataType: "currency", currencyCode: "EUR" }),
    exact: formatted({ dataType: "decimal", precision: 12, scale: 4 }),
    day: formatted({ dataType: "date" }),
    moment: formatted({ dataType: "datetime" }),
    urgent: { type: "boolean" },
    notify: { type: "boolean", qvFormat: { presentationType: "toggleswitch" } },
    color: text({ enum: ["red", "green"] }),
    shade: formatted({ presentationType: "radiogroup" }, { enum: ["red", "green"] }),
    other: formatted({ presentationType: "combobox" }, { enum: ["red", "green"] }),
    tags: { type: "array", ...colors, qvFormat: { presentationType: "multiselect" } },
    boxes: { type: "array", ...colors, qvFormat: { presentationType: "checkboxgroup" } },
    lines: { type: "array", items: text(), qvFormat: { repeating: true } },
    notes: formatted({ presentationType: "textarea" }),
    letter: formatted({ presentationType: "richtext" }),
    person: formatted({ dataType: "user" }),
    address: { type: "object", properties: { city: text(), country: text({ default: "DE" }) } },
    parts: grid("row"),
    empty: grid("row"),
  };
  const additionalSchemas = [{ $id: "row", properties: { part: text(), amount: { type: "number" } } }];
  const localReference = await create(definitionOf(properties, { additionalSchemas }));
  // Many values are deliberately not in the form a field would produce: a number as text with a
  // trailing zero, a date with a time, a choice outside its `enum`, Windows line ends, uppercase
  // tags, an unknown key in a row. `name` is left out and gets its default.
  const formData = {
    count: "5",
    rate: "1.50",
    big: 12,
    price: 1200.5,
    exact: "0.50",
    day: "2025-07-31T00:00:00Z",
    moment: "2025-07-31T10:00:00+02:00",
    urgent: "true",
    color: "blue",
    shade: "red",
    other: "blue",
    tags: ["red", "blue"],
    boxes: ["green"],
    lines: ["a"],
    notes: "a\r\nb",
    letter: "<B>Hello</B><br>you",
    person: "ann",
    address: { city: "Bonn" },
    parts: [{ part: "Door", amount: "3.0", price: 1 }],
  };
  await client.renderForm({ ...inHost, localReference, formData });
  await expect.element(page.getByRole("textbox", { name: "notes" })).toBeVisible();
  await page.getByRole("textbox", { name: "name" }).click();
  // One Tab for each property, beginning at the first field, with nothing typed on the way.
  for (const _ of Object.keys(properties)) await userEvent.tab();
  const read = await client.getFormData({ ...inHost, keepMaskedValues: true });
  const { runtimeClient } = client.checkForValidRuntimeClient(host);
  // Compared with the runtime's own initial data and not with `formData`, which lacks defaults
  // such as "Ann".
  expect(read.formData).toEqual(runtimeClient.getInitialFormData());
});
