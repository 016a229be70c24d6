/*
 * Checks what a grid's cells show, at two levels. The first tests render a single read-only label
 * into a container outside the page, with no rows or item manager behind it. The later ones mount
 * a whole grid and send it commands, then look at the label of a cell or, once its row is
 * selected, at the control that has taken the label's place. A command has to come out right in
 * both forms, whichever came first.
 */
import { render } from "lit-html";
import { expect, test } from "vitest";
import type { CommandData } from "#forms/protocol";
import { mountGrid } from "../testing/mount-grid.ts";
import "../define.ts";
import { renderReadOnlyCell } from "./cell-label.ts";
import type { Cell } from "./cells.ts";

function renderLabel(definition: object, value: unknown, more: Partial<Cell> = {}): HTMLElement {
  const container = document.createElement("div");
  const column = { width: 10, controlData: { id: "c", propertyPath: "rows.c", ...definition } };
  // Any control element can stand in for the grid here, since the label takes only localization
  // and message texts from it.
  const grid = document.createElement("qz5mc-form-control");
  // The extra members come last, so a case can give a text that differs from the value, as the
  // multi-select does with "New" and "Late" for "n" and "l".
  render(renderReadOnlyCell(grid, { value, text: value, class: "", ...more }, column, "r"), container);
  return container.firstElementChild as HTMLElement;
}

// Some cases guard limits of the formatting. The bigint keeps all 20 digits, which a conversion to
// a number would round. The 2024 of a select box gets no thousands separator, as only text boxes
// count as numeric. February 31 doesn't exist, so its stored text is shown unchanged.
test.each([
  [{ type: "text-box" }, "<img src=x> &amp;", {}, "<img src=x> &amp;"],
  [{ type: "text-box" }, "", {}, "\u00a0"],
  [{ type: "text-box" }, null, { placeholder: "<b>Name</b>" }, "Name"],
  [{ type: "text-box", dataType: "integer" }, 0, {}, "0"],
  [{ type: "text-box", dataType: "bigint" }, "12345678901234567890", {}, "12,345,678,901,234,567,890"],
  [{ type: "text-box", dataType: "currency" }, "1234.50", { currencyCode: "EUR" }, "€\u00a01,234.50"],
  [{ type: "select-box", dataType: "integer" }, 2024, {}, "2024"],
  [{ type: "multi-select" }, ["n", "l"], { text: ["New", "Late"] }, "New, Late"],
  [{ type: "datetime", dataType: "date" }, "2024-05-01", {}, "5/1/2024"],
  [{ type: "datetime", dataType: "date" }, "2024-02-31", {}, "2024-02-31"],
  [{ type: "datetime" }, "**** 12", {}, "**** 12"],
  [{ type: "link", propertyPath: "", label: { text: "<i>Open</i>" } }, "", {}, "Open"],
])("a cell of %j with %j and %j reads %j", (definition, value, more, text) => {
  expect(renderLabel(definition, value, more).textContent).toBe(text);
});

test.each([
  ["simple-list", [1], ".kzr-checkbox-checked"],
  ["radio-group", "1", ".kzr-radio-on"],
])("a %s cell marks the chosen option", (type, value, mark) => {
  const options = [0, 1].map((value) => ({ value, text: `Option ${value}` }));
  // Selects the text next to each mark, so the result names the chosen options and would also
  // reveal a wrongly marked "Option 0".
  const marks = renderLabel({ type }, value, { options }).querySelectorAll(`${mark} + div`);
  expect([...marks].map(({ textContent }) => textContent)).toEqual(["Option 1"]);
});

test("a color can't break out of its swatch", () => {
  const { backgroundImage } = renderLabel({ type: "color-picker" }, 'red"/><image href="x').style;
  // The quote and bracket in the value would end the attribute and start an image element if they
  // weren't escaped. The decoded SVG may therefore open just its own two tags.
  expect(atob(/base64,([^"]*)/.exec(backgroundImage)?.[1] ?? "").match(/<\w+/g)).toEqual(["<svg", "<circle"]);
});

async function mountWithRules() {
  const form = await mountGrid();
  const place = { propertyPath: "orders", innerPropertyPath: "orders.code", rowIndex: "a" };
  const rule = (type: CommandData["type"], more?: Partial<CommandData>) =>
    form.command({ type, ...place, ...more });
  return { ...form, rule };
}

test("a cell that is hidden and shown again stays disabled", async () => {
  const { grid, rule, cell, control } = await mountWithRules();
  // The second "hide" shows that the marker is set and not flipped: the cell stays hidden, and a
  // single "show" below is enough.
  for (const type of ["disable", "hide", "hide"] as const) await rule(type);
  expect(["a", "b"].map((key) => cell(key, "code").firstElementChild?.checkVisibility())).toEqual([
    false,
    true,
  ]);
  await grid.selection.selectRow("a");
  // The row is selected after the commands, so the new control has to take over both markers from
  // the cell.
  expect(control("orders.code_a").checkVisibility()).toBe(false);
  await rule("show");
  expect([control("orders.code_a").checkVisibility(), control("orders.code_a").isEditable]).toEqual([
    true,
    false,
  ]);
  await rule("enable");
  expect(control("orders.code_a").isEditable).toBe(true);
});

test("a cell's control is replaced only by a different one, whose type later rows get too", async () => {
  const { grid, rule, control } = await mountWithRules();
  await grid.selection.selectRow("a");
  const textBox = control("orders.code_a");
  // The first type is the one the cell already has, and the second is not a known one. Neither may
  // replace the control, which would lose what the user is doing in it.
  await rule("change-presentation", { newType: "text-box" });
  await rule("change-presentation", { newType: "unknown" });
  expect(control("orders.code_a")).toBe(textBox);
  // The focus can be set because the command addresses exactly one row. Row "b" isn't addressed,
  // yet gets a text area below, as the selected row's new definition is adopted by the column.
  await rule("change-presentation", { newType: "text-area", setFocus: true });
  expect(control("orders.code_a").matches("qz5mc-text-area:focus-within")).toBe(true);
  await grid.selection.selectRow("b");
  expect(control("orders.code_b").localName).toBe("qz5mc-text-area");
});

test("a column's errors are read and cleared together", async () => {
  const { grid, host, command } = await mountGrid();
  const errorCount = () => grid.shadowRoot.querySelectorAll(".kzr-table-row .kzr-error").length;
  const error = {
    itemId: host.itemId,
    propertyPath: "orders.code",
    repeatIndex: "" as const,
    errorCollection: ["is late"],
  };
  // Putting errors into the item manager doesn't draw them; the rows pick them up when the command
  // below refreshes them. Its column path stands for all rows, so "a" and "c" are both reached.
  host.itemManager.errors = ["a", "c"].map((rowIndex) => ({ ...error, rowIndex }));
  const place = { propertyPath: "orders", columnPropertyPath: "orders.code" };
  await command({ type: "validateColumn", ...place });
  expect(errorCount()).toBe(2);
  await command({ type: "clearErrors", ...place });
  expect(errorCount()).toBe(0);
});
