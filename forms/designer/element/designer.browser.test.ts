/*
 * Runs the designer element in a real browser, mostly through the events, buttons and selectors
 * that a host or a user works with. A test mounts one or two designers on a built form, acts on
 * them, and polls where the result comes later, since changes are reported from a timer. Checks
 * that something did not happen first wait with settle or poll for something that must happen.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { DEFAULT_THEME_NAME } from "#forms/themes";
import { DragAutoScroller } from "../base/index.ts";
import { buildForm } from "../testing/forms.ts";
import { findAllDeep, findDeep, mountDesigner, settle } from "../testing/mount-designer.ts";
import type { FormsDesigner } from "./forms-designer.ts";

/**
 * The short form that buildForm takes for a control with nothing but an id and a label.
 */
const labeled = (id: string, text: string) => ({ id, runtime: { label: { text } } });
const button = (designer: FormsDesigner, name: string) =>
  findDeep<HTMLButtonElement>(designer, `button[aria-label="${name}"]`);
const selector = (designer: FormsDesigner, name: string) =>
  findDeep<HTMLSelectElement>(designer, `select[aria-label="${name}"]`);

test("an action is reported once, and the toolbar undoes and redoes it", async () => {
  const { designer, context, changes } = await mountDesigner(buildForm([labeled("a", "Old")]));
  const helper = context.itemManagerHelper;
  // Read anew at each poll, as the pair of Undo and Redo.
  const disabled = () => ["Undo", "Redo"].map((name) => button(designer, name).disabled);
  // One entry for each report so far, taken from the last control in the design, which is "a"
  // here.
  const tooltips = () => changes.map((form) => form.content.design?.controls.at(-1)?.data.runtime.tooltip);
  expect(disabled()).toEqual([true, true]);

  // Joins the two changes below into one step, so that a single Undo takes back both and leaves
  // nothing more to undo.
  helper.beginTransaction();
  await helper.change("runtime.label.text", "New", "a");
  await helper.change("runtime.tooltip", "Tip", "a");
  await expect.poll(disabled).toEqual([false, true]);
  await userEvent.click(button(designer, "Undo"));
  await expect.poll(disabled).toEqual([true, false]);
  await userEvent.click(button(designer, "Redo"));
  // Three reports for three actions: the two changes share the first. The undone tooltip is "" and
  // not undefined, because recordTextChange turns a missing text into an empty one.
  await expect.poll(tooltips).toEqual(["Tip", "", "Tip"]);

  await designer.resetForm(buildForm([labeled("a", "Old")]));
  // Gives a wrongly scheduled report the time to arrive. The count of 3 below then shows that a
  // reset reports nothing.
  await settle();
  expect(disabled()).toEqual([true, true]);
  expect(changes).toHaveLength(3);
});

test("a load waits for the configuration, and a second form gets nothing of the first", async () => {
  const designer = document.body.appendChild(document.createElement("kzrd-designer"));
  onTestFinished(() => designer.remove());
  const stored: [string | undefined, string | undefined][] = [];
  // Stores the reference that the element has at the moment of the event beside the name of the
  // reported form, so a mix of the two forms would show as an unequal pair.
  designer.addEventListener("kzrd-form-data-changed", ({ detail }) =>
    stored.push([designer.dataset.localReference, detail.designDef.name]),
  );
  const loading = designer.loadExistingForm(buildForm([{ id: "a" }], {}, { name: "first" }));
  await settle();
  // The shell renders nothing until a form is loaded, and the load is still waiting for
  // setConfiguration.
  expect(designer.canvasElement).toBeUndefined();
  designer.setConfiguration();
  expect(await loading).toBe("canvas");

  const helper = designer.context.itemManagerHelper;
  // Not awaited on purpose: its report is scheduled but hasn't run when the reference changes on
  // the next line, which cancels it. The load then finds nothing to flush, and only the change of
  // "b" is stored.
  void helper.change("runtime.tooltip", "late", "a");
  designer.dataset.localReference = "second";
  await designer.loadExistingForm(buildForm([{ id: "b" }], {}, { name: "second" }));
  await helper.change("runtime.tooltip", "Tip", "b");
  await expect.poll(() => stored).toEqual([["second", "second"]]);
  expect(helper.getConfig("a")).toBeUndefined();
});

test("two designers stay apart, also with the same control ids", async () => {
  const form = buildForm([labeled("a", "Name")]);
  const one = await mountDesigner(form);
  // The same form object goes into both designers, so this also shows that each works on a copy.
  const other = await mountDesigner(form, {
    configuration: { designer: { mainWindow: { toolbar: { undo: { hide: true } } } } },
  });
  await one.context.itemManagerHelper.change("runtime.label.text", "Changed", "a");
  await one.designer.notifyFormLocaleChanged("de");
  // Once the first designer has reported, a report that leaked into the other would have come as
  // well.
  await expect.poll(() => one.changes).toHaveLength(1);
  expect(other.changes).toEqual([]);
  expect(other.context.itemManagerHelper.getConfig("a")?.runtime.label?.text).toBe("Name");
  expect(other.context.commands.canRun("undo")).toBe(false);
  expect(other.designer.canvasElement?.dataset.currentFormLocale).toBe("en");
  // The hidden Undo button still exists in the second designer, which is why visibility is
  // compared and not presence.
  expect([one, other].map(({ designer }) => button(designer, "Undo").checkVisibility())).toEqual([
    true,
    false,
  ]);
});

test("removing the designer reports its last change and leaves no listener on the page", async () => {
  const pageTargets: EventTarget[] = [window, document, document.body];
  // Must be in place before the designer is mounted, or the listeners added on connecting would go
  // unseen. The spies still call the real method.
  const added = pageTargets.map((target) => vi.spyOn(target, "addEventListener"));
  onTestFinished(() => void vi.restoreAllMocks());
  const { designer, context, changes } = await mountDesigner(buildForm([{ id: "a" }]));
  // Composed, so that it leaves the toolbar's shadow root and reaches the listener on the
  // designer.
  button(designer, "Show preview").dispatchEvent(
    new PointerEvent("pointermove", { bubbles: true, composed: true }),
  );
  await expect.poll(() => designer.find(".kzr-tooltip")?.textContent).toBe("Show preview");
  void context.itemManagerHelper.change("runtime.tooltip", "Tip", "a");
  designer.remove();

  // No polling here: disconnectedCallback flushes the reporter, so the report is made within
  // remove().
  expect(changes).toHaveLength(1);
  const calls = added.flatMap((spy) => spy.mock.calls);
  // Without this line the next check would also pass if the spies had caught nothing.
  expect(calls).not.toEqual([]);
  // A listener counts as gone when the signal that it was added with is aborted. One added without
  // a signal fails the check.
  expect(calls.filter(([, , options]) => !(options as AddEventListenerOptions)?.signal?.aborted)).toEqual([]);
  expect(context.componentRegister.requestQueue).toEqual([]);
});

test("a panel released at 23 px snaps shut, opens at 260 px, and is remembered", async () => {
  const { designer } = await mountDesigner(undefined, {
    configuration: { designer: { mainWindow: { controlPalette: { startingWidth: "33px" } } } },
  });
  const width = (shell = designer) => findDeep(shell, ".kzrd-sidebar-left").offsetWidth;
  // An arrow key moves the splitter by 5 px: 33 to 28, then 28 to 23. The first press is released
  // at 28 and stays there; the second is held, so 23 still shows until the release snaps it to 12.
  findDeep(designer, ".kzrd-side-bar-resizer-left").focus();
  await userEvent.keyboard("{ArrowLeft}");
  expect(width()).toBe(28);
  await userEvent.keyboard("{ArrowLeft>}");
  expect(width()).toBe(23);
  await userEvent.keyboard("{/ArrowLeft}");
  expect(width()).toBe(12);
  // Mounted without a configured width, so 12 can only come from what the first designer
  // remembered. After the reset it falls back to 260.
  const next = (await mountDesigner()).designer;
  expect(width(next)).toBe(12);
  next.resetPersonalization();
  expect(width(next)).toBe(260);

  button(designer, "Expand").click();
  expect(width()).toBe(260);
});

test("reported switches flip, and arrow keys skip what is hidden", async () => {
  const { designer, context } = await mountDesigner(buildForm([{ id: "a" }]));
  await context.itemManagerHelper.change("runtime.tooltip", "Tip", "a");
  await settle();
  const flip = (...paths: string[]) =>
    designer.systemConfigurationChanged(
      {},
      paths.map((path) => ({ propertyPath: `designer.mainWindow.${path}` })),
    );
  // The undo switch is listed twice and so flips back, which leaves the Undo button there to take
  // the focus.
  flip("canvas.leftSplitter.enabled", "toolbar.undo.hide", "toolbar.undo.hide", "toolbar.addTemplate.shown");
  expect(findDeep(designer, ".kzrd-side-bar-resizer-left").checkVisibility()).toBe(false);
  button(designer, "Undo").focus();
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  expect(button(designer, "Show preview").matches(":focus")).toBe(true);
});

test("the selectors switch form locale and canvas theme; a theme that the host lacks gives the default", async () => {
  // The host offers three names but delivers a record for "Brand" alone.
  const custom = ["Brand", "Gone", "YELQDark"].map((value) => ({ value, text: value }));
  const brand = { "--kzr-input-label-color": "red" };
  const { designer, context, changes } = await mountDesigner(undefined, {
    getSupportedCanvasThemes: () => custom,
    getTheme: async (name) => (name === "Brand" ? brand : undefined),
  });
  const details: unknown[] = [];
  for (const type of ["kzrd-form-locale-changed", "canvas-theme-changed"] as const)
    designer.addEventListener(type, ({ detail }) => details.push(detail));
  // Puts "de" into the selector. It raises no locale event, as the list at the end shows.
  await designer.setLocales({ supportedLocales: ["en", "de"] });
  await userEvent.selectOptions(selector(designer, "Select locale"), "de");
  await expect.poll(() => designer.canvasElement?.dataset.currentFormLocale).toBe("de");
  expect(context.personalization.getPersonalizationProperty("designer.mainWindow.formLocale")).toBe("de");

  const themes = selector(designer, "Canvas theme");
  expect(findAllDeep(themes, "option")).toHaveLength(5);
  await userEvent.selectOptions(themes, "Brand");
  // The first control is the canvas, where handleCanvasThemeChange keeps the records of chosen
  // themes.
  await expect
    .poll(() => changes.at(-1)?.content.design?.controls[0]?.data.runtime.themes)
    .toEqual({ Brand: brand });
  await userEvent.selectOptions(themes, "Gone");
  await expect.poll(() => themes.value).toBe(DEFAULT_THEME_NAME);
  expect(designer.canvasElement?.dataset.theme).toBe(DEFAULT_THEME_NAME);
  // The last event names the theme that was really applied, not the "Gone" that was picked.
  expect(details).toEqual([
    { newLocale: "de", oldLocale: "en" },
    { value: "Brand" },
    { value: DEFAULT_THEME_NAME },
  ]);
});

test("the names of the controls on the canvas tell their types in the designer's language", async () => {
  const { designer, context } = await mountDesigner(
    buildForm([{ id: "a", runtime: { type: "select-box", label: { text: "Cause" } } }]),
  );
  const name = () => context.componentRegister.getComponentModelById("a")?.ariaLabel;
  expect(name()).toBe("Cause, Selectbox");
  await designer.setLocales({ currentLocale: "de" });
  // Only the type is translated. The label belongs to the form, whose locale stays the same.
  expect(name()).toBe("Cause, Auswahlfeld");
});

test("a drag near the edge scrolls to the end and then asks for no more frames", async () => {
  const box = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => box.remove());
  box.style.cssText = "height: 100px; overflow: auto";
  // 150 px of content in a box of 100 px can scroll by 50 px, the value expected at the end.
  box.appendChild(document.createElement("div")).style.height = "150px";
  const scroller = new DragAutoScroller();
  const { top, bottom } = box.getBoundingClientRect();
  // Near the top edge of a box that is already at its top there is nothing to scroll, so no frame
  // is requested.
  scroller.checkForScroll(box, top + 5);
  expect(scroller.animationFrameId).toBeNull();
  scroller.checkForScroll(box, bottom - 5);
  await expect.poll(() => scroller.animationFrameId).toBeNull();
  expect(box.scrollTop).toBe(50);
});

test("a broken design is refused and the open form stays; controls without a cell get rows of their own", async () => {
  const { designer, context } = await mountDesigner(buildForm([{ id: "open" }]));
  const form = buildForm([{ id: "a" }, { id: "b" }, { id: "c" }]);
  const controls = form.content.design?.controls ?? [];
  const load = (list: unknown[]) =>
    designer.loadExistingForm({
      ...form,
      content: { ...form.content, design: { controls: list as typeof controls } },
    });
  // In turn: an entry that is no control, the same control twice, and a design without its first
  // control, the canvas.
  for (const broken of [[...controls, null], [...controls, controls[3]], controls.slice(1)])
    await expect(load(broken)).rejects.toThrow("Invalid form design");
  expect(findDeep(designer, "#open")).toBeVisible();

  // Takes the cell from "a" and "b"; "c" keeps its own.
  for (const { data } of controls.slice(3, 5)) delete data.runtime.gridChild;
  // Reversed, children come before their parents, and the canvas must be found all the same.
  await load(controls.toReversed());
  const rowOf = (id: string) => context.itemManagerHelper.getConfig(id)?.runtime.gridChild?.gridRowStart;
  // Sorted, because the order among the controls that were given new rows doesn't matter, only
  // that no two share one.
  expect([designer.canvasElement?.id, ["a", "b", "c"].map(rowOf).sort()]).toEqual(["canvas", [3, 4, 5]]);
});

test("a design from elsewhere may lack property paths, and a section's own column count holds for its grid", async () => {
  const own = { grid: { inheritParentColumnCount: false, numberOfColumns: 2 } };
  const form = buildForm([
    { id: "s", type: "section", designer: own },
    { id: "pane", type: "form-container", parentId: "s" },
    { id: "inner", type: "responsive-form-grid", parentId: "pane" },
    { id: "a", parentId: "inner", cell: [1, 1, 2] },
    { id: "b", parentId: "inner", cell: [1, 3] },
  ]);
  // Deletes the paths and, below, sets the schema and texts to null, as a design made elsewhere
  // may have them.
  for (const { data } of form.content.design?.controls ?? [])
    Reflect.deleteProperty(data.runtime, "propertyPath");
  Object.assign(form.content, { formSchema: null, localizations: null });
  const { context } = await mountDesigner(form);
  const runtime = (id: string) => context.itemManagerHelper.getConfig(id)?.runtime;
  expect(runtime("inner")?.grid?.numberOfColumns).toBe(2);
  // In two columns "a" fills row 1, and column 3, where "b" was, doesn't exist. So "b" moves to
  // the start of row 2.
  expect(runtime("b")?.gridChild).toMatchObject({ gridRowStart: 2, gridColumnStart: 1 });
});
