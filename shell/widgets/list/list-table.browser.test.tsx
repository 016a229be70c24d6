import { FoldersIcon } from "@phosphor-icons/react";
import { expect, onTestFinished, test, vi } from "vitest";
import { cdp, page, userEvent } from "vitest/browser";
import { failure, type Result, success } from "#base/result";
import { render } from "../testing/render.tsx";
import { tap } from "../testing/tap.ts";
import type { HeadCell } from "./head-cell.ts";
import type { ListAction } from "./list-action.ts";
import { createList, type ListPage } from "./list-store.ts";
import { ListTable } from "./list-table.tsx";

interface File {
  id: number;
  name: string;
  fee?: string;
}

const headCells: HeadCell<File>[] = [{ id: "name", label: "Name", sorting: true, filter: true }];

const files = (count: number): File[] =>
  Array.from({ length: count }, (_, position) => ({ id: position + 1, name: `File ${position + 1}` }));

const list = (load: (page: number) => ListPage<File>, startPage = 0) =>
  createList<File>({ page: startPage, load: async (query) => success(load(query.page)) });

const show = (
  shown: ReturnType<typeof list>,
  actions: ListAction<File>[] = [],
  plain = false,
  cells = headCells,
) =>
  render(
    <ListTable
      plain={plain}
      list={shown}
      headCells={cells}
      actions={actions}
      names={{ one: "file", many: "files" }}
      icon={FoldersIcon}
      rowCollapseChildren={(file) => (file.id === 1 ? "Details of file 1" : null)}
    />,
  );

test("a list that shrank under its page leads back to the first page", async () => {
  show(list((number) => ({ rows: number === 0 ? files(10) : [], total: 25 }), 5));
  const lost = page.getByRole("button", { name: "Page 6 of 3" });
  await expect.element(lost).toHaveStyle({ color: "rgb(188, 42, 34)" });
  await lost.click();
  await expect.element(page.getByRole("row", { name: "File 10" })).toBeVisible();
  await expect.element(page.getByText("1–10 of 25")).toBeVisible();
});

test("a list in a panel offers further pages, and no footer without any", async () => {
  let total = 12;
  const shown = list((number) => ({ rows: number === 0 ? files(10) : files(2), total }));
  show(shown, [], true);
  const next = page.getByRole("button", { name: "next page" });
  await next.click();
  await expect.element(page.getByText("11–12 of 12")).toBeVisible();
  total = 10;
  shown.change({ page: 0 });
  await expect.element(next).not.toBeInTheDocument();
});

test("while the first page loads, there is none before it", async () => {
  const answer = success({ rows: files(2), prevLink: "?offset=0" });
  show(
    createList<File>({
      page: 1,
      load: ({ page: number }) => (number === 1 ? Promise.resolve(answer) : new Promise(() => {})),
    }),
  );
  const previous = page.getByRole("button", { name: "previous page" });
  await previous.click();
  await expect.element(previous).toHaveAttribute("aria-disabled", "true");
  await expect.element(previous).toHaveFocus();
});

test("until another place has answered, a list neither shows the rows of the one before nor says that there are none", async () => {
  const answers: ((page: ListPage<File>) => void)[] = [];
  const shown = createList<File>({
    load: () => new Promise((resolve) => answers.push((data) => resolve(success(data)))),
  });
  show(shown);
  await expect.poll(() => answers.length).toBe(1);
  answers[0]?.({ rows: [] });
  const message = page.getByText("No files");
  await expect.element(message).toBeVisible();
  shown.change({ filters: [] });
  await expect.element(message).not.toBeInTheDocument();
  answers[1]?.({ rows: files(2), total: 12 });
  await expect.element(page.getByRole("status")).toHaveTextContent("12 files, page 1");
  shown.replace({});
  await expect.element(page.getByRole("row", { name: "File 1" })).not.toBeInTheDocument();
  await expect.element(page.getByRole("status")).toHaveTextContent(/^$/);
});

test("everything about a row works by keyboard", async () => {
  const open = vi.fn();
  const remove = vi.fn();
  const icon = FoldersIcon;
  const shown = list(() => ({ rows: files(3), total: 3 }));
  show(shown, [
    { id: "open", label: "Open", icon, place: "row", opens: true, run: open },
    { id: "delete", label: "Delete", icon, place: "row", key: "Delete", run: remove },
    { id: "sign", label: "Sign", icon, place: "menu", off: () => "No right to sign", run: vi.fn() },
  ]);
  const row = (name: string) => page.getByRole("row", { name });
  await expect.element(row("File 1")).toHaveAttribute("tabindex", "0");
  (row("File 1").element() as HTMLElement).focus();
  await userEvent.keyboard("{ArrowRight}");
  await expect.element(page.getByText("Details of file 1")).toBeVisible();
  await userEvent.keyboard("{ArrowLeft}{ArrowDown} ");
  await expect.element(row("File 2")).toHaveAttribute("aria-selected", "true");
  await userEvent.keyboard("{Enter}{End}{Delete}");
  expect(open).toHaveBeenCalledWith({ id: 2, name: "File 2" });
  expect(remove).toHaveBeenCalledWith({ id: 3, name: "File 3" });
  await userEvent.keyboard("{Tab}{Tab}{Tab}{Enter}");
  await expect.element(page.getByRole("menuitem", { name: "Sign" })).toHaveAttribute("aria-disabled", "true");
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("button", { name: "More" })).toHaveFocus();
  // The window's own keys work from there, too.
  const pressed = vi.fn();
  window.addEventListener("keydown", pressed, { once: true });
  await userEvent.keyboard("{F6}");
  expect(pressed).toHaveBeenCalled();
});

test("the menu of a row stays open under the pointer, and its actions can take the focus", async () => {
  const field = document.createElement("input");
  document.body.append(field);
  const sign = vi.fn(() => field.focus());
  show(
    list(() => ({ rows: files(1), total: 1 })),
    [{ id: "sign", label: "Sign", icon: FoldersIcon, place: "menu", run: sign }],
  );
  const row = page.getByRole("row", { name: "File 1" });
  await expect.element(row).toBeVisible();
  // The frame of the tests doesn't keep the pointer over a row.
  row.element().dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  await page.getByRole("button", { name: "More" }).click();
  await page.getByRole("menuitem", { name: "Sign" }).click();
  expect(sign).toHaveBeenCalled();
  await expect.element(page.getByRole("menu")).not.toBeInTheDocument();
  expect(document.activeElement).toBe(field);
  field.remove();
});

test("a double click opens the row where its buttons or details appear in between, but not when it began on them", async () => {
  const open = vi.fn();
  const icon = FoldersIcon;
  show(
    list(() => ({ rows: files(1), total: 1 })),
    [
      { id: "open", label: "Open", icon, place: "row", opens: true, run: open },
      { id: "sign", label: "Sign", icon, place: "row", off: () => "No right to sign", run: vi.fn() },
    ],
  );
  const row = page.getByRole("row", { name: "File 1" });
  await expect.element(row).toBeVisible();
  row.element().dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  const button = page.getByRole("button", { name: "Sign" });
  await expect.element(button).toBeVisible();
  // A button that is off leaves the click to what is around it.
  const around = button.element().parentElement;
  const click = (type: string, detail: number) =>
    around?.dispatchEvent(new MouseEvent(type, { bubbles: true, detail }));
  click("click", 2);
  click("dblclick", 2);
  expect(open).toHaveBeenCalledOnce();
  click("click", 1);
  click("click", 2);
  click("dblclick", 2);
  expect(open).toHaveBeenCalledOnce();
  // The details of the row, which the first click has shown, get the second one.
  row.element().dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
  for (const type of ["mousedown", "dblclick"])
    document.body.dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 2 }));
  expect(open).toHaveBeenCalledTimes(2);
});

test("a button that the row's details push under a resting pointer doesn't run at the next click", async () => {
  const approve = vi.fn();
  show(
    list(() => ({ rows: files(1), total: 1 })),
    [{ id: "approve", label: "Approve", icon: FoldersIcon, place: "row", run: approve }],
  );
  const row = page.getByRole("row", { name: "File 1" });
  await expect.element(row).toBeVisible();
  const mouse = (target: Element, type: string, clientX: number) =>
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, detail: 1, clientX }));
  mouse(row.element(), "mouseover", 300);
  const button = page.getByRole("button", { name: "Approve" });
  await expect.element(button).toBeVisible();
  mouse(row.element(), "click", 300);
  mouse(button.element(), "click", 300);
  expect(approve).not.toHaveBeenCalled();
  mouse(button.element(), "click", 320);
  expect(approve).toHaveBeenCalledOnce();
});

test("a tap on a row brings its actions under More, where a second tap runs none of them", async () => {
  await page.viewport(1000, 600);
  const sign = vi.fn();
  show(
    list(() => ({ rows: files(1), total: 1 })),
    [{ id: "sign", label: "Sign", icon: FoldersIcon, place: "row", run: sign }],
  );
  const cell = page.getByRole("gridcell", { name: "File 1" });
  await expect.element(cell).toBeVisible();
  await tap(cell.element());
  // The browser may take the mouse to be elsewhere once the layout has changed.
  cell.element().dispatchEvent(new MouseEvent("mouseout", { bubbles: true }));
  await expect.element(page.getByRole("button", { name: "More" })).toBeVisible();
  expect(page.getByRole("button", { name: "Sign" }).query()).toBeNull();
  await tap(page.getByRole("button", { name: "More" }).element());
  await page.getByRole("menuitem", { name: "Sign" }).click();
  expect(sign).toHaveBeenCalledOnce();
});

test("dragging over a row's text marks it to copy, and doesn't select the row", async () => {
  show(list(() => ({ rows: files(1), total: 1 })));
  const row = page.getByRole("row", { name: "File 1" });
  await expect.element(row).toBeVisible();
  const click = (moved: number) => {
    row.element().dispatchEvent(new MouseEvent("mousedown", { bubbles: true, clientX: 20 }));
    window.getSelection()?.selectAllChildren(row.element());
    row.element().dispatchEvent(new MouseEvent("click", { bubbles: true, clientX: 20 + moved }));
  };
  click(60);
  await expect.element(row).toHaveAttribute("aria-selected", "false");
  click(2);
  await expect.element(row).toHaveAttribute("aria-selected", "true");
});

test("a marked list is copied with the heads of its columns, and with a line for each row", async () => {
  const fee = { id: "fee", label: "Fee", numeric: true };
  const rows = [
    { id: 1, name: "Ann\nBo", fee: "14\u202f200,50" },
    { id: 2, name: "0471" },
    { id: 3, name: "2031-04-07" },
    { id: 4, name: "Apr 8, 2032, 9:41 AM" },
  ];
  show(
    list(() => ({ rows, total: 4 })),
    [],
    false,
    [...headCells, fee],
  );
  await page.getByRole("row", { name: "0471" }).click();
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}");
  const grid = page.getByRole("grid").element();
  expect(String(window.getSelection())).toContain("Name");
  const copy = () => {
    const clipboardData = new DataTransfer();
    grid.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
    return clipboardData;
  };
  const clipboardData = copy();
  expect(clipboardData.getData("text/plain").split("\n")).toEqual([
    expect.stringMatching(/^Name\b/),
    expect.stringMatching(/^Ann, Bo\t14200,50/),
    expect.stringMatching(/^0471/),
    expect.stringMatching(/^2031-04-07/),
    expect.stringMatching(/^Apr 8, 2032 9:41 AM/),
  ]);
  const copied = new DOMParser().parseFromString(clipboardData.getData("text/html"), "text/html");
  expect([...copied.querySelectorAll("[sdnum]")].map((cell) => cell.textContent)).toEqual(["0471"]);

  const [first, second, third] = ["Ann", "0471", "2031"].map((name) =>
    page.getByRole("row", { name }).element(),
  );
  window.getSelection()?.setBaseAndExtent(first?.querySelector(".numeric") as Node, 0, second as Node, 2);
  expect(copy().getData("text/plain")).toMatch(/^\t14200,50.*\n0471/);
  // Marking from behind a row's text begins with the next one.
  const end = first?.querySelector("td:last-child") as Node;
  window.getSelection()?.setBaseAndExtent(end, end.childNodes.length, third as Node, 2);
  expect(copy().getData("text/plain")).toMatch(/^0471.*\n2031/);
});

test("text that is marked up to a cell's ellipsis can be copied whole", async () => {
  const name = "Repair estimate of the workshop.pdf";
  show(list(() => ({ rows: [{ id: 2, name }], total: 1 })));
  const cell = page.getByRole("gridcell", { name });
  await expect.element(cell).toBeVisible();
  const frame = cell.element().closest("section");
  if (frame) frame.style.width = "176px";
  const text = cell.element().firstChild;
  const mark = (length: number) => {
    if (text) window.getSelection()?.setBaseAndExtent(text, 0, text, length);
    cell.element().dispatchEvent(new PointerEvent("pointerup", { bubbles: true }));
    return String(window.getSelection());
  };
  await vi.waitFor(() => expect(mark(name.length - 5)).toBe(name));
  expect(mark(6)).toBe("Repair");
});

test("in a narrow list a row can be clicked, since most of its buttons are under More", async () => {
  const labels = ["View", "Download", "Recycle", "Delete"];
  show(
    list(() => ({ rows: files(1), total: 1 })),
    labels.map((label) => ({ id: label, label, icon: FoldersIcon, place: "row", run: vi.fn() })),
    false,
    [...headCells, { id: "id", label: "Number" }],
  );
  const row = page.getByRole("row", { name: "File 1" });
  await expect.element(row).toBeVisible();
  row.element().dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  await expect.element(page.getByRole("button", { name: "Delete" })).toBeVisible();
  const frame = row.element().closest("section");
  if (frame) frame.style.width = "364px";
  await expect.element(page.getByRole("button", { name: "Delete" })).not.toBeInTheDocument();
  await page.getByRole("button", { name: "More" }).click();
  await expect.element(page.getByRole("menuitem", { name: "Delete" })).toBeVisible();
});

test("the head sorts and filters, and says so", async () => {
  const shown = list(() => ({ rows: files(1), total: 1 }));
  show(shown);
  const head = page.getByRole("columnheader", { name: "Name" });
  await head.getByRole("button", { name: "Name", exact: true }).click();
  await expect.element(head).toHaveAttribute("aria-sort", "ascending");
  await head.getByRole("button", { name: "Filter Name" }).click();
  await userEvent.keyboard(" O'Brien {Enter}");
  await expect.element(page.getByText("Name like O'Brien")).toBeVisible();
  expect(shown.state().filters).toMatchObject([{ column: "name", operator: "like", filter: "O'Brien" }]);
});

test("a tap on the head's filter button opens the filter", async () => {
  const session = cdp() as { send(method: string, parameters: object): Promise<unknown> };
  await session.send("Emulation.setTouchEmulationEnabled", { enabled: true });
  onTestFinished(
    async () => void (await session.send("Emulation.setTouchEmulationEnabled", { enabled: false })),
  );
  show(list(() => ({ rows: files(1), total: 1 })));
  await page.getByRole("row", { name: "File 1" }).hover();
  const button = page.getByRole("button", { name: "Filter Name" });
  await expect.element(button).toHaveStyle({ width: "20px" });
  await tap(button.element());
  await expect.element(page.getByRole("dialog")).toBeVisible();
});

test("a tooltip covers no row, and leaves what is under it its clicks", async () => {
  show(list(() => ({ rows: files(2), total: 2 })));
  await expect.element(page.getByRole("row", { name: "File 1" })).toBeVisible();
  await page.getByRole("button", { name: "Filter Name" }).hover();
  const tooltip = page.getByRole("tooltip");
  await expect.element(tooltip).toBeVisible();
  const { x, width, bottom } = tooltip.element().getBoundingClientRect();
  expect(bottom).toBeLessThanOrEqual(page.getByRole("row").nth(1).element().getBoundingClientRect().top);
  expect(document.elementFromPoint(x + width / 2, bottom - 4)?.closest("[role=tooltip]")).toBeNull();
});

test("a failed list says why and tries again", async () => {
  let answers = 0;
  show(
    createList<File>({
      load: async () => (answers++ === 0 ? failure("Request failed") : success({ rows: files(2), total: 2 })),
    }),
  );
  await expect
    .element(page.getByRole("alert"))
    .toHaveTextContent("The files could not be loadedRequest failed");
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByRole("row", { name: "File 2" })).toBeVisible();
});

test("the row has the focus again after an action that was chosen by keyboard", async () => {
  const shown = list(() => ({ rows: files(3), total: 3 }));
  let finish = () => {};
  const run = vi.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve;
      }),
  );
  show(shown, [{ id: "approve", label: "Approve", icon: FoldersIcon, place: "row", run }]);
  const row = page.getByRole("row", { name: "File 2" });
  await expect.element(row).toBeVisible();
  (page.getByRole("row", { name: "File 1" }).element() as HTMLElement).focus();
  await userEvent.keyboard("{ArrowDown}{Tab}{Enter}");
  expect(run).toHaveBeenCalled();
  await expect.poll(() => document.activeElement?.matches("body, :disabled")).toBe(true);
  finish();
  await expect.element(row).toHaveFocus();
});

test("a table takes over the load that is under way when it comes", async () => {
  const loads: ((answer: Result<ListPage<File>>) => void)[] = [];
  const shown = createList<File>({ load: () => new Promise((resolve) => loads.push(resolve)) });
  shown.replace({});
  show(shown);
  await expect.element(page.getByRole("columnheader").first()).toBeVisible();
  for (const finish of loads) finish(success({ rows: files(1), total: 1 }));
  await expect.element(page.getByRole("row", { name: "File 1" })).toBeVisible();
  expect(loads).toHaveLength(1);
});

test("a row that a link leads to comes into view", async () => {
  const shown = list(() => ({ rows: files(60), total: 60 }));
  shown.select(files(60)[59] ?? null);
  show(shown);
  await expect.element(page.getByRole("row", { name: "File 60" })).toBeInViewport();
});

test("a new row that was selected before it was loaded takes the focus", async () => {
  let count = 2;
  const shown = list(() => ({ rows: files(count), total: count }));
  show(shown);
  const row = (name: string) => page.getByRole("row", { name });
  await expect.element(row("File 1")).toHaveAttribute("tabindex", "0");
  (row("File 1").element() as HTMLElement).focus();
  shown.select(files(3)[2] ?? null);
  count = 3;
  await shown.reload();
  await expect.element(row("File 3")).toHaveFocus();
  (row("File 2").element() as HTMLElement).focus();
  await shown.reload();
  await expect.element(row("File 2")).toHaveFocus();
});

test("the focus goes to the row that follows a deleted one, or to the one before the last", async () => {
  let left = files(3);
  const shown = list(() => ({ rows: left, total: left.length }));
  show(shown);
  const row = (name: string) => page.getByRole("row", { name });
  await expect.element(row("File 3")).toBeVisible();
  const remove = async (id: number) => {
    (row(`File ${id}`).element() as HTMLElement).focus();
    await userEvent.keyboard(" ");
    left = left.filter((file) => file.id !== id);
    await shown.reload();
  };
  await remove(2);
  await expect.element(row("File 3")).toHaveFocus();
  await remove(3);
  await expect.element(row("File 1")).toHaveFocus();
});
