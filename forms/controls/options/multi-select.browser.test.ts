/*
 * Checks the multi-select and the simple list in a real browser, first through the contract shared
 * by input controls and then through scenarios of their own. `open` mounts a multi-select and
 * clicks its input, so its scenarios start with the popup open. They then act by mouse, keyboard
 * or pointer event and compare the chips, the rows and the changes sent to the host. The table at
 * the end tests the text fitting without a control.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { ControlDefinition } from "#forms/protocol";
import { describeInputContract } from "../testing/input-contract.ts";
import { focusedElement, inside, shownError } from "../testing/mount-form.ts";
import { external, fruits, mountOptions, numbered } from "../testing/option-forms.ts";
import { fitTextToWidth } from "./fit-text.ts";
import type { ChipMenu, MultiSelect } from "./index.ts";

const schema = { type: "array", items: { type: "string" }, qvOptions: fruits };
const change = { schema, value: ["banana"], shown: "Banana", changed: ["banana", "apple"] };

// Typing "app" leaves two rows, Select all and Apple, so the second ArrowDown reaches Apple and
// the space ticks it.
describeInputContract("multi-select", {
  ...change,
  type: "multi-select",
  keys: ["app", "{ArrowDown}{ArrowDown}", " "],
});
describeInputContract("simple-list", {
  ...change,
  type: "simple-list",
  // The selection is read from the label of the selected row, not from the text of an input.
  read: (control) => inside(control, "[aria-selected=true]").ariaLabel,
  keys: ["{Home}{ArrowDown}", " "],
});

async function open(value: unknown, definition?: ControlDefinition, form = {}) {
  const mounted = await mountOptions<MultiSelect>("multi-select", schema, value, { definition, ...form });
  const { answer } = mounted;
  await userEvent.click(inside(answer, "input"));
  const chipMenu = answer.chipMenu as ChipMenu;
  return {
    ...mounted,
    chipMenu,
    click: (option: string) => userEvent.click(inside(answer, `[data-option-value=${option}]`)),
    // Chips can be in the DOM without being shown, so the visibility check decides which ones
    // count. The overflow chip, such as "+21", is counted as well.
    chips: () =>
      [...chipMenu.shadowRoot.querySelectorAll(".kzr-chip, .kzr-chip-overflow")]
        .filter((chip) => chip.checkVisibility())
        .map((chip) => chip.textContent),
  };
}

test("select all takes the filtered-out options too, and its chip clears them", async () => {
  const { answer, chipMenu, chips, click, changes, rows, expectAccessible } = await open(["apple"]);
  const selectAll = () => inside<ChipMenu>(answer, "[data-select-all]").find(".kzr-check-box")?.ariaChecked;
  // One chosen option out of several gives the half-ticked state.
  expect(selectAll()).toBe("mixed");
  await expectAccessible();
  await userEvent.keyboard("ap");
  // Grape contains "ap" too but isn't expected here: a match in the middle of a word doesn't
  // count.
  expect(rows()).toEqual(["Select all", "Apple", "Apricot"]);
  await click("__selectAll__");
  expect([answer.input?.value, selectAll(), chips()]).toEqual(["All selected", "true", ["Select all"]]);
  await userEvent.click(inside(chipMenu, ".kzr-chip"));
  // The first change holds the whole list although only two options were showing, and the second
  // is empty.
  expect(changes()).toEqual([fruits.map(({ value }) => value), []]);
  expect(answer.isPopupOpen).toBe(true);
});

// Without a sort the values keep the order of the clicks; "asc" reorders them whatever was clicked
// first.
test.each([
  ["", ["grape", "apple"]],
  ["asc", ["apple", "grape"]],
])("with sort %j two choices give %j", async (sort, values) => {
  const { answer, click, host } = await open([], { sort });
  const rowTop = () => inside(answer, "[data-option-value=apple]").getBoundingClientRect().top;
  const top = rowTop();
  await click("grape");
  await click("apple");
  expect(rowTop()).toBe(top);
  // The control doesn't wait for its commit, so the host's data is polled.
  await expect.poll(() => host.getData().answer).toEqual(values);
});

test("new chips push no row away from a finger", async () => {
  const { answer } = await open([]);
  const row = inside(answer, "[data-option-value=grape]");
  const top = row.getBoundingClientRect().top;
  // A finger is gone before its tap becomes a click.
  const finger = { pointerType: "touch", bubbles: true, composed: true };
  // The pointerover fixes the height of the chip menu. The pointerleave of a finger must not
  // release it, or the new chip would move the row before its position is read.
  row.dispatchEvent(new PointerEvent("pointerover", finger));
  row.closest(".kzr-select-option-container")?.dispatchEvent(new PointerEvent("pointerleave", finger));
  row.click();
  expect([answer.selectedValues, row.getBoundingClientRect().top]).toEqual([["grape"], top]);
});

test("chips work by keyboard, and an unknown value stays until it is removed", async () => {
  // No option has the value "quince", so its chip gets the text for an invalid selection, yet the
  // value stays in the answer.
  const { answer, chips, changes } = await open(["grape", "quince", "apple"]);
  expect(chips()).toEqual(["Grape", "Invalid selection", "Apple"]);
  await userEvent.keyboard("{Tab}{ArrowLeft}{ArrowRight}{Backspace}");
  expect(focusedElement()).toHaveTextContent("Apple");
  // Enter on the next tab stop removes both remaining choices in one change, and Escape then
  // closes the popup and returns the focus to the input.
  await userEvent.keyboard("{Tab}{Enter}{Escape}");
  expect([changes(), focusedElement(), answer.isPopupOpen]).toEqual([
    [["grape", "apple"], []],
    answer.input,
    false,
  ]);
});

test("the concise view names the selection and expands to chips", async () => {
  const { chipMenu, chips } = await open(["grape", "apple"], { showConciseView: true });
  const line = inside(chipMenu, ".kzr-chip-concise-container");
  expect(line).toHaveTextContent("Answer (2): Grape, Apple");
  expect(chips()).toEqual([]);
  await userEvent.click(line);
  expect(chips()).toEqual(["Grape", "Apple"]);
  // Both clicks land on the same spot, where the next chip may have moved up by then. Only Grape
  // may go.
  await userEvent.dblClick(inside(chipMenu, ".kzr-chip-remove"));
  expect(chips()).toEqual(["Apple"]);
});

test("a dictionary shows two lines of chips and counts the rest", async () => {
  const form = external({ type: "array", items: { type: "integer" } }, numbered(40), { dictionaryId: "d" });
  const { answer, chipMenu, chips } = await open([...Array(30).keys()], {}, form);
  expect(inside(chipMenu, ".kzr-chip-row").offsetHeight).toBe(52);
  // The list of chips includes the overflow chip itself, hence 31 for 30 choices: 9 chips and the
  // counter make 10, and the counter must say +21.
  expect(chips().at(-1)).toBe(`+${31 - chips().length}`);
  expect(answer.input?.value).toMatch(/^Item 0, .* \+\d+$/);
});

test("a long row of chips goes on where the user scrolls to", async () => {
  const form = external({ type: "array", items: { type: "integer" } }, numbered(450));
  const { chipMenu, chips } = await open([...Array(430).keys()], {}, form);
  const row = inside(chipMenu, ".kzr-chip-row");
  // Chips are added as the user scrolls, so each attempt scrolls to the end as it is at that
  // moment, until the last choice appears.
  await expect
    .poll(() => {
      row.scrollTop = row.scrollHeight;
      return chips().at(-1);
    })
    .toBe("Item 429");
});

test("select all after a search keeps the choices that the result lacks", async () => {
  const hooks = {
    fetchFromExternalReference: (...[, , , , query]: unknown[]) =>
      numbered(40).filter(({ text }) => text.includes(String(query))),
  };
  const list = external({ type: "array", items: { type: "integer" } }, [], { dictionaryId: "d" });
  const { answer, changes, click } = await open([5], {}, { ...list, hooks });
  await userEvent.keyboard("Item 3");
  // "Item 3" is found in Item 3 and in Item 30 to Item 39, which makes 11.
  await expect.poll(() => answer.options.length).toBe(11);
  await click("__selectAll__");
  expect(changes()).toEqual([[5, 3, ...Array.from({ length: 10 }, (_, index) => 30 + index)]]);
});

test("without a property it changes the list that its host has bound", async () => {
  const { answer, click } = await open([], { propertyPath: "", options: fruits });
  const bound = ["grape", "apple"];
  answer.selectedValues = bound;
  await click("grape");
  // The host's own array has changed, not a copy of it.
  expect(bound).toEqual(["apple"]);
});

test("the file-extension picker checks a new type, adds it and keeps it", async () => {
  const { answer, changes, command, rows } = await open([]);
  answer.fileExtensionSlideOut = true;
  for (const [text, error] of [
    ["a.b", "Invalid file extension"],
    ["a".repeat(16), "Enter at most 15 characters"],
  ]) {
    // Selecting the whole text first makes the new text replace the old one. The dot is not
    // allowed, and 16 characters are one more than the limit.
    await userEvent.keyboard(`{ControlOrMeta>}a{/ControlOrMeta}${text}{Enter}`);
    expect(shownError(answer)).toBe(error);
  }
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}pdf");
  await userEvent.click(inside(answer, ".kzr-multi-select-add"));
  // A rebind loads the options again, and the added type must still be the last row.
  await command({ type: "rebind", propertyPath: "answer" });
  expect([changes(), rows().at(-1)]).toEqual([[["pdf"]], "pdf"]);
});

test("a click on a row of the simple list sends one change", async () => {
  const { answer, changes } = await mountOptions("simple-list", schema, ["apple", "grape"]);
  await userEvent.click(inside(answer, "[data-option-value=apple]"), { position: { x: 14, y: 12 } });
  expect(changes()).toEqual([["grape"]]);
});

test("the simple list shows an unknown value until it is removed", async () => {
  const { answer, changes } = await mountOptions("simple-list", schema, ["apple", "quince"]);
  const unknown = inside(answer, "[data-option-value=quince]");
  expect([unknown.ariaLabel, unknown.ariaSelected]).toEqual(["Invalid selection", "true"]);
  await userEvent.click(inside(answer, "[data-option-value=apple]"));
  // The unknown value has the last row. Once unticked, that row disappears, so the focus has to go
  // to the input.
  await userEvent.keyboard("{End} ");
  expect(changes()).toEqual([["quince"], []]);
  expect([unknown.isConnected, focusedElement()]).toEqual([false, answer.input]);
});

// "Alpha, Beta" takes 132 pixels and " +1" another 36, so 168 are needed: 160 is too narrow and
// 180 is enough. The first label is shown even if it doesn't fit, and a width of 0 leaves nothing
// out.
test.each([
  [0, "Alpha, Beta, Gamma", 0],
  [10, "Alpha", 2],
  [160, "Alpha", 2],
  [180, "Alpha, Beta", 1],
  [230, "Alpha, Beta, Gamma", 0],
])("%i pixels fit %j and leave out %i", (width, visibleText, overflowCount) => {
  // A character is 12 pixels wide.
  expect(fitTextToWidth(["Alpha", "Beta", "Gamma"], width, "20px monospace")).toEqual({
    visibleText,
    overflowCount,
  });
});
