/*
 * Mounts a designer on a small form in a real browser, works its properties window as a user or a
 * host would, and checks what is stored, shown or reported. `mount` merges the mounted designer
 * with the helpers of `drive`, which look fields up afresh on each call, because an edit may
 * change the panes. A test selects controls first, then edits through `set` or `type`, and both of
 * these wait for the window to update before they return. Results are read from the stored form,
 * from the list `changes`, or from `getRuntimeForm`, which turns the design into a comparable
 * string.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ComponentMapper, type ControlElement } from "#forms/controls";
import { ComponentType, ExportJsonToRuntime, FormsCommon, getNestedProperty } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { createDesignerContext, type FormsDesigner } from "../index.ts";
import { doesControlSupportsHaveSchemaBackingProperty } from "../schema/index.ts";
import { SCHEMA_ITEM_ID } from "../services/index.ts";
import { buildForm, type ControlSpec, modelSchemaId } from "../testing/forms.ts";
import { findAllDeep, findDeep, mountDesigner, settle } from "../testing/mount-designer.ts";
import { boundControl, configOf, findProblems, storedForm } from "../testing/properties.ts";

/** Drives the properties window of a designer. A path of the field pane goes by its last segment. */
function drive(designer: FormsDesigner) {
  const { componentRegister: register } = designer.context;
  const panel = designer.propertiesWindow as NonNullable<FormsDesigner["propertiesWindow"]>;
  // Settings of the schema lose their prefix and are called `default` or `required`, while
  // `runtime.` and `designer.` paths stay whole.
  const keyOf = ({ config }: ControlElement) => config.propertyPath.replace(`${SCHEMA_ITEM_ID}.`, "");
  // Headings, notes and buttons have an empty property path and drop out here, as do hidden fields
  // and those within a repeated entry.
  const fields = () =>
    findAllDeep<ControlElement>(panel, "[data-item-id]").filter(
      (field) => field.config.propertyPath && !field.hidden && !field.isInRepeat,
    );
  const field = (path: string) => {
    // Throwing here makes a test fail with the path it asked for, and lets `expect.poll` try again
    // until the field appears.
    const found = fields().find((field) => keyOf(field) === path);
    if (!found) throw new Error(`The panes have no field ${path}`);
    return found;
  };
  // The update comes after `settle`, so that it works on the state that the last edit has led to.
  const shown = async () => {
    await settle();
    await panel.updatePropertiesWindow();
  };
  return {
    panel,
    field,
    shown,
    // A path that two fields share is listed once, at the place of the first.
    paths: () => [...new Set(fields().map(keyOf))],
    input: (path: string) => findDeep<HTMLInputElement>(field(path), "input"),
    // Replaces the selection instead of adding to it. An id for which the register has no
    // component is registered with a detached `div`, so that it can still be selected.
    async select(...ids: string[]) {
      register.unregisterAllFocusElements();
      for (const id of ids)
        register.registerFocusElement(
          register.getComponentModelById(id) ?? document.createElement("div"),
          id,
        );
      await shown();
    },
    // Hands the value to the field as a message, without its input. This works for field types
    // that can't be typed into, and keeps the value's own type.
    async set(path: string, value: unknown) {
      await field(path).sendMessage({ event: "change", value });
      await shown();
    },
    // Goes through the real input. The Tab key takes the focus away, which is what commits the
    // text, so this is the way to test how typed text is checked.
    async type(path: string, text: string) {
      await userEvent.fill(findDeep(field(path), "input"), text);
      await userEvent.tab();
      await shown();
    },
  };
}

async function mount(...args: Parameters<typeof mountDesigner>) {
  const mounted = await mountDesigner(...args);
  return { ...mounted, ...drive(mounted.designer) };
}

/** What a running form gets: of each control only the keys that it reads, and the schemas. */
function getRuntimeForm({ context }: FormsDesigner): string {
  // Walks the tree of controls from the root down. Each definition is merged into a new element of
  // its own type, so the result holds the element's defaults as well as the design's settings.
  const read = (definition: ControlDefinition): unknown => {
    const tag = new ComponentMapper().getTagNameForType(definition.type) ?? "qz5mc-text-area";
    const config = (document.createElement(tag) as ControlElement).mergeConfigs(definition);
    // A table keeps its controls under `columns`, each wrapped in `controlData`. They are joined
    // to the other children here, so that one recursion covers both.
    const columns = (definition.columns as { controlData: ControlDefinition }[] | undefined) ?? [];
    const children = [...(definition.controls ?? []), ...columns.map(({ controlData }) => controlData)];
    // `JSON.stringify` leaves out a key that is undefined, so the columns don't appear a second
    // time beside `controls`. Hidden children are left out too, which makes hiding a control count
    // as a difference.
    return {
      ...config,
      columns: undefined,
      controls: children.filter(({ isHidden }) => !isHidden).map(read),
    };
  };
  const form = storedForm(context);
  const presets = context.configurationManager.presetsForFileUpload();
  const runtime = ExportJsonToRuntime.convertControlsToRuntime(form.content.design?.controls ?? [], {
    controls: { upload: { presets } },
  });
  // A string lets two states be compared with `toBe`, and stays as it was when the design changes
  // later.
  return JSON.stringify([
    read(runtime.controls?.[0] ?? {}),
    FormsCommon.generateLocalizedSchemaDefinition(form),
  ]);
}

/** A valid value for the field that differs from the present one. */
async function getOtherValue(field: ControlElement): Promise<unknown> {
  // The order of the cases matters: the path is looked at before the data type, since an address
  // or a width needs a text of its own form.
  const { type, dataType, propertyPath, repeating } = field.config;
  const { value } = (await field.getProp(false, false, true)) ?? {};
  if (type === "toggle-switch") return value !== true;
  if (type === "color-select") return "#ff0000";
  if (type === "datetime") return dataType === "date" ? "2024-05-01" : "2024-05-01T10:00:00.000Z";
  if (type === "text-box" || type === "text-area") {
    if (propertyPath.endsWith("Url")) return "https://localhost.test/typed";
    if (/width|Radius/.test(propertyPath)) return "3";
    // A number from 1 to 19 goes up by one, so 4 gives 5. Anything else, such as 200 or an empty
    // field, gives 8.
    const number = Number(value) > 0 && Number(value) < 20 ? Number(value) + 1 : 8;
    // Types such as decimal take their number as a string, so they get "8" where an integer gets
    // 8.
    if (dataType !== "string") return ["integer", "number"].includes(dataType) ? number : String(number);
    return repeating ? ["other"] : "other";
  }
  // The last option that has a value and isn't the present one is taken. Without such an option
  // the result is undefined, or a list holding undefined for a multi-select.
  const { options = [] } = (await field.getOptions()) ?? {};
  const other = options.findLast((option) => option.value && option.value !== value)?.value;
  return type === "multi-select" ? [other] : other;
}

/**
 * `more` may replace the id, type and cell. Its `runtime` is merged last, so it wins over the
 * defaults without removing them. Only types that can be backed by a schema property get the path
 * "it".
 */
const spec = (type: string, dataType?: string, more?: Partial<ControlSpec>): ControlSpec => ({
  id: "it",
  type,
  cell: [1, 1, 3],
  ...more,
  runtime: {
    ...(dataType && { dataType }),
    ...(doesControlSupportsHaveSchemaBackingProperty(type) && { propertyPath: "it" }),
    // Tabs start without a side that a line could be drawn on.
    ...(type === "tabs" && { border: { onTop: true } }),
    ...more?.runtime,
  },
});

const table = spec("table", undefined, { id: "rows", runtime: { propertyPath: "rows" } });
/**
 * One case for each component on offer and its data type, then three selections that need a form
 * of their own. The third entry is the id to select, which is "it" where it is left out.
 */
const selections: [name: string, controls: ControlSpec[], id?: string][] = [
  ...createDesignerContext().availableComponents.components.map(({ runtime }): [string, ControlSpec[]] => [
    `${runtime.type} ${runtime.dataType ?? ""}`,
    [spec(runtime.type, runtime.dataType)],
  ]),
  ["canvas", [], "canvas"],
  ["tab", [spec("tabs", undefined, { id: "tabs" }), { id: "it", type: "form-container", parentId: "tabs" }]],
  [
    "column",
    [table, { id: "it", parentId: "rows", runtime: { dataType: "string", propertyPath: "rows.it" } }],
  ],
];

// Each editable field gets another value. The running form and the stored form must both differ
// from before, and a single undo must bring the running form back.
test.each(selections)(
  "%s: each setting reaches the running form, as one undo step",
  async (name, controls, id = "it") => {
    const urls = [{ url: "https://localhost.test/listed", displayName: "" }];
    const { designer, context, changes, panel, field, paths, select } = await mount(buildForm(controls), {
      configuration: { designer: { mainWindow: { properties: { link: { urls }, iframe: { urls } } } } },
      getDictionaries: () => [{ value: "countries", text: "Countries" }],
    });
    // No layout and no timers: over hundreds of settings they would take most of the time.
    designer.style.display = "none";
    // Takes the place of the helper from `drive` and leaves out `settle`, as does `set` below.
    const shown = () => panel.updatePropertiesWindow();
    const set = (path: string, value: unknown) =>
      field(path).sendMessage({ event: "change", value }).then(shown);
    const helper = context.itemManagerHelper;
    await select(id);
    // Selecting alone must neither change the form nor leave an undo step, or the undo in each
    // round could take back something else.
    expect([changes, helper.canUndo]).toEqual([[], false]);
    expect(paths()).toContain("runtime.displayName");
    const qvOptions = ["a", "b"].map((value) => ({ value, text: value }));
    // Gives the fields that choose among the control's options something to pick. It is an edit
    // itself, so it has to follow the check that nothing has changed.
    if (paths().includes("dictionaryId"))
      await context.formSchemaManager.updateProperty(configOf(context, id), { qvOptions });
    await shown();

    // The data types of a control share most of its settings, which are tried with the first.
    const isVariant = /integer|bigint|numeric|number|decimal|currency|dateTime/.test(name);
    // These paths depend on the data type and are tried for each one. "laceholder" catches both
    // `placeholder` and `useDefaultPlaceholder`.
    const isOwn = /dataType|laceholder|Value$|default|precision|scale|currency/;
    // For a case such as "text-box decimal" the shared settings count as done from the start. For
    // other cases the set starts empty.
    const done = new Set(paths().filter((path) => isVariant && !isOwn.test(path)));
    // Calls itself when a switch has been turned, to try what it opened. The paths are listed once
    // per call. Each round undoes its edit, so a later path of the list can still be found.
    const tryAll = async () => {
      for (const path of paths()) {
        const { config, isEditable } = field(path);
        if (done.has(path) || !isEditable || config.type === "font" || config.type === "border-picker")
          continue;
        // Marked before the nested call, which would otherwise turn the same switch again without
        // end. A field that was skipped as not editable stays unmarked, so a nested call can still
        // take it up.
        done.add(path);
        // Taken anew for each setting, because within a nested call the outer switch is still
        // turned.
        const [design, form] = [storedForm(context), getRuntimeForm(designer)];
        const value = await getOtherValue(field(path));
        await set(path, value);
        // A switch may show further settings. Some decide only how those work.
        const opensOthers = paths().some((other) => !done.has(other) && !before.includes(other));
        if (!/useFreeText|inheritParent/.test(path))
          expect.soft(getRuntimeForm(designer), path).not.toBe(form);
        // Soft expectations let the loop go on, so one run names each path that fails.
        expect.soft(storedForm(context), path).not.toEqual(design);
        await helper.undo();
        await shown();
        expect.soft(getRuntimeForm(designer), path).toBe(form);
        // Only a switch is set a second time, for the nested call. Each nested round undoes its
        // own edit, so the single undo after the call takes back the switch.
        if (typeof value !== "boolean" || !(opensOthers || path.includes("inheritParent"))) continue;
        await set(path, value);
        await tryAll();
        await helper.undo();
        await shown();
      }
    };
    // `tryAll` reads this list to tell newly shown fields from those there at the start, so it
    // must be set before the first call.
    const before = paths();
    await tryAll();
  },
);

test("a wrong value stays in its field with an error, and isn't stored", async () => {
  const { context, changes, field, input, type, select, shown } = await mount(
    buildForm([boundControl("a"), boundControl("b")]),
  );
  // Nothing has been selected yet, and the window shows the column count of the form, which is 4.
  await shown();
  const columns = "designer.grid.numberOfColumns";
  expect(input(columns).value).toBe("4");
  // Just outside the range of 1 to 12 on either side. The message has to contain a digit, and the
  // wrong text stays in the field.
  for (const text of ["13", "0"]) {
    await type(columns, text);
    expect([input(columns).value, field(columns).errorMessage]).toEqual([text, expect.stringMatching(/\d/)]);
  }
  // An emptied field returns to the stored count and clears the error.
  await type(columns, "");
  expect([input(columns).value, field(columns).errorMessage]).toEqual(["4", ""]);

  await select("a");
  for (const [name, message] of [
    ["b", "already in use"],
    ["a b", "format"],
    ["__proto__", ""],
    ["", ""],
  ] as const) {
    await type("propertyPath", name);
    // Where the expected message is empty, the pattern becomes ".", so any message will do as long
    // as there is one.
    expect(field("propertyPath").errorMessage, name).toMatch(new RegExp(message || "."));
  }
  expect(changes).toEqual([]);
  // Here the field goes back to the stored name, and the message about the refused one stays
  // beside it.
  await type("propertyPath", "b");
  expect([input("propertyPath").value, field("propertyPath").errorMessage]).toEqual([
    "a",
    expect.stringContaining("already in use"),
  ]);
  await type("propertyPath", "c");
  // "four" has four characters, so a maximum of 3 is refused with a message that names the 4,
  // while 5 is accepted.
  await type("default", "four");
  await type("qvMaxLength", "3");
  expect(field("qvMaxLength").errorMessage).toContain("4");
  await type("qvMaxLength", "5");
  // "longer" has six characters against the maximum of 5. That the problem is reported at `/c`
  // shows that the schema uses the new name.
  expect(findProblems(storedForm(context), { c: "longer" })).toEqual([expect.stringMatching(/^\/c /)]);
});

test("the limits of a number hold against each other and against its default", async () => {
  const { context, field, type, select } = await mount(
    buildForm([boundControl("a", "text-box", { dataType: "decimal" })]),
  );
  await select("a");
  await type("runtime.maxValue", "5");
  await type("default", "1.25");
  // The state with a maximum of 5 and a default of 1.25. Refused entries aren't stored, so each of
  // those below is measured against these two values.
  const stored = storedForm(context);
  // A minimum of 2 lies above 1.25, and a maximum of 1 below it. A scale of 1 is too small for two
  // decimals, and a precision of 1 for three digits. The default 1.255 has a third decimal, and 6
  // exceeds the maximum.
  for (const [path, text] of [
    ["runtime.minValue", "2"],
    ["runtime.maxValue", "1"],
    ["scale", "1"],
    ["precision", "1"],
    ["default", "1.255"],
    ["default", "6"],
  ] as const) {
    await type(path, text);
    expect(field(path).errorMessage, path).not.toBe("");
  }
  expect(storedForm(context)).toEqual(stored);
  // The maximum itself is still valid: 5 gives no problem, 5.01 gives one.
  expect(["5", "5.01"].map((a) => findProblems(stored, { a }).length)).toEqual([0, 1]);
});

test("the model schema holds over a stale design, and a property that it lacks is reported", async () => {
  // The design says that the controls aren't required, while the model schema requires `a` and has
  // no property `gone`.
  const bound = { schemaId: modelSchemaId, required: false };
  const properties = { a: { type: "string", qvMinLength: 3, qvMaxLength: 9 } };
  const { changes, panel, field, type, select } = await mount(
    buildForm([boundControl("a", undefined, bound), boundControl("gone", undefined, bound)], {
      schema: { $id: modelSchemaId, type: "object", properties, required: ["a"] },
    }),
  );
  const notice = () => page.elementLocator(panel).getByText("not found, update schema").elements();
  await select("a");
  // 2 lies below the minimum length of 3, which only the model schema states.
  await type("qvMaxLength", "2");
  expect(field("qvMaxLength").errorMessage).toContain("3");
  // The switch follows the schema, not the design. Neither showing this difference nor the refused
  // entry may change the stored form.
  expect([findDeep(field("required"), "[role=switch]").ariaChecked, notice(), changes]).toEqual([
    "true",
    [],
    [],
  ]);
  await select("gone");
  expect(notice()).toHaveLength(1);
});

test("fields follow undo and the form locale, keep the focus, and commit typed text to their own control", async () => {
  const { designer, context, panel, input, type, select, shown, field } = await mount(
    buildForm([boundControl("a"), boundControl("b"), spec("tabs", undefined, { cell: [3, 1, 2] })]),
  );
  const label = "runtime.label.text";
  await select("a");
  await panel.focusOnFirstElement();
  // The focus is looked up in the shadow root of the field, since the document itself only sees
  // the outer host element.
  expect(field("runtime.type").shadowRoot.activeElement).not.toBeNull();
  await type(label, "Name");
  await context.itemManagerHelper.undo();
  // Polled, because the field is refreshed some time after the undo has ended.
  await expect.poll(() => input(label).value).toBe("Text");

  // Filled without leaving the field, so the text is still uncommitted when the selection moves.
  // It has to end up in `a`, not in the newly selected `b`.
  await userEvent.fill(input("default"), "unfinished");
  await select("b");
  await shown();
  const defaults = ["a", "b"].map(
    (id) => context.formSchemaManager.getSettings(configOf(context, id)).default,
  );
  expect(defaults).toEqual(["unfinished", undefined]);

  await designer.notifyFormLocaleChanged("de");
  // "Ort" goes into the German text only, so the English label is unchanged after the switch back.
  await type(label, "Ort");
  await designer.notifyFormLocaleChanged("en");
  expect(input(label).value).toBe("Text");

  await select("it");
  await userEvent.click(findDeep(field("runtime.autoHeight"), "[role=switch]"));
  // `field` throws until the pane shows the new setting, and the poll tries again. The switch must
  // then have the focus, although the pane has changed around it.
  await expect.poll(() => field("runtime.section.rowsToDisplay")).toBeDefined();
  await expect.poll(() => field("runtime.autoHeight").shadowRoot.activeElement).not.toBeNull();
});

test("a repeating default takes several entries", async () => {
  const { context, field, select, set, shown } = await mount(buildForm([boundControl("a")]));
  await select("a");
  await set("repeating", true);
  // The locator searches again on each use, so `last()` finds the box that the previous round
  // added.
  const entries = page.elementLocator(field("default"));
  for (const text of ["x", "y"]) {
    await entries.getByRole("textbox").last().fill(text);
    await entries.getByRole("button", { name: /add/i }).last().click();
    await shown();
  }
  expect(context.formSchemaManager.getSettings(configOf(context, "a")).default).toEqual(["x", "y"]);
  // The two entries and one empty box for the next, which isn't part of the stored default.
  expect(entries.getByRole("textbox").elements()).toHaveLength(3);
});

test("several controls show their common, equal settings, and change together", async () => {
  const bound = { schemaId: modelSchemaId, required: true };
  const { context, paths, select, set } = await mount(
    buildForm(
      [
        boundControl("a"),
        boundControl("box", "check-box"),
        boundControl("twin", undefined, { propertyPath: "a" }),
        boundControl("model", undefined, bound),
        boundControl("own", undefined, { required: true }),
      ],
      {
        schema: {
          $id: modelSchemaId,
          type: "object",
          properties: { model: { type: "string" } },
          required: ["model"],
        },
      },
    ),
  );
  await select("a", "box");
  expect(paths().filter((path) => !path.includes(".font."))).toEqual([
    ...["runtime.label.show", "runtime.label.alignment", "runtime.tooltip", "runtime.label.font"],
    ...["required", "read_only"],
  ]);
  // Each edit reaches both controls in one undo step. The single undo therefore takes back
  // `required` for both and leaves the tooltip.
  await set("runtime.tooltip", "Hint");
  await set("required", true);
  const read = () =>
    ["a", "box"].map((id) => [configOf(context, id).runtime.tooltip, configOf(context, id).runtime.required]);
  expect(read()).toEqual([
    ["Hint", true],
    ["Hint", true],
  ]);
  await context.itemManagerHelper.undo();
  expect(read()).toEqual([
    ["Hint", false],
    ["Hint", false],
  ]);

  // Two controls of one property offer its default together, but not its maximum length.
  await select("a", "twin");
  expect(paths()).toContain("default");
  expect(paths()).not.toContain("qvMaxLength");
  // Both are required, yet the setting isn't offered for a selection that includes a control of
  // the model schema.
  await select("own", "model");
  expect(paths()).not.toContain("required");
  expect(paths()).not.toContain("default");
  await select("model");
  expect(paths().filter((path) => ["repeating", "qvMaxLength"].includes(path))).toEqual([]);
});

// Each row gives whether free text is allowed, the listed addresses and the address fields to
// expect. Without free text, the list decides between typing an address and picking one.
test.each([
  [true, [], ["useFreeText", "pickerUrl"]],
  [false, [], ["freeTextUrl"]],
  [false, [{ url: "https://localhost.test/", displayName: "Home" }], ["pickerUrl"]],
])("a link and a frame with free text %s and the list %j offer %j", async (allowText, urls, expected) => {
  const properties = { link: { allowText, urls }, iframe: { allowText, urls, sandboxOptions: [] } };
  const { context, changes, paths, select, type } = await mount(
    buildForm([
      { id: "link", type: "link" },
      { id: "frame", type: "iframe" },
    ]),
    { configuration: { designer: { mainWindow: { properties } } } },
  );
  // The link comes last on purpose: it stays selected for the checks after the loop.
  for (const id of ["frame", "link"]) {
    await select(id);
    // Keeps only the part after `urlControl.`. Other paths give an empty list, which `flatMap`
    // drops.
    const shown = paths().flatMap((path) => /urlControl\.(\w+)$/.exec(path)?.[1] ?? []);
    expect(shown).toEqual([...expected, "referrerPolicy"]);
  }
  expect(paths()).not.toContain("runtime.label.font.color");
  expect(changes).toEqual([]);
  // Only the row without free text and without a list has this field to type into.
  if (!expected.includes("freeTextUrl")) return;
  await type("runtime.urlControl.freeTextUrl", "https://localhost.test/a");
  expect(ExportJsonToRuntime.getUrlData(configOf(context, "link"))?.url).toBe("https://localhost.test/a");
});

test("a host's pane, titles and additional form show, in the designer's language", async () => {
  // A label of this form is looked up in the designer's strings, so it can change with the
  // language.
  const pane = {
    type: "form-container",
    controls: [
      {
        type: "text-box",
        id: "own",
        propertyPath: "runtime.custom.code",
        label: { text: "this.localeData.name" },
      },
    ],
  };
  const form = buildForm([boundControl("a"), boundControl("count", undefined, { dataType: "integer" })]);
  // The pane is keyed by data type, so it applies to `count`, an integer, and not to `a`.
  const properties = { controlConfigs: { integer: pane }, fieldProperties: { title: { en: "Data" } } };
  const { designer, context, panel, paths, field, type, select, shown } = await mount(form, {
    configuration: { designer: { mainWindow: { properties } } },
  });
  const edits: unknown[] = [];
  // The owner "x" is shorter than the minimum of 2, so the error shows before anything is typed.
  await designer.loadExistingForm(form, undefined, {
    UIModel: { id: "about", data: { owner: "x" } },
    UISchema: { type: "object", properties: { owner: { type: "string", qvMinLength: 2 } } },
    UIConfig: {
      type: "form-container",
      controls: [{ type: "text-box", id: "owner", propertyPath: "owner" }],
    },
    afterValueChangeCallback: (_path: string, _old: unknown, value: unknown) => edits.push(value),
  });
  await expect.poll(() => field("owner").errorMessage).toContain("2");
  await type("owner", "Ada");
  expect(edits).toEqual(["Ada"]);

  // Selecting a control replaces the additional form by the control's panes.
  await select("count");
  expect(paths()).not.toContain("owner");
  await type("runtime.custom.code", "7");
  expect(getNestedProperty(configOf(context, "count"), "runtime.custom.code")).toBe("7");
  const headings = () => findAllDeep(panel, ".kzr-list-heading").map(({ textContent }) => textContent);
  expect([headings(), field("runtime.custom.code").getAriaLabel()]).toEqual([
    ["Control properties", "Data"],
    "Name",
  ]);

  // The original method is bound first, because it is called from its replacement and still needs
  // its object. Only `name` is translated, and the other strings stay English.
  const english = context.strings.getLocalisationsForControl.bind(context.strings);
  context.strings.getLocalisationsForControl = (section) => ({ ...english(section), name: "Nom" });
  await designer.userInterfaceLocaleChanged("fr");
  expect(field("runtime.custom.code").getAriaLabel()).toBe("Nom");

  // Turning off sections and the pane of the schema removes the headings and `required`, but the
  // title of the window itself has to stay.
  const plain = { showAsSection: false, fieldProperties: { shown: false } };
  designer.setConfiguration({ designer: { mainWindow: { properties: plain } } });
  await shown();
  expect([headings(), paths().includes("required")]).toEqual([[], false]);
  expect(findDeep(panel, ".kzrd-properties-window-title").checkVisibility()).toBe(true);
});

test("options that are entered in the dialog become the choices of the default", async () => {
  const { context, field, select, set } = await mount(buildForm([boundControl("a", "select-box")]));
  await select("a");
  await page.getByRole("button", { name: "Add options" }).click();
  await page.getByRole("button", { name: /add row/i }).click();
  await page.getByRole("dialog").getByRole("textbox").first().fill("red");
  // Leaving the box commits the option before the dialog is closed.
  await userEvent.tab();
  await page.getByRole("button", { name: "Close" }).last().click();
  await expect.poll(async () => (await field("default").getOptions())?.options.at(-1)?.value).toBe("red");
  await set("default", "red");
  // The default belongs to the property in the form schema, not to the control in the design.
  expect(storedForm(context).content.formSchema?.properties?.a?.default).toBe("red");
});

test("fewer tabs keep their number until the constraints that read their fields are mended", async () => {
  const pane = (id: string) => ({ id, type: "form-container", parentId: "tabs" });
  const components = [
    { type: ComponentType.CONDITION, value: "is equal to" },
    { type: ComponentType.PROPERTY, value: "last" },
  ];
  // `last` sits two levels below the second tab, so the constraint on `first` has to be found
  // through the nested grid.
  const { context, input, select, type } = await mount(
    buildForm([
      boundControl("first"),
      { id: "tabs", type: "tabs", runtime: { tabs: 2 } },
      ...[pane("one"), pane("two")],
      { id: "inner", type: "responsive-form-grid", parentId: "two" },
      { ...boundControl("last"), parentId: "inner", cell: [1, 1] },
    ]),
  );
  const constraints = { a: { type: "feel" as const, components } };
  await context.formSchemaManager.updateProperty(configOf(context, "first"), { constraints });
  await select("tabs");
  await type("runtime.tabs", "1");
  // Closing the dialog without mending the constraint must put the number back to 2 and leave each
  // control where it was.
  await page.getByRole("dialog").getByRole("button", { name: "Close" }).last().click();
  await expect.poll(() => input("runtime.tabs").value).toBe("2");
  expect(configOf(context, "last").runtime.parentId).toBe("inner");
  expect(context.itemManagerHelper.getConfigsByParentId("tabs")).toHaveLength(2);
});

test("the designer tells which constraints no longer fit, after a change of type or of the form's schema", async () => {
  const date = { dataType: "date" };
  const { designer, context, select, set } = await mount(
    buildForm(["from", "until", "other"].map((id) => boundControl(id, "datetime", date))),
  );
  // Builds a constraint that compares the control's value with the property named `value`.
  const isBefore = (value: string) => ({
    type: "feel" as const,
    components: [
      { type: ComponentType.CONDITION, value: "is before" },
      { type: ComponentType.PROPERTY, value },
    ],
  });
  // A chain: `from` reads `until`, and `other` reads `from`. Each step below breaks one link of
  // it.
  for (const [id, limit] of [
    ["from", "until"],
    ["other", "from"],
  ] as const)
    await context.formSchemaManager.updateProperty(configOf(context, id), {
      constraints: { a: isBefore(limit) },
    });
  const notice = () => findAllDeep(designer, ".kzrd-notice b").map(({ textContent }) => textContent);
  await select("until");
  await set("runtime.dataType", "dateTime");
  // `from` is still a date but is now compared with a date and time. `other` compares two dates
  // and stays unnamed.
  expect(notice()).toEqual(["from"]);
  const form = storedForm(context);
  // Only the control `from` is taken out of the design, and the rest of the content is loaded as
  // it was stored. That leaves `other` with a constraint that no longer fits.
  const controls = form.content.design?.controls.filter(({ data }) => data.id !== "from") ?? [];
  await designer.loadExistingForm({ ...form, content: { ...form.content, design: { controls } } });
  expect(notice()).toEqual(["other"]);
});

test("own file extensions are no file type of their own, and stay as they are", async () => {
  const fileUpload = { presets: ["documents", "custom"], allowedFileExtensions: ["zip"] };
  const { changes, field, select } = await mount(buildForm([boundControl("a", "upload", { fileUpload })]));
  await select("a");
  // The preset "custom" must not show up among the chosen file types, and reading the fields must
  // not write the shortened list back.
  const values = ["presets", "allowedFileExtensions"].map(
    async (name) => (await field(`runtime.fileUpload.${name}`).getProp(false, false, true))?.value,
  );
  expect(await Promise.all(values)).toEqual([["documents"], ["zip"]]);
  expect(changes).toEqual([]);
});
