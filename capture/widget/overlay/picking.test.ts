/*
 * Drives an opened widget mostly by pointer records and checks what comes of it: the values in the
 * document, the events sent to the host and the boxes in the overlay's state. `open` selects a
 * field and returns the widget, its picking objects and a few helpers; `drag` then plays press,
 * move and release. The first group picks, types and collects values for single fields, and the
 * second covers table cells, where positions between captured rows matter too.
 */
import { describe, expect, test } from "vitest";
import type { WidgetDocumentInput } from "../api/input.ts";
import { TableService } from "../page/table-service.ts";
import { MessageHandler } from "../session/message-handler.ts";
import { cells, imagePage, openWidget, sampleDocument } from "../testing/documents.ts";
import type { Picking } from "./overlay-view.tsx";
import type { PointerRecord } from "./pointer-picking.ts";
import { findFieldAt } from "./table-geometry.ts";

const page = imagePage("Acme Tools Ltd", "Main Street 4", "March 14, 2025 and 04/13/2025");

function open(field: string, input = sampleDocument({}, [page])) {
  const widget = openWidget(input);
  widget.app.activateField(field);
  // The result is dropped on purpose: this takes away the events of opening and selecting, so that
  // a test sees only its own.
  widget.events();
  const picking = widget.app.store.getState().pageViewer?.state.picking as Picking;
  // Window and image positions get the same numbers, so these tests don't cover scaling or
  // scrolling.
  const send = (type: PointerRecord["type"], [x = 0, y = 0]: number[], shiftKey = false) =>
    picking.pointer.processMouseEvents({ type, pointer: { x, y }, point: { x, y }, shiftKey });
  // Without `to` the pointer is released where it was pressed, which makes a click.
  function drag(from: number[], to = from, shiftKey = false) {
    send("mousedown", from, shiftKey);
    send("mousemove", to, shiftKey);
    send("mouseup", to, shiftKey);
  }
  const boxes = (colorCode: string) =>
    picking.overlay.state.highlights
      .filter((box) => box.colorCode === colorCode)
      .map(({ ocrRect }) => ocrRect.toJson());
  return {
    ...widget,
    ...picking,
    send,
    drag,
    boxes,
    // Asks for the document at each call, so it shows the value after the latest pick.
    value: (name = field) => widget.document().getField(name)?.value?.value,
  };
}

describe("picking", () => {
  // A host's string with just a dot is read as a plain decimal even in German, so "1.234" stays
  // below two. With a comma as well, "1.234,5" is read as 1234.5. A number keeps its four
  // decimals.
  test.each([
    ["en-US", 1234.5678, "1,234.5678"],
    ["de-DE", "1.234", "1,234"],
    ["de-DE", "1.234,5", "1.234,50"],
  ])("in %s the editor opens the host's amount %j as %s", (locale, value, shown) => {
    const input = sampleDocument({ Total: { value } }, [page]);
    const { overlay } = open("Total", { ...input, docType: { ...input.docType, locale } });
    overlay.startEditing();
    expect(overlay.state.tooltip?.value).toBe(shown);
  });

  test.each([
    ["a click takes a word", "Name", [62, 5], [63, 5], "Tools", cells(0, 5, 5)],
    ["a band takes only the characters that it touches", "Name", [75, 5], [22, 2], "me Too", cells(0, 2, 6)],
    ["lines are joined by a blank", "Name", [1, 1], [38, 25], "Acme Main", { ...cells(0, 0, 4), height: 30 }],
    ["or a line feed", "Address", [1, 1], [38, 25], "Acme\nMain", { ...cells(0, 0, 4), height: 30 }],
    ["a click takes a whole suggestion", "Date", [65, 45], [65, 45], "2025-03-14", cells(2, 0, 14)],
  ])("%s", (_, name, from, to, value, rectangle) => {
    const { drag, events, boxes } = open(name);
    drag(from, to);
    expect(events()).toEqual([["fieldValueChanged", { name, value, rectangle, pageIndex: 0 }]]);
    expect(boxes("selected")).toEqual([rectangle]);
  });

  // Count refuses 38.50 rather than rounding it. The date and the code contain digits, but neither
  // field may take a part of them.
  test.each([
    ["1,200", 1200, 1200],
    ["38.50", "", 38.5],
    ["38.50,", "", 38.5],
    ["(12.50)", "", -12.5],
    ["$12.50", "", 12.5],
    ["2024-03-05", "", ""],
    ["R-20417", "", ""],
  ])("a click anywhere on %s writes the whole word's value or nothing", (word, count, total) => {
    for (const [field, value] of Object.entries({ Count: count, Total: total })) {
      // The first character, the last but one and the last. In "38.50," the last is the comma, and
      // a click on it must still give 38.5.
      for (const column of [0, word.length - 2, word.length - 1]) {
        // A fresh widget for each click, so that a value written by an earlier one can't hide a
        // click that does nothing.
        const clicked = open(field, sampleDocument({}, [imagePage(word)]));
        clicked.drag([10 * column + 5, 5]);
        expect(clicked.value()).toBe(value);
      }
    }
  });

  test.each(["en-US", "en-GB", "de-DE", "de-CH", "fr-FR"])(
    "in %s a click anywhere on a number takes all its groups, whatever blank parts them",
    (locale) => {
      for (const blank of [" ", "\u2009", "\u202f", "\u00a0"]) {
        const printed = `Sum: 1${blank}003${blank}825,21 EUR  2   100,00`;
        // These columns lie in the groups 1, 003 and 825,21, so a click on one group must find the
        // other two.
        for (const column of [5, 7, 15]) {
          const input = sampleDocument({}, [imagePage(printed)]);
          const { drag, value } = open("Total", { ...input, docType: { ...input.docType, locale } });
          drag([10 * column + 5, 5]);
          expect(value()).toBe(1003825.21);
          // Column 31 is in 100,00. Three blanks part it from the 2, so the two must not join to
          // 2100.
          drag([10 * 31 + 5, 5]);
          expect(value()).toBe(100);
        }
      }
    },
  );

  test.each([
    ["leaves a digit to the text before it that is much nearer", 55, 640],
    ["takes all its groups, though OCR measures their gaps roughly", 57, 3640],
  ])("a click on a number %s", (_, left, count) => {
    // The 3 ends at 70 and the 640 starts at 80, a gap of 10. "class" ends at 50, so a left edge
    // of 55 leaves a gap of 5 before the 3, and 57 one of 7. Only the first is small enough to tie
    // the 3 to the word.
    const characters = [..."class 3 640\n"].map((value, column) => ({
      value,
      rectangle: value === "3" ? { ...cells(0, 0, 1), left, width: 70 - left } : cells(0, column, 1),
    }));
    const input = sampleDocument({}, [{ imageUrl: "page.png", ocrData: { characters } }]);
    const { drag, value } = open("Count", input);
    drag([95, 5]);
    expect(value()).toBe(count);
  });

  test.each([
    ["the place where it is printed", "Name", "ACME tools", cells(0, 0, 10)],
    ["also in other words", "Date", "14.3.25", cells(2, 0, 14)],
    ["also in another notation", "Total", "1200.5", cells(3, 4, 8)],
    ["the free one of two places", "Address", "Lane 5", cells(4, 9, 6)],
    ["the old place if it corrects a misread letter", "Name", "Maim Street", cells(1, 0, 11)],
    ["no place when it isn't printed", "Name", "Nobody", { ...cells(0, 0, 0), height: 0 }],
  ])("a typed text has %s", (_, name, text, rectangle) => {
    const lines = imagePage(
      "Acme Tools Ltd",
      "Main Street 4",
      "March 14, 2025",
      "Sum 1.200,50",
      "Lane 5 / Lane 5",
    );
    const wrong = { value: "Main Street", pageId: 0, locationRect: cells(1, 0, 11) };
    // Count already holds the first "Lane 5", at column 0, so the typed one has to go to the
    // second, at column 9.
    const input = sampleDocument(
      { Count: { value: 5, pageId: 0, locationRect: cells(4, 0, 6) }, [name]: wrong },
      [lines],
    );
    const { overlay, events } = open(name, { ...input, docType: { ...input.docType, locale: "de-DE" } });
    overlay.startEditing();
    // No `ocrRect` is passed, so the place has to be found from the text alone.
    overlay.finishEditing({ value: text });
    expect(events()[0]).toMatchObject(["fieldValueChanged", { name, rectangle }]);
  });

  test("blank paper, a text of the wrong kind and a read-only field change nothing", () => {
    const { drag, events, overlay } = open("Date");
    // Beyond the last line and the longest one, so the band touches no character.
    drag([500, 500], [600, 600]);
    drag([5, 5]);
    expect([events(), overlay.state.tooltip?.error]).toEqual([[], "Enter a date as YYYY-MM-DD."]);
    const input = sampleDocument({}, [page]);
    // The definition says nothing of `isReadOnly`, and that is enough to make the field read-only.
    // Fields to be filled need an explicit false, as in the address test.
    const readOnly = open("Name", { ...input, docType: { name: "Invoice", fields: [{ name: "Name" }] } });
    readOnly.drag([5, 5]);
    expect(readOnly.events()).toEqual([]);
  });

  test("Shift collects pieces in reading order, and takes out those picked twice", () => {
    const { drag, value } = open("Name");
    // Ltd is picked first and Acme second, yet the value reads "Acme Ltd": the order of picking
    // doesn't count.
    drag([115, 5], undefined, true);
    drag([1, 1], [38, 8], true);
    expect(value()).toBe("Acme Ltd");
    drag([52, 1], [98, 8], true);
    expect(value()).toBe("Acme Tools Ltd");
    // The same band as before, so all its characters are already collected and are taken out.
    drag([52, 1], [98, 8], true);
    expect(value()).toBe("Acme Ltd");
  });

  test("suggestions are boxed, except where a value is drawn", () => {
    const { app, boxes, drag } = open("Date");
    expect(boxes("suggested")).toEqual([cells(2, 0, 14), cells(2, 19, 10)]);
    drag([5, 45]);
    expect(boxes("suggested")).toEqual([cells(2, 19, 10)]);
    app.enableZur(false);
    expect(boxes("suggested")).toEqual([]);
  });

  test("an address block fills all its fields, and a check box takes its checked choice", () => {
    const subtypes = { To_Name: "RuoAddressBlock", To_Street: "RuoAddressBlock", Paid: "RuoCheckboxSingle" };
    const item = (name: string, value: string, location = cells(0, 0, 14)) => ({
      name,
      value,
      location,
      pageId: 0,
    });
    const block = [
      item("RuoAddressBlock", ""),
      item("Category", ""),
      item("Name", "Acme"),
      item("Street", "Main", cells(1, 0, 4)),
    ];
    const input: WidgetDocumentInput = {
      pages: [page],
      docType: {
        name: "Letter",
        fields: Object.keys(subtypes).map((name) => ({
          name,
          internalId: name,
          isReadOnly: false,
          uiControlInfo: { choices: ["No", "Yes"] },
        })),
      },
      uimData: {
        nodeList: Object.entries(subtypes).map(([name, subtype]) => ({ name, subtype, data: [] })),
        batchExtractDataInfo: [
          { subType: "RuoAddressBlock", extractFieldDataInfo: block },
          { subType: "RuoCheckbox", extractFieldDataInfo: [item("Box", "", cells(5, 0, 1))] },
        ],
      },
    };
    const { app, drag, events, document } = open("To_Name", input);
    app.controls.run({ name: "SuggestAddress" });
    drag([5, 5]);
    app.activateField("Paid");
    drag([5, 105]);
    // Selecting Paid may send events too, so only value changes are compared. The list must match
    // in length, which also rules out a fourth write.
    expect(
      events().flatMap(([name, detail]) => (name === "fieldValueChanged" ? [detail] : [])),
    ).toMatchObject([
      { name: "To_Name", value: "Acme" },
      { name: "To_Street", value: "Main", rectangle: cells(1, 0, 4) },
      { name: "Paid", value: "Yes", rectangle: cells(5, 0, 1) },
    ]);
    // Index 1 is the Category item, empty at first. It ends up with "To", the part that the names
    // of both address fields share before the underscore.
    expect(document().batchExtractDataInfo[0]?.extractFieldDataInfo[1]?.value).toBe("To");
  });

  test("a change from outside isn't sent back, but the next one inside is", () => {
    const { app, document } = open("Name");
    const node = app.store.getState().selectedDoc;
    // The handler gets the same document that the assertions read, so its write and the later one
    // meet in one row.
    const handler =
      node && new MessageHandler(node, document(), new TableService(), new AbortController().signal);
    const values: unknown[] = [];
    handler?.handleMessage.subscribe(({ data }) => "value" in data && values.push(data.value));
    handler?._fieldValueChanged({ name: "Name", value: "outside", rectangle: cells(0, 0, 1) });
    const row = document().getField("Name")?.value;
    expect(row?.value).toBe("outside");
    // Writes to the row directly, as code inside the widget would. Only this value may be
    // reported, so the silence during an outside change must have ended by now.
    Object.assign(row ?? {}, { value: "inside" });
    expect(values).toEqual(["inside"]);
  });
});

describe("tables on the page", () => {
  /** Rows 0 and 2 are captured on lines 2 and 4; rows 1, 3 and 4 are empty. */
  function table() {
    const column = (left: number) =>
      [2, 0, 4, 0, 0].map((line) =>
        line ? { value: "1", pageId: 0, locationRect: cells(line, left, 4) } : { value: "" },
      );
    return sampleDocument({ Item: column(0), Price: column(10) }, [
      imagePage("", "", "", "", "", "", "Nail      7.50"),
    ]);
  }

  // Item spans 0 to 40 and Price 100 to 140, so 70 is in neither. Row 0 ends at 50 and row 2
  // starts at 80, which leaves 65 to the empty row 1.
  test.each([
    ["on a value", 105, 45, "Price 0"],
    ["in the empty row between two captured ones", 105, 65, "Price 1"],
    ["one row below the last", 5, 105, "Item 3"],
    ["two rows below", 5, 125, undefined],
    ["between the columns", 70, 65, undefined],
    ["above the first row", 5, 25, undefined],
  ])("the pointer %s", (_, x, y, expected) => {
    const found = findFieldAt(openWidget(table()).document(), 0, { x, y });
    expect(found && `${found.documentField.name} ${found.index}`).toBe(expected);
  });

  test("on-image navigation selects an empty row, shows its bands, and moves on after a pick", () => {
    const { app, send, drag, events, overlay } = open("Name", table());
    app.controls.run({ name: "onImageNavigation" });
    // Moving over the cell is enough to select it in this mode. Its row band runs from the end of
    // row 0 to the start of row 2.
    send("mousemove", [5, 65]);
    expect(overlay.state).toMatchObject({ rowBorder: [50, 80], columnBorder: [0, 40] });
    drag([5, 125]);
    expect(events()).toMatchObject([
      ["oinEnabled", true],
      ["cellActivated", { column: "Item", row: 1 }],
      ["cellValueChanged", { column: "Item", row: 1, table: "Items", value: "Nail" }],
      ["cellActivated", { column: "Price", row: 1 }],
    ]);
  });

  test.each([true, false])("filling the last cell adds a row only outside widget mode (%s)", (widgetMode) => {
    const { app, drag, document, overlay } = open("Name", table());
    // Set after the widget is open, so the test relies on the option being read at the time of the
    // pick.
    overlay.options.widgetMode = widgetMode;
    // Row 4 of the last column is the table's last cell, so there is no next one to move to
    // without a new row.
    app.activateCell("Price", 4);
    drag([105, 125]);
    expect(document().getField("Price")?.data.length).toBe(widgetMode ? 5 : 6);
  });
});
