/*
 * Drives the widget and the page viewer in a browser with pointer and keyboard, and checks what a
 * host would see: events, focus, layout and saved pictures. `open` puts a widget in a fresh frame,
 * records its events and waits for the page; `details` then picks the recorded events by name. The
 * viewer tests instead await the promise from openPageViewer, which settles when the viewer
 * closes. Expected values and places come from one sample invoice.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { type ImageWidget, type WidgetEvents, widgetEventNames } from "./api/host.ts";
import type { PageInput, Rectangle, WidgetDocumentInput } from "./api/input.ts";
import { openPageViewer } from "./define.ts";
import { createInvoice, inTenthsOfMm, itemRows, pageSize } from "./sample/invoice.ts";
import { readOcrData } from "./session/ocr-input.ts";

const { input, find } = createInvoice();
/**
 * Call addFrame at most once per test, since afterEach removes just the latest frame. A second
 * viewer goes into the same one.
 */
let frame: HTMLElement;

beforeAll(() => page.viewport(1200, 900));
afterEach(() => {
  frame?.remove();
  vi.restoreAllMocks();
});

function addFrame(): HTMLElement {
  frame = document.body.appendChild(document.createElement("div"));
  frame.style.cssText = "position: fixed; inset: 0";
  return frame;
}

async function open(documentInput: WidgetDocumentInput = input) {
  const widget: ImageWidget = addFrame().appendChild(document.createElement("pxw-image-widget"));
  const events: [string, unknown][] = [];
  // Listening starts before init and setData, so the events of the first load are recorded too.
  for (const name of widgetEventNames)
    widget.addEventListener(name, ({ detail }) => events.push([name, detail]));
  await widget.init("da-DK");
  widget.setData([documentInput]);
  await surface();
  const details = <Name extends keyof WidgetEvents>(name: Name) =>
    events.flatMap(([type, detail]) => (type === name ? [detail as WidgetEvents[Name]] : []));
  return { widget, details };
}

const query = (selector: string) => vi.waitUntil(() => frame.querySelector<HTMLElement>(selector), 10_000);
const surface = () => query(".zr-overlay-surface");
const button = (name: string) => page.getByRole("button", { name, exact: true });

/**
 * The place as a host is told it, in whole tenths of a millimeter rather than image pixels.
 */
const placeOf = (text: string) => {
  const sides = Object.entries(inTenthsOfMm(find(text))).map(([side, length]) => [side, Math.round(length)]);
  return { pageIndex: find(text).pageIndex, rectangle: Object.fromEntries(sides) };
};

test("a box drawn round a date fills the field, and lies on its words at every zoom", async () => {
  const { widget, details } = await open();
  widget.activateField("Date");
  const date = find("March 14, 2025");
  const element = await surface();
  const scale = () => element.getBoundingClientRect().width / pageSize.width;
  // The box is drawn 6 pixels too wide on both sides and starts 4 too high, yet the event must
  // carry the place of the words themselves.
  await userEvent.dragAndDrop(element, element, {
    sourcePosition: { x: (date.left - 6) * scale(), y: (date.top - 4) * scale() },
    targetPosition: { x: (date.left + date.width + 6) * scale(), y: (date.top + date.height) * scale() },
  });
  expect(details("fieldValueChanged")).toEqual([
    { name: "Date", value: "2025-03-14", ...placeOf("March 14, 2025") },
  ]);

  for (const command of ["Zoom in", "Fit page", "Zoom out"]) {
    const before = scale();
    await button(command).click();
    await expect.poll(scale).not.toBe(before);
    const image = (await query(".zr-pageview-image")).getBoundingClientRect();
    const box = (await query(".zr-highlight-selected")).getBoundingClientRect();
    // Measured from the picture's corner, which takes scrolling and centering out of the
    // comparison.
    const onImage: Rectangle = {
      left: box.left - image.left,
      top: box.top - image.top,
      width: box.width,
      height: box.height,
    };
    for (const side of ["left", "top", "width", "height"] as const)
      expect(onImage[side]).toBeCloseTo(date[side] * scale(), 0);
  }

  // A host sends the document again after it changed rows.
  const zoomed = scale();
  widget.clearData();
  widget.setData([input]);
  // Until the old surface is gone, surface() would find it and measure the wrong one.
  await expect.poll(() => element.isConnected).toBe(false);
  expect((await surface()).getBoundingClientRect().width).toBeCloseTo(zoomed * pageSize.width, 0);
});

test.each([
  ["edits the word under the pointer, and what was typed is kept when the focus goes elsewhere", false],
  ["only moves the focus when the host does so by the same press", true],
])("F2 %s", async (_, movesFocus) => {
  const { widget, details } = await open();
  widget.activateField("Number");
  const host = frame.appendChild(document.createElement("input"));
  host.focus();
  const element = await surface();
  const { left, top, width, height } = find("R-20417");
  const scale = element.getBoundingClientRect().width / pageSize.width;
  const position = { x: (left + width / 2) * scale, y: (top + height / 2) * scale };
  await userEvent.hover(element, { position });
  await query("zr-highlight-tooltip");

  const view = await query("[role=application]");
  // The host's listener moves the focus into the widget during the very keydown that F2 sends, and
  // that press must then open no editor. Without the listener F2 opens it, even though the focus
  // is in the host's input.
  if (movesFocus) host.addEventListener("keydown", () => view.focus());
  await userEvent.keyboard("{F2}");
  await expect.poll(() => frame.querySelector("textarea") !== null).toBe(!movesFocus);
  if (movesFocus) return;
  await userEvent.keyboard("R-20418");
  // Leaving the editor reports the text at once, without Enter. The textarea may go away a little
  // later, hence the poll.
  host.focus();
  expect(details("fieldValueChanged")).toMatchObject([{ name: "Number", value: "R-20418" }]);
  await expect.poll(() => frame.querySelector("textarea")).toBeNull();
});

test("a document is finished by keyboard alone", async () => {
  const { details } = await open();
  (await query("[role=application]")).focus();
  const press = userEvent.keyboard;
  await press("n{F2}R-20418{Enter}");
  await press(" {Enter}");
  await press("{ArrowUp>2/}{ArrowLeft>4/}{Shift>}{ArrowRight}{ArrowDown}{/Shift}{Enter}");
  await press("{Alt>}{PageDown}{/Alt}{Shift>} {/Shift}{Enter}{Alt>}{PageUp}{/Alt}");
  // No field is activated by a call, so each capture has to lead on to the next field. The typed
  // number keeps the place of R-20417, the word it corrects, and the recipient has two lines
  // because Shift extends the selection to the right and down.
  expect(details("fieldValueChanged")).toMatchObject([
    { name: "Number", value: "R-20418", ...placeOf("R-20417") },
    { name: "Date", value: "2025-03-14" },
    { name: "Recipient", value: "Northwind Insurance\n12 Harbor Road" },
    { name: "Total", value: "3480.00", ...placeOf("3,480.00") },
  ]);

  await press("{ArrowDown>7/}{Enter}");
  await press("{ArrowRight>2/}{Enter}".repeat(2));
  await press("{ArrowRight}{Shift>}{ArrowRight}{/Shift}{Enter}");
  await press("{ArrowRight}{Enter}".repeat(2));
  expect(details("cellValueChanged").map(({ value }) => value)).toEqual(itemRows.slice(0, 2).flat());

  await press("p{Shift>}{F10}{/Shift}");
  await expect.element(page.getByRole("menuitem", { name: "Complete table" })).toHaveFocus();
  await press("{Enter}");
  await expect.element(page.getByText("Rows found: 10")).toBeVisible();
  const [{ rowIndex, resultRows } = { rowIndex: -1, resultRows: [] }] = details("tableAutoCompleted");
  // Rows 0 and 1 were filled by hand above, so completion starts at row 2 and returns the
  // remaining ones.
  expect([rowIndex, resultRows.map((cells) => cells.map(({ value }) => value))]).toEqual([
    2,
    itemRows.slice(2),
  ]);
  expect(resultRows.map(([cell]) => cell)).toMatchObject(
    itemRows.slice(2).map(([name = ""]) => placeOf(name)),
  );

  await press("{Shift>}{F10}{/Shift}");
  await expect.element(page.getByRole("menuitem", { name: "Complete table" })).toHaveFocus();
  await press("{ArrowDown}{Enter}");
  expect(details("tableRowsInserted")).toEqual([{ tableName: "Items", rowIndex: 1, count: 1 }]);
  await expect.element(page.getByRole("application")).toHaveFocus();
});

test("in a host's shadow root the widget has its styles, and its menu works by pointer", async () => {
  const { widget, details } = await open();
  // Appending moves the attached widget: it is disconnected and connected again at once, so its
  // view stays, but its styles must reach the new root. Style rules of the document don't apply
  // inside a shadow root.
  frame.attachShadow({ mode: "open" }).append(widget);
  expect(getComputedStyle(widget.querySelector(".zr-overlay-surface") ?? widget).position).toBe("absolute");
  const icon = widget.querySelector("zr-icon") ?? widget;
  expect(getComputedStyle(icon).display).toBe("flex");
  widget.activateCell("Description", 0);
  await page.getByRole("application").click({ button: "right", position: { x: 200, y: 200 } });
  await page.getByRole("menuitem", { name: "Insert row below" }).click();
  expect(details("tableRowsInserted")).toHaveLength(1);
});

test("a page that can't be shown says so, and the others stay in use", async () => {
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  // The first page has a good picture and broken OCR data, so it still shows. The other two have
  // no picture that the browser can draw.
  const pages = [
    { ...input.pages[0], ocrData: "<sce>" },
    { imageUrl: "data:image/png;base64,AAAA" },
    { imageUrl: "scan.pdf" },
  ];
  const { details } = await open({ ...input, pages });
  expect(errors).toHaveBeenCalledWith(expect.stringContaining("OCR data can't be read"));
  for (const number of [2, 3]) {
    await page.getByRole("option", { name: `Invoice, page ${number}` }).click();
    await expect.element(page.getByRole("alert")).toHaveTextContent("This file can't be previewed.");
  }
  await userEvent.keyboard("{ArrowUp}{ArrowUp}");
  await surface();
  // Page 0 on opening, 1 and 2 by click, then 1 and 0 by the two arrow presses.
  expect(details("pageActivated")).toEqual([0, 1, 2, 1, 0]);
});

test("a moved filmstrip takes the focus, but not when a new batch brings it back", async () => {
  const { widget } = await open();
  widget.showFilmstrip("Bottom");
  await expect.element(page.getByRole("option", { selected: true })).toHaveFocus();
  const hostInput = frame.appendChild(document.createElement("input"));
  hostInput.focus();
  // The new batch returns the strip to its vertical place, and that must not take the focus from
  // the host's input.
  widget.setData([input]);
  await query(".zr-thumbnail-vertical");
  await surface();
  expect(document.activeElement).toBe(hostInput);
});

test("a narrow toolbar moves controls to its menu, where they still report", async () => {
  const { details } = await open();
  frame.style.width = "380px";
  await button("More").click();
  await button("Highlight suggestions").click();
  expect(details("zurEnabled")).toEqual([false]);
});

test("the engine's XML becomes characters in image pixels", () => {
  const word = (value: string, ...boxes: string[]) =>
    `<geoword><value>${value}</value>${boxes.map((box) => `<char><box>${box}</box></char>`).join("")}</geoword>`;
  // The box is left, top, right, bottom in tenths of a millimeter, and 254 of these are an inch.
  // At 300 by 200 dpi its corner lies at 300, 200, and its height of 381 - 254 = 127 is half an
  // inch, or 100 pixels.
  const line = `<line>${word("A", "254 254 508 381", "")}</line>`;
  const ocr = readOcrData(
    `<page><dpi_x>300</dpi_x><dpi_y>200</dpi_y><sce><characterdetails>${line}</characterdetails></sce></page>`,
  );
  expect(ocr?.resolution).toEqual({ horizontal: 300, vertical: 200 });
  expect(ocr?.characters).toMatchObject([
    {
      value: "A",
      rectangle: { left: expect.closeTo(300), top: expect.closeTo(200), height: expect.closeTo(100) },
    },
    { value: "", rectangle: { width: 0 } },
    { isWordSeparator: true },
    { isLineSeparator: true },
  ]);
});

/**
 * Decodes the saved pictures themselves. The default covers a viewer that closed with undefined,
 * which then fails the comparison instead of throwing here.
 */
async function sizesOf(pages: { imageUrl: string }[] = []) {
  const pictures = await Promise.all(
    pages.map(async ({ imageUrl }) => createImageBitmap(await (await fetch(imageUrl)).blob())),
  );
  return pictures.map(({ width, height }) => [width, height]);
}

test("edits apply to all pages and can be undone; a single page is cropped by hand", async () => {
  const rotated = openPageViewer(addFrame(), input.pages);
  // Two turns less the one undone leave a quarter turn, which swaps the sides of the page. Without
  // the undo the pages would be back at their upright size.
  for (const command of ["Edit", "Rotate left", "Rotate left", "Undo", "Save"]) await button(command).click();
  expect(await sizesOf(await rotated)).toEqual([
    [1754, 1240],
    [1754, 1240],
  ]);

  const cropped = openPageViewer(frame, [input.pages[0] as PageInput], "Edit");
  await query(".zr-pageview-image:not(.zr-hidden)");
  await button("Crop").click();
  const box = await query(".zr-crop-outer-container");
  const middle = box.getBoundingClientRect().width / 2;
  // The left edge goes to the middle, so about half of the 1240 pixels remain. closeTo with -1
  // digits allows 5 pixels either way, as the pointer moves in shown pixels; the typed height has
  // to be exact.
  await userEvent.dragAndDrop(box, box, {
    sourcePosition: { x: 3, y: 200 },
    targetPosition: { x: middle, y: 200 },
  });
  await page.getByLabelText("Height").fill("500");
  for (const command of ["Crop", "Save"]) await button(command).click();
  expect(await sizesOf(await cropped)).toEqual([[expect.closeTo(620, -1), 500]]);
});

test("the focus stays in the viewer when its button is disabled or replaced", async () => {
  const closed = openPageViewer(addFrame(), input.pages);
  await expect.element(button("Next page")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  await expect.element(button("Next page")).toBeDisabled();
  // A disabled button can't be used any more, but Tab must still go on from its place in the
  // toolbar.
  await userEvent.tab();
  await expect.element(button("Zoom out")).toHaveFocus();
  await button("Edit").click();
  await expect.element(page.getByRole("application")).toHaveFocus();
  await userEvent.keyboard("{Escape}");
  expect(await closed).toBeUndefined();
});

test("pages are flagged, and what isn't saved is dropped only after a question", async () => {
  const result = openPageViewer(addFrame(), input.pages, "Edit", ["Unreadable", "Torn"]);
  const dialog = page.getByRole("dialog");
  await button("Flag").click();
  await dialog.getByLabelText("Torn").click();
  await dialog.getByRole("button", { name: "Flag" }).click();
  // Escape asks first, because the flag isn't saved yet; Cancel returns to the viewer with the
  // flag still set.
  await userEvent.keyboard("{Escape}");
  await dialog.getByRole("button", { name: "Cancel" }).click();
  await button("Save").click();
  expect(await result).toMatchObject([{ flags: ["Torn"] }, { flags: ["Torn"] }]);

  const discarded = openPageViewer(frame, input.pages, "Edit");
  await expect.element(button("Flag")).toBeDisabled();
  await button("Rotate left").click();
  await userEvent.keyboard("{Escape}");
  await dialog.getByRole("button", { name: "Discard" }).click();
  expect(await discarded).toBeUndefined();
});

test("pages are deleted only after a confirmation", async () => {
  const result = openPageViewer(addFrame(), input.pages, "Edit");
  const dialog = page.getByRole("dialog");
  await button("Delete").click();
  await dialog.getByRole("button", { name: "Cancel" }).click();
  await button("Delete").click();
  await expect.element(dialog).toHaveTextContent("Documents: 0. Pages: 2.");
  await dialog.getByRole("button", { name: "Delete" }).click();
  // An empty list means that all pages were deleted, as opposed to undefined for a viewer closed
  // without saving.
  expect(await result).toEqual([]);
});

test("another culture shows everywhere at once", async () => {
  const { widget } = await open();
  await widget.init("de-DE");
  await button("Ganze Seite").click();
  await page.getByRole("option", { name: "Invoice, Seite 2" }).click();
  await expect.element(page.getByText("Seite 2 von 2")).toBeVisible();
  // Texts are looked up without naming a culture, so the choice isn't tied to this widget.
  // Switching back keeps German out of tests that run later.
  await widget.init("en-US");
});
