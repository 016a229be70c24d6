/*
 * Drives a mounted designer with real mouse, touch and keyboard input and checks where the
 * controls end up, what is selected and what the history holds. Most tests build a small form, act
 * at the centers of controls or cells and compare `place`, which reads as row, column and, for
 * larger controls, "+columns×rows". `canUndo` often serves as proof: false after an action means
 * that nothing was changed, and false after one undo means that the action was a single step. What
 * appears only after a delay, a frame or an animation is polled.
 */
import { expect, test } from "vitest";
import { ComponentType } from "#forms/definition";
import { buildForm, type ControlSpec, modelSchemaId } from "../testing/forms.ts";
import { mountCanvas, type } from "../testing/mount-canvas.ts";
import { findAllDeep, findDeep } from "../testing/mount-designer.ts";
import { centerOf, click, ctrl, drag, moveTo, press, release, shift, swipe } from "../testing/mouse.ts";
import { boundControl, configOf, findProblems, storedForm } from "../testing/properties.ts";
import { CanvasClipboard } from "./clipboard.ts";

/**
 * The numbers of `cell` are the row, the column and then, optionally, the columns and the rows
 * that the control spans.
 */
const box = (id: string, ...cell: NonNullable<ControlSpec["cell"]>) => ({ ...boundControl(id), cell });
const withCtrl = (key: string) => type(`{ControlOrMeta>}${key}{/ControlOrMeta}`);
const ghostsOf = (designer: Element) => findAllDeep(designer, ".kzrd-ghost-components > *");

test("a click selects, Ctrl toggles, Shift takes a block, and Tab selects what it focuses", async () => {
  const { designer, at, element, selectedIds } = await mountCanvas(
    buildForm([box("a", 1, 1), box("b", 1, 2), box("c", 1, 3, 2), box("d", 2, 2, 2), box("e", 3, 1)]),
  );
  await click(at("a"));
  // The block from a to d covers rows 1 and 2 and columns 1 to 3. c reaches into column 4 and e is
  // in row 3, so both stay out.
  await click(at("d"), shift);
  expect(selectedIds()).toEqual(["a", "b", "d"]);
  await click(at("a"), ctrl);
  expect(selectedIds()).toEqual(["b", "d"]);
  // With a toggled off, the resizer moves to b, now the first of the selection.
  expect(centerOf(findDeep(designer, ".kzrd-element-resizer"))).toEqual(at("b"));

  const { right, y } = element("e").getBoundingClientRect();
  // Two pixels beyond its right edge, e can still be clicked.
  await click({ x: right + 2, y: y + 10 });
  expect(selectedIds()).toEqual(["e"]);
  await click({ x: right + 4, y: y + 10 }, ctrl);
  expect(selectedIds()).toEqual(["canvas"]);
  await type("{Tab}{Tab}");
  expect(selectedIds()).toEqual(["b"]);
});

test("a finger moves the selected control, and brings a component from the palette", async () => {
  const { at, cell, entry, place, selectedIds } = await mountCanvas(buildForm([box("a", 1, 1)]));
  // The finger moves a control that is selected, so the click has to come first.
  await click(at("a"));
  await swipe(at("a"), cell(2, 3));
  expect(place("a")).toBe("2,3");
  await swipe(centerOf(entry("Button")), cell(1, 1));
  // The move has freed the first cell for the button. Without an id, `place` gives the cell of the
  // new, selected control.
  expect([selectedIds().includes("a"), place()]).toEqual([false, "1,1"]);
});

test("a paste takes the first free place and keeps the arrangement; one undo takes it back", async () => {
  const { designer, at, place, selectedIds, helper } = await mountCanvas(
    buildForm([box("a", 1, 1), box("b", 1, 2), box("last", 1, 4), box("below", 2, 1)]),
  );
  await click(at("a"));
  await click(at("b"), ctrl);
  await withCtrl("c");
  await click(at("last"));
  await withCtrl("v");
  expect(findDeep(designer, ".kzrd-notice b").textContent).toBe("a, b");
  // Row 1 has only column 3 free, too little for two controls side by side. Row 2 is free from
  // column 2 on, so the pair lands there, still next to each other.
  expect(selectedIds().map(place)).toEqual(["2,2", "2,3"]);
  await withCtrl("z");
  expect([helper.getConfigsByParentId("grid").length, selectedIds(), helper.canUndo]).toEqual([4, [], false]);
  // The undo removes the pasted control that had the focus, which must then go to the canvas or a
  // control, or the next key would go to the body.
  expect(document.activeElement).not.toBe(document.body);
  await expect.poll(() => findAllDeep(designer, ".kzrd-notice")).toEqual([]);
});

test("a paste keeps the order that the controls of a row had, whichever was selected first", async () => {
  const child = (id: string, panelIndex: number) => ({
    ...boundControl(id, undefined, { panelIndex }),
    parentId: "row",
  });
  const { at, selected } = await mountCanvas(
    buildForm([{ id: "row", type: "h-flex", cell: [1, 1, 4] }, child("a", 0), child("b", 1)]),
  );
  // b is selected first on purpose: the order of selection is the reverse of the order in the row.
  await click(at("b"));
  await click(at("a"), ctrl);
  await withCtrl("c");
  await withCtrl("v");
  // The copies keep the property paths of their originals, so the paths tell which copy comes
  // first.
  expect(selected().map(({ runtime }) => runtime.propertyPath)).toEqual(["a", "b"]);
});

test("a cut control brings its options and translations into the container that it is pasted in", async () => {
  const { designer, context, at, selected, helper, element } = await mountCanvas(
    buildForm([boundControl("cause", "select-box"), { id: "tabs", type: "tabs", cell: [2, 1, 4, 4] }]),
  );
  const qvOptions = [{ value: "fire", text: "Fire" }];
  // The options are set through the schema manager and the German label through the localization,
  // so the paste must carry more than the control's own configuration.
  await context.formSchemaManager.updateProperty(configOf(context, "cause"), { qvOptions });
  context.formClientAPIService.updateLocalizableProperty("label.text", "cause", "Ursache", "de");
  await click(at("cause"));
  await withCtrl("x");
  // Makes the tabs the target of the paste.
  await click(centerOf(findDeep(element("tabs"), '[role="tab"]')));
  await withCtrl("v");
  // The copy shows the German text only once the form's locale is German.
  await designer.notifyFormLocaleChanged("de");
  const [copy] = selected();
  expect(helper.getAllModelsThatBelongToContainer("tabs").at(-1)?.data).toBe(copy);
  expect(copy?.runtime.label?.text).toBe("Ursache");
  expect(copy && context.formSchemaManager.getSettings(copy).qvOptions).toMatchObject(qvOptions);
});

test("keys in a field of the properties, and in another designer, leave the controls alone", async () => {
  // The copied template is static and outlives a test. Only when it starts empty does the last
  // check prove that Ctrl+C in the field has copied no control.
  CanvasClipboard.copyTemplate = undefined;
  const { designer, context, at, helper, element } = await mountCanvas(buildForm([box("a", 1, 1)]));
  await click(at("a"));
  // Enter moves the focus to the first field, so the panes must have rendered some.
  await expect
    .poll(() => findAllDeep(designer.propertiesWindow as Element, "input").length)
    .toBeGreaterThan(0);
  await type("{Enter}");
  await expect.poll(() => designer.propertiesWindow?.matches(":focus-within")).toBe(true);
  findDeep(designer.propertiesWindow as Element, "input.kzr-input").focus();
  await withCtrl("c");
  // End and Delete act on the field's text. Escape then returns the focus to the selected control.
  await type("{End}{Delete}{Escape}");
  expect(element("a").matches(":focus")).toBe(true);
  const other = await mountCanvas(buildForm([box("a", 1, 1)]));
  other.designer.canvasElement?.focus({ preventScroll: true });
  await type("{Tab}{Delete}");
  // In order: nothing was copied, the first designer is unchanged, and the Delete took effect in
  // the second alone.
  expect([context.commands.canRun("paste"), helper.canUndo, other.helper.canUndo]).toEqual([
    false,
    false,
    true,
  ]);
});

test("a long press picks a control up; the drop displaces, with Ctrl it copies, and Escape or leaving cancels", async () => {
  const { designer, at, cell, place, selectedIds, helper, changes } = await mountCanvas(
    buildForm([box("a", 1, 1), box("b", 1, 2, 2)]),
  );
  // The second way moves the pointer off the canvas.
  for (const cancel of [() => type("{Escape}"), () => moveTo({ x: 1230, y: 300 })]) {
    await press(at("a"));
    // The ghost shows that the press was long enough. An earlier move would not test the pick-up
    // by a long press.
    await expect.poll(() => ghostsOf(designer).length).toBe(1);
    await moveTo(cell(2, 2));
    await cancel();
    // The button is still down after the cancel, and letting it go over a free cell must not drop
    // anything.
    await release(cell(2, 2));
    expect([ghostsOf(designer), helper.canUndo]).toEqual([[], false]);
  }
  await drag(at("a"), cell(1, 3));
  // b covered columns 2 and 3. a takes column 3, so b moves to column 1, which a has just left,
  // and keeps its width. Both moves are reported as one change.
  expect([place("a"), place("b"), selectedIds(), changes.length]).toEqual(["1,3", "1,1+2×1", ["a"], 1]);
  await drag(at("a"), cell(2, 4), ctrl);
  // With Ctrl, a stays at 1,3 and its copy goes to 2,4, which makes three controls.
  expect([place("a"), place(), helper.getConfigsByParentId("grid").length]).toEqual(["1,3", "2,4", 3]);
});

test("a section takes controls in its pane, but not on its header, and a table takes no placed control", async () => {
  const { designer, context, at, element, helper } = await mountCanvas(
    buildForm([
      box("a", 1, 1),
      { id: "s", type: "section", cell: [2, 1, 2] },
      { id: "t", type: "table", cell: [2, 3, 2, 3] },
    ]),
  );
  const header = findDeep(element("s"), ".kzr-section-title");
  await press(at("a"));
  await moveTo(centerOf(header));
  await expect.poll(() => getComputedStyle(header).cursor).toBe("not-allowed");
  await release(centerOf(header));
  await drag(at("a"), at("t"));
  // Covers both drops, the one on the header and the one on the table.
  expect(helper.canUndo).toBe(false);
  expect(findDeep(designer, ".kzrd-notice").textContent).toContain("Only new components");
  const grid = findDeep(element("s"), "kzrd-responsive-grid");
  await drag(at("a"), centerOf(grid));
  // The parent is the grid inside the section's pane, not the section itself.
  expect(configOf(context, "a").runtime.parentId).toBe(grid.id);
  // Drags the section into its own pane, which would make it its own ancestor. It must stay in the
  // outer grid.
  await drag(centerOf(header), centerOf(grid));
  expect(configOf(context, "s").runtime.parentId).toBe("grid");
});

test.each([["tabs"], ["accordion"]])(
  "over a header of %s, a drag opens the pane, and a drop goes into it",
  async (type) => {
    const { context, at, element } = await mountCanvas(
      buildForm([box("a", 1, 1), box("b", 1, 2), { id: "panes", type, cell: [2, 1, 4, 4] }]),
    );
    await context.itemManagerHelper.change("runtime.tabs", 2, "panes", "more");
    // Computed anew on each call, since the headers can move when a pane opens. It throws until
    // the second header is there, and the poll then tries again.
    const header = () => centerOf(findAllDeep(element("panes"), "[data-pane-header]")[1] as Element);
    await expect.poll(header).toBeDefined();
    const grid = () => findAllDeep(element("panes"), "kzrd-responsive-grid")[1] as HTMLElement;
    await press(at("a"));
    await moveTo(header());
    // The pointer only rests on the header here. The pane has to open by itself and gain some
    // height before there is anything to drop on.
    await expect.poll(() => grid().checkVisibility() && grid().offsetHeight > 20).toBe(true);
    await moveTo(centerOf(grid()));
    await release(centerOf(grid()));
    // b is let go on the header itself and must still end up in the pane's grid.
    await drag(at("b"), header());
    expect(["a", "b"].map((id) => configOf(context, id).runtime.parentId)).toEqual([grid().id, grid().id]);
    expect(element("b").checkVisibility()).toBe(true);
  },
);

test("beside the names of tabs, a field from above goes into the open tab, which stays in its place", async () => {
  const { context, at, element, place } = await mountCanvas(
    buildForm([box("a", 1, 1), { id: "panes", type: "tabs", cell: [2, 1, 4, 4] }]),
  );
  const before = place("panes");
  const names = centerOf(findDeep(element("panes"), "[data-pane-header]"));
  // The point is level with the names but 20 pixels from the right edge, where the strip has no
  // name.
  await drag(at("a"), { x: element("panes").getBoundingClientRect().right - 20, y: names.y });
  // If the drop counted for the outer grid, the tabs would have to make room for a.
  expect(place("panes")).toBe(before);
  expect(configOf(context, "a").runtime.parentId).toBe(findDeep(element("panes"), "kzrd-responsive-grid").id);
});

test("a drop on a resize handle of the selection lands in the cell below it", async () => {
  const { designer, at, place } = await mountCanvas(buildForm([box("a", 1, 1), box("b", 3, 2)]));
  await click(at("a"));
  // The handle lies above the grid at the edge of a, so the drop has to look through it. The check
  // says only that b has left its cell.
  await drag(at("b"), centerOf(findDeep(designer, ".kzrd-element-resizer-east")));
  expect(place("b")).not.toBe("3,2");
});

test("dragging a splitter shares the width between two children, in one step of the history", async () => {
  const { context, element, helper } = await mountCanvas(
    buildForm([
      { id: "f", type: "h-flex", cell: [1, 1, 4, 2] },
      { id: "a", parentId: "f" },
      { id: "b", parentId: "f" },
    ]),
  );
  const widths = () => ["a", "b"].map((id) => element(id).offsetWidth);
  const [before = 0] = widths();
  const splitter = centerOf(findDeep(element("f"), ".kzrd-flex-splitter"));
  // Half of a's width passes to b. With equal widths of 200 they become 100 and 300 of 400, so b
  // has 75% and is three times as wide as a.
  await drag(splitter, { x: splitter.x - before / 2, y: splitter.y });
  await expect.poll(() => configOf(context, "b").runtime.width).toEqual({ unit: "%", value: "75" });
  const [a = 0, b = 0] = widths();
  expect(b / a).toBeCloseTo(3, 0);
  await helper.undo();
  // Both children changed, yet one undo restores both and leaves nothing more to undo.
  expect([widths(), helper.canUndo]).toEqual([[before, before], false]);
});

test("a drag that rests at the edge scrolls, and lands where the pointer is by then", async () => {
  const { designer, at, place } = await mountCanvas(buildForm([box("a", 1, 1), box("far", 10, 2)]));
  const canvas = findDeep(designer, ".kzrd-canvas");
  // 25 pixels above the bottom is inside the zone of 30 in which `DragAutoScroller` scrolls.
  const edge = { x: at("a").x, y: canvas.getBoundingClientRect().bottom - 25 };
  await press(at("a"));
  await moveTo(edge);
  // The pointer doesn't move while this waits, so the scrolling has to go on by itself. The end
  // may be missed by a fraction of a pixel.
  await expect.poll(() => canvas.scrollHeight - canvas.clientHeight - canvas.scrollTop).toBeLessThan(1);
  await release(edge);
  // The same point on the screen was over another row before the scrolling. It is now over row 11,
  // just below the control in row 10.
  expect(place("a")).toBe("11,1");
});

test("arrows move, Shift with an arrow resizes, and so do the handles", async () => {
  const { designer, at, cell, place, element } = await mountCanvas(
    buildForm([{ id: "a", type: "text-area", cell: [1, 1] }, box("b", 3, 1)]),
  );
  await click(at("a"));
  await type("{ArrowLeft}{ArrowRight}{Shift>}{ArrowRight}{ArrowDown}{/Shift}");
  // The left arrow does nothing in column 1 and the right one moves to column 2. With Shift, each
  // arrow then adds a column or a row.
  expect(place("a")).toBe("1,2+2×2");
  expect(element("a").matches(":focus")).toBe(true);
  // They follow in the next frame.
  await expect.poll(() => centerOf(findDeep(designer, ".kzrd-element-resizer"))).toEqual(at("a"));
  await drag(centerOf(findDeep(designer, ".kzrd-element-resizer-south-west")), cell(3, 1));
  // The handle takes the left edge to column 1 and the bottom to row 3, while the right edge stays
  // at column 3. That makes 3×3 and pushes b from row 3 to row 4.
  expect([place("a"), place("b")]).toEqual(["1,1+3×3", "4,1"]);
  await withCtrl("z");
  // The resize and the displacement of b are undone together.
  expect([place("a"), place("b")]).toEqual(["1,2+2×2", "3,1"]);
  await click(at("b"));
  expect(findAllDeep(designer, ".kzrd-element-resizer-handle")).toHaveLength(2);
});

test("a paste into another form brings options and constraints, and takes no property that merely has its name", async () => {
  const schema = { $id: modelSchemaId, properties: { zip: { type: "string", pattern: "^\\d+$" } } };
  const controls = [boundControl("cause", "select-box"), boundControl("again"), boundControl("left")];
  const zip = boundControl("zip", undefined, { schemaId: modelSchemaId });
  const { designer, context, at } = await mountCanvas(buildForm([...controls, zip], { schema }));
  const update = (id: string, settings: object) =>
    context.formSchemaManager.updateProperty(configOf(context, id), settings);
  const equalTo = (value: string) => ({
    type: "feel",
    components: [
      { type: ComponentType.CONDITION, value: "is equal to" },
      { type: ComponentType.PROPERTY, value },
    ],
  });
  await update("cause", { qvOptions: [{ value: "fire", text: "Fire" }] });
  // The first constraint refers to a control that is copied too, the second to `left`, which stays
  // behind.
  const constraints = { a: equalTo("cause"), b: equalTo("left") };
  await update("again", { constraints, constraintsErrorMessage: "differs" });
  for (const id of ["cause", "again", "zip"]) await click(at(id), ctrl);
  await withCtrl("c");

  // The copy has to survive the removal of the designer that it was made in.
  designer.remove();
  // This form already has a property `cause`, but it belongs to a check box. The pasted select box
  // can't share it and gets `cause_1`.
  const other = await mountCanvas(buildForm([{ ...boundControl("cause", "check-box"), id: "other" }]));
  await other.context.commands.run("paste");
  const problems = (data: object) => findProblems(storedForm(other.context), { cause: true, ...data });
  expect(problems({ cause_1: "fire", again: "fire", zip: "1" })).toEqual([]);
  // "hail" isn't among the options, "fire" now differs from `cause_1`, and "x" isn't made of
  // digits. The error at `again` shows that its constraint follows the renamed property.
  expect(
    problems({ cause_1: "hail", again: "fire", zip: "x" })
      .map((text) => text.split(" ")[0])
      .sort(),
  ).toEqual(["/again", "/cause_1", "/zip"]);

  const notices = () => findAllDeep(other.designer, ".kzrd-notice b").map(({ textContent }) => textContent);
  // `again` is the control whose second constraint refers to the property that was not copied.
  await expect.poll(notices).toEqual(["again"]);
  await click(centerOf(findDeep(other.designer, ".kzrd-notice button")));
  await expect.poll(notices).toEqual([]);
});

test("a control that is pasted into a table keeps its options", async () => {
  // The path of a column starts with that of its table.
  const column = { ...boundControl("rows.name"), id: "name", parentId: "rows" };
  const { context, at, element, selected } = await mountCanvas(
    buildForm([
      boundControl("cause", "select-box"),
      { ...boundControl("rows", "table"), cell: [2, 1, 4, 3] },
      column,
    ]),
  );
  const qvOptions = [{ value: "fire", text: "Fire" }];
  await context.formSchemaManager.updateProperty(configOf(context, "cause"), { qvOptions });
  await click(at("cause"));
  await withCtrl("c");
  await click(centerOf(findDeep(element("rows"), ".kzrd-table-column")));
  await withCtrl("v");
  const [copy] = selected();
  // `cause` gets the table's path in front, as the existing column has it.
  expect(copy?.runtime.propertyPath).toBe("rows.cause");
  expect(copy && context.formSchemaManager.getSettings(copy).qvOptions).toEqual(qvOptions);
});
