/*
 * Checks the grid in a real browser, where widths, focus, printing and tooltips can be measured.
 * The first tests drag header borders and compare column widths; later ones cover printing, the
 * choice of columns, paging, the faceted filter and accessibility. Most mount a small form through
 * `mountGrid` and act on it with real pointer and keyboard input. Where the grid reacts
 * asynchronously the tests poll, and a plain `expect` right after an event means that the result
 * has to be there at once.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getFocusedElement } from "#base/layers";
import type { ControlElement } from "../core/index.ts";
import { descendantControls } from "../core/index.ts";
import { findSeriousViolations, inside, mountForm } from "../testing/mount-form.ts";
import { mountGrid, order, orderColumns, orderForm } from "../testing/mount-grid.ts";
import type { DataGrid } from "./index.ts";
import { gridSample } from "./sample.ts";

/**
 * Leaves the columns `code`, `count` and `paid`, which the tests below refer to by name.
 */
const columns = orderColumns.slice(1, 4);
const header = (grid: DataGrid, name: string) =>
  inside(grid, `[role="columnheader"][data-element-id="orders.${name}"]`);

/** Drags the right border of a header by `delta` pixels. */
async function resize(element: HTMLElement, delta: number) {
  // Presses 5 pixels inside the right edge. The source position counts from the header cell but
  // the target position from the whole header, hence the added `offsetLeft`: a cell at 100 that is
  // 200 wide is pressed at 195 and, for a delta of 60, released at 355.
  const x = element.offsetWidth - 5;
  const target = element.closest(".kzr-table-header") as HTMLElement;
  const targetPosition = { x: element.offsetLeft + x + delta, y: 10 };
  await userEvent.dragAndDrop(element, target, { sourcePosition: { x, y: 10 }, targetPosition });
}

// Without scrolling the neighbour gives up what the column gains, and a drag of -240 changes
// nothing. With scrolling only the dragged column changes, and with the setting left out neither
// does.
test.each([
  [false, 60, [60, -60]],
  [false, -240, [0, 0]],
  [true, 60, [60, 0]],
  [undefined, 60, [0, 0]],
])(
  "with horizontal scrolling %s, dragging a border by %i changes two columns by %j",
  async (allowHorizontalScroll, delta, changes) => {
    // A fixed viewport keeps the pixel widths comparable between runs.
    await page.viewport(800, 600);
    const { grid, cell } = await mountGrid({ columns, allowHorizontalScroll });
    const widths = () => ["code", "count"].map((name) => cell("c", name).getBoundingClientRect().width);
    const before = widths();
    await resize(header(grid, "code"), delta);
    // A precision of -0.7 accepts a difference below 10^0.7 / 2, about 2.5 pixels, since a drag
    // doesn't land on the exact pixel.
    expect(widths().map((width, index) => width - (before[index] ?? 0))).toEqual(
      changes.map((change) => expect.closeTo(change, -0.7)),
    );
  },
);

test("in a right-to-left form a column widens to the left", async () => {
  const { root, grid, cell } = await mountGrid({ columns, allowHorizontalScroll: false });
  root.dir = "rtl";
  const width = () => cell("c", "code").getBoundingClientRect().width;
  const before = width();
  const element = header(grid, "code");
  const target = element.closest(".kzr-table-header") as HTMLElement;
  // The border to drag is now at the left edge, so the press is at 5 and the release 60 pixels
  // further left, yet the column must grow by 60.
  const targetPosition = { x: element.offsetLeft + 5 - 60, y: 10 };
  await userEvent.dragAndDrop(element, target, { sourcePosition: { x: 5, y: 10 }, targetPosition });
  expect(width() - before).toBeCloseTo(60, -0.7);
});

test.each(["visible", "printed"])(
  "with horizontal scrolling the last column fills the grid, which builds once it is %s",
  async (state) => {
    const settings = { columns, allowHorizontalScroll: true, showCheckColumn: true };
    const { root, control } = await mountForm({
      ...orderForm(settings),
      // Hides the form before the grid is built, so that it has no width to lay its columns out
      // in.
      prepare: (root) => root.toggleAttribute("hidden"),
    });
    const grid = control<DataGrid>("orders");
    expect(grid.rowElements).toEqual([]);
    if (state === "printed") {
      // The rows are expected without polling, because printing doesn't wait: the handler must
      // build them before the event returns.
      window.dispatchEvent(new Event("beforeprint"));
      expect(grid.rowElements.length).toBe(3);
    }
    root.hidden = false;
    await expect.poll(() => grid.rowElements.length).toBe(3);
    // How far the last header reaches beyond a line one pixel inside the grid's right edge. Zero
    // means that it neither leaves a gap nor sticks out.
    const overhang = () =>
      header(grid, "paid").getBoundingClientRect().right - (grid.getBoundingClientRect().right - 1);
    await expect.poll(overhang).toBeCloseTo(0, 0);
  },
);

test("a row that is no longer edited is printed in labels, which wrap", async () => {
  const { cell } = await mountGrid({ columns });
  await userEvent.click(cell("a", "code"));
  await expect.poll(() => cell("a", "code").querySelector(".kzr-table-control")).not.toBeNull();
  // The row is still being edited here, so printing must leave its control in place. Only after
  // the blur may the same event turn the cell into a label.
  window.dispatchEvent(new Event("beforeprint"));
  expect(cell("a", "code").querySelector(".kzr-table-control")).not.toBeNull();
  getFocusedElement()?.blur();
  window.dispatchEvent(new Event("beforeprint"));
  await expect.poll(() => cell("a", "code").querySelector(".kzr-table-control")).toBeNull();
});

test("only a cell that cuts its text off shows it in a tooltip", async () => {
  const code = "Rented until 13 January 2027, 11:45 p.m.".repeat(5);
  const { grid, cell } = await mountGrid(
    { columns },
    { data: { orders: [order("a", { code }), order("b")] } },
  );
  const label = (key: string) => cell(key, "code").querySelector("label") as HTMLElement;
  await userEvent.hover(label("a"));
  await expect.poll(() => label("a").getAttribute("aria-describedby")).toBeTruthy();
  // The tooltip text is the whole code for the cut-off cell and empty for the one that fits.
  expect([grid.getTooltipText(label("a")), grid.getTooltipText(label("b"))]).toEqual([code, ""]);
});

test("the rows of all pages are printed", async () => {
  const orders = Array.from({ length: 12 }, (_, index) => order(`r${index}`));
  const { grid } = await mountGrid({ showPagination: true }, { data: { orders } });
  // Twelve rows exceed the default page of ten: all show before printing, and the first page
  // returns after it. The counts are read inside the loop, directly after each event.
  const counts = ["beforeprint", "afterprint"].map((type) => {
    window.dispatchEvent(new Event(type));
    return grid.rowElements.length;
  });
  expect(counts).toEqual([12, 10]);
});

test.each([
  [false, { "orders.code": 50, "orders.paid": 50 }],
  [true, { "orders.code": 35, "orders.paid": 10 }],
])(
  "with horizontal scrolling %s, choosing columns gives %j; the first choice restores the widths",
  async (allowHorizontalScroll, chosen) => {
    const [code, count, paid] = columns;
    const hiddenPaid = { ...paid, controlData: { ...paid?.controlData, isHidden: true } };
    const { grid } = await mountGrid({
      columns: [code, count, hiddenPaid],
      allowHorizontalScroll,
      allowShowHideColumns: true,
    });
    const widths = () =>
      Object.fromEntries(
        grid.config.columns
          .filter(({ controlData }) => !controlData.isHidden)
          .map(({ controlData, width }) => [controlData.id, width]),
      );
    const button = inside(grid, ".kzr-columns-visibility-menu-button");
    // Toggles the last two options, `count` and `paid`, then closes the list in the way that
    // `leave` gives. As `paid` starts hidden, one round swaps the two columns and a second swaps
    // them back.
    async function toggleTwoColumns(leave: () => Promise<void>) {
      await userEvent.click(button);
      const list = inside<ControlElement>(grid, "qz5mc-multi-select");
      await userEvent.click(list);
      for (const index of [-2, -1])
        await userEvent.click([...list.shadowRoot.querySelectorAll('[role="option"]')].at(index) as Element);
      await leave();
      expect(list.isConnected).toBe(false);
    }
    const initial = widths();
    // Closing with the menu button itself drops the choice, so the widths stay as they were.
    // Leaving by Tab, or by a click elsewhere as further below, applies it.
    await toggleTwoColumns(() => userEvent.click(button));
    expect(widths()).toEqual(initial);
    await toggleTwoColumns(() => userEvent.tab());
    expect(widths()).toEqual(chosen);
    // `1,200` is the text of the hidden `count` column, so the rows must have followed the header.
    expect(grid.rowElements[0]?.textContent).not.toContain("1,200");
    await toggleTwoColumns(() => userEvent.click(inside(grid, ".kzr-control-table-header-label")));
    expect(widths()).toEqual(initial);
  },
);

/**
 * Keys count from 1. Every tenth row from the first is paid, and the counts alternate between 1200
 * and 90: 25 orders give 13 of 1200, 12 of 90, and the paid rows 1, 11 and 21.
 */
const manyOrders = (count: number) => ({
  data: {
    orders: Array.from({ length: count }, (_, index) =>
      order(`${index + 1}`, { paid: index % 10 === 0, count: index % 2 ? 90 : 1200 }),
    ),
  },
});

test("a read-only grid is paged by buttons, a typed number and the page size", async () => {
  const { grid, control } = await mountGrid({ showPagination: true, readOnly: true }, manyOrders(64));
  const pagination = control("orders_pagination");
  const range = () =>
    `${inside(pagination, ".kzr-results-count").textContent}, from ${grid.rowElements[0]?.dataset.rowIndex}`;
  await userEvent.click(inside(pagination, ".kzr-page-chevron-next"));
  expect(range()).toBe("11–20 of 64, from 11");
  const pageBox = control("orders_pagination_text-box");
  // 64 rows make 7 pages. `99` is brought down to 7, and `x` leaves the page alone; both times the
  // box must show 7 again instead of what was typed.
  for (const typed of ["99", "x"]) {
    pageBox.focus();
    await userEvent.keyboard(`{ControlOrMeta>}a{/ControlOrMeta}${typed}{Enter}`);
    await expect.poll(() => (pageBox.input as HTMLInputElement).value).toBe("7");
    expect(range()).toBe("61–64 of 64, from 61");
  }
  control("orders_pagination_select-box").focus();
  // Typing `2` picks 25, the only size that starts with it, and the grid goes back to the first
  // page.
  await userEvent.keyboard("2{Enter}");
  await expect.poll(range).toBe("1–25 of 64, from 1");
});

test("the filter holds while it is hidden, and a new row shows in spite of it", async () => {
  const { grid, shownKeys } = await mountGrid(
    { allowFacetedFiltering: true, showPagination: true },
    manyOrders(25),
  );
  const button = inside(grid, ".kzr-filter-button");
  const yes = () =>
    [...descendantControls(inside(grid, "qz5mc-faceted-filter"))].find((box) => box.getAriaLabel() === "Yes");
  // Starts on the last page, so that filtering down to three rows also has to return to page 1.
  grid.changePage(3);
  await userEvent.click(button);
  expect(grid.filter.facets.map(({ title }) => title)).toEqual(["Code", "Count", "Paid"]);
  // The options are ordered by value: as text, `1,200` would come before `90`.
  expect(grid.filter.facets[1]?.options.map(({ text, count }) => `${text}: ${count}`)).toEqual([
    "90: 12",
    "1,200: 13",
  ]);
  await userEvent.click(inside(yes() as ControlElement, "button"));
  await userEvent.click(button);
  expect(shownKeys()).toBe("1 11 21");
  // The new row shows as a fourth one because a row being edited passes the filter whatever its
  // values.
  await grid.addRow();
  expect(grid.rowElements[3]?.matches(".kzr-selected-row")).toBe(true);
  await userEvent.click(button);
  expect(yes()?.find("[aria-checked=true]")).toBeDefined();
});

test("the filter opens with what was just typed into a row", async () => {
  const { grid, cell } = await mountGrid({ allowFacetedFiltering: true });
  await userEvent.click(cell("a", "code"));
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}new");
  // Opening the filter ends the editing, and the poll waits until the typed value has reached the
  // row and its facet.
  await userEvent.click(inside(grid, ".kzr-filter-button"));
  await expect.poll(() => grid.filter.facets[0]?.options.map(({ text }) => text)).toEqual(["B", "C", "new"]);
});

test("open facets count an edit without losing the focus, and hide no rows in another language", async () => {
  const { root, grid, cell, shownKeys } = await mountGrid({ allowFacetedFiltering: true });
  await userEvent.click(inside(grid, ".kzr-filter-button"));
  await userEvent.click(cell("a", "paid"));
  const no = [...descendantControls(grid)].find((box) => box.getAriaLabel() === "No") as ControlElement;
  await expect
    .poll(() =>
      cell("a", "paid").querySelector("qz5mc-check-box")?.shadowRoot?.querySelector("[aria-checked=true]"),
    )
    .toBeTruthy();
  await userEvent.click(inside(no, "button"));
  await expect.poll(shownKeys).toBe("b c");
  // Rows b and c count as No, and the edited row a as Yes.
  expect(grid.filter.facets[2]?.options.map(({ count }) => count)).toEqual([2, 1]);
  expect(no.matches(":focus-within")).toBe(true);
  // The facets hold option texts, so a choice made in English would match no row in German; it has
  // to lapse instead of emptying the grid.
  root.dataset.locale = "de";
  await expect.poll(shownKeys).toBe("a b c");
});

test.each(["YELQLight", "YELQDark"])(
  "the sample in use has no serious accessibility finding in %s",
  async (theme) => {
    // Invalid values, an open filter, a selected row and an open nested grid are brought together,
    // so that one scan covers all these states.
    const { root, host, control } = await mountForm(
      { ...gridSample, data: { ...gridSample.data, ...gridSample.invalidData } },
      { theme },
    );
    root.style.height = "";
    await host.validate();
    control<DataGrid>("items").filter.toggle();
    await control<DataGrid>("items").selection.selectRow("item2");
    control<DataGrid>("jobs").toggleNestedGrid("job0");
    expect(await findSeriousViolations(root)).toEqual([]);
  },
  30_000,
);
