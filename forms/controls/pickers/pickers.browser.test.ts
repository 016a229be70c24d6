/*
 * Drives the pickers in a real browser and compares what they show with the data and the messages
 * that leave them. Three pickers first run through the shared input contract, and the tests after
 * it cover what is particular to each picker. Most work on the sample form through `mount`, while
 * repeats and grids bring their own schema. Changes are stored asynchronously, so the tests poll
 * or settle before they compare stored data.
 */
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { JsonRecord } from "#base/json";
import type { JsonSchema } from "#forms/definition";
import type { ControlElement, InputControlElement } from "../core/index.ts";
import { column } from "../grid/sample.ts";
import { field } from "../sample/sample-form.ts";
import { describeInputContract } from "../testing/input-contract.ts";
import { findSeriousViolations, focusedElement, inside, mountForm, settle } from "../testing/mount-form.ts";
import { mountGrid } from "../testing/mount-grid.ts";
import type { ActionBarButton } from "./action-bar.ts";
import type { ColorPicker } from "./color-picker.ts";
import { pickersSample } from "./sample.ts";

/**
 * The merge is shallow: a record passed here replaces the sample's whole record, so `{ border: {}
 * }` leaves no flag of the sample's border.
 */
const mount = (data: JsonRecord = {}) =>
  mountForm({ ...pickersSample, data: { ...pickersSample.data, ...data } });
/**
 * Swatches of the color select have no `data-option`, so a selected one would appear as undefined.
 * An empty result therefore still proves that none is selected.
 */
const selectedIn = (control: ControlElement) =>
  [...control.shadowRoot.querySelectorAll<HTMLElement>('[aria-selected="true"]')].map(
    ({ dataset }) => dataset.option,
  );

// The keys start from the first swatch and not from the current one, Black at index 19. Down
// enters the list at index 0, the first Left wraps to 24, and the second reaches 23, which is
// transparent.
describeInputContract("The color select", {
  type: "color-select",
  schema: { type: "string" },
  value: "#000000",
  read: (control) => inside(control, '[role="img"]').ariaLabel,
  shown: "Black",
  keys: ["{ArrowDown}", "{ArrowLeft}", "{ArrowLeft}", "{Enter}"],
  changed: "transparent",
});

// The text is stored as it was typed, and isn't turned into hex.
describeInputContract("The color picker", {
  type: "color-picker",
  schema: { type: "string" },
  value: "#abc",
  shown: "#abc",
  keys: ["RGB(1,2,3)"],
  changed: "RGB(1,2,3)",
});

describeInputContract("The alignment picker", {
  type: "omni-alignment",
  schema: { type: "string" },
  value: "ne",
  read: (control) => inside(control, ".kzr-selected").ariaLabel,
  shown: "Top right",
  keys: ["{ArrowDown}"],
  changed: "e",
});

test("the pickers have no serious accessibility finding, closed or open", async () => {
  const { root, control } = await mount();
  // One scan covers both states: these three are opened first, and the other controls stay as they
  // were mounted.
  for (const id of ["background", "accent", "border_border-line-picker"]) control(id).openDrop?.();
  expect(await findSeriousViolations(root)).toEqual([]);
});

test("an action bar button reports its action and switches only its own group", async () => {
  const { control, sent } = await mount();
  const button = (id: string) => control<ActionBarButton>(id).actionButton as HTMLElement;
  await userEvent.click(button("tablet"));
  expect(sent("action-clicked")).toMatchObject([{ groupName: "resolution", actionName: "tablet" }]);
  // "normal" belongs to another group, so it has to stay on while "tablet" becomes the only one
  // that is on in its own.
  const on = ["desktop", "tablet", "mobile", "normal"].filter((id) =>
    button(id).matches(".kzr-action-button-on"),
  );
  expect(on).toEqual(["tablet", "normal"]);
});

describe("the color select", () => {
  test("moves through the grid by rows, wraps within a column, and stores nothing on Escape", async () => {
    const { control, sent } = await mount();
    const select = control("background");
    select.openDrop?.();
    // Each entry is a start index, an arrow and the expected index, in 6 columns with index 24
    // alone in the last row. Column 0 thus has five rows and the others four: Down from 24 returns
    // to 0, and Up from 1 ends at 19. Right follows the flat list, so it wraps from 24 to 0.
    const moves = [
      [18, "Down", 24],
      [19, "Down", 1],
      [24, "Down", 0],
      [22, "Up", 16],
      [1, "Up", 19],
      [24, "Right", 0],
    ];
    for (const [from, arrow, to] of moves) {
      inside(select, `[data-index="${from}"]`).focus();
      await userEvent.keyboard(`{Arrow${arrow}}`);
      expect(focusedElement()).toHaveAttribute("data-index", `${to}`);
    }
    // Ties the pixel constants of the color select to its style sheet. If the real grid no longer
    // broke after six swatches, the computed columns would differ from those on the screen.
    const top = (index: number) => inside(select, `[data-index="${index}"]`).offsetTop;
    expect([top(5) === top(0), top(6) === top(0)]).toEqual([true, false]);
    await userEvent.keyboard("{Escape}");
    expect([select.isPopupOpen, focusedElement(), sent("change")]).toEqual([false, select.input, []]);
  });

  test("changes only its own entry of a repeating property, and its own cell of a grid", async () => {
    const { control, host } = await mountForm({
      schema: { type: "object", properties: { colors: { type: "array", items: { type: "string" } } } },
      data: { colors: ["#000000", "#ffffff"] },
      controls: [field("color-select", "colors", "Colors", { repeating: true })],
    });
    // The entry holds white, so its shown swatch lacks this class and the selector can only meet
    // the option in the popup.
    inside(control("colors_1"), ".kzr-color-empty").click();
    await expect.poll(() => host.getData().colors).toEqual(["#000000", ""]);

    const { cell, stored } = await mountGrid({
      columns: [column(100, "color-select", "orders.code", "Color")],
    });
    // The first click makes the cell create its editor, which appears later and then has to load.
    // The popup may be open by then, so the next click depends on its state.
    await userEvent.click(cell("b", "code"));
    const select = await vi.waitUntil(() =>
      cell("b", "code").querySelector<ControlElement>("qz5mc-color-select"),
    );
    await select.loaded;
    if (!select.isPopupOpen) await userEvent.click(select);
    await userEvent.click(inside(select, ".kzr-color-white"));
    await expect.poll(() => stored().map(({ code }) => code)).toEqual(["A", "#ffffff", "C"]);
  });

  test("shows a color that the palette lacks, and takes no declarations from a value", async () => {
    // The palette has `#ba004C`, and values are compared as exact text, so this spelling selects
    // no swatch although it paints the same color. The second value fails the check for a color,
    // so none of it reaches the style.
    const { control } = await mount({ background: "#BA004C", font: { color: "red; position: fixed" } });
    const swatch = inside(control("background"), '[role="img"]');
    expect(getComputedStyle(swatch).backgroundColor).toBe("rgb(186, 0, 76)");
    expect(selectedIn(control("background"))).toEqual([]);
    expect(control("font_color").input?.style.position).toBe("");
  });
});

test("the color picker stores what the sliders show, as one undo step, and closes on tabbing out", async () => {
  const { control, host, requests } = await mount({ accent: "#ff0000" });
  const picker = control<ColorPicker>("accent");
  picker.openButton?.focus();
  await userEvent.keyboard("{Enter}{Tab}{Tab}{PageUp}{PageUp}");
  // The ending `e6` is an opacity of 0.9: 0.9 * 255 = 229.5, which rounds to 230.
  await expect.poll(() => host.getData().accent).toBe("#ff0000e6");
  expect(picker.input).toHaveValue("#ff0000e6");
  const changes = requests.filter(({ data }) => data.event === "change");
  // Both key presses must share one transaction id, since that is what joins them into a single
  // undo step.
  expect(new Set(changes.map(({ transactionId }) => transactionId)).size).toBe(1);
  await userEvent.tab();
  // The second value shows that closing the popup doesn't pull the focus back into the picker.
  expect([picker.isPopupOpen, picker.matches(":focus-within")]).toEqual([false, false]);
});

// Nothing waits between typing and opening, so the popup has to start from the text in the input.
test("the color picker opens at a color that was typed just before", async () => {
  const picker = (await mount()).control<ColorPicker>("accent");
  await userEvent.fill(inside(picker, "input"), "#ff0000");
  await userEvent.click(inside(picker, ".kzr-select-button"));
  expect(picker.colorPicker?.color).toEqual({ r: 255, g: 0, b: 0, a: 1 });
});

describe("the border line picker", () => {
  async function mountLines(border?: JsonRecord) {
    // Without an argument the sample's border stays, with top and left on. An empty record is
    // truthy, so it does replace the sample's.
    const form = await mount(border && { border });
    const picker = form.control("border_border-line-picker");
    const choose = (option: string) => inside(picker, `[data-option="${option}"]`).click();
    return { ...form, picker, choose };
  }

  test("sends the four flags in one transaction, and follows changes by others", async () => {
    const { picker, choose, requests, host } = await mountLines();
    expect(selectedIn(picker)).toEqual(["top", "left"]);
    choose("all");
    await settle();
    const changes = requests.filter(({ data }) => data.event === "change");
    // All four flags are sent, even the two that were on already.
    expect(changes.map(({ data }) => [data.propertyPath, data.value])).toEqual(
      ["onTop", "onLeft", "onRight", "onBottom"].map((flag) => [`border.${flag}`, true]),
    );
    expect(new Set(changes.map(({ transactionId }) => transactionId)).size).toBe(1);
    expect(selectedIn(picker)).toEqual(["all"]);

    // This change bypasses the picker, which has to read its flags again. With one flag off, "all"
    // gives way to the three single sides.
    await host.itemManager.setValue("border.onTop", false, {}, true, host.itemId);
    expect(selectedIn(picker)).toEqual(["bottom", "left", "right"]);
  });

  // Each row starts from top and left. Right and bottom complete the set, a single side chosen
  // after "all" stands alone, and choosing top and left again switches both off.
  test.each([
    [["right", "bottom"], ["all"]],
    [["all", "top"], ["top"]],
    [["top", "left"], ["none"]],
    [["all", "all"], ["none"]],
  ])("choosing %o in quick succession stores %o", async (choices, selected) => {
    const { picker, choose } = await mountLines();
    // The clicks follow each other without a wait, so the second choice has to build on the first
    // before that one is stored.
    choices.forEach(choose);
    await settle();
    // Reads the flags again, so that the comparison is with what was stored and not just with what
    // the picker showed.
    await picker.getInitialData(true);
    expect(selectedIn(picker)).toEqual(selected);
  });

  test("works by keyboard, and writes nothing on Escape", async () => {
    const { picker, sent } = await mountLines({});
    picker.focus();
    await userEvent.keyboard("{ArrowDown}{Escape}");
    // Moving through the options writes nothing until Enter. A record without flags selects no
    // option at all, not even "none".
    expect([selectedIn(picker), sent("change")]).toEqual([[], []]);
    await userEvent.keyboard("{ArrowDown}{ArrowUp}{Enter}");
    await expect.poll(() => selectedIn(picker)).toEqual(["right"]);
  });
});

test("the font picker's toggles and pickers each write their own member", async () => {
  const { control, host, root } = await mount();
  const toggle = (member: string) => inside(control(`font_${member}`), "button");
  await userEvent.click(toggle("weight"));
  await userEvent.click(toggle("decoration"));
  // Index 17 is Madder Red, whose text is stored with the palette's own mix of letter cases.
  inside(control("font_color"), '[data-index="17"]').click();
  await expect
    .poll(() => host.getData().font)
    .toMatchObject({ weight: "normal", style: "normal", decoration: "underline", color: "#ba004C" });
  expect(["weight", "decoration"].map((member) => toggle(member).ariaPressed)).toEqual(["false", "true"]);
  // The lock is set on the root and has to reach the toggles. The name must remain "Bold", because
  // the button's text is just a letter.
  root.setAttribute("data-read-only", "true");
  expect(toggle("weight")).toBeDisabled();
  expect(toggle("weight")).toHaveAccessibleName("Bold");
});

test("font and border pickers in a repeat show and change the record of their own entry", async () => {
  const { font, border } = pickersSample.schema.properties as Record<string, JsonSchema>;
  const list = (items?: JsonSchema) => ({ type: "array", items, qvFormat: { repeating: true } });
  const lines = { onTop: true, onLeft: false, onRight: false, onBottom: false };
  const { control, host, sent } = await mountForm({
    schema: { type: "object", properties: { fonts: list(font), borders: list(border) } },
    data: {
      fonts: [{ weight: "bold", size: "12px" }, {}],
      borders: [{}, { ...lines, width: { value: "3" } }],
    },
    controls: [
      field("font", "fonts", "Fonts", { repeating: true }),
      field("border-picker", "borders", "Borders", { repeating: true }),
    ],
  });
  // The member "" stands for the line picker, which is bound to the whole border record of its
  // entry.
  const part = (entry: string, member: string) =>
    inside<InputControlElement>(control(entry), `[data-member="${member}"]`);
  expect(part("fonts_0", "size").input).toHaveValue("12px");
  expect(part("fonts_1", "size").input).toHaveValue("");
  expect(part("borders_1", "width.value").input).toHaveValue("3");
  expect(selectedIn(part("borders_1", ""))).toEqual(["top"]);

  // The second font is empty, so its weight doesn't count as bold and the first click switches it
  // on.
  await userEvent.click(inside(part("fonts_1", "weight"), "button"));
  inside(part("fonts_1", "size"), "input").focus();
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{ArrowDown}{Enter}");
  await expect
    .poll(() => host.getData().fonts)
    .toEqual([
      { weight: "bold", size: "12px" },
      { weight: "bold", size: "14px" },
    ]);
  // Two clicks without a wait: each commits the whole record, so the second would undo the first
  // if it started from an old copy. The width must survive both.
  inside(part("borders_1", ""), '[data-option="left"]').click();
  inside(part("borders_1", ""), '[data-option="bottom"]').click();
  await expect
    .poll(() => host.getData().borders)
    .toEqual([{}, { ...lines, onLeft: true, onBottom: true, width: { value: "3" } }]);
  // The messages name the list and not a member such as `fonts.weight`, because the record's
  // control commits the members' changes as part of its entry.
  expect(new Set(sent("change").map(({ propertyPath }) => propertyPath))).toEqual(
    new Set(["fonts", "borders"]),
  );

  // Replacing the list from outside must reach the child controls too, which read their members
  // again when the record's control is rebound.
  await host.itemManager.setValue("borders", [{}, lines], {}, true, host.itemId);
  await expect.poll(() => selectedIn(part("borders_1", ""))).toEqual(["top"]);
});
