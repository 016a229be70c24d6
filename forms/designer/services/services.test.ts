/*
 * Exercises the designer's services together, mostly on a context that createTestContext builds
 * around a small form from buildForm. The tests edit through the item manager helper, then compare
 * the form as it would be stored, often with a snapshot taken earlier. Several load the stored
 * form into a second context, which shows what survives saving rather than what is merely held in
 * memory. The later tests check pane options, configuration and templates with little or no
 * editing.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { createFormsValidator, type FormDefinition, FormsCommon } from "#forms/definition";
import { getConfigurationSchemas } from "../schema/index.ts";
import { buildForm, createTestContext, modelSchemaId } from "../testing/forms.ts";
import { ConfigurationManager, type DesignerContext, type PartialConfiguration } from "./index.ts";
import { getPaneOptions } from "./pane-options.ts";
import { createTemplate, readDesignControls } from "./templates.ts";

// Without this the fetch stubbed in the first test would stay in place for the others.
afterEach(() => vi.unstubAllGlobals());

/**
 * The clone makes each result a fixed snapshot, so edits made later can't change what an earlier
 * one is compared with.
 */
const store = (context: DesignerContext) => structuredClone(context.formClientAPIService.setActiveForm());
/**
 * Reads the default text in the design itself, not a translation, and gives undefined for a
 * missing control or label.
 */
const labelIn = (form: FormDefinition | undefined, id: string) =>
  form?.content.design?.controls.find((model) => model.id === id)?.data.runtime.label?.text;

test("a language without a file shows the default language, and without that English", async () => {
  const file = { designer: { collapsePanel: "Einklappen" } };
  // German is the one locale with a file; every other request gets a 404.
  vi.stubGlobal("fetch", async (url: string) =>
    url === "assets/locales/ui-designer.de.json" ? Response.json(file) : new Response("", { status: 404 }),
  );
  const { strings, formClientAPIService: service } = createTestContext();
  // A function, because the texts are looked up afresh after each change of locale.
  const text = () => strings.getLocalisationsForControl("designer").collapsePanel;
  strings.setLocalisationFolder("assets");
  await service.setLocales({ currentLocale: "xx", defaultLocale: "de" });
  expect(text()).toBe("Einklappen");
  // No default locale is given this time, so German no longer stands in and the built-in English
  // shows.
  await service.setLocales({ currentLocale: "yy" });
  expect(text()).toBe("Collapse");
  // There is no file for "de-CH" either, so the texts come from "de". Loading them this way must
  // leave the displayed language alone, which the next line checks.
  expect((await strings.getAdhocLocalisationFile("de-CH")).designer.collapsePanel).toBe("Einklappen");
  expect(text()).toBe("Collapse");
});

test("undo takes a whole transaction back, with added and removed controls and their translations", async () => {
  const localizations = { de: { design: { b: { label: { text: "Bee" } } } } };
  const context = createTestContext(buildForm([{ id: "a" }, { id: "b" }], { localizations }));
  const { itemManagerHelper: helper, availableComponents } = context;
  const first = store(context);
  helper.beginTransaction();
  availableComponents.getControlByType("label").id("c").addModelToItemState();
  // These promises aren't awaited, so the snapshot below also requires that the changes reach the
  // form synchronously.
  void helper.setParentId("c", "grid");
  void helper.removeControl("b");
  void helper.change("runtime.gridChild.gridColumnEnd", 3, "a");
  const second = store(context);
  expect(second?.content.design?.controls.map(({ id }) => id)).toEqual(["canvas", "form", "grid", "a", "c"]);
  // The removed control held the only German text, so the whole locale goes with it.
  expect(second?.content.localizations?.de).toBeUndefined();

  // One undo has to reverse the added control, the new parent, the removal and the changed column
  // together, since all four came after beginTransaction.
  await helper.undo();
  expect(store(context)).toEqual(first);
  expect([helper.canUndo, helper.canRedo]).toEqual([false, true]);
  // What is entered into one of the designer's own forms leaves the history alone.
  helper.addModelToItemState({ id: "search", data: {} });
  // Were this edit recorded, it would come between the undo and the redo, and the redo below could
  // not be relied on to restore the second snapshot.
  await helper.change("text", "x", "search");
  await helper.redo();
  expect(store(context)).toEqual(second);
});

describe("texts by form locale", () => {
  const bound = (id: string) => ({
    id,
    runtime: { propertyPath: id, schemaId: modelSchemaId, label: { text: id } },
  });
  const titles = (title: string) => ({ a: { type: "string", title }, b: { type: "string", title } });
  // The German label of "b" is empty on purpose: an empty translation has to be told apart from a
  // missing one, as "a" has.
  const form = buildForm([bound("a"), bound("b"), { id: "c", runtime: { label: { text: "c" } } }], {
    schema: { $id: modelSchemaId, properties: titles("Title") },
    localizations: {
      de: { schema: { properties: titles("Titel") }, design: { b: { label: { text: "" } } } },
    },
  });
  const labels = ({ itemManagerHelper }: DesignerContext) =>
    ["a", "b", "c"].map((id) => itemManagerHelper.getConfig(id)?.runtime.label?.text);

  test("come from the design, then the schema, then the default locale", async () => {
    const context = createTestContext({ ...form, currentLocale: "de" });
    // "a" has no German label and takes the schema's title, "b" keeps its empty one although the
    // schema offers "Titel", and "c", bound to no property, falls back to its default text.
    expect(labels(context)).toEqual(["Titel", "", "c"]);
    await context.itemManagerHelper.changeFormLocale("en");
    expect(labels(context)).toEqual(["a", "b", "c"]);
  });

  test("a translation is stored beside the default text, and undo takes it back in its own locale", async () => {
    const context = createTestContext({ ...form, currentLocale: "de" });
    const helper = context.itemManagerHelper;
    context.availableComponents.getControlByType("label").id("new").parentId("grid").addModelToItemState();
    await helper.change("runtime.label.text", "Zeh", "c");
    await helper.change("runtime.label.text", "Neu", "new");
    await helper.change("runtime.label.text", "Eins", "a");
    await helper.changeFormLocale("en");
    // The edits were made in German, but English is current now. The undo must therefore switch
    // the form back to German before the old values make sense.
    await helper.undo();
    expect(context.formClientAPIService.getCurrentFormLocale()).toBe("de");
    const stored = store(context);
    // The German texts must not have replaced the defaults, so the added control still has its own
    // "Label".
    expect(["a", "c", "new"].map((id) => labelIn(stored, id))).toEqual(["a", "c", "Label"]);
    const reloaded = createTestContext({ ...(stored as FormDefinition), currentLocale: "de" });
    // "c" shows its default again instead of "Zeh", so the single undo took back its edit too, not
    // just the last one.
    expect(labels(reloaded)).toEqual(["Titel", "", "c"]);
    expect(labelIn(store(reloaded), "c")).toBe("c");
  });

  test("a translated title of a property that only the form has reaches people who fill it in", () => {
    const content = {
      formSchema: { properties: { a: { type: "string", title: "Title" } } },
      localizations: { de: { formSchema: { properties: { a: { title: "Titel" } } } } },
    };
    const control = { id: "a", runtime: { propertyPath: "a", label: { text: "Title" } } };
    const stored = store(createTestContext(buildForm([control], content))) as FormDefinition;
    // The control's text equals the schema's default title, and the German title is stored for the
    // form schema alone, so the translation has to be found through the bound property.
    const design = FormsCommon.generateLocalizedDesign(stored, "de");
    expect(design.controls.at(-1)?.data.runtime.label?.text).toBe("Titel");
  });

  test("a text whose first translation was undone is inherited again", async () => {
    const context = createTestContext({ ...form, currentLocale: "de" });
    const helper = context.itemManagerHelper;
    const before = store(context);
    // "a" inherits its German text from the schema and "c" from the default text, so both ways of
    // inheriting are covered.
    for (const id of ["a", "c"]) {
      await helper.change("runtime.label.text", "Zeh", id, id);
      await helper.undo();
    }
    // Undo must remove the entry, not leave an empty one, which would count as a translation and
    // hide the inherited text.
    expect(store(context)?.content.localizations?.de).toEqual(before?.content.localizations?.de);
    await helper.changeFormLocale("en");
    // Changing the English default shows whether "c" really inherits again: German must follow
    // with "sea".
    await helper.change("runtime.label.text", "sea", "c");
    await helper.changeFormLocale("de");
    expect(labels(context)).toEqual(["Titel", "", "sea"]);
  });
});

test("a date's pattern is that of each locale, and goes when the control shows the default one again", async () => {
  const due = { id: "due", type: "datetime", runtime: { dataType: "date", useDefaultPlaceholder: true } };
  const localizations = { de: { design: { due: { label: { text: "Fällig" } } } } };
  const context = createTestContext(buildForm([due], { localizations }, { currentLocale: "de" }));
  const helper = context.itemManagerHelper;
  const placeholder = () => helper.getConfig("due")?.runtime.placeholder;
  context.formClientAPIService.supportedLocales = ["en", "de", "fr"];
  // Runs before the snapshot so that the baseline already contains the default pattern, which the
  // final comparison needs.
  await helper.updateLocalisableStrings();
  const before = store(context);
  expect(before?.content.design?.controls.at(-1)?.data.runtime.placeholder).toBe("M/D/YYYY");
  helper.beginTransaction();
  await helper.change("runtime.useDefaultPlaceholder", false, "due");
  const german = placeholder();
  await helper.changeFormLocale("en");
  const english = placeholder();
  expect([german, english]).toEqual(["D.M.YYYY", "M/D/YYYY"]);
  const stored = store(context) as FormDefinition;
  // Each locale is checked on a fresh context. French was never current during the edits, yet it
  // must have a pattern of its own, because it is among the supported locales.
  for (const [currentLocale, expected] of Object.entries({ de: german, en: english, fr: "DD/MM/YYYY" })) {
    const reloaded = createTestContext({ ...stored, currentLocale });
    expect(reloaded.itemManagerHelper.getConfig("due")?.runtime.placeholder).toBe(expected);
  }
  helper.beginTransaction();
  await helper.change("runtime.placeholder", "Next Friday", "due");
  // Two transactions were begun, so the first undo takes back the typed text and the second the
  // switch to a custom placeholder.
  for (let step = 0; step < 2; step++) await helper.undo();
  await helper.changeFormLocale("de");
  // Comparing the whole form also catches a pattern left behind in one of the other locales.
  expect(store(context)).toEqual(before);
});

test("a rename to a name in use is refused", async () => {
  const field = (id: string) => ({ id, runtime: { propertyPath: id } });
  const context = createTestContext(buildForm([field("a"), field("b")]));
  const helper = context.itemManagerHelper;
  const control = helper.getConfig("a");
  if (!control) throw new Error("No control");
  expect(await helper.updatePropertyName("b", control, "1")).toBe(false);
  expect(await helper.updatePropertyName("c", control, "2")).toBe(true);
  // The refused rename has changed nothing, and the accepted one puts "c" in the place of "a",
  // ahead of "b", so the order of the properties is kept.
  expect(Object.keys(store(context)?.content.formSchema?.properties ?? {})).toEqual(["c", "b"]);
});

test("a property leaves the model schema only with its last control", async () => {
  const runtime = { propertyPath: "x", required: true };
  const context = createTestContext(
    buildForm([
      { id: "a", runtime },
      { id: "b", runtime },
    ]),
  );
  const helper = context.itemManagerHelper;
  const models = helper.getAllModelsThatHasSamePropertyPath("x");
  const declared = [];
  for (const model of models) helper.addPropertyToModelSchema(model);
  for (const model of models) {
    // The control goes first, so that only the remaining controls count when the schema is asked
    // to drop the property.
    await helper.removeControl(model.id);
    helper.removePropertyFromModelSchema(model);
    const { properties, required } = store(context)?.content.schema ?? {};
    declared.push([properties?.x?.type, required]);
  }
  // After the first removal "b" still uses "x", so its type and its required entry stay. After the
  // second both are gone, and the required list is empty rather than absent.
  expect(declared).toEqual([
    ["string", ["x"]],
    [undefined, []],
  ]);
});

// Each row gives a control type, its data type, a pane path, an option's value and whether that
// option is offered.
test.each([
  ["check-box", "", "runtime.label.position", "row-reverse", true],
  ["text-box", "string", "runtime.label.position", "row-reverse", false],
  ["text-box", "string", "runtime.autoCompleteToken", "address-line1", true],
  ["text-box", "integer", "runtime.autoCompleteToken", "email", false],
  ["text-area", "", "runtime.autoCompleteToken", "street-address", true],
])("%s %s: %s offers %s: %s", (type, dataType, path, value, isOffered) => {
  const context = createTestContext();
  const control = context.availableComponents.getControlByType(type, dataType).getConfig();
  // A path without special options would give undefined, which fails the rows expecting false as
  // well.
  expect(getPaneOptions(context, path, control)?.some((option) => option.value === value)).toBe(isOffered);
});

describe("configuration", () => {
  const on = { shown: true, supported: true };
  const off = { shown: false, supported: true };

  // A control is shown if its own switches or those of the data type are on: the first row passes
  // through "date" alone, the third in spite of it. The last two rows show that the text "true"
  // doesn't count as true and that both switches are needed.
  test.each([
    [{ ...off, date: on }, "date", true],
    [{ ...off, date: on }, "dateTime", false],
    [{ ...on, date: off }, "date", true],
    [{ shown: "true", supported: true }, "date", false],
    [{ shown: true }, "date", false],
  ])("the entry %j offers %s: %s", (entry, dataType, isShown) => {
    const manager = new ConfigurationManager();
    const controls = { datetime: entry, unknown: on };
    manager.setConfiguration({
      designer: { mainWindow: { controlPalette: { controls } } },
    } as PartialConfiguration);
    expect(manager.isControlToBeShown("datetime", dataType)).toBe(isShown);
    // Switching on an unknown control doesn't make it appear, while a known one that the
    // configuration leaves out is shown.
    expect([manager.isControlToBeShown("unknown"), manager.isControlToBeShown("label")]).toEqual([
      false,
      true,
    ]);
  });

  test("the schemas accept the default and refuse a misspelled switch", () => {
    const [schema = {}, ...others] = getConfigurationSchemas();
    const validator = createFormsValidator(schema, others);
    expect(validator.validate({ ...new ConfigurationManager().getConfiguration() })).toEqual([]);
    // A name the schema doesn't know must give an error instead of being ignored.
    expect(
      validator.validate({ designer: { mainWindow: { toolbar: { undo: { shown: true } } } } }),
    ).not.toEqual([]);
  });
});

test("a design's JSON text gives a template of its controls, and other text gives none", () => {
  const form = buildForm([
    { id: "box", type: "h-flex" },
    { id: "inner", parentId: "box" },
  ]);
  // The parent of "box" is the form's grid, which reading leaves out, so "box" gets an empty
  // parent id and becomes the root; "inner" keeps its parent.
  const template = createTemplate("Box", "", readDesignControls(JSON.stringify(form.content.design)) ?? []);
  expect(template).toMatchObject({ rootElementId: "box", rootElementType: "h-flex" });
  expect(template.models.map(({ data }) => data.runtime.parentId)).toEqual(["", "box"]);
  // Here the list lies deeper, at data.content.design.controls. Exactly two controls means that
  // canvas, container and grid were dropped.
  expect(readDesignControls(JSON.stringify({ data: form }))).toHaveLength(2);
  // In turn: broken JSON, a control without a type, and a form that has nothing but its frame.
  for (const text of ["{", '{"controls":[{"data":{"id":"a"}}]}', JSON.stringify(buildForm())])
    expect(readDesignControls(text)).toBeUndefined();
});
