/*
 * Drives a mounted grid in a real browser by mouse, keyboard and messages, and compares what it
 * shows with what the item manager stores. Each test mounts its own grid through `mountGrid`, by
 * default with rows a, b and c, and takes from the result the helpers that find cells, rows and
 * controls by row key. Edits, additions and moves pass through asynchronous messages, so many
 * checks poll until the result arrives. Tests about timing hold answers back with `delayAnswers`
 * and release them later.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { type ControlDefinition, ROW_ID } from "#forms/protocol";
import { type ControlElement, ERRORS_CHANGED_EVENT, type ErrorsChangedDetail } from "../core/index.ts";
import { field } from "../sample/sample-form.ts";
import { focusedElement, inside, settle, shownError } from "../testing/mount-form.ts";
import { mountGrid, order, orderColumns, orderForm } from "../testing/mount-grid.ts";
import type { DataGrid } from "./index.ts";
import { column, rowsOf } from "./sample.ts";

/**
 * A function, so that `expect.poll` can ask again. An input's id joins property path, row key and
 * "input", as in `orders.count_a_input`.
 */
const focusedId = () => focusedElement()?.id;

// The single click has to store the number in row a, select row b and reach a check box that is
// only then being put in place.
test("a click edits a cell, and one click on another row's check box ends that and toggles it", async () => {
  const { cell, row, stored } = await mountGrid();
  await userEvent.click(cell("a", "count"));
  await expect.poll(focusedId).toBe("orders.count_a_input");
  // Selecting all first makes the digits replace the old 1200 instead of joining it. Enter is
  // never pressed, so leaving the cell must store the value.
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}34567");
  await userEvent.click(cell("b", "paid"));
  await expect.poll(() => stored()[1]?.paid).toBe(true);
  expect(cell("a", "count").textContent).toBe("34,567");
  expect([row("a"), row("b")].map((element) => element.matches(".kzr-selected-row"))).toEqual([false, true]);
});

// The first click puts an input in place of the label and the second lands in that input. If the
// browser then marked only the digit of -5, typing 42 would give -42.
test("what is typed after a double click on a number replaces all of it, with its sign", async () => {
  const { cell } = await mountGrid({}, { data: { orders: [order("a", { count: -5 })] } });
  await userEvent.dblClick(cell("a", "count"), { delay: 100 });
  await userEvent.keyboard("42");
  expect(focusedElement()).toHaveValue("42");
});

// "long" has four characters where a code may have three, so leaving the cell brings up an error
// that makes row a taller.
test("a click reaches its cell although an error message moves the rows under the pointer", async () => {
  const { cell, stored } = await mountGrid();
  await userEvent.click(cell("a", "code"));
  await expect.poll(focusedId).toBe("orders.code_a_input");
  await userEvent.keyboard("long");
  // The pointer is 5 pixels below the top of the cell, so even a small shift puts row a there. The
  // delay draws the click out, leaving time for the error to appear in the middle of it.
  await userEvent.click(cell("b", "paid"), { position: { x: 10, y: 5 }, delay: 200 });
  await expect.poll(() => stored()[1]?.paid).toBe(true);
});

// Leaving the size field shows or removes its error, which moves the add button while it is being
// clicked.
test("one click adds a row, whatever the field above the grid holds", async () => {
  const { properties } = orderForm().schema;
  const { control, grid, stored } = await mountGrid(
    {},
    {
      schema: { properties: { size: { type: "integer", qvMinimum: 5 }, ...properties } },
      controls: [field("text-box", "size", "Size", { dataType: "integer" }), ...orderForm().controls],
    },
  );
  const dialog = document.createElement("dialog");
  document.body.append(dialog);
  // An open modal dialog makes the rest of the page inert, which would block the tests that
  // follow.
  onTestFinished(() => dialog.remove());
  dialog.append(document.querySelector("qz5mc-form-control") as Element);
  dialog.showModal();
  await settle();
  // The order matters: 3 brings the error up, and 6 then takes away the one left by the first
  // pass, so the button moves both ways.
  for (const [text, error] of [
    ["3", "Size must be greater than or equal to 5"],
    ["6", ""],
  ] as const) {
    // Read in each pass, since the pass before has added a row.
    const { length } = stored();
    await userEvent.fill(control("size").input as HTMLElement, text);
    await userEvent.click(inside(grid, ".kzr-add-button"), { delay: 200 });
    await expect.poll(() => stored().length).toBe(length + 1);
    await expect.poll(() => shownError(control("size"))).toBe(error);
  }
});

test("a cell that is still loading keeps nobody from typing in another one, and doesn't take the focus later", async () => {
  const { grid, cell, delayAnswers } = await mountGrid();
  let release = () => {};
  const loading = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Only answers for the count wait; for other properties the callback gives false and nothing is
  // held back.
  delayAnswers(({ propertyPath }) => propertyPath === "orders.count" && loading);
  // Not awaited, because the test has to act while the new row's count is still loading.
  void grid.addRow();
  await expect.poll(() => focusedElement()?.ariaLabel).toBe("Code");
  await userEvent.click(cell("a", "count"));
  await expect.poll(() => cell("a", "code").querySelector("qz5mc-text-box")).not.toBeNull();
  // Selecting row a through its count is still waiting for that control to load. When it has,
  // `#activate` finds the focus in another input and leaves it there.
  await userEvent.click(cell("a", "code"));
  await userEvent.keyboard("x");
  release();
  await settle();
  expect(focusedElement()?.ariaLabel).toBe("Code");
});

// Both columns have the id "x". If controls were told apart by id alone, one of them would get the
// other's property.
test("columns with the same id each edit their own property", async () => {
  const columns = ["code", "count"].map((name) =>
    column(50, "text-box", `orders.${name}`, name, { id: "x" }),
  );
  const { grid } = await mountGrid({ columns });
  await grid.selection.selectRow("a");
  expect(grid.getAllControls().map(({ config }) => config.propertyPath)).toEqual([
    "orders.code",
    "orders.count",
  ]);
});

// A multi-select is among the controls that `#activate` clicks after focusing, hence the open
// popup from one click.
test("a click on a multi-select opens it; with retained selection the earlier row stays editable", async () => {
  const columns = [...orderColumns.slice(1, 3), column(35, "multi-select", "orders.tags", "Tags")];
  const { cell, control, grid } = await mountGrid({ columns, retainRowSelection: true });
  await userEvent.click(cell("a", "code"));
  await userEvent.click(cell("b", "tags"));
  await expect.poll(() => control("orders.tags_b").isPopupOpen).toBe(true);
  // One in each row: retained selection skips `deselectRows`, so row a still has its controls.
  expect(grid.shadowRoot.querySelectorAll(".kzr-selected-row qz5mc-multi-select")).toHaveLength(2);
});

test("rows are reached, edited, added and deleted by keyboard", async () => {
  const { grid, row, control, stored, shownKeys } = await mountGrid({ noRecordsFoundMessage: "<b>None</b>" });
  row("a").focus();
  // The arrow moves from row a to row b, and Enter starts editing at its first input.
  await userEvent.keyboard("{ArrowDown}{Enter}");
  await expect.poll(focusedId).toBe("orders.code_b_input");

  inside(grid, ".kzr-add-button").focus();
  await userEvent.keyboard("{Enter}");
  // The new row's key isn't known beforehand, so it is read from the fourth stored row.
  await expect.poll(focusedId).toBe(`orders.code_${stored()[3]?.[ROW_ID]}_input`);
  await userEvent.keyboard("N{Enter}");
  await expect.poll(() => stored().map(({ code }) => code)).toEqual(["A", "B", "C", "N"]);

  // The keys are listed once before the loop, so deleting rows doesn't disturb it.
  for (const key of shownKeys().split(" ")) {
    expect(inside(grid, ".kzr-table-no-records").hidden).toBe(true);
    control(`orders.delete-action_${key}`).focus();
    await userEvent.keyboard("{Enter}");
    // After a deletion the focus goes to the first row that is left, or to the add button when the
    // grid is empty. Otherwise a keyboard user would lose their place with the deleted button.
    await expect.poll(focusedElement).toBe(grid.rowElements[0] ?? grid.find(".kzr-add-button"));
  }
  expect(stored()).toEqual([]);
  // The message is shown as markup, so its tags are not part of the text.
  expect(inside(grid, ".kzr-table-no-records:not([hidden])").textContent).toBe("None");
});

// The second grid is a read-only copy with another id but the same property path. It has to learn
// of changes made through the first: three rows, then four, then three.
test("a summary with the same rows follows when one is added or deleted", async () => {
  const { controls } = orderForm();
  const summary = { ...structuredClone(controls[0]), id: "summary", readOnly: true } as ControlDefinition;
  const { grid, control } = await mountGrid({}, { controls: [...controls, summary] });
  const shown = () => control<DataGrid>("summary").rowElements.length;
  expect(shown()).toBe(3);
  await grid.addRow();
  await expect.poll(shown).toBe(4);
  await grid.selection.selectRow("b");
  await userEvent.click(control("orders.delete-action_b"));
  await expect.poll(shown).toBe(3);
});

// The interceptor returns nothing, and the grid must not add a row by itself in that case.
test("with search allowed, the add button asks the host and adds nothing", async () => {
  const addRowToManyInterceptor = vi.fn();
  const { grid, shownKeys } = await mountGrid({ allowSearch: true }, { hooks: { addRowToManyInterceptor } });
  await grid.addRow();
  expect(addRowToManyInterceptor).toHaveBeenCalledOnce();
  expect(shownKeys()).toBe("a b c");
});

test("the search field keeps the rows that show what is typed, until it is closed", async () => {
  const { grid, shownKeys } = await mountGrid({ allowSearch: true });
  await grid.addRow();
  // The field already has the focus from `addRow`. The space before the letter doesn't count in
  // the search, so only row b, with code B, remains.
  await userEvent.keyboard(" B");
  expect(shownKeys()).toBe("b");
  await userEvent.keyboard("x");
  expect(inside(grid, ".kzr-table-no-records").hidden).toBe(false);
  // A second call closes the field, which also drops the filter that had left no rows.
  await grid.addRow();
  expect(shownKeys()).toBe("a b c");
});

// Row a doesn't match "N" and goes as soon as its editing ends. The rows below move up between the
// two clicks, so row c can come under the pointer, and the second click must not select it.
test("a double click selects no other row when the edited one leaves the filter", async () => {
  const orders = [order("a"), order("b", { code: "NB" }), order("c", { code: "NC" })];
  const { grid, row, shownKeys } = await mountGrid({ allowSearch: true }, { data: { orders } });
  grid.filter.search("N");
  await grid.selection.selectRow("a");
  await userEvent.dblClick(row("b"), { delay: 100 });
  expect(shownKeys()).toBe("b c");
  expect([...grid.selection.keys]).toEqual(["b"]);
});

// "all" stands for the header's check box. In the first case the checked rows go from a to a and
// b, then to b alone. "b all" checks everything because one is fewer than three, and a second
// "all" finds three and clears them. With `required`, a single selection can't be undone.
test.each([
  [{}, "a b a", ["b"]],
  [{}, "b all", ["a", "b", "c"]],
  [{}, "all all", []],
  [{ singleSelection: true }, "a b", ["b"]],
  [{ singleSelection: true }, "a a", []],
  [{ singleSelection: true, required: true }, "a a", ["a"]],
])("with %j, checking %s leaves %j", async (settings, clicks, checked) => {
  const { grid, control } = await mountGrid({ showCheckColumn: true, ...settings });
  for (const key of clicks.split(" "))
    control(key === "all" ? "orders_selectAll" : `orders_${key}`).input?.click();
  expect(grid.selectedRows).toEqual(checked);
  // The boxes have to agree with the grid's own list, also after a click on the header.
  expect(["a", "b", "c"].filter((key) => control(`orders_${key}`).input?.ariaChecked === "true")).toEqual(
    checked,
  );
  // Checking a row must not open it for editing.
  expect(grid.find(".kzr-selected-row")).toBeUndefined();
});

test("a row dropped on another changes places with it; dropped outside the rows, it stays", async () => {
  const { grid, control, row, shownKeys, sent } = await mountGrid();
  // The header lies outside the rows, so `release` cancels the move.
  await userEvent.dragAndDrop(control("move_a"), inside(grid, ".kzr-control-table-header-label"));
  await userEvent.dragAndDrop(control("move_a"), row("c"));
  // Rows a and c trade places and b stays. Moving a to the end would give "b c a" instead.
  await expect.poll(shownKeys).toBe("c b a");
  // One message for two drags shows that the cancelled one sent nothing.
  expect(sent("change-grid-row-position")).toHaveLength(1);
  expect(grid.find(".kzr-moving-row, .kzr-selected-row")).toBeUndefined();
});

// In the first case the target goes from b to c, the third arrow finds no row below and is
// ignored, and the arrow up returns to b, where the space key drops the row. In the second there
// is no row above, so the row is dropped on itself and nothing is swapped.
test.each([
  ["{ArrowDown}{ArrowDown}{ArrowDown}{ArrowUp} ", "b a c"],
  ["{ArrowUp}{Enter}", "a b c"],
  ["{ArrowDown}{Escape}", "a b c"],
])("moving the first row with %s gives %s", async (keys, expected) => {
  const { grid, control, shownKeys } = await mountGrid();
  control("move_a").focus();
  await userEvent.keyboard("{Enter}");
  // The copy shows formatted labels.
  expect(inside(grid, ".kzr-moving-row").textContent).toContain("1,200");
  await userEvent.keyboard(keys);
  await expect.poll(shownKeys).toBe(expected);
  // The focus ends on the handle of the moved row, so it can be moved again at once.
  await expect.poll(focusedId).toBe("move_a_input");
  expect(grid.find(".kzr-moving-row")).toBeUndefined();
});

// Both orders hold a part with the key p, so only the full row path, such as `b.p`, tells the two
// parts apart.
test("a nested grid opens, and takes edits and rules for its own rows only", async () => {
  const parts = column(0, "table", "orders.parts", "Parts", {
    columns: [
      column(50, "text-box", "orders.parts.code", "Code"),
      column(50, "text-box", "orders.parts.count", "Count"),
    ],
  });
  const target = { targetPropertyPath: "orders.parts", innerPropertyPath: "orders.parts.count" };
  const { grid, control, row, stored } = await mountGrid(
    { columns: [...orderColumns, parts] },
    {
      data: { orders: ["a", "b"].map((key) => order(key, { parts: [order("p")] })) },
      rules: [{ propertyPath: "orders.parts.code", operator: "===", value: "X", action: "hide", ...target }],
    },
  );
  const nested = control<DataGrid>("orders.parts_b");
  // The closed grid exists but is invisible, and `checkVisibility` takes the `visibility` property
  // into account only when asked to.
  expect(nested.checkVisibility({ visibilityProperty: true })).toBe(false);
  await userEvent.click(row("b").querySelector(".kzr-table-expander") as Element);
  await userEvent.click(inside(nested, '[id="orders.parts.code_p"]'));
  await expect.poll(focusedId).toBe("orders.parts.code_b.p_input");
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}X{Enter}");
  // Code X in row `b.p` meets the rule and hides the count beside it. The part of order a still
  // has code P and must keep its count.
  await expect.poll(() => control("orders.parts.count_b.p").checkVisibility()).toBe(false);
  expect(stored()).toMatchObject([{ parts: [{ code: "P" }] }, { parts: [{ code: "X" }] }]);
  expect(control("orders.parts_a").find(".qz5mc-internal-hide")).toBeUndefined();
  // Editing inside the nested grid doesn't select the outer row.
  expect(grid.find(".kzr-selected-row")).toBeUndefined();
});

test("errors show and count in both views, and block the row's confirm button", async () => {
  const columns = [...orderColumns, column(10, "row-actions", "orders.row-actions", "Actions")];
  const { root, grid, host, cell, control } = await mountGrid(
    { columns, showRowActions: true },
    { data: { orders: [order("a", { code: "long" }), order("b", { code: "long" })] } },
  );
  // Holds the latest count from each reporter, so a repeated report replaces the earlier one. A
  // label or control that goes away has to take its own errors back, or the total would stay too
  // high.
  const counts = new Map<string, number>();
  root.addEventListener(ERRORS_CHANGED_EVENT, (event) => {
    const { id, errorCount } = (event as CustomEvent<ErrorsChangedDetail>).detail;
    counts.set(id, errorCount);
  });
  const total = () => [...counts.values()].reduce((sum, count) => sum + count, 0);
  await host.validate();
  expect(cell("a", "code").querySelector(".kzr-error")).toBeVisible();
  expect(cell("a", "code").textContent).toMatch(/Code must have at most 3/);
  expect(total()).toBe(2);

  // Row a changes from a label to a control with the same error. The total must stay 2; counting
  // both views would give 3.
  await grid.selection.selectRow("a");
  const confirm = inside<HTMLButtonElement>(control<ControlElement>("orders.row-actions_a"), "button");
  await expect.poll(() => confirm.disabled).toBe(true);
  expect(total()).toBe(2);
  // The row actions have taken the place of the delete button in the selected row.
  expect(grid.find(".kzr-selected-row qz5mc-image-button")).toBeUndefined();
  await control("orders.code_a").commit("ok");
  await expect.poll(() => confirm.disabled).toBe(false);
  await grid.selection.deselectRows();
  expect(total()).toBe(1);
  await grid.selection.selectRow("b");
  // Row b is deleted while it is selected and wrong, and its error has to leave the count with it.
  grid.deleteRow("b");
  expect(total()).toBe(0);
});

test("a form goes to a wrong cell, also on another page and behind a search", async () => {
  // Thirteen rows, with the only wrong code in the last one, beyond the first page.
  const orders = Array.from({ length: 12 }, (_, index) => order(`r${index}`));
  const data = { orders: [...orders, order("z", { code: "long" })] };
  const { root, grid, host } = await mountGrid({ showPagination: true }, { data });
  await host.validate();
  root.focusError();
  await expect.poll(focusedId).toBe("orders.code_z_input");
  // "r1" finds r1, r10 and r11 but not z, so `focusError` has to bring back a row that the search
  // has left out.
  grid.filter.search("r1");
  await expect.poll(() => grid.rowElements.length).toBe(3);
  root.focusError();
  await expect.poll(focusedId).toBe("orders.code_z_input");
});

// Three rows where four are required. The swap is answered with a rebind of the grid, which must
// not lose the error; only the fourth row ends it.
test("too few rows stay an error when rows change places", async () => {
  const schema = { properties: { orders: { ...rowsOf("order"), minItems: 4 } } };
  const { grid, host } = await mountGrid(undefined, { schema });
  await host.validate();
  await grid.rows.swap("a", "b");
  expect(grid.errorMessage).toMatch(/at least 4/);
  await grid.addRow();
  expect(grid.errorMessage).toBe("");
});

// With row a gone, the second click of the pair lands on the delete button of row b.
test("a double click on a row's deletion leaves the next row, whose button comes under the pointer", async () => {
  const { control, shownKeys } = await mountGrid();
  await userEvent.dblClick(control("orders.delete-action_a"));
  await expect.poll(shownKeys).toBe("b c");
  // A separate click on that same button does delete, so the protection against the double click
  // doesn't last.
  await userEvent.click(control("orders.delete-action_b"));
  await expect.poll(shownKeys).toBe("c");
});

test("a late answer brings back neither a deleted row nor an old value", async () => {
  const { host, command, control, cell, shownKeys, delayAnswers } = await mountGrid();
  let release = () => {};
  delayAnswers(
    () =>
      new Promise<void>((resolve) => {
        // Kept so that the test can let the held answer through at a moment of its choosing.
        release = resolve;
      }),
  );
  const rebinding = command({ type: "rebind", propertyPath: "orders" });
  // Lets the rebind send its request while answers are still held; the next line frees later
  // requests only.
  await settle();
  delayAnswers(() => undefined);
  // This change and the deletion below both happen while the rebind waits. When its answer comes,
  // `load` finds that `#revision` has moved on and asks for the rows again.
  await host.itemManager.setValueInModel("orders.code", "new", { rowIndex: "a" }, host.itemId);
  await userEvent.click(control("orders.delete-action_b"));
  await expect.poll(shownKeys).toBe("a c");
  release();
  await rebinding;
  expect([shownKeys(), cell("a", "code").textContent]).toEqual(["a c", "new"]);
});

// The new data changes row a, leaves out b and c and brings d. Row a is being edited, so its
// control must take the new value, while d appears as labels.
test("new form data reaches labels and the row that is being edited", async () => {
  const { grid, host, control, cell } = await mountGrid();
  await grid.selection.selectRow("a");
  const data = { orders: [order("a", { code: "A2" }), order("d")] };
  await host.itemManager.rebindModelData({ id: host.itemId, data });
  expect(control("orders.code_a").value).toBe("A2");
  expect(cell("d", "code").textContent).toBe("D");
});

test("a revealed value stays so while its row is edited, and is masked in its label", async () => {
  const columns = [...orderColumns.slice(1, 3), column(35, "text-box", "orders.card", "Card")];
  const { grid, command, control, cell } = await mountGrid(
    { columns },
    {
      data: { orders: [order("a", { card: "**34" }), order("b")] },
      mode: "masked",
      hooks: {
        unmaskDataCallback: () => ({ isMasked: false, value: "1234" }),
        maskDataCallback: () => ({ isMasked: true, value: "**34" }),
      },
    },
  );
  await grid.selection.selectRow("a");
  inside(control("orders.card_a"), ".kzr-mask-button").click();
  await expect.poll(() => control("orders.card_a").value).toBe("1234");
  // From here to `getInitialData`, three things happen that could make the card's control read its
  // value again: an edit in the same row, a validation of another column and a renewed request for
  // its data.
  await control("orders.code_a").commit("new");
  await command({ type: "validateColumn", propertyPath: "orders", columnPropertyPath: "orders.code" });
  await control("orders.card_a").getInitialData(true);
  expect(control("orders.card_a").value).toBe("1234");
  // Deselecting reads the row again through `refresh`, and the label gets the masked value from
  // that answer.
  await grid.selection.deselectRows();
  expect(cell("a", "card").textContent).toBe("**34");
});

// The order list holds only the key of a related model. The control must therefore write to `code`
// in model a, not to a path below `orders`.
test("a related item is edited in its own model", async () => {
  const reference = { propertyPath: "orders", target: { schemaId: "order" }, cardinality: "toMany" };
  const { grid, host, control, cell } = await mountGrid(undefined, {
    schema: { properties: { orders: { type: "array" } }, qvReferences: [reference] },
    data: { orders: ["a"] },
    relatedModels: [{ id: "a", schemaId: "order", data: { code: "A" } }],
  });
  await grid.selection.selectRow("a");
  await control("orders.code_a").commit("new");
  await grid.selection.deselectRows();
  expect(host.itemManager.models.a?.data).toMatchObject({ code: "new" });
  expect(cell("a", "code").textContent).toBe("new");
  // A change made straight in the related model, outside the grid, has to reach the label too.
  await host.itemManager.setValueInModel("code", "out", {}, "a");
  expect(cell("a", "code").textContent).toBe("out");
});

// Each case gives the column's type and settings, the stored value, the text of its label and the
// tag of the control that takes the focus. A repeating text box gets a repeater, and an empty
// select box shows a no-break space instead of no text at all.
test.each([
  ["text-box", { repeating: true }, ["x", "y"], "x, y", "qz5mc-repeater-control"],
  ["datetime", { dataType: "date" }, "2024-05-01", "5/1/2024", "qz5mc-date"],
  ["select-box", {}, "", "\u00a0", "qz5mc-select-box"],
  ["upload", {}, [{ name: "a.pdf" }], "a.pdf", "qz5mc-upload"],
])(
  "a click on a %s cell with %j brings its control and the focus",
  async (type, settings, extra, text, tag) => {
    const columns = [column(90, type, "orders.extra", "Extra", settings)];
    const { cell } = await mountGrid({ columns }, { data: { orders: [order("a", { extra })] } });
    expect(cell("a", "extra").textContent).toBe(text);
    await userEvent.click(cell("a", "extra"));
    await expect.poll(() => cell("a", "extra").querySelector(":focus-within")?.localName).toBe(tag);
  },
);

test("marked rows are copied as lines of cells, for a spreadsheet", async () => {
  const { cell, row } = await mountGrid();
  // The marking starts in the count of row a and ends in the code of row b, yet both rows are
  // copied whole, with tabs between cells and a line break between rows.
  document.getSelection()?.setBaseAndExtent(cell("a", "count"), 0, cell("b", "code"), 1);
  const clipboardData = new DataTransfer();
  // The event carries its own `DataTransfer`, so the test can read the result without the system
  // clipboard. `composed` lets it leave the shadow root.
  const event = new ClipboardEvent("copy", {
    clipboardData,
    bubbles: true,
    cancelable: true,
    composed: true,
  });
  row("b").dispatchEvent(event);
  expect(clipboardData.getData("text/plain")).toBe("A\t1,200\tfalse\nB\t1,200\tfalse");
});
