/*
 * Tests the containers in a real browser: tabs, sections, accordions, repeaters, splitters,
 * previews and frames. A test mounts the shared sample or a small definition of its own, acts by
 * commands, keys, clicks or method calls, and then looks at visibility, sizes, focus, data or the
 * requests sent. `expect.poll` waits for results that arrive later, while a plain `expect` demands
 * that the result is there at once.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { field } from "../sample/sample-form.ts";
import { inside, mountForm, settle, shownError } from "../testing/mount-form.ts";
import type { Repeater, Section, TabControl, TestWrapper } from "./index.ts";
import { containersSample, group } from "./sample.ts";

/** Without the sample's embedded page, which would load while a test presses keys. */
const sample = {
  ...containersSample,
  controls: containersSample.controls.filter(({ type }) => type !== "iframe"),
};

/**
 * With this option an element under `visibility: hidden` counts as not shown, as one under
 * `display: none` does anyway.
 */
const isShown = (element: Element) => element.checkVisibility({ visibilityProperty: true });

test("a tab counts the errors in its pane, and only a click is reported", async () => {
  const controls = sample.controls.filter(({ id }) => id === "tabs");
  const { control, command, sent } = await mountForm({ ...sample, controls });
  const tabs = control<TabControl>("tabs");
  const badge = inside(tabs, "#agency_tab_header .kzr-tab-error-count");
  await command({ type: "validate", propertyPath: "broker", repeatIndex: "", errorCollection: ["a", "b"] });
  await command({ type: "validate", propertyPath: "email", repeatIndex: "", errorCollection: ["c"] });
  // Two errors of `broker` and one of `email` make 3, so errors are counted and not fields.
  // Clearing `broker` leaves 1.
  await expect.element(badge).toHaveTextContent("3");
  await command({ type: "clearErrors", propertyPath: "broker" });
  await expect.element(badge).toHaveTextContent("1");
  await command({ type: "clearErrors", propertyPath: "email" });
  await expect.poll(() => isShown(badge)).toBe(false);

  tabs.focus();
  // The first tab is active at the start, so the key wraps round to the tab with `email`.
  await userEvent.keyboard("{ArrowLeft}");
  await expect.poll(() => [isShown(control("make")), isShown(control("email"))]).toEqual([false, true]);
  expect(sent("tab-changed")).toEqual([]);
  tabs.tabContainers[0]?.click();
  await expect.poll(() => [isShown(control("make")), sent("tab-changed").length]).toEqual([true, 1]);
});

test("another item keeps the chosen tab, and shows what a rule hid for the last one", async () => {
  const { root, control, command, host } = await mountForm(sample);
  await command({ type: "hide", propertyPath: "make" });
  // The manager gets the other item first; the new `itemId` then makes the form switch to it.
  host.itemManager.initModelAndSchemas("other", { id: "other", data: {} }, sample.schema);
  root.dataset.itemId = "other";
  await expect.poll(() => [isShown(control("make")), isShown(control("email"))]).toEqual([true, false]);
});

test("arrows appear when the tabs don't fit, and scroll to the end", async () => {
  const controls = Array.from({ length: 12 }, (_, index) =>
    group("form-container", `t${index}`, `Chapter ${index}`, []),
  );
  const { control, root } = await mountForm({
    schema: {},
    controls: [{ type: "tabs", id: "tabs", gridColumnEnd: 2, controls }],
  });
  const arrow = (side: string) => control("tabs").find<HTMLButtonElement>(`.kzr-control-tab-arrow-${side}`);
  await expect.poll(() => [arrow("left")?.disabled, arrow("right")?.disabled]).toEqual([true, false]);
  // A `click()` on a disabled button does nothing, so presses beyond the end do no harm.
  for (let press = 0; press < 12; press++) arrow("right")?.click();
  await expect.poll(() => [arrow("left")?.disabled, arrow("right")?.disabled]).toEqual([false, true]);
  // Now all twelve tabs fit, and the arrows are gone rather than disabled.
  root.style.width = "2000px";
  await expect.poll(() => arrow("left")).toBeUndefined();
});

test("scrolling through sections selects their tabs", async () => {
  const { control } = await mountForm(sample);
  const tabs = control<TabControl>("sections");
  const area = tabs.tabContentContainer as HTMLElement;
  // Makes the area lower than its content; if all sections fitted, there would be nothing to
  // scroll.
  area.style.flex = "0 0 100px";
  area.style.minHeight = "0";
  // Brings the top of the second section to the top of the area.
  area.scrollTop = tabs.formControls[1]?.offsetTop ?? 0;
  await expect.poll(() => tabs.activeTabIndex).toBe(1);
});

test("sections and accordion panes open and close, and hidden controls take no focus", async () => {
  const { control } = await mountForm(sample);
  control("payment").focus();
  // The section starts open, so Enter on it closes it and hides the field inside.
  await userEvent.keyboard("{Enter}");
  expect(isShown(inside(control("bank"), "input"))).toBe(false);
  // Opening the last pane closes the first, as the accordion allows one open pane at a time.
  inside(control("accordion"), ".kzr-accordion:last-child .kzr-accordion-title").click();
  expect([isShown(control("witness")), isShown(control("police"))]).toEqual([false, true]);
});

test.each(["email", "police", "bank"])(
  "the pane around the wrong field %s opens to show it",
  async (name) => {
    const { root, control, command } = await mountForm(sample);
    // The section around `bank` starts open and has to be closed first; `email` and `police` are
    // in panes that start closed.
    control<Section>("payment").toggle();
    await command({ type: "validate", propertyPath: name, repeatIndex: "", errorCollection: ["is wrong"] });
    // Proves that the field is hidden, or the focus below would say nothing about opening a pane.
    expect(isShown(inside(control(name), "input"))).toBe(false);
    root.focusError();
    expect(control(name).matches(":focus-within")).toBe(true);
  },
);

test("closed panes are visible when printing begins, since Firefox prints no field that never was", async () => {
  const { control } = await mountForm(sample);
  const areShown = () => ["email", "police"].map((id) => isShown(control(id)));
  await expect.poll(areShown).toEqual([false, false]);
  window.dispatchEvent(new Event("beforeprint"));
  // Checked without polling, because the browser prints as soon as the listeners of `beforeprint`
  // have run. A later rendering would miss the paper.
  expect(areShown()).toEqual([true, true]);
  window.dispatchEvent(new Event("afterprint"));
  expect(areShown()).toEqual([false, false]);
});

test("a section shows as many rows as its definition says", async () => {
  const rows = [1, 2, 3].map((row) => field("text-box", `p${row}`, "P", { gridRowStart: row }));
  const { control } = await mountForm({
    schema: {},
    controls: [group("section", "s", "S", rows, { section: { rowsToDisplay: 2 } })],
  });
  // Three rows are defined and two are to be shown, so the height stays at 104 + 48 = 152 pixels.
  await expect.poll(() => inside(control("s"), ".kzr-section-pane").offsetHeight).toBe(2 * 52 + 3 * 16);
});

test("a repeater adds and removes entries, announces them first, and stops at its maximum", async () => {
  const { control, host, requests } = await mountForm({ ...sample, data: { phones: ["a", "b"] } });
  const repeater = control<Repeater>("phones");
  const texts = () =>
    repeater.value.map((_, index) => (control(`phones_${index}`).input as HTMLInputElement).value);
  await repeater.addEntryAfter(0);
  // Keeps the announcements, which carry a `controlIndex`, and the changes, which carry the value,
  // in the order they were sent.
  const edits = requests.filter(({ data }) => data.event === "change" || data.controlIndex !== undefined);
  // The announcement names the new entry's position, 1, and comes before the change with the whole
  // list.
  expect(edits.map(({ data }) => data.controlIndex ?? data.value)).toEqual([1, ["a", "", "b"]]);
  expect(inside(repeater, ".kzr-repeater-add-image")).toBeDisabled();

  // Nothing is focused here by the test: the added entry must have taken the focus itself. The
  // text has 24 characters, too many for the field.
  await userEvent.keyboard("far too long for a phone{Enter}");
  await expect.poll(() => shownError(control("phones_1"))).toMatch(/16/);
  // The error belongs to the one entry, not to the repeater or to the entry before.
  expect([shownError(repeater), shownError(control("phones_0"))]).toEqual(["", ""]);
  await repeater.removeEntry(0);
  expect(texts()).toEqual(["far too long for a phone", "b"]);
  // The wrong entry moved from position 1 to 0, and its error has to move along.
  expect([shownError(control("phones_0")) !== "", shownError(control("phones_1"))]).toEqual([true, ""]);

  await repeater.removeEntry(0);
  await repeater.removeEntry(0);
  // Without entries the data holds null, yet one empty field stays on the screen to type in.
  expect([host.getData().phones, texts()]).toEqual([null, [""]]);
});

test.each(["repeater", "with-icon"])("the type %s in a definition shows nothing", async (type) => {
  const controls = [field(type, "list", "One"), field(type, "list", "Many", { repeating: true })];
  const schema = { properties: { list: { type: "array", items: { type: "string" } } } };
  const { root } = await mountForm({ schema, data: { list: ["a", "b"] }, controls });
  // Neither element may be created by its type name, whether the field is single or repeating.
  expect(root.find("qz5mc-repeater-control, qz5mc-component-with-icon")).toBeUndefined();
});

test("text areas in a repeater are as high as a single one, also in a tab that opens later", async () => {
  const area = (id: string, repeating: boolean) =>
    field("text-area", id, id, { id, repeating, height: { value: 112, unit: "px" } });
  const schema = { properties: { one: {}, many: { type: "array", items: { type: "string" } } } };
  // The first pane is empty, so both text areas start in a tab that is not open and have no layout
  // yet.
  const panes = [[], [area("one", false), area("many", true)]];
  const tabs = panes.map((controls, index) => group("form-container", `t${index}`, `${index}`, controls));
  const { control } = await mountForm({
    schema,
    data: { one: "a", many: ["a", "b", "c"] },
    controls: [{ type: "tabs", id: "tabs", gridColumnEnd: 2, controls: tabs }],
  });
  control<TabControl>("tabs").tabContainers[1]?.click();
  const heightOf = (id: string) => control(id).input?.offsetHeight;
  // Waits until the pane is laid out. Otherwise two heights of 0 would pass as equal below.
  await expect.poll(() => heightOf("one")).toBeGreaterThan(60);
  await expect.poll(() => heightOf("many_0")).toBe(heightOf("one"));
  expect(heightOf("many_2")).toBe(heightOf("one"));
});

test("entries can change while the client still handles an added or removed one", async () => {
  const { control, host, delayAnswers } = await mountForm({ ...sample, data: { phones: ["a", "b"] } });
  const repeater = control<Repeater>("phones");
  // Replaced by the real `resolve` at once, since a promise runs its function while it is
  // constructed.
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Holds back the answers to all events but `pre-render` until `answer` is called.
  delayAnswers(({ event }) => event !== "pre-render" && answered);
  // Not awaited, because the promise can't be relied on to end before the answer comes.
  const changes = [repeater.addEntryAfter(0)];
  await settle();
  // The new entry is already in place, so "b" has moved from position 1 to 2.
  control("phones_2").focus();
  await userEvent.keyboard("c{Enter}");
  expect(host.getData().phones).toEqual(["a", "", "bc"]);
  // The second removal works on the list that the first one left: ["a", "", "bc"] becomes ["",
  // "bc"], then ["bc"].
  changes.push(repeater.removeEntry(0), repeater.removeEntry(0));
  await settle();
  expect(host.getData().phones).toEqual(["bc"]);
  answer();
  await Promise.all(changes);
  // The late answers must not bring back a removed entry or undo the typed text.
  expect(host.getData().phones).toEqual(["bc"]);
});

test.each([
  ["ltr", 1],
  ["rtl", -1],
])("in a form with the direction %s a splitter goes with the key and the pointer", async (dir, sign) => {
  const { control, root } = await mountForm(sample);
  root.dir = dir;
  const widths = () => [control("room").offsetWidth, control("floor").offsetWidth];
  const [room = 0, floor = 0] = widths();
  const splitter = inside(control("row"), ".h-flex-splitter");
  splitter.focus();
  await userEvent.keyboard("{ArrowRight}");
  // One key press moves the splitter by 16 pixels to the right. From right to left `room` lies on
  // the other side, so it shrinks where it would otherwise grow.
  expect(widths()).toEqual([room + 16 * sign, floor - 16 * sign]);
  const frame = splitter.parentElement as Element;
  const [from = 0, to = 0] = [splitter, frame].map((element) => element.getBoundingClientRect().left);
  // The target is measured from the frame and the source from the splitter: `from - to + 3` is the
  // starting point seen from the frame, and 40 is the distance dragged.
  const positions = { sourcePosition: { x: 3, y: 10 }, targetPosition: { x: from - to + 3 + 40, y: 10 } };
  // Else Firefox's driver scrolls in the midst of the drag.
  frame.scrollIntoView();
  await userEvent.dragAndDrop(splitter, frame, positions);
  // The key's 16 and the pointer's 40 pixels add up to 56. A precision of -0.7 allows a difference
  // of 10^0.7 / 2, about 2.5 pixels.
  expect(widths()).toEqual([room + 56 * sign, floor - 56 * sign].map((width) => expect.closeTo(width, -0.7)));
});

test("a preview has its own width and theme", async () => {
  const { control, root } = await mountForm(sample);
  const preview = control<TestWrapper>("preview");
  preview.setResolution(1024, 768);
  // The width of the preview decides, not that of the form around it: 1024 is wide, 360 is narrow.
  await expect.poll(() => control("previewed").isNarrow).toBe(false);
  preview.setResolution(360, 640);
  await expect.poll(() => control("previewed").isNarrow).toBe(true);
  preview.formControl?.setAttribute("data-theme", "YELQDark");
  // The theme is set on the preview's own form, so its colour has to differ from that of the outer
  // form.
  expect(getComputedStyle(control("previewed")).color).not.toBe(getComputedStyle(root).color);
});

test("a frame is always sandboxed, never leads its page away, and opens no script address", async () => {
  const { control } = await mountForm({
    schema: {},
    controls: [
      { type: "iframe", id: "page", url: "/none.txt" },
      {
        type: "iframe",
        id: "free",
        url: "/none.txt",
        sandbox: "allow-forms allow-top-navigation Allow-Top-Navigation-By-User-Activation allow-scripts",
      },
      { type: "iframe", id: "script", url: "javascript:alert(1)" },
    ],
  });
  // The attribute is there although the definition has no `sandbox`.
  expect(inside(control("page"), "iframe")).toHaveAttribute("sandbox", "");
  // Both tokens for top navigation are dropped, whatever their case, since browsers ignore case in
  // them too. The others stay in their order.
  expect(inside(control("free"), "iframe")).toHaveAttribute("sandbox", "allow-forms allow-scripts");
  expect(control("script").find("iframe")).toBeUndefined();
});
