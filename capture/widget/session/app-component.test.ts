/*
 * Drives the widget as a host does, through the methods of its app component, and compares the
 * events that come back. `openWidget` opens the given documents and returns the app with readers
 * for its state. Reading `events()` also empties the list, so a bare call drops what the setup
 * caused and the next one shows only what followed. Functions that need no widget, such as those
 * for page indexes, media types and typed values, are called directly. The last group leaves out
 * page images, so that the widget has to ask for them through `getPages`.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { isRecord } from "#base/json";
import { type FieldContext, ScriptEngine, TableSection } from "#capture/library";
import type { WidgetEvents } from "../api/host.ts";
import type { PageInput } from "../api/input.ts";
import { cells, imagePage, openWidget, sampleDocument } from "../testing/documents.ts";
import { _getFileType } from "./load-batch.ts";
import { toHostEvent } from "./messages.ts";
import { _retrieveIndex, type NavigationRequest } from "./navigation.ts";
import { findErrors, readTypedValue, writeStoredNumber } from "./typed-value.ts";

// Silences the error log while letting tests read it. Frame callbacks run at once, so work put off
// to the next frame is done before the expectation that follows.
beforeEach(() => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  vi.stubGlobal("requestAnimationFrame", (callback: () => void) => callback());
});
// Removes the spies and the replaced global, so a method that one test makes fail works again in
// the next.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The same object stands at every place. With `{}` as the page there is no image, and the widget
 * has to ask for it.
 */
const pages = (count: number, page: PageInput = imagePage()) => Array.from({ length: count }, () => page);

// Previous and Next stop at the ends without an error. "2x" is read as 2. An index that is no
// whole number or lies outside 0 to 4 gives code 3, a missing index or target gives code 2, and
// both stay on the current page.
test.each<[NavigationRequest["target"] | undefined, NavigationRequest["index"], number, number, number?]>([
  ["Previous", null, 0, 0],
  ["Next", null, 4, 4],
  ["Last", null, 0, 4],
  ["Index", "2x", 0, 2],
  ["Index", "abc", 1, 1, 3],
  ["Index", 5, 1, 1, 3],
  ["Index", 1.5, 1, 1, 3],
  ["Index", null, 1, 1, 2],
  [undefined, 0, 1, 1, 2],
])("of 5, target %s with index %s leads from %i to %i", (target, index, from, to, code) => {
  const result = _retrieveIndex(5, from, { target, index } as NavigationRequest);
  expect([result.index, result.error?.code]).toEqual([to, code]);
});

// The ending is compared without regard to case, and a data URL names its type itself. A query
// hides the ending, which leaves an empty type unless JPEG is asked for as the default.
test.each([
  ["scan.TIF", false, "image/tiff"],
  ["data:image/png;base64,AA", false, "image/png"],
  ["scan.tif?page=1", false, ""],
  ["scan.tif?page=1", true, "image/jpeg"],
])("the media type of %s", (url, defaultToJpg, type) => expect(_getFileType(url, defaultToJpg)).toBe(type));

// Amounts get at least two decimals but keep a third. The twenty-digit number passes digit for
// digit, which it couldn't as a JavaScript number. A date loses its time.
test.each([
  ["Total", 5, "5.00"],
  ["Total", 5.555, "5.555"],
  ["Total", "12345678901234567890", "12345678901234567890.00"],
  ["Date", "2024-03-01T10:00:00", "2024-03-01"],
  ["Name", "a\nb\nc", "a b\nc"],
  ["Address", "a\nb", "a\nb"],
])("%s %j leaves as %j, with its rectangle in the host's unit", (name, value, expected) => {
  // At 96 pixels per inch, 96 pixels are 254 tenths of a millimeter, and 10 pixels are 26.46,
  // rounded to 26. The `mustConfirm` mark doesn't go out to the host.
  const rectangle = { left: 0, top: 10, width: 96, height: 0 };
  const data = { name, value, pageIndex: 0, rectangle, mustConfirm: true };
  expect(
    toHostEvent({ messageId: "WidgetFieldValueChanged", data }, openWidget().document(), "TenthOfMm"),
  ).toEqual([
    "fieldValueChanged",
    { name, value: expected, pageIndex: 0, rectangle: { left: 0, top: 26, width: 254, height: 0 } },
  ]);
});

// British English is accepted without a message, while Danish is reported twice, once for the
// widget's texts and once for the library's.
test("a culture without language packs is logged, and shows in English", async () => {
  const { app } = openWidget();
  await app.init("en-GB");
  expect(console.error).not.toHaveBeenCalled();
  await app.init("da");
  expect(vi.mocked(console.error).mock.calls).toEqual([
    ["app.init: App: da Language Pack not available."],
    ["app.init: Lib: da Language Pack not available."],
  ]);
});

describe("documents and fields", () => {
  test("a batch opens at its first page, and bad requests leave it as it is", () => {
    const { app, events, shown } = openWidget(sampleDocument(), sampleDocument(), sampleDocument());
    expect(events()).toEqual([
      ["documentActivated", 0],
      ["pageActivated", 0],
    ]);
    // The index may come as text, but the event carries it as a number.
    app.activateDocument("Index", "2");
    expect(events()).toEqual([
      ["documentActivated", 2],
      ["pageActivated", 0],
    ]);
    const page = shown();

    const failure = (code: number, message: string) => expect.objectContaining({ code, message });
    expect(() => app.activateDocument("Index", 5)).toThrow(
      failure(3, "Invalid parameter value. Parameter: index, value: 5"),
    );
    // Field A, without the property, passes, and B is refused for its empty one. The first
    // document is valid, yet the whole batch is turned down, as the unchanged page further down
    // confirms.
    const docType = { name: "Other", fields: [{ name: "A" }, { name: "B", indexFieldType: "" }] };
    expect(() => app.setData([sampleDocument(), { ...sampleDocument(), docType }])).toThrow(
      failure(2, "Missing parameter : docType.fields[1].indexFieldType"),
    );
    expect(() => app.autoCompleteTable("", 0)).toThrow(
      failure(3, "Invalid parameter value. Parameter: tableName, value: "),
    );
    // Completion starts from the selected cell, and none is selected yet.
    expect(() => app.autoCompleteTable("Items", 0)).toThrow(
      failure(9, "The current field is not a table cell"),
    );
    // These three go past the last document, past the last page and to an unknown column. Unlike
    // the calls above they don't throw, and they cause no event and no change of page.
    app.activateDocument("Next");
    app.activatePage("Index", 9);
    app.activateCell("Unknown", 0);
    expect([events(), shown()]).toEqual([[], page]);

    // Activating the selected cell again is not reported a second time.
    app.activateCell("Price", 0);
    app.activateCell("Price", 0);
    expect(events()).toEqual([["cellActivated", { name: "Items", column: "Price", row: 0 }]]);
    // The selection is on row 0, so a completion at row 1 is refused.
    expect(() => app.autoCompleteTable("Items", 1)).toThrow(failure(10, "Invalid row index"));
  });

  // Total lies on the second page and the document opens on the first. When the host activates it,
  // only the field is reported, although the page changes. When the user steps to it, the page is
  // reported first.
  test("the page follows a value silently for the host, and with an event for the user", () => {
    const { app, events, shown, document } = openWidget(
      sampleDocument({ Total: { value: 5, pageId: 1, mustConfirm: true } }, pages(2)),
    );
    events();
    app.activateField("Total");
    expect([events(), shown()?.id]).toEqual([[["fieldActivated", { name: "Total" }]], 1]);
    // Activating the field settles its pending confirmation.
    expect(document().getField("Total")?.value?.mustConfirm).toBe(false);
    // Selects another field and returns to the first page, so that the step to Total has to change
    // the page again.
    app.activateField("Date");
    app.activatePage("First");
    events();
    app.store.getState().pageViewer?.state.picking?.overlay.stepField("next");
    expect(events()).toEqual([
      ["pageActivated", 1],
      ["fieldActivated", { name: "Total" }],
    ]);
  });

  test("stepping stays in the document", () => {
    const { app, events, shown } = openWidget(sampleDocument({}, pages(2)), sampleDocument());
    events();
    // The second `nextPage` and `lastPage` find the last page already shown. Neither leads on to
    // the second document.
    for (const name of ["nextPage", "nextPage", "lastPage"] as const) app.controls.run({ name });
    expect([events(), shown()?.id]).toEqual([[["pageActivated", 1]], 1]);
  });

  test("the host hears of rows before the selection that moved with them, and may reload meanwhile", () => {
    const { app, events, listeners } = openWidget();
    // Two rows inserted above move the selected row 1 to row 3. The table then has five rows, so
    // deleting nine from row 4 removes one, and that count is what the host is told. A row index
    // of -1 deletes nothing.
    app.activateCell("Price", 1);
    events();
    app.insertTableRows("Items", 0, 2);
    app.deleteTableRows("Items", 4, 9);
    app.deleteTableRows("Items", -1, 1);
    expect(events()).toEqual([
      ["tableRowsInserted", { tableName: "Items", rowIndex: 0, count: 2 }],
      ["cellActivated", { name: "Items", column: "Price", row: 3 }],
      ["tableRowsDeleted", { tableName: "Items", rowIndex: 4, count: 1 }],
    ]);
    // Clears the data from inside the event. The selection that would have moved with the deleted
    // row is gone, so no `cellActivated` may follow.
    listeners.tableRowsDeleted = () => app.clearData();
    app.deleteTableRows("Items", 0, 1);
    expect(events().map(([name]) => name)).toEqual(["tableRowsDeleted"]);
  });

  test("a type's script fills other fields, also after changes, and the host hears of them", async () => {
    // Adds up the prices, then sets the second one to 9. An empty or zero price makes it throw,
    // which serves the last step.
    ScriptEngine.register("Order", ({ fields }) => {
      const prices = (fields.Price as FieldContext[]).map(({ value }) => Number(value));
      if (prices.includes(0)) throw new Error("A price is missing");
      (fields.Total as FieldContext).setValue(prices.reduce((sum, price) => sum + price));
      (fields.Price as FieldContext[])[1]?.setValue(9);
    });
    const { docType, ...order } = sampleDocument({
      Item: [{ value: "" }, { value: "" }],
      Price: [{ value: "1.5" }, { value: 2 }],
    });
    // Only a change of Price starts the script.
    const fields = docType.fields.map((field) => ({ ...field, isPopulationTrigger: field.name === "Price" }));
    const { events, document } = openWidget({ ...order, docType: { name: "Order", locale: "de", fields } });
    const totals = async () => {
      // The script runs after the change and not within it, so the totals are read one microtask
      // later.
      await Promise.resolve();
      return events().flatMap(([, detail]) =>
        isRecord(detail) && detail.name === "Total" ? [detail.value] : [],
      );
    };
    // 1.5 and 2 give 3.50. The script's own change of the second price to 9 starts no further run,
    // or a second total would be listed.
    expect(await totals()).toEqual(["3.50"]);
    const price = document().getField("Price")?.value;
    // Writing to the value object is enough to be noticed. The second price is 9 by now, so 4
    // gives 13.00.
    Object.assign(price ?? {}, { value: 4 });
    expect(await totals()).toEqual(["13.00"]);
    // The script throws before it sets anything, so no total arrives and the error is only logged.
    Object.assign(price ?? {}, { value: 0 });
    expect(await totals()).toEqual([]);
    expect(console.error).toHaveBeenCalledWith(expect.stringContaining("A price is missing"));
  });

  test("the empty rows at the table's end are deleted together", () => {
    // Row 1 is empty too, but row 2 after it is filled, so only rows 3 and 4 count as the end.
    // They go in one event.
    const price = [1, "", 2, "", ""].map((value) => ({ value }));
    const { app, events, document } = openWidget(sampleDocument({ Price: price }));
    app.activateCell("Price", 0);
    events();
    const section = document().getSection("Items")?.section;
    if (section)
      app.store
        .getState()
        .pageViewer?.state.picking?.overlay.options.tableService.deleteTrailingRows.next(section);
    expect(events()).toEqual([["tableRowsDeleted", { tableName: "Items", rowIndex: 3, count: 2 }]]);
  });

  test("two widgets on a page keep their own selection and number format", async () => {
    const [first, second] = [openWidget(), openWidget()];
    first.app.activateCell("Item", 0);
    second.app.activateField("Name");
    // Would throw for want of a selected cell if the second widget's selection had replaced the
    // first's.
    expect(() => first.app.autoCompleteTable("Items", 0)).not.toThrow();

    await first.app.init("de-DE");
    await second.app.init("en-US");
    const { docType, ...input } = sampleDocument();
    // Without a locale of its own the document takes the widget's culture. The English widget was
    // set up later, yet "1.234" is still read the German way, as 1234.
    first.app.setData([{ ...input, docType: { ...docType, locale: undefined } }]);
    expect(first.document().docType?.fieldsByName.get("Count")?.parseValue("1.234", true)).toBe(1234);
  });

  test.each([
    ["Total", "1.234,5", { value: "1234.50", rectangle: cells(0, 4, 8), error: "" }],
    ["Date", "6.8.13", { value: "2013-08-06", rectangle: cells(1, 0, 14), error: "" }],
    ["Date", "Sum", { value: "Sum", rectangle: { left: 0, width: 0 }, error: "Enter a date as YYYY-MM-DD." }],
  ])("a host reads %s %s as the widget does", (name, text, expected) => {
    // "1.234,5" is matched by its value with the printed "1.234,50", the eight characters after
    // "Sum ". The date is found on the second page although the request names the first. "Sum" is
    // printed but is no date, so it stays as typed, with an empty rectangle and an error.
    const { docType, ...input } = sampleDocument({}, [
      imagePage("Sum 1.234,50"),
      imagePage("", "6. August 2013"),
    ]);
    const german = { ...input, docType: { ...docType, locale: "de-DE" } };
    expect(readTypedValue(german, { name, row: 0, text, pageIndex: 0 })).toMatchObject(expected);
  });

  test.each(["de-DE", "de-CH", "fr-FR", "en-US"])(
    "a host reads back the number that it shows for %s",
    (locale) => {
      const { docType, ...input } = sampleDocument();
      const local = { ...input, docType: { ...docType, locale } };
      // Three decimals show a mixed-up separator: 1.125 read with a point for thousands would be
      // 1125. The second value adds a sign and a thousands group.
      for (const value of ["1.125", "-1250.50"]) {
        const text = writeStoredNumber(value, locale);
        const request = { name: "Price", row: 0, text, pageIndex: 0 };
        expect(readTypedValue(local, request)?.value).toBe(value);
      }
    },
  );

  test("a host learns which cells their columns don't take", () => {
    // Row 0 holds a number and isn't listed. Rows count from 0, so "bi" is reported as row 1.
    const input = sampleDocument({ Price: [{ value: 2 }, { value: "bi" }] });
    expect(findErrors(input)).toEqual([{ name: "Price", row: 1, error: expect.stringMatching(/number/i) }]);
  });

  test.each([
    ["the page has", ["Nut", "Bolt"], [2, 0.5], 3, "Rows found: 3"],
    ["it hasn't", ["Gear", "Belt"], [70, 80], 0, "No row has a place on the page yet."],
  ])("a table is completed from typed rows that %s", async (_, names, prices, count, notice) => {
    const rows = ["Nut 2.00", "Bolt 0.50", "Screw 7.25", "Washer 1.00", "Hook 12.00"];
    // Widens the gap so that a line is 29 characters long whatever its texts. The prices then end
    // in one column, as in a printed table.
    const line = (text: string) => text.replace(" ", " ".repeat(30 - text.length));
    const page = imagePage("Invoice 2 of 3", line("Item Price"), ...rows.map(line), "", "Thank you");
    const typed = (values: unknown[]) => values.map((value) => ({ value }));
    // The typed rows are the pattern: Nut and Bolt are the first two printed rows, so the three
    // after them are expected. Gear and Belt aren't on the page, which gives no rows and a notice.
    const { app, listeners } = openWidget(
      sampleDocument({ Item: typed(names), Price: typed(prices) }, [page]),
    );
    // The listener has to be in place before the completion starts, since the result comes later
    // through an event.
    const completed = new Promise<WidgetEvents["tableAutoCompleted"]>((resolve) => {
      listeners.tableAutoCompleted = resolve;
    });
    app.activateCell("Item", 1);
    app.autoCompleteTable("Items", 1);
    expect((await completed).resultRows.map((cells) => cells.map(({ value }) => value))).toEqual(
      rows.slice(2, 2 + count).map((row) => row.split(" ")),
    );
    expect(app.store.getState().notice).toContain(notice);
  });

  test("a failed completion ends the loading state", async () => {
    const { app } = openWidget();
    // Makes the library's completion fail, to show that the widget catches the error, logs it and
    // tells the user.
    vi.spyOn(TableSection.prototype, "autocomplete").mockImplementation(() => {
      throw new Error("broken");
    });
    app.activateCell("Price", 0);
    app.autoCompleteTable("Items", 0);
    expect(app.store.getState().isLoading).toBe(true);
    // The loading state is set during the call but ends later, so it is polled for.
    await expect
      .poll(() => app.store.getState())
      .toMatchObject({ isLoading: false, notice: "The table couldn't be completed." });
    expect(console.error).toHaveBeenCalledWith("MessageHandler._autoCompleteTable: broken");
  });
});

describe("page images on demand", () => {
  // Names each image after its page, so a test can tell from the URL which page is shown.
  const answer = ({ pageIndex, pageCount }: Omit<WidgetEvents["getPages"], "documentIndex">) => ({
    pageIndex,
    pages: Array.from({ length: pageCount }, (_, offset) => ({ imageUrl: `${pageIndex + offset}.png` })),
  });

  test.each([
    [3, 1],
    [11, 5],
    [200, 20],
  ])("paging through %i pages holds at most %i images, the shown one among them", (count, capacity) => {
    const { app, listeners, urls, url } = openWidget();
    // Set before the data, because opening the batch already asks for pages.
    listeners.getPages = (request) => app.setPages(answer(request));
    app.setData([sampleDocument({}, pages(count, {}))]);
    // Goes through all pages and back to the first. Its image may have been dropped on the way,
    // and it has to show again all the same.
    for (const index of [...Array(count).keys(), 0]) {
      app.activatePage("Index", index);
      expect(url()).toBe(`${index}.png`);
      expect(urls().filter(Boolean).length).toBeLessThanOrEqual(capacity);
    }
  });

  test("a late answer replaces no newer page, and goes to the document that asked", () => {
    const { app, events, urls, url } = openWidget(
      sampleDocument({}, [imagePage(), {}, ...pages(9)]),
      sampleDocument({}, pages(2, {})),
    );
    // Leaves a request for page 1 of the first document open and then moves on to the second,
    // which asks for its pages 0 and 1.
    app.activatePage("Index", 1);
    app.activateDocument("Next");
    expect(events().filter(([name]) => name === "getPages")).toEqual([
      ["getPages", { documentIndex: 0, pageIndex: 1, pageCount: 1 }],
      ["getPages", { documentIndex: 1, pageIndex: 0, pageCount: 2 }],
    ]);
    app.setPages(answer({ pageIndex: 0, pageCount: 1 }));
    // Both documents wait for a page 1, and the answer names no document. It goes to the earlier
    // request, so the first document gets the image, the second's last page stays without one, and
    // the shown page doesn't change.
    app.setPages({ pageIndex: 1, pages: [{ imageUrl: "late.png" }] });
    expect([events(), url(), urls()[1], urls().at(-1)]).toEqual([[], "0.png", "late.png", ""]);
  });

  test("quick paging doesn't ask again for the pages ahead", () => {
    const { app, events } = openWidget(sampleDocument({}, pages(20, {})));
    for (let step = 0; step < 5; step++) app.activatePage("Next");
    const requests = events().flatMap(([name, detail]) => (name === "getPages" ? [detail] : []));
    // The array's positions are the page indexes. Opening asks for pages 0 to 4, pages 1 to 3 ask
    // only for themselves, and page 4 asks for 4 to 8.
    expect(requests).toMatchObject(
      [5, 1, 1, 1, 5, 1].map((pageCount, pageIndex) => ({ pageIndex, pageCount })),
    );
  });

  test("a cell and a completion wait for their pages", async () => {
    const input = sampleDocument({ Price: { value: 1, pageId: 2 } }, [imagePage(), {}, {}]);
    const { app, events } = openWidget(input);
    events();
    // The price lies on page 2, which has no image yet. Until the answer comes, the host hears
    // only the request, and then the page and the cell.
    app.activateCell("Price", 0);
    expect(events()).toEqual([["getPages", { documentIndex: 0, pageIndex: 2, pageCount: 1 }]]);
    app.setPages(answer({ pageIndex: 2, pageCount: 1 }));
    expect(events().map(([name]) => name)).toEqual(["pageActivated", "cellActivated"]);

    // The completion needs the other pages as well, and page 0 is requested even though it came
    // with an image. Loading lasts beyond the answer, until the rows are reported.
    app.autoCompleteTable("Items", 0);
    expect(events()).toEqual([["getPages", { documentIndex: 0, pageIndex: 0, pageCount: 2 }]]);
    app.setPages(answer({ pageIndex: 0, pageCount: 2 }));
    expect(app.store.getState().isLoading).toBe(true);
    await expect.poll(() => app.store.getState().isLoading).toBe(false);
    expect(events().map(([name]) => name)).toEqual(["tableAutoCompleted"]);

    // The pages stay, so the next completion asks for none.
    app.autoCompleteTable("Items", 0);
    expect(events()).toEqual([]);
    await expect.poll(() => app.store.getState().isLoading).toBe(false);
  });

  test("an answer without the image, or without an index, ends the waiting", () => {
    const { app, listeners, events } = openWidget(sampleDocument({}, pages(2, {})));
    // The call throws for the missing index but still ends the loading state, so a faulty answer
    // can't leave the widget waiting.
    expect(() => app.setPages({ pageIndex: null as never })).toThrow("Parameter: pageIndex, value: null");
    expect(app.store.getState().isLoading).toBe(false);
    events();
    // The host answers from inside the event and has no page to give. The page is activated
    // nevertheless, without its image.
    listeners.getPages = ({ pageIndex }) => app.setPages({ pageIndex, pages: [null as never] });
    app.activatePage("Next");
    expect([events().map(([name]) => name), app.store.getState().isLoading]).toEqual([
      ["getPages", "pageActivated"],
      false,
    ]);
  });
});
