import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getFocusedElement } from "#base/layers";
import { choose, mountModeler, press } from "../testing/mounted-modeler.ts";
import { column, juel, table } from "../testing/tables.ts";

const out = [column("out")];
const rules = (...values: unknown[]) => ({ change: "rules", values });

test("typing replaces a cell, F2 continues it, Escape reverts, and leaving the grid commits", async () => {
  const { cell, cells, changes, focused } = await mountModeler({
    decisionModel: table([column("in")], out, ["==", "a", "x"], ["==", "b", "y"]),
  });
  await userEvent.click(cell(0, 2));
  await userEvent.keyboard("new{Enter}");
  expect(changes).toEqual([rules([0, "out", "x", "new"])]);
  expect(focused()).toBe(cell(1, 2));
  await userEvent.keyboard("lost{Escape}{F2}{ArrowLeft}1{Shift>}{Tab}{/Shift}c{ArrowUp}d");
  await userEvent.click(page.getByLabelText("Category"));
  expect(cells()).toEqual([
    ["==", "d", "new"],
    ["==", "c", "1y"],
  ]);
  expect(cell(0, 1)).toHaveAttribute("aria-selected", "false");
});

test("a browser shortcut doesn't empty a cell, and Space doesn't pick an operator", async () => {
  const { cell, changes } = await mountModeler({
    decisionModel: table([column("in")], out, ["!=", "a", "x"]),
  });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("{Alt>}d{/Alt}{ArrowLeft} ");
  await expect.element(page.getByRole("listbox")).toBeVisible();
  await userEvent.keyboard("{Enter}");
  expect(changes).toEqual([]);
});

test("typed text is stored when the host blurs its field or switches the layout off", async () => {
  const { element, cell, cells, find, focused } = await mountModeler({
    decisionModel: table([column("in")], out, ["==", "a", "x"]),
  });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("b");
  find(".cell-editor textarea").blur();
  await expect.poll(focused).toBe(cell(0, 1));
  await userEvent.keyboard("{Tab}y");
  element.render = false;
  expect(cells()).toEqual([["==", "b", "y"]]);
});

test("Delete empties the values of a dragged range in one event", async () => {
  const { cell, cells, changes } = await mountModeler({
    decisionModel: table([column("in")], out, ["==", "a", "x"], ["!=", "b", "y"], ["==", "c", "z"]),
  });
  await userEvent.dragAndDrop(cell(0, 2), cell(1, 0));
  await userEvent.keyboard("{Delete}");
  expect(cells()).toEqual([
    ["==", "", ""],
    ["!=", "", ""],
    ["==", "c", "z"],
  ]);
  expect(changes).toHaveLength(1);
});

test.each([
  ["number", "<", "=="],
  ["json", "", ""],
])("'-' locks the operator of a %s input, and a value unlocks it", async (type, before, after) => {
  const { cell, changes } = await mountModeler({
    decisionModel: table([column("in", type)], out, [before, "1"]),
  });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("-{Enter}");
  await userEvent.click(cell(0, 0));
  expect(page.getByRole("listbox").query()).toBeNull();
  await userEvent.keyboard("{ArrowRight}5{Enter}");
  expect(changes).toEqual([
    rules([0, "in_expression", "1", "-"]),
    rules([0, "in_operator", before, "-- NA --"]),
    rules([0, "in_expression", "-", "5"]),
    rules([0, "in_operator", "-- NA --", after]),
  ]);
});

test("a dropdown opens on a press and keeps a stray value as invalid; an operator can only be chosen", async () => {
  const { cell, cells, find } = await mountModeler({
    decisionModel: table([column("in", "string", ["Alpha", "Beta"])], out, ["==", "Beta"]),
  });
  await userEvent.click(cell(0, 0));
  await userEvent.click(page.getByRole("option", { name: "IS IN" }));
  await userEvent.keyboard("nonsense{Tab}ph");
  expect(find("[role=option] b").textContent).toBe("ph");
  await userEvent.keyboard("{Enter}");
  expect(cells()).toEqual([["IS IN", "Alpha", ""]]);
  await userEvent.keyboard("Gamma{Enter}");
  expect(cell(0, 1)).toHaveTextContent("Gamma");
  expect(cell(0, 1)).toHaveAttribute("aria-invalid", "true");
});

test("what was copied in a spreadsheet loses its line break, in a cell and in the expression popup", async () => {
  const { cell, cells, find } = await mountModeler({
    decisionModel: table([column("in", "string", ["Alpha", "Beta"])], out, ["==", "Beta", "x"]),
  });
  for (const [col, text] of [
    [1, "Alpha\n"],
    [2, "north\n"],
  ] as const) {
    await userEvent.click(cell(0, col));
    await userEvent.keyboard("{F2}");
    await userEvent.fill(find(".cell-editor textarea"), text);
    await userEvent.keyboard("{Enter}");
  }
  expect(cells()).toEqual([["==", "Alpha", "north"]]);
  await userEvent.keyboard("{Alt>}{Enter}{/Alt}");
  await userEvent.fill(page.getByPlaceholder("Enter here"), "south\n");
  await press("Apply");
  expect(cells()).toEqual([["==", "Alpha", "south"]]);
});

test("dates are picked, with seconds in a date and time, or typed over; a list of dates is typed", async () => {
  const { cell, cells } = await mountModeler({
    decisionModel: table(
      [column("in", "date")],
      [column("out", "dateTime")],
      ["<", "2024-01-31", "2024-03-01T10:20:00"],
      ["IS IN", "2024-01-31"],
    ),
  });
  await userEvent.click(cell(0, 1));
  await press("Next month");
  await press("February 29, 2024");
  await userEvent.click(cell(0, 2));
  await press("March 5, 2024");
  await userEvent.selectOptions(page.getByLabelText("Hours"), "23");
  await press("Done");
  await userEvent.click(cell(1, 1));
  expect(page.getByLabelText("Month").query()).toBeNull();
  await userEvent.keyboard(",-{Enter}");
  expect(cells()).toEqual([
    ["<", "2024-02-29", "2024-03-05T23:20:00"],
    ["IS IN", "2024-01-31,-", ""],
  ]);
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("2025-07-01{Enter}");
  expect(cell(0, 1)).toHaveTextContent(/^2025-07-01$/);
});

test("the expression popup sets the value and its language", async () => {
  const { element, cell, changes, focused } = await mountModeler({
    decisionModel: table([column("in", "number")], out, ["<", "1"]),
  });
  async function edit(type: string, text: string, button = "Apply") {
    await userEvent.keyboard("{Alt>}{Enter}{/Alt}");
    await userEvent.selectOptions(page.getByLabelText("Type"), type);
    await userEvent.fill(page.getByPlaceholder("Enter here"), text);
    // Not left to a dialog of the host, which would close with what was typed.
    const escapeKey = new KeyboardEvent("keydown", {
      key: "Escape",
      bubbles: true,
      composed: true,
      cancelable: true,
    });
    expect(page.getByPlaceholder("Enter here").element().dispatchEvent(escapeKey)).toBe(false);
    // The last button leads back to the first, not out of the window.
    for (let step = 0; step < 5; step++) await userEvent.tab();
    expect(getFocusedElement()).toBe(page.getByPlaceholder("Enter here").element());
    await press(button);
    expect([focused(), document.querySelector(".dm-expression-popup")]).toEqual([cell(0, 1), null]);
    const { in_operator, in_expression, in_expressionLanguage } = element.decisionModel?.rules[0] ?? {};
    return [in_operator, in_expression, in_expressionLanguage];
  }
  await userEvent.click(cell(0, 1));
  expect(await edit("Expression", "2", "Cancel")).toEqual(["<", "1", undefined]);
  expect(await edit("Fixed value", juel("x"))).toEqual(["-- NA --", juel("x"), "JUEL"]);
  expect(cell(0, 1)).toHaveTextContent("Expression");
  expect(await edit("Expression", "5")).toEqual(["-- NA --", "5", "FEEL"]);
  changes.length = 0;
  expect(await edit("Fixed value", "5")).toEqual(["==", "5", ""]);
  expect(changes).toHaveLength(2);
});

test("an allowed value that replaces an expression is a fixed value, and frees the operator", async () => {
  const decisionModel = table([column("in", "string", ["Low", "High"])], out, ["-- NA --", "Low"]);
  const [rule = {}] = decisionModel.rules;
  rule.in_expressionLanguage = "FEEL";
  const { changes, element, cell } = await mountModeler({ decisionModel });
  await userEvent.click(cell(0, 1));
  await userEvent.click(cell(0, 2));
  expect(changes, "only looked at").toEqual([]);
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("other{Enter}");
  expect(element.decisionModel?.rules[0]).toMatchObject({ in_expressionLanguage: "FEEL" });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("Low{Enter}");
  expect(element.decisionModel?.rules[0]).toMatchObject({
    in_operator: "==",
    in_expression: "Low",
    in_expressionLanguage: "",
  });
});

test("an expression that isn't applied yet survives scrolling, and is stored by a menu or the host", async () => {
  const many = Array.from({ length: 200 }, (_, row) => ["==", `${row}`]);
  const { element, cell, cells, find } = await mountModeler({
    decisionModel: table([column("in")], out, ...many),
  });
  let edits = 0;
  element.addEventListener("input", () => edits++);
  const type = async (row: number, text: string) => {
    await userEvent.click(find(`[data-row="${row}"][data-col="1"] .expression-btn`));
    await userEvent.fill(page.getByPlaceholder("Enter here"), text);
  };
  await type(0, "a");
  expect(edits).toBe(1);
  await userEvent.click(cell(14, 2));
  find(".decision-grid").scrollTop = 100 * 32;
  await expect.element(page.getByText("105", { exact: true }).first()).toBeInViewport();
  find(".decision-grid").scrollTop = 0;
  await userEvent.click(cell(1, -1));
  await choose("Delete rule");
  await type(1, "b");
  element.applyExpressions();
  expect(cells().slice(0, 3)).toEqual([
    ["==", "a", ""],
    ["==", "b", ""],
    ["==", "3", ""],
  ]);
});

test("the first edit of a table without rules makes its row a rule", async () => {
  const { cell, cells, changes } = await mountModeler({ decisionModel: table([column("in")], out) });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("a{Enter}");
  expect(cells()).toEqual([["==", "a", "-"]]);
  expect(changes).toEqual([{ change: "addedNewRule", at: 0 }, rules([0, "in_expression", "", "a"])]);
});

test("in a long table the keys reach every rule, and an open editor survives scrolling", async () => {
  const many = Array.from({ length: 1000 }, (_, row) => ["==", `${row}`]);
  const { cell, cells, find } = await mountModeler({ decisionModel: table([column("in")], out, ...many) });
  await userEvent.click(cell(0, 1));
  await userEvent.keyboard("{ControlOrMeta>}{End}{/ControlOrMeta}{PageUp}{PageDown}{ArrowUp}la");
  await expect.element(cell(998, 2)).toBeInViewport({ ratio: 0.9 });
  find(".decision-grid").scrollTop = 500 * 32;
  await expect.element(page.getByText("505", { exact: true }).first()).toBeInViewport();
  await userEvent.keyboard("st{Enter}");
  expect(cells()[998]).toEqual(["==", "998", "last"]);
  expect(find("tbody").childElementCount).toBeLessThan(60);
  dispatchEvent(new Event("beforeprint"));
  expect(find("tbody").childElementCount).toBe(1000);
  dispatchEvent(new Event("afterprint"));
  await expect.poll(() => find("tbody").childElementCount).toBeLessThan(60);
});
