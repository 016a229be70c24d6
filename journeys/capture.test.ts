/*
 * Takes invoices through the capture screens: upload, extraction, correction, table completion,
 * checks and the final sending of the values. A PDF made from known figures is built once, so each
 * expected amount can be worked out from items. The page shows the values in its own fields, while
 * the capture widget keeps them in a model of its own; hostCells and widgetCells read the two
 * sides so that they can be compared. The first test is one long chain in which each step works on
 * the state the last one left.
 */
import type { Page, Route } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { CaptureDocument } from "#capture/library";
import { type Invoice, sampleContent } from "#sandbox/files";
import { type RunningApp, startApp } from "./running-app.ts";
import { openPerspective } from "./screens.ts";

let app: RunningApp;

beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app.stop());

/**
 * Each item holds a description, a count and a unit price in cents. The sums are 310.50, 368.50,
 * 129.30, 103.00 and 60.00, which make a net amount of 971.30.
 */
const items: Invoice["items"] = [
  ["Front bumper", 1, 31_050],
  ["Left headlight", 2, 18_425],
  ["Wheel arch liner", 3, 4_310],
  ["Parking sensor", 4, 2_575],
  ["Final cleaning", 1, 6_000],
];
const supplier = ["Lakeside Motors Inc", "4 Pier Road", "Duluth"];
const invoice = { supplier, number: "31877", date: "2026-02-27", currency: "USD", taxPercent: 10, items };
const pdf = sampleContent({
  format: "pdf",
  size: 160_000,
  title: "",
  facts: {},
  topic: "invoice",
  variant: 0,
  invoice,
});

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).last();
const field = (page: Page, name: string) => page.getByRole("textbox", { name, exact: true });

async function upload(page: Page, name: string, buffer: Buffer): Promise<void> {
  await button(page, "Upload").click();
  // The wait for the file chooser starts together with the click; started afterwards, it could
  // miss the event.
  const [chooser] = await Promise.all([
    page.waitForEvent("filechooser"),
    button(page, "Choose files").click(),
  ]);
  await chooser.setFiles({ name, buffer, mimeType: "application/pdf" });
  await button(page, "Upload").click();
}

const hostCells = (page: Page) =>
  page
    .locator("table[aria-label=LineItems] input")
    .evaluateAll((inputs: HTMLInputElement[]) => inputs.map(({ value }) => value));

/** Row by row, each with the center of its box. */
const widgetCells = (page: Page) =>
  page.evaluate(() => {
    // The widget's configuration hangs on the window object, so it can be reached only by code
    // that runs inside the page.
    const { model } = Reflect.get(window, "ZRConfig");
    const [document]: CaptureDocument[] = model.activeSession.batch.documents;
    // Each column is a field of its own, so flatMap first gives all descriptions, then all
    // quantities, and so on. Sorting by arrayIndex brings the cells of a row together, and since
    // the sort is stable they keep the order of the columns.
    return ["Description", "Quantity", "UnitPrice", "Amount"]
      .flatMap((name) => document?.getField(name)?.data.toDetachArray() ?? [])
      .sort((a, b) => a.arrayIndex - b.arrayIndex)
      .map(({ value, locationRect: { left, top, width, height } }) => ({
        text: String(value),
        x: left + width / 2,
        y: top + height / 2,
      }));
  });

test("an invoice is extracted, a field corrected on the page, and its table completed from two rows", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Capture");
  await upload(page, "Lakeside.pdf", pdf);

  await field(page, "Net amount").click();
  // The place of the net amount is noted while its field is active, because the highlight follows
  // the active field.
  const net = await page.locator(".zr-highlight-selected").boundingBox();
  if (!net) throw new Error("The net amount has no box.");
  const extracted = await widgetCells(page);
  await field(page, "Total amount").click();
  // The drag draws a frame slightly larger than the net amount while "Total amount" is active.
  // That field must then take over 971.30, although the total with 10 percent tax would be
  // 1068.43. The intermediate moves let the page see a drag and not a jump.
  await page.mouse.move(net.x - 12, net.y - 2);
  await page.mouse.down();
  await page.mouse.move(net.x + net.width + 12, net.y + net.height + 2, { steps: 4 });
  await page.mouse.up();
  await expect.poll(() => field(page, "Total amount").inputValue()).toBe("971.30");

  // Deleted from the bottom up, since removing row 3 first would renumber the rows below it.
  for (const row of [5, 4, 3]) await button(page, `Delete row ${row}`).click();
  await field(page, "Amount, row 1").press("Tab");
  // The capital H differs from the printed "Left headlight", so the result shows whether
  // completing the table keeps what the user typed.
  await page.keyboard.type("Left Headlight");
  await field(page, "Amount, row 2").click();
  // Two rows of four cells are left. The click before it moves the focus out of the typed cell, so
  // that its text is taken over.
  expect(await widgetCells(page)).toHaveLength(8);
  await button(page, "Complete table").click();
  await page.getByText("Rows found: 3").waitFor();

  const completed = await widgetCells(page);
  // The widget holds numbers, and its events give amounts with two decimals.
  const asValue = (text: string) => Number(text) || text;
  expect((await hostCells(page)).map(asValue)).toEqual(completed.map(({ text }) => asValue(text)));
  // Skips the four cells of the first row. The others follow from items: three wheel arch liners
  // at 4310 cents give "3", "43.10" and "129.30".
  expect((await hostCells(page)).slice(4)).toEqual([
    ...["Left Headlight", "2.00", "184.25", "368.50"],
    ...items
      .slice(2)
      .flatMap(([name, count, cents]) => [
        name,
        String(count),
        ...[cents, count * cents].map((sum) => (sum / 100).toFixed(2)),
      ]),
  ]);
  // A precision of -1 allows a difference of less than 5. The completed cells have to lie where
  // the first extraction found them, and there have to be just as many.
  expect(completed).toMatchObject(
    extracted.map(({ x, y }) => ({ x: expect.closeTo(x, -1), y: expect.closeTo(y, -1) })),
  );

  await page.keyboard.press("ControlOrMeta+j");
  for (const name of ["setData", "autoCompleteTable", "tableAutoCompleted"])
    await page.getByRole("listbox", { name: "Calls" }).getByRole("option", { name }).first().waitFor();
  await page.keyboard.press("ControlOrMeta+j");

  // The first 200 bytes still begin like a PDF, but the rest is missing. The document that is
  // already open must not change.
  await upload(page, "Damaged.pdf", pdf.subarray(0, 200));
  await page.getByRole("dialog").getByText("The PDF is damaged").waitFor();
  await button(page, "Cancel").click();
  expect(await widgetCells(page)).toEqual(completed);
  await field(page, "Invoice date").fill("soon");
  // Moving the focus away ends the entry, which is when the date is checked.
  await field(page, "Supplier").focus();
  await page.getByRole("alert").getByText("Enter a date").waitFor();
  const cutChecks = (route: Route) =>
    route.request().headers().qvproxyurl?.includes("/uimdata") ? route.abort() : route.fallback();
  await page.route("**/*", cutChecks);
  await button(page, "Finish").click();
  await page.getByText("The values couldn't be checked, so they weren't sent.").waitFor();
  // Passing the same function removes just this route, so the second attempt gets through to the
  // check.
  await page.unroute("**/*", cutChecks);
  await button(page, "Finish").click();
  await page.getByText("Invoice date: The value is not a date.").waitFor();
  await button(page, "Cancel").click();
  await field(page, "Invoice date").fill("27 Feb 26");
  await field(page, "Supplier").focus();
  // The short form of the date is rewritten to year, month and day, which may take a moment, hence
  // the poll.
  await expect.poll(() => field(page, "Invoice date").inputValue()).toBe("2026-02-27");
  await button(page, "Finish").click();
  await page.getByText("Sent the values to the document type Invoice.").waitFor();
});

test("a capture task is corrected and completed in its task form, by keyboard", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Process");
  await page.getByRole("tab", { name: "Process Tasks" }).click();
  await page.getByText("Correct values").dblclick();
  await field(page, "Supplier").focus();
  await page.locator(".zr-highlight-selected").waitFor();
  for (const key of ["F2", "ArrowDown", "Enter"]) await page.keyboard.press(key);
  await expect.poll(() => field(page, "Supplier").inputValue()).toBe("Nordring");

  // The request is awaited before the key is pressed, and is told from others by the learningJSON
  // in its body.
  const [completion] = await Promise.all([
    page.waitForRequest((request) => request.postData()?.includes("learningJSON") === true),
    button(page, "COMPLETE").press("Enter"),
  ]);
  expect(completion.postData()).toMatch(/"value":"Nordring".*"upFileId".*"invoice-55140.PDF"/);
  await page.getByText("Completed successfully the task").waitFor();
});

test("the task of an uploaded document appears by itself", async () => {
  const page = await app.signIn();
  await openPerspective(page, "Capture");
  await page.getByRole("tab", { name: "Capture Tasks" }).click();
  await upload(page, "Lakeside.pdf", pdf);
  // The tab was opened before the upload and nothing reloads it, so the row can only come from the
  // list updating itself.
  await page.getByRole("row", { name: "Lakeside.pdf" }).waitFor();
});
