/*
 * Checks the look of tables and cells through the dialogs and the browser's own layout and
 * computed styles. Themes, responsive cards and cell formatting are each applied as a user would
 * do it, then read back from the table; undoing a style is tested on the command itself.
 */
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { reopen } from "#richtext/testing";
import { choose, createTableEditor, findCell, findField, lastTable, submit } from "../testing/tables.ts";
import { ApplyTableStyleCommand } from "./style-commands.ts";

test("a theme colors the header, and outlasts reopening and a change of the width", async () => {
  const editor = createTableEditor("#H / a");
  // Applying a look rebuilds the class list, and this class has to survive that.
  lastTable(editor).classList.add("lazy-table");
  editor.triggerEvent("table-properties");
  submit(editor, { Theme: "blue" }, "Apply");
  expect(new Set(await reopen(editor)).size).toBe(1);
  choose(editor, "a", "Format", "Table Properties");
  submit(editor, { Width: "300px" }, "Apply");
  // Nothing sets this color inline, so it shows that the theme's class still works after the
  // second dialog, where only the width was entered.
  expect(getComputedStyle(findCell(editor, "H")).backgroundColor).toBe("rgb(59, 130, 246)");
  const table = lastTable(editor);
  expect([table.className, table.style.width]).toEqual([
    "html-editor-table lazy-table table-modern theme-blue breakpoint-768",
    "300px",
  ]);

  const before = editor.getHtml();
  // The constructor records the classes and styles that `undo` restores, so the command has to be
  // made before anything changes.
  const command = new ApplyTableStyleCommand(table, { style: "compact", headerColor: "#ff0000" });
  command.execute();
  expect(findCell(editor, "H").style.color).toBe("rgb(255, 0, 0)");
  command.undo();
  expect(editor.getHtml()).toBe(before);
});

test("cards replace the rows only below the table's breakpoint, and scrolling drops the width", async () => {
  const editor = createTableEditor("#H|I / a|b");
  editor.triggerEvent("table-properties");
  submit(
    editor,
    { Breakpoint: "480", "Enable Cards on Mobile": true, "Enable Horizontal Scroll": true },
    "Apply",
  );
  const layoutAt = async (width: number) => {
    await page.viewport(width, 700);
    // Cells side by side share a top edge; cells stacked in a card don't.
    const [a, b] = ["a", "b"].map((text) => findCell(editor, text).getBoundingClientRect().top);
    return { hasHeader: findCell(editor, "H").checkVisibility(), isStacked: a !== b };
  };
  // 600 lies between the chosen 480 and the default 768, so a table still using the default would
  // fail here.
  expect(await layoutAt(600)).toEqual({ hasHeader: true, isStacked: false });
  expect(await layoutAt(400)).toEqual({ hasHeader: false, isStacked: true });
  editor.triggerEvent("table-properties");
  // Horizontal scrolling clears the inline width, and the reopened dialog locks the field.
  expect([lastTable(editor).style.width, findField(editor, "Width").disabled]).toEqual(["", true]);
});

test("the cell format opens with the cell's own values and writes all of them", () => {
  const editor = createTableEditor("a");
  const { style } = findCell(editor, "a");
  // A named color, because the field can only show it as `#ff0000`, while the untouched value must
  // be written back as `red`.
  style.cssText = "width: 150px; color: red";
  choose(editor, "a", "Format", "Format Cell");
  expect(["Width", "Text Color"].map((label) => findField(editor, label).value)).toEqual([
    "150px",
    "#ff0000",
  ]);
  submit(editor, { Width: "", "Border Style": "dashed" }, "Apply");
  // The border's width and color and the padding were never entered; they are the dialog's
  // defaults, written along with the rest.
  expect([style.width, style.color, style.border, style.padding]).toEqual([
    "",
    "red",
    "1px dashed rgb(0, 0, 0)",
    "8px",
  ]);
});
