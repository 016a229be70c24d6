/*
 * Exercises the form designer in a live browser page: what controls draw, where they land on their
 * grids, and what undo brings back. Apart from the URL cases at the end, the tests start with
 * `mount`, which builds a form from short specs and returns helpers bound to that one designer.
 * Changes go in through the designer's own calls or through pointer and key events, and the checks
 * read both stored configs and rendered elements. The steps of a test share one history, so the
 * number and order of undo calls matter.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { DesignControl } from "#forms/definition";
import { buildForm, type ControlSpec } from "../testing/forms.ts";
import { findAllDeep, findDeep, mountDesigner, settle } from "../testing/mount-designer.ts";
import {
  createDesignTimeElement,
  type DesignTimeContainer,
  type DesignTimeDataGrid,
  type DropContainer,
  type ResponsiveGrid,
} from "./index.ts";
import { getEncodedUrl } from "./simple/runtime-preview.ts";

/**
 * `grid` is looked up once, whereas `element` and `config` look up the id anew at each call, which
 * matters after a change of type has replaced an element.
 */
async function mount(controls: ControlSpec[] = []) {
  await page.viewport(1200, 700);
  const { designer, context } = await mountDesigner(buildForm(controls));
  const helper = context.itemManagerHelper;
  const config = (id: string) => helper.getConfig(id) as DesignControl;
  const element = <Found extends HTMLElement = HTMLElement>(id: string) =>
    context.componentRegister.getComponentModelById(id) as Found;
  return {
    ...{ designer, context, helper, config, element },
    grid: element<ResponsiveGrid>("grid"),
    /** Row, column, column span and row span. */
    cell: (id: string) => {
      // The two end members hold spans, not end lines: [4, 2, 1, 2] stands in row 4, column 2, and
      // is one column wide and two rows high. Specs passed to `mount` use the same order.
      const { gridRowStart, gridColumnStart, gridColumnEnd, gridRowEnd } = config(id).runtime.gridChild ?? {};
      return [gridRowStart, gridColumnStart, gridColumnEnd, gridRowEnd];
    },
    // Opens a transaction per call, so one undo takes back the edit together with the changes that
    // followed from it.
    edit: (id: string, path: string, value: unknown) =>
      helper.change(path, value, id, helper.beginTransaction()),
    // Registers the model without dropping it on a container. That adds no step to the history, so
    // `canUndo` stays false until the drop.
    create: (id: string, type = "text-box") =>
      context.availableComponents.getControlByType(type).id(id).addModelToItemState().getConfig(),
  };
}

/**
 * Aims `offset` pixels from the left edge and 20 from the top of the element; a negative offset
 * lies left of it. The event has to be composed to leave the shadow roots in which controls are
 * drawn.
 */
function pointerOver(element: Element, type = "pointermove", offset = 20) {
  const { x, y } = element.getBoundingClientRect();
  return new PointerEvent(type, { clientX: x + offset, clientY: y + 20, bubbles: true, composed: true });
}

test("every palette entry draws, also as a ghost, and follows the theme", async () => {
  const { designer, context, helper, grid, element } = await mount();
  const controls = context.availableComponents.components.map((entry, index) =>
    context.availableComponents
      .setConfig(entry)
      .cloneConfig()
      .id(`c${index}`)
      .addModelToItemState()
      .getConfig(),
  );
  await grid.addControls(controls, grid.getGridReference(controls), helper.beginTransaction());
  // The ghosts share their ids with the controls on the canvas but hang outside the grid. So the
  // lookups below also show that a ghost doesn't take the place of the real element.
  const ghosts = controls.map((config) =>
    createDesignTimeElement(context, config, { theme: "YELQDark", isVirtual: true }),
  );
  designer.shadowRoot.append(...ghosts);
  const drawn = controls.map(({ id }) => element(id));
  // `contains` doesn't look into nested shadow roots, so a control counts when it sits directly in
  // the grid's own tree and is at least 18 pixels high. The number has to change with the palette.
  expect(
    drawn.filter((control) => control.offsetHeight >= 18 && grid.shadowRoot.contains(control)),
  ).toHaveLength(36);

  const colors = () => findAllDeep(grid, "[data-theme]").map((control) => getComputedStyle(control).color);
  const light = new Set(colors());
  await designer.handleCanvasThemeChange("YELQDark");
  expect(colors().filter((color) => light.has(color))).toEqual([]);
  expect(findAllDeep(grid, '[data-theme="YELQLight"]')).toEqual([]);
});

test("a control shows its label and the options of its property", async () => {
  const { context, config, element, edit } = await mount([
    { id: "a", type: "radio-group", runtime: { propertyPath: "size" } },
  ]);
  const texts = () =>
    findAllDeep(element("a"), 'label, [role="radio"]').map((part) => part.textContent?.trim());
  await edit("a", "runtime.label.text", "Size");
  await context.formSchemaManager.updateProperty(config("a"), { qvEnum: ["S", "M"] });
  await expect.poll(() => [...new Set(texts())]).toEqual(["Size", "S", "M"]);
});

test("a drop pushes the occupant down, and one undo restores both; a cancelled drag leaves nothing", async () => {
  const { grid, helper, element, cell, create } = await mount([
    { id: "a", type: "text-area", cell: [4, 2, 1, 2] },
  ]);
  const rows = () => findAllDeep(grid, ".kzrd-grid-drop-target-row").length;
  const controls = [create("b")];
  const drag = () => {
    const reference = grid.getDropPosition(pointerOver(element("a")), controls);
    grid.createAbsolutePositionOfGrid(reference, controls);
    return reference;
  };
  expect(rows()).toBe(6);
  drag();
  // The preview moves the occupant by a style alone: 68 pixels down is one row, from row 4 to row
  // 5.
  expect(element("a").style.translate).toBe("0px 68px");
  grid.responsiveGridShadow?.focus();
  await userEvent.keyboard("{ArrowRight}{ArrowUp}");
  // A key event has no coordinates, so the position comes from where the arrows moved the shadow:
  // one column right and one row up from row 4, column 2.
  expect(grid.getDropPosition(new KeyboardEvent("keyup"), controls)).toMatchObject({
    gridRowStart: 3,
    gridColumnStart: 3,
  });
  await userEvent.keyboard("{Escape}");
  expect([rows(), element("a").style.translate, helper.canUndo]).toEqual([6, "", false]);

  await grid.addControls(controls, drag(), helper.beginTransaction());
  expect([cell("a"), cell("b")]).toEqual([
    [5, 2, 1, 2],
    [4, 2, 1, 1],
  ]);
  await helper.undo();
  expect([cell("a"), element("b"), helper.canUndo]).toEqual([[4, 2, 1, 2], undefined, false]);
});

test("column counts reach nested grids, whose controls are rearranged, in one step of the history", async () => {
  const { grid, helper, element, config, cell, create, edit } = await mount([
    { id: "s", type: "section", cell: [1, 1, 4] },
  ]);
  const inner = element<DesignTimeContainer>("s").dropContainer as ResponsiveGrid;
  const controls = [create("a")];
  await inner.addControls(
    controls,
    inner.getGridReference(controls, { gridRowStart: 1, gridColumnStart: 4 }),
    "drop",
  );
  const counts = () => [grid.numberOfColumns, inner.numberOfColumns, cell("a")[1]];
  expect(inner.isControlSupported([config("s")])).toBe(false);

  // `toCount` accepts 1 to 12, so 13 isn't handed down and the counts stay at 4.
  await edit("form", "designer.grid.numberOfColumns", 13);
  expect(counts()).toEqual([4, 4, 4]);
  // With two columns the section narrows to a span of 2, its inner grid follows, and `a` moves
  // from column 4 to column 1.
  await edit("form", "designer.grid.numberOfColumns", 2);
  expect(counts()).toEqual([2, 2, 1]);
  await helper.undo();
  expect(counts()).toEqual([4, 4, 4]);

  await edit("s", "designer.grid.inheritParentColumnCount", false);
  // Without the flag, a section narrowed to 3 columns keeps the 4 of its inner grid; setting the
  // flag again makes the grid take over the span.
  await grid.clearLogicalGrid(
    [config("s")],
    { ...grid.getGridReference([config("s")]), gridColumnEnd: 3 },
    "resize",
    { resize: true },
  );
  expect([cell("s")[2], inner.numberOfColumns]).toEqual([3, 4]);
  await edit("s", "designer.grid.inheritParentColumnCount", true);
  expect(inner.numberOfColumns).toBe(3);
});

test("another type or drop area resizes a control, which stays selected", async () => {
  const { context, helper, element, cell, edit } = await mount([
    { id: "a" },
    { id: "b" },
    { id: "u", type: "upload", cell: [3, 1, 4, 4] },
  ]);
  // A change of type swaps in an element with another tag, so the focus tree has to be led from
  // the old element to the new one.
  context.componentRegister.registerFocusElement(element("a"));
  await edit("a", "runtime.type", "text-area");
  expect([cell("a")[3], cell("b")[0], context.componentRegister.focusTree[0]?.localName]).toEqual([
    2,
    3,
    "kzrd-text-area",
  ]);
  await edit("a", "runtime.type", "text-box");
  expect(cell("a")[3]).toBe(1);
  await helper.undo();
  expect([cell("a")[3], element("a").localName]).toEqual([2, "kzrd-text-area"]);

  await edit("u", "runtime.fileUpload.enableDragAndDrop", false);
  expect([cell("u").slice(2), element("u").dataset.isResizable]).toEqual([[1, 1], "false"]);
});

test("an integer that becomes a big integer loses the maximum of integers", async () => {
  const { config, edit } = await mount([{ id: "a", type: "text-box", runtime: { dataType: "integer" } }]);
  expect(config("a").runtime.maxValue).toBe(Number.MAX_SAFE_INTEGER);
  await edit("a", "runtime.dataType", "bigint");
  expect(config("a").runtime.maxValue).toBeNull();
});

test("a template that is too wide gets a container, and undo takes all of it out", async () => {
  // Together the two reach from column 3 to column 7, five columns on a grid of four, hence the
  // container. Inside it the group moves to the top left corner: both lose one row and two
  // columns, so `b` goes from row 2, column 5 to row 1, column 3.
  const { grid, helper, config, element, cell } = await mount([
    { id: "a", parentId: "", cell: [2, 3, 2, 2] },
    { id: "b", parentId: "", cell: [2, 5, 3] },
  ]);
  const controls = [config("a"), config("b")];
  const container = await grid.addTemplate(
    controls,
    grid.getGridReference(controls),
    helper.beginTransaction(),
  );
  const inner = element<DesignTimeContainer>(container?.id ?? "").dropContainer as ResponsiveGrid;
  expect([inner.numberOfColumns, cell("a"), cell("b")]).toEqual([5, [1, 1, 2, 2], [1, 3, 3, 1]]);
  await helper.undo();
  expect(helper.getCanvasModels()).toHaveLength(3);
});

test("tabs follow their count and the arrow keys", async () => {
  const { helper, config, element, edit } = await mount([{ id: "t", type: "tabs", cell: [1, 1, 4, 4] }]);
  const titles = (selector = "") =>
    findAllDeep(element("t"), `[role="tab"]${selector}`).map((tab) => tab.textContent);
  await edit("t", "runtime.tabs", 3);
  // The index counts from 0, so this is the third and last tab, from which the right arrow wraps
  // to the first.
  await userEvent.click(findDeep(element("t"), '[tab-control-index="2"]'));
  await userEvent.keyboard("{ArrowRight}");
  expect(titles('[aria-selected="true"]')).toEqual(["Tab 1"]);

  await helper.removeControl(helper.getConfigsByParentId("t")[1]?.id ?? "", helper.beginTransaction());
  expect([titles(), config("t").runtime.tabs]).toEqual([["Tab 1", "Tab 3"], 2]);
  await helper.undo();
  expect(titles()).toEqual(["Tab 1", "Tab 2", "Tab 3"]);
  // Takes back the edit to three tabs. Nothing is left after it, so selecting tabs by click or key
  // isn't part of the history.
  await helper.undo();
  expect([titles(), helper.canUndo]).toEqual([["Tab 1"], false]);
});

test("with scroll to section, tabs and scroll position follow each other", async () => {
  const { element, edit } = await mount([{ id: "t", type: "tabs", cell: [1, 1, 4, 2] }]);
  await edit("t", "runtime.tabs", 5);
  await edit("t", "runtime.scrollToSection", true);
  const area = findDeep(element("t"), ".kzr-tab-content");
  // Collected once all five exist. The last check reads the same elements, so it also fails if
  // turning the option off replaces the panes, because a detached element isn't visible.
  const panes = findAllDeep(element("t"), ".kzrd-tab-pane");
  area.scrollTop = panes[2]?.offsetTop ?? 0;
  await expect.poll(() => findDeep(element("t"), '[aria-selected="true"]').textContent).toBe("Tab 3");
  findDeep(element("t"), '[tab-control-index="1"]').click();
  await expect.poll(() => area.scrollTop).toBe(panes[1]?.offsetTop);
  await edit("t", "runtime.scrollToSection", false);
  expect(panes.map((pane) => pane.checkVisibility())).toEqual([false, true, false, false, false]);
});

test("accordion panes and sections open and close", async () => {
  const { element, edit } = await mount([
    { id: "a", type: "accordion", cell: [1, 1, 4, 4] },
    { id: "s", type: "section", cell: [5, 1, 4] },
  ]);
  const buttons = (id: string) => findAllDeep(element(id), "button");
  const states = (id: string) =>
    buttons(id)
      .map((button) => button.ariaExpanded)
      .join();
  await edit("a", "runtime.tabs", 3);
  buttons("a")[1]?.click();
  expect(states("a")).toBe("false,true,false");
  await edit("a", "runtime.allowMultiExpand", true);
  buttons("a")[2]?.click();
  expect(states("a")).toBe("false,true,true");
  await edit("a", "runtime.allowMultiExpand", false);
  expect(states("a")).toBe("true,false,false");

  buttons("s")[0]?.click();
  await expect.poll(() => element("s").offsetHeight).toBe(53);
  await edit("s", "runtime.section.rowsToDisplay", 1);
  await expect.poll(() => element("s").offsetHeight).toBe(53 + 52 + 32);
});

test("a flex box takes controls at the pointer, an action bar at its end", async () => {
  const { helper, element, create } = await mount([
    { id: "f", type: "h-flex", cell: [1, 1, 4, 2] },
    { id: "a", parentId: "f" },
    { id: "bar", type: "action-bar", cell: [3, 1, 4] },
    { id: "b", type: "button", parentId: "bar" },
  ]);
  // Both drops aim 2 pixels inside the left edge of the existing child. The flex box inserts the
  // new button before it, while the action bar appends it regardless.
  for (const [id, child, expected] of [
    ["f", "a", ["f1", "a"]],
    ["bar", "b", ["b", "bar1"]],
  ] as const) {
    const [container, controls] = [element<DropContainer>(id), [create(`${id}1`, "button")]];
    await container.addControls(
      controls,
      container.getDropPosition(pointerOver(element(child), "pointermove", 2), controls),
      id,
    );
    expect(helper.getConfigsByParentId(id).map((config) => config.id)).toEqual(expected);
  }
});

test("table columns share the width, and every change to them can be undone", async () => {
  const column = (id: string, value: string, panelIndex: number) => ({
    id,
    parentId: "t",
    runtime: { propertyPath: `orders.${id}`, width: { value }, panelIndex },
  });
  const { helper, config, element, create, edit } = await mount([
    {
      id: "t",
      type: "table",
      cell: [1, 1, 4, 4],
      runtime: { propertyPath: "orders", table: { allowAdd: false } },
    },
    ...[column("a", "50", 0), column("b", "30", 1), column("c", "20", 2)],
  ]);
  const table = element<DesignTimeDataGrid>("t");
  // One entry per header, from the first letter of its id and its width. The delete column shows
  // up as `t`, since its id starts with that of the table.
  const widths = () =>
    table.columnHeaders.map(({ dataset, style }) => `${dataset.elementId?.[0]}${style.width}`).join(" ");
  // The pointer goes down on the second header but moves and lifts on the document. `to` serves as
  // the init object of the new events, which take over its coordinates.
  const drag = async (from: PointerEvent, to: PointerEvent) => {
    table.columnHeaders[1]?.dispatchEvent(from);
    for (const type of ["pointermove", "pointerup"]) document.dispatchEvent(new PointerEvent(type, to));
    await settle();
  };
  expect([table.isControlSupported([create("x", "tabs")]), table.isControlSupported([config("a")])]).toEqual([
    false,
    false,
  ]);

  const added = create("d");
  added.runtime.propertyPath = "a";
  // A fourth column gets a quarter, 25%, and the others shrink to three quarters: 50 becomes 37.5,
  // 30 becomes 22.5, 20 becomes 15. Since "orders.a" is taken, the path gets a suffix.
  await table.addControls([added], 0, helper.beginTransaction());
  expect([widths(), added.runtime.propertyPath]).toEqual(["a37.5% b22.5% c15% d25%", "orders.a_1"]);
  await helper.undo();
  // The 30% of `b` goes in halves to its neighbors: 50 + 15 and 20 + 15.
  await helper.removeControl("b", helper.beginTransaction());
  expect(widths()).toBe("a65% c35%");
  await helper.undo();

  // The delete column takes 10%, so the others share 90: 50 becomes 45, 30 becomes 27, 20 becomes
  // 18.
  await edit("t", "runtime.table.allowAdd", true);
  expect(widths()).toBe("a45% b27% c18% t10%");
  await edit("t", "runtime.table.allowSearch", true);
  expect([widths(), config("t").runtime.table?.allowAdd]).toEqual(["a50% b30% c20%", false]);

  const [a, b] = table.columnHeaders as [HTMLElement, HTMLElement];
  // Two pixels from its left edge, `b` is caught at the border to `a`. A fifth of the 50% of `a`
  // is 10 points, so `b` grows from 30 to 40.
  await drag(pointerOver(b, "pointerdown", 2), pointerOver(b, "pointermove", 2 - a.offsetWidth / 5));
  expect(Number(config("b").runtime.width.value)).toBeCloseTo(40, 0);
  await helper.undo();
  await drag(pointerOver(b, "pointerdown", 40), pointerOver(a));
  expect(widths()).toBe("b30% a50% c20%");
  b.focus();
  await userEvent.keyboard("{Enter}{ArrowRight}");
  await expect.poll(widths).toBe("b31% a49% c20%");
});

// A placeholder becomes empty text, and a relative address is resolved against the page's origin.
// URL parsers drop leading blanks and embedded tabs and ignore the case of the scheme, so the last
// two inputs are script URLs as well and must come out empty.
test.each([
  // biome-ignore lint/suspicious/noTemplateCurlyInString: a placeholder for a property
  ["https://a.example/a b?a=${x}&b=a b", "https://a.example/a%20b?a=&b=a%20b"],
  ["/help/a page.html", `${location.origin}/help/a%20page.html`],
  ["", ""],
  ["  JavaScript:alert(1)", ""],
  ["java\tscript:alert(1)", ""],
])("the canvas loads %j as %j", (url, expected) => {
  expect(getEncodedUrl(url)).toBe(expected);
});
