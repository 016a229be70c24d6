/*
 * Exercises the document model through the library's index: JSON forms, selection, merging,
 * validation, navigation, tables, OCR text and script contexts. Most tests build a small document
 * from field definitions and row values, run a few operations on it, and compare short texts or
 * lists that sum up the state. The steps within a test often build on each other, so their order
 * matters. The tests share no documents; the global `ZRConfig.model` is set by the script test
 * alone, which removes it again.
 */
import { describe, expect, onTestFinished, test } from "vitest";
import {
  CaptureBatch,
  CaptureDocument,
  ClassifyResults,
  DocType,
  DocumentContext,
  type FieldContext,
  FieldNavigator,
  FieldValidation,
  FormValidator,
  type NavigationModeName,
  OcrPageData,
  OcrWordIndex,
  PageRectangle,
  ZRConfig,
  ZRModel,
} from "../index.ts";
import { addDocument, boxAt, buildDocument, column, field, ocrPage, valuesOf } from "../testing/builders.ts";

/**
 * If there is no such field, the missing result itself is assigned, which leaves the document
 * without a selection.
 */
function select(document: CaptureDocument, name: string, index = 0) {
  const documentField = document.getField(name);
  document.selectedField = documentField && { documentField, index };
}

/**
 * Column "a" at row 2 reads as "a2"; without a selection the result is undefined, which lets
 * `walk` fall back to the second document.
 */
const selectionOf = ({ selectedField }: CaptureDocument) =>
  selectedField && `${selectedField.documentField.name}${selectedField.index}`;

describe("JSON forms", () => {
  // Each test gets a fresh document. It has two issues, the error in Total and the second Item row
  // that must be confirmed, and a control that the service form has to leave out.
  const build = () =>
    buildDocument([field("Total"), field("Button", { indexFieldType: "Control" }), column("Item")], {
      Total: [
        {
          value: "5",
          pageId: 0,
          locationRect: boxAt(1, 1, 1),
          fieldError: { message: "Wrong", errorCode: "E1" },
        },
      ],
      Item: ["a", { value: "b", mustConfirm: true }],
    });

  test("the service form names the type, and leaves out controls and the page's state", () => {
    // `wasShownInForm` belongs to the page's state. It is set here so that the list of keys below
    // proves its absence; `userReviewed` becomes true only through the second argument of
    // `toJson`.
    const document = Object.assign(build(), { wasShownInForm: true });
    const json = document.toJson("RestService");
    expect(Object.keys(json).sort().join(" ")).toBe(
      "alternativeChoices batchExtractDataInfo docType extractionId flaggedReason locale needsValidation nodeList userReviewed",
    );
    expect(json).toMatchObject({
      docType: "Invoice",
      userReviewed: false,
      nodeList: [
        {
          name: "Total",
          data: [{ value: "5", pageId: 0, locationRect: boxAt(1, 1, 1), fieldError: { errorCode: "E1" } }],
        },
        {
          name: "Item",
          data: [
            { locationRect: null, fieldError: null },
            { arrayIndex: 1, mustConfirm: true },
          ],
        },
      ],
    });
    expect(document.toJson("RestService", true).userReviewed).toBe(true);
    expect(new CaptureDocument(json).toJson("RestService")).toEqual(json);
    expect(
      new CaptureDocument({ nodeList: [{ name: "a", labelText: "A" }] }).toJson().nodeList,
    ).toMatchObject([{ labelText: "A" }]);
  });

  test("the page form brings back type, errors and selection", () => {
    const document = build();
    select(document, "Item", 1);
    // The trip through text leaves plain data only, with no class instances or undefined
    // properties, so the copy has to rebuild everything from that.
    const json = JSON.parse(JSON.stringify(document.toJson("CrossWindow")));
    const copy = new CaptureDocument(json, "CrossWindow");
    expect([copy.errorCount, selectionOf(copy)]).toEqual([2, "Item1"]);
    expect(copy.toJson("CrossWindow")).toEqual(json);
    // The JSON still carries the selection of Item, but the field is gone, so the selection can't
    // be restored.
    expect(new CaptureDocument({ ...json, nodeList: [] }, "CrossWindow").selectedField).toBeUndefined();
  });
});

test("a selection notifies once, and silently clears that of another document", () => {
  const [first, second] = [buildDocument([field("a")]), buildDocument([field("a")])];
  let count = 0;
  // Of the three selections only the first is counted. The second repeats the same field and row,
  // and the third, in the other document, clears `first` without a notification getting through
  // the filter.
  FieldValidation.filterSelectedFields(true)(first.observable).subscribe(() => count++);
  select(first, "a");
  select(first, "a");
  select(second, "a");
  expect([count, first.selectedField]).toEqual([1, undefined]);
});

test("a document takes only a type of its own name, and counts the issues of visible fields", () => {
  const nodeList = ["shown", "hidden"].map((name) => ({ name, data: [{ mustConfirm: true }] }));
  const document = new CaptureDocument({ docType: "Invoice", nodeList });
  expect(() => Object.assign(document, { docType: new DocType({ name: "Receipt" }) })).toThrow(
    "Cannot assign different document type name.",
  );
  // The name is compared without regard to case, so "INVOICE" fits "Invoice". Both rows must be
  // confirmed, but only the one of "shown" counts.
  document.docType = new DocType({ name: "INVOICE", fields: [field("shown"), { name: "hidden" }] });
  expect(document.errorCount).toBe(1);
});

test("a merge evens out the columns, and can keep what is filled", () => {
  const fields = [
    field("First", { extractFirstValue: true }),
    field("Other"),
    column("a"),
    column("b"),
    column("c"),
  ];
  const other = buildDocument(fields, {
    First: ["new"],
    Other: ["new"],
    a: [..."123"],
    b: [..."12345"],
    c: [..."1234"],
  });
  const merged = (keepFilled: boolean) => {
    const document = buildDocument(fields, { First: ["old"], Other: ["old"], a: ["old"] });
    document.merge(other, keepFilled);
    return ["First", "Other", "a", "c"].map((name) => valuesOf(document, name).join());
  };
  // The longest column, b, has five rows, so a and c are padded with empty rows to five. When
  // filled values are kept, First stays because of `extractFirstValue` while Other is still
  // replaced, and the table that already holds "old" takes no rows, not even in its empty column
  // c.
  expect(merged(false)).toEqual(["new", "new", "1,2,3,,", "1,2,3,4,"]);
  expect(merged(true)).toEqual(["old", "new", "old", ""]);
});

test("validation keeps the service's message, and a new value replaces it before it is announced", () => {
  const document = buildDocument([field("n", { indexFieldType: "Number", maxValue: 2000 })], {
    n: [{ value: 3000, fieldError: { message: "Sum differs" } }],
  });
  const [documentField] = document.nodeList;
  const row = documentField?.value;
  if (!row || !documentField.docTypeField) throw new Error("No field");
  document.validateValues();
  // 3000 exceeds the limit of 2000, so the check adds `isOutOfRange` to the existing error and
  // leaves the service's message in place.
  expect(row.fieldError).toEqual({ message: "Sum differs", isOutOfRange: true });
  const seen: unknown[] = [];
  // The listener records the error as it stands when the value is announced. "1,200" becomes 1200,
  // which is within the limit, so null must be seen already at that moment.
  row.observable.subscribe(({ newValue }) => seen.push(newValue, row.fieldError));
  FieldValidation.parseAndValidate("1,200", documentField.docTypeField, documentField, 0);
  expect([...seen, document.errorCount]).toEqual([1200, null, 0]);
});

test("a trigger column is followed in rows that come later, and not in deleted ones", () => {
  const document = buildDocument([column("a", { isPopulationTrigger: true })], { a: ["x"] });
  const changed: number[] = [];
  document.triggerChanged.subscribe(({ index }) => changed.push(index));
  document.getSection("Items")?.insertRows(1, 2);
  // The array is taken before the deletion and so still holds all three rows. Writing to the
  // deleted one must stay silent, and the other two report their new indexes, 0 and 1.
  const rows = document.getField("a")?.data.toDetachArray() ?? [];
  document.getSection("Items")?.deleteRows(0, 1);
  for (const row of rows) row.value = "y";
  expect(changed).toEqual([0, 1]);
});

describe("navigation", () => {
  function setUp() {
    const fields = [field("n"), column("a"), field("z", { isRequired: true }), column("b")];
    const first = buildDocument(fields, { a: ["1", "2"], b: ["1", { value: "2", mustConfirm: true }] });
    const second = buildDocument([field("other")]);
    const model = { activeSession: { batch: { documents: [first, second] } } };
    const navigator = new FieldNavigator(model);
    // Every step starts from the selection the previous one left, also across calls of `walk`. A
    // step that finds no target appears as "false" in the text.
    const walk = (direction: "next" | "previous", mode: NavigationModeName, length: number) =>
      Array.from(
        { length },
        () => navigator[direction](mode) && (selectionOf(first) ?? selectionOf(second)),
      ).join(" ");
    return { first, navigator, walk, validator: new FormValidator(model) };
  }

  test("goes through a table row by row, and leaves the document only when it may", () => {
    const { walk } = setUp();
    // The columns a and b form one table although z is defined between them. It is walked row by
    // row at the place of its first column, and the seventh step wraps around to n0.
    expect(walk("next", "DocField", 7)).toBe("n0 a0 b0 a1 b1 z0 n0");
    // "Field" may leave the document: going back from n0 leads to the other document, and one step
    // further to z0, the last field of the first. The search for issues then wraps from z0 to b1
    // and finds no second one.
    expect(walk("previous", "Field", 2)).toBe("other0 z0");
    expect(walk("next", "DocError", 2)).toBe("b1 false");
    expect(walk("next", "DocNone", 1)).toBe("false");
  });

  test("moves on after a pick only when that is switched on, by field or by issue", () => {
    const { first, navigator, validator } = setUp();
    const pick = (name: string, index: number, imageNavigate: boolean, issueNavigate: boolean) => {
      select(first, name, index);
      const row = first.getField(name)?.data.get(index);
      if (row)
        FieldValidation.autoNavigateValue(row, { imageNavigate, issueNavigate }, navigator, validator, first);
      return selectionOf(first);
    };
    // Without a switch the selection stays at a0. By field it moves on to b0, and with both
    // switches the issue wins, which leads to b1. The last pick is on b1, which still must be
    // confirmed, and stays there.
    expect([
      pick("a", 0, false, false),
      pick("a", 0, true, false),
      pick("a", 0, true, true),
      pick("b", 1, true, false),
    ]).toEqual(["a0", "b0", "b1", "b1"]);
  });
});

describe("tables", () => {
  test("the selection follows its row", () => {
    const document = buildDocument([column("a"), column("b")], { a: [..."123"], b: ["1"] });
    const table = document.getSection("Items");
    select(document, "a", 2);
    table?.insertRows(1, 2);
    expect([selectionOf(document), valuesOf(document, "b").length]).toEqual(["a4", 5]);
    // Inserting two rows above moved the selected row from 2 to 4. Now rows 3 and 4 go, the
    // selected one among them, and the selection falls back to the last row left, 2. Of the
    // remaining rows only the first has a value, hence two empty ones at the end.
    table?.deleteRows(3, 2);
    expect([selectionOf(document), table?.emptyTrailingRowCount()]).toEqual(["a2", 2]);
    table?.deleteRows(0, 3);
    expect(selectionOf(document)).toBeUndefined();
  });

  test("two confirmed rows complete a table over two pages, in page coordinates", () => {
    const head = "    Article          Amount";
    const pages = [
      ocrPage(
        "Invoice 4711",
        "",
        head,
        "    Hammer            12.50",
        "    Pliers             8.20",
        "    Wrench         1,019.90",
      ),
      ocrPage("Invoice 4711", "", head, "    Chisel             7.75", "    Mallet            15.00"),
    ];
    // Rows keep page coordinates, which are half the size of the OCR boxes here, so expected
    // places are scaled by 0.5.
    const place = (line: number, position: number, length: number) =>
      new PageRectangle(boxAt(line, position, length)).scaled(0.5).toJson();
    const cell = (value: string, line: number, position: number) => ({
      value,
      pageId: 0,
      locationRect: place(line, position, value.length),
    });
    const document = buildDocument(
      [
        column("Article"),
        column("Amount", { indexFieldType: "Number", indexFieldSubtype: "Amount" }),
        column("Note"),
      ],
      {
        Article: [cell("Hammer", 3, 4), { ...cell("Pliers", 4, 4), value: "Corrected" }, ""],
        Amount: [cell("12.50", 3, 22), cell("8.20", 4, 23), ""],
      },
    );
    const node = addDocument(new CaptureBatch(), document, pages);

    const completion = document.getSection("Items")?.autocomplete(node, { rowIndex: 2 });
    expect(valuesOf(document, "Article")).toEqual(["Hammer", "Corrected", "Wrench", "Chisel", "Mallet"]);
    // The confirmed amounts keep their text, while the completed ones are numbers: "1,019.90" is
    // stored as 1019.9.
    expect(valuesOf(document, "Amount")).toEqual(["12.50", "8.20", 1019.9, 7.75, 15]);
    expect(valuesOf(document, "Note")).toHaveLength(5);
    expect(completion?.rowIndex).toBe(2);
    expect(completion?.resultRows[1]?.[1]).toEqual({
      column: "Amount",
      row: 3,
      value: 7.75,
      pageIndex: 1,
      rectangle: place(3, 23, 4),
    });
  });

  test("rows without places complete nothing and stay", () => {
    // These values have no rectangle, so there is no printed position from which further rows
    // could be found.
    const document = buildDocument([column("a")], { a: ["typed", "too"] });
    const node = addDocument(new CaptureBatch(), document, [ocrPage("printed")]);
    expect(document.getSection("Items")?.autocomplete(node, { rowIndex: 0 })).toEqual({
      rowIndex: 2,
      resultRows: [],
      lacksPlaces: true,
    });
    expect(valuesOf(document, "a")).toEqual(["typed", "too"]);
  });
});

describe("OCR", () => {
  test("compact characters may end with a line feed, and a bad line changes nothing", () => {
    // One record a line: the text, then left, top, width and height, and optionally the
    // confidence, which is 100 if omitted. A line separator is written as a backslash and an "n",
    // since a real line feed ends the record.
    const page = new OcrPageData({ characters: "A~10~20~5~8\n ~0~0~0~0~87\n\\n~0~0~0~0\n" });
    // The second record lacks a number. The first is well formed but must not be taken over
    // either, so the page still holds "A" afterwards.
    expect(() => page.fromJson({ characters: "B~1~1~1~1\nC~1~1~1" })).toThrow("Invalid character data");
    expect(page.toJson().characters).toMatchObject([
      {
        value: "A",
        rectangle: { left: 10, top: 20, width: 5, height: 8 },
        confidence: 100,
        hasBounds: false,
      },
      { isWordSeparator: true, confidence: 87 },
      { isLineSeparator: true },
    ]);
  });

  test("words are found by point and by box", () => {
    const index = new OcrWordIndex(ocrPage("hi  yo", "", "ok no").characters);
    expect(index.findWord(80, 30)?.value).toBe("yo");
    expect(index.findWord(60, 10)).toBeUndefined();
    // The empty line gets no id of its own, so the words of the third printed line have 1.
    expect(index.words.map(({ lineId }) => lineId)).toEqual([0, 0, 1, 1]);
    expect(
      OcrWordIndex.getText(index.findOverlappingWords({ left: 0, top: 0, width: 90, height: 120 })),
    ).toBe("hi yo\nok no");
  });

  test("classify results write only what they have", () => {
    expect(new ClassifyResults({ ClassificationId: "7" }).toJson()).toEqual({
      DocumentTypeName: "",
      TemplateId: "",
      ClassificationID: "7",
    });
  });
});

test("a script reads typed values, and its contexts stay with their rows", () => {
  const document = buildDocument(
    [field("Due", { indexFieldType: "DateTime" }), column("n", { indexFieldType: "Number", maxValue: 5 })],
    {
      Due: [{ pageId: 3, locationRect: boxAt(0, 0, 1) }],
      n: ["1", "2"],
    },
  );
  ZRConfig.model = new ZRModel();
  // The model is global, so it is removed when the test ends, even after a failure; otherwise
  // later tests would find it.
  onTestFinished(() => void delete ZRConfig.model);
  ZRConfig.model.activeSession.batch = new CaptureBatch();
  addDocument(ZRConfig.model.activeSession.batch, document, [ocrPage("one")]);
  const { fields, ocrText } = new DocumentContext(document);
  expect(ocrText).toEqual(["one\n"]);

  // Months count from 0 in `Date`, so this is 5 March. The second argument also clears the place
  // that the row was built with.
  (fields.Due as FieldContext).setValue(new Date(2024, 2, 5), true);
  expect(document.getField("Due")?.value).toMatchObject({
    value: "2024-03-05T00:00:00.0000000",
    pageId: 0,
    locationRect: { width: 0 },
  });
  const [, second] = fields.n as FieldContext[];
  document.getSection("Items")?.deleteRows(0, 1);
  // The column is read again after the deletion. Its first row is the former second one and must
  // give the very same context object.
  expect((fields.n as FieldContext[])[0]).toBe(second);
  expect(second?.value).toBe(2);
  // "9" is above the limit of 5. It is stored all the same, as the number 9, and counts as an
  // error.
  second?.setValue("9");
  expect([valuesOf(document, "n"), document.errorCount]).toEqual([[9], 1]);
});
