/*
 * Runs the palette inside a mounted designer in a browser and checks what its entries put on the
 * canvas. A test mounts a canvas through mountCanvas, drags or types on palette entries, and then
 * reads back the selection, the item models or the stored form. Lists that refresh asynchronously
 * are polled, so an expectation on them waits instead of failing on the first look. Undo and
 * resetForm bring the design back to a known state inside a test.
 */
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import type { JsonSchema } from "#forms/definition";
import { createTemplate } from "../services/index.ts";
import { buildForm, modelSchemaId } from "../testing/forms.ts";
import { mountCanvas, type } from "../testing/mount-canvas.ts";
import { findAllDeep, findDeep } from "../testing/mount-designer.ts";
import { centerOf, click, ctrl, drag } from "../testing/mouse.ts";
import { boundControl, findProblems, storedForm } from "../testing/properties.ts";

const textsOf = (elements: Element[]) => elements.map(({ textContent }) => textContent);

/**
 * A separate schema that claim reaches through $ref "row", so Price is a property of a table row
 * and not of the form's own model.
 */
const row: JsonSchema = {
  $id: "row",
  type: "object",
  properties: { price: { type: "number", title: "Price" } },
};
/**
 * Name is required, text_1 is masked and items is an array shown as a datagrid: one case each for
 * the required flag, the exclusion of masked fields and the table with columns.
 */
const claim = buildForm([], {
  schema: {
    $id: modelSchemaId,
    type: "object",
    required: ["name"],
    properties: {
      name: { type: "string", title: "Name" },
      text_1: { type: "string", title: "Secret", qvFormat: { masked: true } },
      items: {
        type: "array",
        title: "Items",
        items: { $ref: "row" },
        qvFormat: { presentationType: "datagrid" },
      },
    },
  },
  additionalSchemas: [row],
});

test("each of the 36 components can be dropped, and gets the first free property name", async () => {
  const { context, entries, entry, cell, selected, helper } = await mountCanvas();
  const names = textsOf(entries("components"));
  // The set drops duplicates, so 36 also shows that no two components share a name. The loop below
  // finds entries by that name.
  expect(new Set(names).size).toBe(36);
  for (const name of names) {
    await drag(centerOf(entry(name)), cell(1, 1));
    expect(
      selected().map(({ runtime }) => runtime.parentId),
      name,
    ).toEqual(["grid"]);
    // Takes the control off again, so the next component meets the same empty cell and the same
    // free property names.
    await helper.undo();
  }
  // The first Text takes text_1 and stays selected in the palette. Ctrl adds Label to that
  // selection, so dragging Text a second time brings both along. The new text becomes text_2
  // because text_1 is in use, while the label has its own id as its property path.
  await drag(centerOf(entry("Text")), cell(1, 1));
  await click(centerOf(entry("Label")), ctrl);
  await drag(centerOf(entry("Text")), cell(1, 2));
  const [label, text] = selected();
  expect([label?.runtime.propertyPath, text?.runtime.propertyPath]).toEqual([label?.id, "text_2"]);
  // The number 1 breaks the string type of text_1, which gives the single problem and shows that
  // the dropped control brought a schema property with it.
  expect(findProblems(storedForm(context), { text_1: 1 })).toHaveLength(1);
}, 120_000);

test("by keyboard: Enter picks up, arrows and Tab choose the place, Enter drops and Escape cancels", async () => {
  const { designer, entry, place, selected, helper, element } = await mountCanvas(
    buildForm([{ id: "flex", type: "h-flex", cell: [1, 1, 2, 2] }]),
  );
  const message = () => findDeep(designer, ".kzrd-place-message").textContent;
  entry("Date").focus();
  // A cancelled placement must leave nothing to undo and give the focus back to the entry it
  // started from.
  await type("{Enter}{ArrowDown}{Escape}");
  expect([entry("Date").matches(":focus"), helper.canUndo]).toEqual([true, false]);
  await type("{Enter}{ArrowRight}{ArrowDown}");
  expect(findDeep(designer, ".kzrd-grid-drop-target-shadow:focus").ariaLabel).toBe("Canvas");
  await type("{Enter}");
  // The dropped control is selected and has the focus, so the arrow keys that follow act on it and
  // no longer on a palette entry.
  expect([place(), element(selected()[0]?.id ?? "").matches(":focus")]).toEqual(["2,4", true]);
  expect(message()).toBe("Row 2, column 4");
  // A plain arrow moves the control, and Shift with an arrow resizes it: one step to the right
  // makes it two columns wide in one row.
  await type("{ArrowLeft}{Shift>}{ArrowRight}{/Shift}");
  expect(message()).toBe("Rows: 1, columns: 2");
  entry("Button").focus();
  // Tab goes from the canvas to the next container that can take the control, so the button ends
  // up in "flex" and not in the grid.
  await type("{Enter}{Tab}{Enter}");
  expect(selected()[0]?.runtime).toMatchObject({ type: "button", parentId: "flex" });
});

test("model properties become bound controls, a row's only in their table, and facets count them", async () => {
  const { designer, entry, entries, cell, at, element, selected, helper } = await mountCanvas(claim, {
    configuration: { designer: { mainWindow: { controlPalette: { excludeEncryptedFields: true } } } },
  });
  // Secret is left out because its property is masked and the configuration excludes such fields.
  await expect.poll(() => textsOf(entries("models"))).toEqual(["Name", "Items", "Price"]);
  const dragProperty = (name: string, to = cell(1, 1)) => drag(centerOf(entry(name, "models")), to);
  // Price belongs to a table row, so a drop on the bare canvas is refused and leaves no step to
  // undo.
  await dragProperty("Price");
  expect(helper.canUndo).toBe(false);
  await dragProperty("Items");
  const tableId = selected()[0]?.id ?? "";
  // Reads the bound paths of the table's children; the empty array makes flatMap skip a child
  // without a path.
  const columns = () =>
    helper.getConfigsByParentId(tableId).flatMap(({ runtime }) => runtime.propertyPath || []);
  // Dropping Items brings its column along. Once that column is deleted, Price can be dropped
  // again, now onto the table itself.
  expect(columns()).toEqual(["items.price"]);
  await click(centerOf(findDeep(designer, ".kzrd-table-column")));
  await type("{Delete}");
  expect(columns()).toEqual([]);
  await dragProperty("Price", at(tableId));
  expect(columns()).toEqual(["items.price"]);

  // Ticking the facet for properties that aren't on the canvas leaves Name, since Items and Price
  // are both in use by now.
  await click(centerOf(findDeep(designer, ".kzr-control-table-filter")));
  const notOnCanvas = findDeep(designer, ".kzr-facet-multi-check");
  notOnCanvas.focus();
  await type(" ");
  await expect.poll(() => textsOf(entries("models"))).toEqual(["Name"]);
  const corner = element("grid").getBoundingClientRect();
  await dragProperty("Name", { x: corner.x + 8, y: corner.y + 8 });
  expect(selected()[0]?.runtime).toMatchObject({
    propertyPath: "name",
    required: true,
    schemaId: modelSchemaId,
  });
  // Name is now in use as well, so the same facet leaves an empty list. After the reset nothing is
  // bound, and the three entries return although the facet is still ticked.
  await expect.poll(() => entries("models")).toEqual([]);
  await designer.resetForm(claim);
  await expect.poll(() => textsOf(entries("models"))).toEqual(["Name", "Items", "Price"]);
  expect(designer.context.personalization.getPersonalization()).toMatchObject({
    designer: {
      mainWindow: { controlPalette: { sections: { models: { facetsSelected: { inUse: [false] } } } } },
    },
  });
});

test("attributes that an editor extension supplies bring their definition into the form", async () => {
  const { designer, context, entry, entries, cell, helper } = await mountCanvas();
  const properties: Record<string, JsonSchema> = { zip: { type: "string", title: "Zip", qvMaxLength: 5 } };
  // Listens before the attribute is set and the form is reset, so the answer is ready when the
  // designer asks for models.
  designer.addEventListener("kzrd-get-models", ({ detail }) => void detail.setModels({ properties }));
  designer.toggleAttribute("data-editor-extension", true);
  await designer.resetForm(buildForm([{ ...boundControl("city"), cell: [4, 1] }]));
  await expect.poll(() => textsOf(entries("models"))).toEqual(["Zip"]);
  for (const column of [1, 2]) await drag(centerOf(entry("Zip", "models")), cell(1, column));
  // "123456" has six characters where qvMaxLength allows five. There is one problem, not two,
  // although two controls are bound to zip.
  expect(findProblems(storedForm(context), { zip: "123456" })).toHaveLength(1);
  expect(helper.getAllModelsThatHasSamePropertyPath("zip")).toHaveLength(2);
  // Undoing everything must also take the zip definition out of the schema again, leaving the
  // property of the control that was there from the start.
  while (helper.canUndo) await helper.undo();
  expect(Object.keys(storedForm(context).content.formSchema?.properties ?? {})).toEqual(["city"]);
});

test("a template dropped twice gives distinct ids and keeps its own, until Delete deletes it", async () => {
  const { context, entry, entries, cell, selected, helper } = await mountCanvas(
    buildForm([boundControl("a"), { ...boundControl("b"), cell: [1, 2] }, { id: "far", cell: [4, 1] }]),
  );
  // Runs whether the test passes or fails, so nothing kept in localStorage reaches the next test.
  onTestFinished(() => localStorage.clear());
  const models = ["a", "b"].flatMap((id) => helper.getAllModelsThatBelongToContainer(id));
  context.templates.saveTemplate(createTemplate("Pair", "Two fields", models));
  await expect.poll(() => entries("templates")).toHaveLength(1);
  expect(entry("Pair", "templates")).toHaveAccessibleDescription("Two fields");
  await drag(centerOf(entry("Pair", "templates")), cell(2, 1));
  await drag(centerOf(entry("Pair", "templates")), cell(3, 3));
  expect(selected()).toHaveLength(2);
  // One "a" was on the form from the start and each of the two drops adds another. They share the
  // property path but not the id.
  expect(helper.getAllModelsThatHasSamePropertyPath("a")).toHaveLength(3);
  expect(context.templates.loadTemplates()[0]?.rootElementId).toBe("a");

  entry("Pair", "templates").focus();
  await type("{Delete}");
  await page.getByRole("dialog").getByRole("button", { name: "Delete" }).click();
  await expect.poll(() => entries("templates")).toHaveLength(0);
  // The Delete key removed the template and not the two selected controls, and closing the dialog
  // didn't drop the focus onto the body.
  expect([selected().length, document.activeElement === document.body]).toEqual([2, false]);
});

test("heights and collapsed sections outlast the designer, and a host can hide a section", async () => {
  const first = await mountCanvas();
  const heights = ({ designer }: typeof first) =>
    findAllDeep(designer, ".kzrd-toolbox-control-container").map(({ offsetHeight }) => offsetHeight);
  // The heights add up to 656. One ArrowUp on the splitter moves 2 pixels from the first section
  // to the second, which gives 556, 51 and 49 below.
  expect(heights(first)).toEqual([558, 49, 49]);
  findDeep(first.designer, ".kzrd-control-toolbox-splitter").focus();
  await type("{ArrowUp}");
  await click(centerOf(findDeep(findDeep(first.designer, "#templates"), ".kzr-list-heading")));
  first.designer.remove();

  const second = await mountCanvas();
  expect(heights(second)).toEqual([556, 51, 49]);
  expect(findDeep(findDeep(second.designer, "#templates"), ".kzr-list-heading").ariaExpanded).toBe("false");
  const propertyPath = "designer.mainWindow.controlPalette.sections.models.shown";
  // The hidden section's 51 pixels go to the first one: 556 + 51 = 607.
  second.designer.systemConfigurationChanged({}, [{ propertyPath }]);
  expect(heights(second)).toEqual([607, 0, 49]);
});
