/*
 * Works the add-columns dialog and the two save-template commands in a mounted designer, then
 * reads the result from the item manager or the template store. A test starts a dialog without
 * awaiting it, uses its boxes, input and `#ok` button, and awaits the promise afterwards, because
 * it settles on closing. The template tests share one key in local storage and remove it when they
 * finish, so that no saved template reaches the next test.
 */
import { expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DesignControl } from "#forms/definition";
import { createTemplate } from "../services/index.ts";
import { buildForm, modelSchemaId } from "../testing/forms.ts";
import { findAllDeep, findDeep, mountDesigner } from "../testing/mount-designer.ts";
import { openAddColumnsDialog } from "./index.ts";

async function getDialog(): Promise<HTMLElement> {
  // The dialog element appears some time after the call that opens it, so this polls before
  // `findDeep` looks it up.
  await expect.poll(() => document.querySelector("qz5mc-dialog")).not.toBeNull();
  return findDeep(document.body, "qz5mc-dialog");
}

test("the chosen columns replace the table's in one undoable step", async () => {
  const bound = (propertyPath: string, schemaId: string) => ({ propertyPath, schemaId });
  const text = (title: string) => ({ type: "string", title });
  const items = { type: "array", items: { $ref: "row" }, qvFormat: { presentationType: "datagrid" } };
  const form = buildForm(
    [
      { id: "table", type: "table", cell: [1, 1, 4, 4], runtime: bound("items", modelSchemaId) },
      { id: "code", parentId: "table", runtime: bound("items.code", "row") },
    ],
    {
      schema: { $id: modelSchemaId, type: "object", properties: { items } },
      additionalSchemas: [
        { $id: "row", properties: { price: text("Unit price"), code: text("Code"), note: text("Note") } },
      ],
    },
  );
  const { context } = await mountDesigner(form);
  const helper = context.itemManagerHelper;
  const table = helper.getConfig("table");
  if (!table) throw new Error("No table");
  // Children without a property path are left out. `isHidden` may be undefined, and the comparison
  // with true turns that into false.
  const columns = () =>
    helper
      .getConfigsByParentId("table")
      .filter(({ runtime }) => runtime.propertyPath)
      .map(({ runtime }) => [runtime.propertyPath, runtime.isHidden === true]);

  const closed = openAddColumnsDialog(context, table);
  const dialog = await getDialog();
  // A function rather than a list, so that every click looks the boxes up again and can't hit an
  // element that a render has replaced.
  const boxes = () => findAllDeep(dialog, "[role=checkbox], input[type=checkbox]");
  await expect.poll(() => boxes().length).toBe(6);
  await page.viewport(1200, 700);
  // Two boxes a row, "include" and "hidden", for code, price and note.
  for (const index of [0, 2, 4, 5]) await userEvent.click(boxes()[index] as HTMLElement);
  await userEvent.click(findDeep(dialog, "#ok"));
  await closed;
  // Box 0 takes code out, boxes 2 and 4 take price and note in, and box 5 hides note.
  expect(columns()).toEqual([
    ["items.price", false],
    ["items.note", true],
  ]);
  // One undo has to take out both new columns and bring code back. Were the changes stored as
  // separate steps, a part of them would remain.
  await helper.undo();
  expect(columns()).toEqual([["items.code", false]]);
});

test("a removed column can be chosen again in a table that only the form has", async () => {
  const { context } = await mountDesigner(
    buildForm([
      { id: "table", type: "table", cell: [1, 1, 4, 4], runtime: { propertyPath: "items" } },
      { id: "code", parentId: "table", runtime: { propertyPath: "items.code" } },
      { id: "note", parentId: "table", runtime: { propertyPath: "items.note" } },
    ]),
  );
  const helper = context.itemManagerHelper;
  await page.viewport(1200, 700);
  // Flips one box, confirms, and gives the paths of the columns that the table then has. Four
  // boxes are two columns, so the count also shows that a removed column is still offered when the
  // dialog opens again.
  const toggle = async (index: number) => {
    const closed = openAddColumnsDialog(context, helper.getConfig("table") as DesignControl);
    const dialog = await getDialog();
    const boxes = () => findAllDeep(dialog, "[role=checkbox], input[type=checkbox]");
    await expect.poll(() => boxes().length).toBe(4);
    await userEvent.click(boxes()[index] as HTMLElement);
    await userEvent.click(findDeep(dialog, "#ok"));
    await closed;
    // The old element must be gone, or the next `getDialog` could find it instead of the new
    // dialog.
    await expect.poll(() => dialog.isConnected).toBe(false);
    return helper.getConfigsByParentId("table").flatMap(({ runtime }) => runtime.propertyPath || []);
  };
  expect(await toggle(0)).toEqual(["items.note"]);
  // Box 2 is the "include" box of the second row, which is now code's, as note is the one column
  // left. Sorting keeps the place of the returned column out of the comparison.
  expect((await toggle(2)).sort()).toEqual(["items.code", "items.note"]);
});

test("a selection is saved as a template under its name, and as a layout without its fields", async () => {
  onTestFinished(() => localStorage.removeItem("KZRDDesignerTemplates"));
  const { context } = await mountDesigner(
    buildForm([
      { id: "box", type: "h-flex" },
      { id: "field", parentId: "box" },
    ]),
  );
  const { componentRegister: register, commands, templates } = context;
  // Nothing is selected before an element is registered as focused, so the command must be
  // unavailable.
  expect(commands.canRun("saveTemplate")).toBe(false);
  register.registerFocusElement(register.getComponentModelById("box") as HTMLElement);
  for (const command of ["saveTemplate", "saveLayoutTemplate"] as const) {
    const done = commands.run(command);
    const dialog = await getDialog();
    await userEvent.fill(findDeep(dialog, "input"), command);
    await userEvent.click(findDeep(dialog, "#ok"));
    await done;
    await expect.poll(() => dialog.isConnected).toBe(false);
  }
  expect(templates.loadTemplates().map(({ name, models }) => [name, ...models.map(({ id }) => id)])).toEqual([
    ["saveTemplate", "box", "field"],
    ["saveLayoutTemplate", "box"],
  ]);
});

test("a template is replaced only after the user has agreed", async () => {
  onTestFinished(() => localStorage.removeItem("KZRDDesignerTemplates"));
  const { context } = await mountDesigner(buildForm([{ id: "old" }, { id: "new" }]));
  const { componentRegister: register, itemManagerHelper: helper, commands, templates } = context;
  // Both saves use the name "Mine", so the root element's id tells which of them the store holds.
  const roots = () => templates.loadTemplates().map(({ rootElementId }) => rootElementId);
  templates.saveTemplate(createTemplate("Mine", "", helper.getAllModelsThatBelongToContainer("old")));
  register.registerFocusElement(register.getComponentModelById("new") as HTMLElement);
  const done = commands.run("saveTemplate");
  const dialog = await getDialog();
  await userEvent.fill(findDeep(dialog, "input"), "Mine");
  const question = page.getByRole("dialog", { name: "Replace template" });
  const answer = async (name: string) => {
    await userEvent.click(findDeep(dialog, "#ok"));
    await question.getByRole("button", { name }).click();
    await expect.element(question).not.toBeInTheDocument();
  };
  await answer("Cancel");
  // Refusing the replacement keeps the old template and leaves the name dialog open, which lets
  // the second answer start from the same `#ok` button.
  expect([roots(), dialog.isConnected]).toEqual([["old"], true]);
  await answer("Replace template");
  await done;
  expect(roots()).toEqual(["new"]);
});
