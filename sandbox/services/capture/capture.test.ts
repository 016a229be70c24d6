/*
 * Tests the capture service over HTTP, together with the workflow and history services that its
 * processes run in. Most tests draw a PDF, upload it, run a named service on it and compare the
 * values that come back. All of them share one sandbox that isn't reset in between, so document
 * types and corrections from one test are still there for the next. Names of types and suppliers
 * therefore matter, and so can the order of the tests. Where a test teaches a value, it sends the
 * value's place too, worked out from where the text was drawn.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import {
  A4,
  type Box,
  type Drawing,
  layOutText,
  plainText,
  readOwnText,
  renderPage,
  writePdf,
} from "#sandbox/documents";
import { drawModel, fill, flow, step } from "#sandbox/models/sketch";
import { withSamples } from "#sandbox/samples";
import { history } from "#sandbox/services/history";
import { workflow } from "#sandbox/services/workflow";
import { openSandbox } from "#sandbox/testing";
import { capture } from "./index.ts";

/**
 * One item of an answer. A failed item still comes in a normal response, with its errorCode set
 * and files null.
 */
interface Item {
  errorCode: string;
  values: { name: string; value: unknown }[] | null;
  files: { value: string }[] | null;
}

/**
 * The extracted values of one document. A plain field has one entry in data, a table's column one
 * for each row, and columns stand in nodeList beside the fields, not below their table. Pages
 * count from 0, and locationRect is in pixels at 96 per inch.
 */
interface UimData {
  docType: string;
  nodeList: {
    name: string;
    data: { value: string; pageId?: number; locationRect: Box; fieldError?: object }[];
  }[];
}

const SESSION = "/capture/zr-rest/v2/session";
const SAMPLE = "invoice-55140.PDF";

let sandbox: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  // Opened once for the whole run, as each test builds on running services. sandbox has no value
  // before this resolves, so code outside of tests and hooks can't use it.
  sandbox = await openSandbox([capture, workflow, history].map(withSamples));
  // Starts a worker thread, so that no test polls for that.
  await writePdf([{ base: A4 }]);
});
afterAll(() => sandbox.close());

/**
 * The API takes and gives named values as lists: { Env: "D" } becomes [{ name: "Env", value: "D"
 * }].
 */
const pairs = (values: object) => Object.entries(values).map(([name, value]) => ({ name, value }));
/**
 * Path of a stored file's content on disk, for checks that read a file without asking the service.
 * The default lets callers pass an id that may be undefined; the path then ends at the folder.
 */
const contentOf = (id = "") => `${sandbox.folder}/blobs/${id}`;

async function upload(bytes: Uint8Array, contentType = "application/pdf"): Promise<string> {
  const data = Buffer.from(bytes).toString("base64");
  return (await sandbox.call<{ id: string }>("POST", `${SESSION}/files`, { data, contentType })).body.id;
}

/**
 * Runs one service on one file. properties hold for the whole request, values for its single item.
 * Besides the item itself, the result has its values as an object in named, and the extracted
 * document in uimData. That one is undefined, whatever its type says, if the service gives no
 * UimData or the item failed.
 */
async function run(service: string, fileId: string, properties = {}, values = {}, headers = {}) {
  const request = {
    serviceProps: pairs(properties),
    requestItems: [{ nodeId: 1, values: pairs(values), files: [{ value: fileId }] }],
  };
  const path = `${SESSION}/services/${service}`;
  const { body } = await sandbox.call<{ resultItems: [Item] }>("POST", path, request, { headers });
  const [item] = body.resultItems;
  const named = Object.fromEntries(item.values?.map(({ name, value }) => [name, value]) ?? []);
  return { ...item, named, uimData: named.UimData as UimData };
}

/**
 * The variables of a process as an object, read from the history, so that they can be had after
 * the process ended, too.
 */
async function variablesOf(instanceId = "") {
  const path = `/workflow-history/v1/historic-process-instances/${instanceId}?includeProcessVariables=true`;
  const { body } = await sandbox.call<{ variables: { name: string; value: unknown }[] }>("GET", path);
  return Object.fromEntries(body.variables.map(({ name, value }) => [name, value]));
}

/**
 * Makes results easy to compare: the rows of a column are joined, so quantities 2 and 3.50 become
 * "2|3.50". A field without entries becomes an empty string.
 */
function valuesOf({ nodeList }: UimData): Record<string, string> {
  return Object.fromEntries(
    nodeList.map(({ name, data }) => [name, data.map(({ value }) => value).join("|")]),
  );
}

/** A page whose cells, separated by "|", stand in columns 150 points apart and rows 24 points apart. */
function sheet(...rows: string[]): Promise<Buffer> {
  // An empty cell keeps its column: in "A||B", B is drawn at x = 45 + 2 * 150 = 345. In pixels at
  // 96 per inch, a cell starts at 60 + 200 * column and 96 + 32 * line. Tests that send places
  // rely on this, with boxes that begin at 55 + 200 * column and 80 + 32 * line, so a change of
  // the spacing here has to be made there as well.
  const drawings = rows.flatMap((row, line) =>
    row
      .split("|")
      .map((text, column): Drawing => ({ kind: "text", text, x: 45 + column * 150, y: 72 + line * 24 })),
  );
  return writePdf([{ base: A4, drawings }]);
}

test("an invoice gives its type, values and table, with boxes that fit the OCR data", async () => {
  const { uimData, named } = await run("classifyextractdocument", SAMPLE, { ReturnOcrOutput: true });
  expect(uimData.docType).toBe("Invoice");
  expect(valuesOf(uimData)).toMatchObject({
    Supplier: "Nordring Garage GmbH",
    InvoiceNumber: "55140",
    InvoiceDate: "2026-03-14",
    TaxAmount: "131.71",
    TotalAmount: "824.91",
    Quantity: "1.00|1.50|38.00|1.00|4.00|3.00",
  });
  // The second node has to be the invoice number, as the characters found in its box are compared
  // with that number below.
  const { left, top, width, height } = uimData.nodeList[1]?.data[0]?.locationRect ?? expect.fail("No place");
  const [{ characters }] = named.FullPageOcrData as [{ characters: { value: string; rectangle: Box }[] }];
  const inside = characters.filter(({ rectangle: box }) => {
    // OCR boxes are in pixels at 200 per inch, places of values at 96. A character's centre at 500
    // thus lies at 500 * 96 / 200 = 240. Taking the centre instead of the edges lets a character
    // stick out of the box a little. Those without a width don't count.
    const [x, y] = [
      ((box.left + box.width / 2) * 96) / 200 - left,
      ((box.top + box.height / 2) * 96) / 200 - top,
    ];
    return box.width && x > 0 && x < width && y > 0 && y < height;
  });
  expect(inside.map(({ value }) => value).join("")).toBe("55140");
});

test("a skewed scan on its side is extracted, has its barcode, and becomes searchable", async () => {
  await sandbox.call("GET", `${SESSION}/files/${SAMPLE}`);
  // 271.5 degrees are three quarter turns and a skew of 1.5 degrees, so both have to be undone.
  // The result is an image, which leaves no text to read but by recognition.
  const scan = await renderPage(contentOf(SAMPLE), 0, { format: "jpeg", rotation: 271.5 });
  const id = await upload(scan.bytes, scan.mimeType);
  expect(valuesOf((await run("classifyextractdocument", id)).uimData)).toMatchObject({
    InvoiceNumber: "55140",
    Amount: "95.00|222.00|91.20|64.00|74.00|147.00",
  });
  expect((await run("readbarcodes", id)).named).toMatchObject({ Barcodes_Count: 1, Barcode0_Text: "55140" });
  const { files } = await run("fullpageocr", id, { OutputType: "Pdf", AutoRotate: "True" });
  const { lines } = await readOwnText(contentOf(files?.[0]?.value), 0);
  expect(plainText(lines)).toContain("Recovery with crane");
  // The set has exactly one entry, 0, only if there are lines and each of them is upright.
  expect(new Set(lines.map(({ rotation }) => rotation))).toEqual(new Set([0]));
  // Text recognition keeps a processor busy for seconds.
}, 120_000);

test("a scanned invoice in letters of one width keeps the words of its cells together", async () => {
  const text = `Brightwater Tools Ltd

Invoice number: 4711
Date: 04.03.2026

Item                   Quantity      Price      Total
Left headlight                2      84.25     168.50
Wheel arch liner              3      10.00      30.00

Total                                          198.50`;
  // In this layout nothing but runs of spaces parts the columns, while "Left headlight" has a
  // single space inside its cell. Rendering the page as an image takes away the text, so the words
  // and gaps come from recognition.
  const pages = layOutText([{ text, font: "Courier" }]);
  const scan = await renderPage(await writePdf(pages), 0, { format: "jpeg", dpi: 200 });
  const { uimData } = await run("classifyextractdocument", await upload(scan.bytes, scan.mimeType));
  expect(valuesOf(uimData)).toMatchObject({
    Supplier: "Brightwater Tools Ltd",
    Description: "Left headlight|Wheel arch liner",
    TotalAmount: "198.50",
  });
}, 120_000);

test("a saved type learns from corrections, and finds the values in the next document", async () => {
  const note = (reference: string, ...items: string[]) =>
    sheet("Delivery note for spare parts", `Order #|${reference}`, "Part|Pieces", ...items, "Thank you").then(
      upload,
    );
  const columns = ["what", "count"].map((name) => ({ name, fieldType: "StringColumn_v01" }));
  const fields = [
    { name: "reference", fieldType: "String_v01" },
    { name: "parts", fieldType: "Table_v01", fields: columns },
  ];
  await sandbox.call("POST", "/capture/zr-rest/session/configuration/documenttypes", {
    name: "Note",
    fields,
  });
  const first = await note("KL-7", "Wiper|2");
  // Before anything was learned, no type fits and the name is empty. This shows that the later
  // result comes from learning.
  expect((await run("classify", first)).named.DocumentTypeName).toBe("");

  const node = (name: string, value: string, column: number, line: number) => {
    const locationRect = { left: 55 + column * 200, top: 80 + line * 32, width: 100, height: 22 };
    return { name, data: [{ value, pageId: 0, locationRect }] };
  };
  const nodeList = [node("reference", "KL-7", 1, 1), node("what", "Wiper", 0, 3), node("count", "2", 1, 3)];
  await run("learning", first, {}, { UimData: { docType: "Note", nodeList } });
  const { uimData } = await run("classifyextractdocument", await note("MX-12", "Fog lamp|1", "Seal|14"));
  expect(valuesOf(uimData)).toEqual({ reference: "MX-12", what: "Fog lamp|Seal", count: "1|14" });
});

test("a unit is read apart from the quantity that it stands close to", async () => {
  const columns = ["Part", "Pieces", "Unit"].map((name) => ({
    name,
    fieldType: name === "Pieces" ? "NumberColumn_v01" : "StringColumn_v01",
  }));
  const fields = [{ name: "parts", fieldType: "Table_v01", fields: columns }];
  // The unit starts only 36 points to the right of the quantity, 236 against 200, so the gap after
  // "12.50" is narrow. "Oil 3 W" has a number in the first column, which must stay part of the
  // name.
  const draw = (line: number, ...words: string[]) =>
    words.map((text, at): Drawing => ({ kind: "text", text, x: [45, 200, 236][at] ?? 0, y: 72 + line * 24 }));
  const drawings = [
    draw(0, "Goods received"),
    draw(1, "Part", "Pieces", "Unit"),
    draw(2, "Oil 3 W", "12.50", "kg"),
    draw(3, "Seal", "14.00", "box"),
  ].flat();
  const file = await upload(await writePdf([{ base: A4, drawings }]));
  await sandbox.call("POST", "/capture/zr-rest/session/configuration/documenttypes", {
    name: "Goods",
    fields,
  });
  // With an empty nodeList, the file serves as an example of the type but corrects no value. The
  // columns have to be found without taught places; their names are the headings printed on the
  // page.
  await run("learning", file, {}, { UimData: { docType: "Goods", nodeList: [] } });
  const { uimData } = await run("classifyextractdocument", file);
  expect(valuesOf(uimData)).toEqual({ Part: "Oil 3 W|Seal", Pieces: "12.50|14.00", Unit: "kg|box" });
});

test("a supplier's invoice isn't taken for the credit memo that it has more words in common with", async () => {
  const page = async (title: string, item: string) => {
    const lines = ["Brightwater Tools Ltd", "Harbor Pumps Inc, Denver", "Date due", item, "Thank you"];
    const drawings = lines.map((text, line): Drawing => ({ kind: "text", text, x: 45, y: 120 + line * 24 }));
    const heading: Drawing = { kind: "text", text: title, x: 45, y: 72, size: 24 };
    return upload(await writePdf([{ base: A4, drawings: [heading, ...drawings] }]));
  };
  // Both types have the same field and are taught without values, so only the page can tell them
  // apart. The pages differ in title and item alone.
  for (const [docType, title, item] of [
    ["Bill", "INVOICE", "Copper elbow"],
    ["Credit", "CREDIT MEMO", "Ball valve with flange"],
  ] as const) {
    const fields = [{ name: "sender", fieldType: "String_v01" }];
    await sandbox.call("POST", "/capture/zr-rest/session/configuration/documenttypes", {
      name: docType,
      fields,
    });
    await run("learning", await page(title, item), {}, { UimData: { docType, nodeList: [] } });
  }
  const classify = async (id: string) => (await run("classify", id)).named.DocumentTypeName;
  // Apart from the lines on every page, this one shares one word with the learned bill, its title,
  // and four with the learned credit memo: "Ball valve with flange". The title, drawn at size 24,
  // has to outweigh them.
  expect(await classify(await page("INVOICE", "Ball valve with flange"))).toBe("Bill");
  expect(await classify(await page("CREDIT MEMO", "Copper elbow"))).toBe("Credit");
});

test.each([
  [
    ["Brightwater LLC||Invoice 42", "Due date|April 3, 2026", "Date|March 4, 2026"],
    ["Item|Hours|Rate|Total", "Heater|1|$1,250|$1,250.00", "Discount|1|-$50.00|-$50.00"],
    ["Subtotal|$1,200.00", "Tax (7%)|$84.00", "Total|$1,284.00"],
    "$",
  ],
  [
    ["Klarwasser GmbH", "Rechnung Nr. 42", "Datum: 4. 3. 2026"],
    ["Artikel|Menge|Einzelpreis|Gesamtpreis", "Heater|1|1.250 €|1 250,00 €", "Discount|1|-50,00 €|-50,00 €"],
    ["Summe netto|1 200,00 €", "zzgl. 7 % MwSt.|84,00 €", "Rechnungsbetrag|1.284,00 €"],
    "€",
  ],
])(
  "an invoice in another layout gives its values in one notation (%#)",
  async (head, table, sums, Currency) => {
    // Both layouts describe the same invoice: 1250 - 50 = 1200 net, 7 % of that is 84, and
    // together 1284. The first one also has a due date above the invoice date, which must not be
    // taken for it.
    const id = await upload(await sheet(...head, ...table, ...sums));
    // toEqual also fails on a value that isn't listed here. Amounts lose their currency and the
    // marks for thousands but keep the decimals that were printed: "$1,250" gives "1250" and
    // "$1,250.00" gives "1250.00".
    expect(valuesOf((await run("classifyextractdocument", id)).uimData)).toEqual({
      Supplier: head[0]?.split("|")[0],
      InvoiceNumber: "42",
      InvoiceDate: "2026-03-04",
      Currency,
      NetAmount: "1200.00",
      TaxAmount: "84.00",
      TotalAmount: "1284.00",
      Description: "Heater|Discount",
      Quantity: "1|1",
      UnitPrice: "1250|-50.00",
      Amount: "1250.00|-50.00",
    });
  },
);

test("numbers on the right of their columns belong to the labels on the left", async () => {
  const row = (y: number, ...cells: [x: number, text: string][]) =>
    cells.map(([x, text]): Drawing => ({ kind: "text", text, x, y }));
  // The labels start at the left of their columns and the numbers end at the right. The quantity
  // "2" at 318 is 58 points from the start of its own label at 260, but only 12 from that of the
  // next at 330. Going by the nearest start would make it a unit price.
  const drawings = [
    ...row(72, [45, "Pos."], [90, "Beschreibung"], [260, "Menge"], [330, "Einzelpreis"], [430, "Betrag"]),
    ...row(96, [45, "1"], [90, "Pumpe"], [318, "2"], [398, "5,00"], [510, "10,00"]),
    ...row(120, [45, "2"], [90, "Arbeitszeit"], [305, "3,50"], [392, "95,00"], [504, "332,50"]),
  ];
  const id = await upload(await writePdf([{ base: A4, drawings }]));
  const { uimData } = await run("extractdocument", id, {}, { DocumentType: "Invoice" });
  expect(valuesOf(uimData)).toMatchObject({
    Description: "Pumpe|Arbeitszeit",
    Quantity: "2|3.50",
    UnitPrice: "5.00|95.00",
    Amount: "10.00|332.50",
  });
});

test("numbers keep to their columns under labels close together, and have the cents that OCR tore off", async () => {
  const row = (y: number, ...cells: [x: number, text: string][]) =>
    cells.map(([x, text]): Drawing => ({ kind: "text", text, x, y }));
  // The price "0,91" starts at 204, left of its label at 210, and the amount's label follows 33
  // points later. The total is drawn as two texts, "436," and "40", which have to be joined to
  // 436.40. The row itself adds up: 40 * 0.91 = 36.40.
  const drawings = [
    ...row(72, [45, "Description"], [140, "Quantity"], [210, "Price"], [243, "Amount"]),
    ...row(96, [45, "AdBlue"], [172, "40,00"], [204, "0,91"], [268, "36,40"]),
    ...row(130, [45, "Total"], [260, "436,"], [286, "40"]),
  ];
  const id = await upload(await writePdf([{ base: A4, drawings }]));
  const { uimData } = await run("extractdocument", id, {}, { DocumentType: "Invoice" });
  expect(valuesOf(uimData)).toMatchObject({ UnitPrice: "0.91", Amount: "36.40", TotalAmount: "436.40" });
});

test.each([
  ["Datum: 4.3.2026", "2026-03-04"],
  ["Datum: 31/12/2026", "2026-12-31"],
  ["Datum: 2026/03/04", "2026-03-04"],
  ["Date : 5 février 2026", "2026-02-05"],
  ["Date: 5th Feb. 2026", "2026-02-05"],
  ["Date: 05-02-2026", "2026-02-05"],
  ["Rechnung", ""],
])("whole amounts beside %j have points for thousands", async (line, date) => {
  // "1.250 €" must be 1250 and not 1.25, whichever way the line above it writes a date. 4.3.2026
  // and 05-02-2026 could also be read with the month first; the expected dates have the day first.
  // A line without a date gives an empty value, not an error.
  const id = await upload(await sheet("Klarwasser GmbH", line, "Gesamtbetrag|1.250 €"));
  const headers = { "accept-language": "vi-VN,vi;q=0.9" };
  const { uimData } = await run("extractdocument", id, {}, { DocumentType: "Invoice" }, headers);
  expect(valuesOf(uimData)).toMatchObject({ InvoiceDate: date, TotalAmount: "1250" });
});

test("a credit note with several tax rates gives its amounts, and no tax line as an item", async () => {
  // Negative amounts are written in three ways here, with a minus behind, in parentheses and with
  // CR, and all of them come out with a minus in front. The tax lines have amounts in the table's
  // last two columns, so they look much like items.
  const id = await upload(
    await sheet(
      "Harbor Pumps GmbH||Rechnung 42",
      "Bezeichnung|Menge|Preis|Betrag",
      "Pumpe|1|1.234,50-|1.234,50-",
      "Filter|2|(5,00)|(10,00)",
      "Porto|1|5,00|5,00 CR",
      "Summe netto|1.244,50-",
      "MwSt 19 % auf|1.234,50-|234,56-",
      "MwSt 7 % auf|10,00-|0,70-",
      "Gesamtbetrag|1.479,76-",
    ),
  );
  const { uimData } = await run("extractdocument", id, {}, { DocumentType: "Invoice" });
  // TaxAmount is that of the first tax line, 234.56, while both rates together make 235.26, which
  // the total contains: 1244.50 + 235.26 = 1479.76. Amount has three entries, one for each item.
  expect(valuesOf(uimData)).toMatchObject({
    NetAmount: "-1244.50",
    TaxAmount: "-234.56",
    TotalAmount: "-1479.76",
    Amount: "-1234.50|-10.00|-5.00",
  });
});

test("a correction holds for the same supplier only, until it is corrected", async () => {
  const invoice = async (supplier: string, date: string) =>
    upload(
      await sheet(
        `${supplier}||Invoice 42`,
        `Date|${date}.3.2026`,
        "Delivered|1.3.2026",
        "Item|Hours|Rate|Total",
        "Heater|1|$7.00|$7.00",
        "Total|$7.00",
      ),
    );
  const dateOf = async (id: string) =>
    valuesOf((await run("classifyextractdocument", id)).uimData).InvoiceDate;
  // Teaches the date's place on an invoice of the first supplier. line counts the rows of the
  // sheet: 1 is "Date", 2 is "Delivered".
  const learn = async (value: string, line: number) => {
    const locationRect = { left: 255, top: 80 + line * 32, width: 100, height: 22 };
    const nodeList = [{ name: "InvoiceDate", data: [{ value, pageId: 0, locationRect }] }];
    await run(
      "learning",
      await invoice("Brightwater LLC", "4"),
      {},
      { UimData: { docType: "Invoice", nodeList } },
    );
  };
  await learn("2026-03-01", 2);
  expect(await dateOf(await invoice("Brightwater LLC", "5"))).toBe("2026-03-01");
  // The second name differs from the corrected supplier's only in its last letters, yet it must
  // count as another supplier and keep the printed date.
  for (const other of ["Harbor Pumps Ltd", "Brightwaves LLC"])
    expect(await dateOf(await invoice(other, "5"))).toBe("2026-03-05");
  // The newer correction replaces the older one. It is taught with the 4th and read as the 6th, so
  // the label beside the value is learned and not the value.
  await learn("2026-03-04", 1);
  expect(await dateOf(await invoice("Brightwater LLC", "6"))).toBe("2026-03-06");
});

test("a supplier in a letterhead is known again once it was corrected, and so is another one", async () => {
  const invoice = async (supplier: string, trade: string, customer: string, ...items: string[]) =>
    upload(
      await sheet(
        `${supplier}||Invoice 42`,
        `Since 1998: ${trade}`,
        customer,
        "Date|4.3.2026",
        "Item|Hours|Rate|Total",
        ...items.map((item) => `${item}|1|$7.00|$7.00`),
        "Total|$7.00",
      ),
    );
  const supplierOf = async (id: string) =>
    valuesOf((await run("classifyextractdocument", id)).uimData).Supplier;
  // The second one is misread.
  const suppliers = [
    ["Brightwater", "Brightwater", "ships, ferries, boats and yachts"],
    ["Klarvasser", "Klarwasser", "wells, ponds, fountains and springs"],
  ] as const;
  // Before the correction, the customer is taken for the supplier, as the first assertion states.
  // The correction then gives the name from the letterhead. For the second supplier, the taught
  // value differs by one letter from what is printed at that place.
  for (const [printed, value, trade] of suppliers) {
    const first = await invoice(printed, trade, "Harbor Pumps Ltd", "Heater");
    expect(await supplierOf(first)).toBe("Harbor Pumps Ltd");
    const locationRect = { left: 55, top: 80, width: 100, height: 22 };
    const nodeList = [{ name: "Supplier", data: [{ value, pageId: 0, locationRect }] }];
    await run("learning", first, {}, { UimData: { docType: "Invoice", nodeList } });
  }
  // With more items, the first one's next invoice is no longer like the second one's.
  const items = ["Heater", "Boiler, large copper pipe", "Safety valve with gauge"];
  // Each supplier must be found by the name as printed and as corrected, and with either customer,
  // the second of which wasn't on any taught invoice. For the first supplier both names are the
  // same.
  for (const [printed, value, trade] of suppliers)
    for (const name of [printed, value])
      for (const customer of ["Harbor Pumps Ltd", "Nordring Garage GmbH"])
        expect(await supplierOf(await invoice(name, trade, customer, ...items))).toBe(value);
  // The name begins with a learned one, and the line below it is the same as on the learned
  // invoice. It still has to come out in full, not cut down to the learned name.
  const longer = await invoice("Brightwater Marine Ltd", suppliers[0][2], "Harbor Pumps Ltd", "Heater");
  expect(await supplierOf(longer)).toBe("Brightwater Marine Ltd");

  const alike = ["Nordbau", "Nordbau Service"];
  const next = (value: string) => invoice(`${value} - Kiel`, "roofs", "Harbor Pumps Ltd", "Heater");
  for (const value of alike) {
    // The box grows with the name, 8 pixels for each character: 56 for the shorter one and 120 for
    // the longer one. It thus marks the name without the town behind it.
    const locationRect = { left: 55, top: 80, width: 8 * value.length, height: 22 };
    const nodeList = [{ name: "Supplier", data: [{ value, pageId: 0, locationRect }] }];
    await run("learning", await next(value), {}, { UimData: { docType: "Invoice", nodeList } });
  }
  // Checked only after both were taught, since one name begins with the other and the later
  // correction could otherwise cover the earlier one.
  for (const value of alike) expect(await supplierOf(await next(value))).toBe(value);
});

test("suppliers with the same form keep their own names, also after one was corrected wrongly", async () => {
  const invoice = async (supplier: string, number: string, total: string) =>
    upload(
      await sheet(
        supplier,
        "Harbor Pumps Ltd",
        "Rechnung",
        `Unser Zeichen|${number}`,
        "Summe 1|7,00",
        `Summe 2|${total}`,
      ),
    );
  // Teaches supplier, number and total on a form where each has a fixed line: 0, 3 and 5. A value
  // and line of its own for the supplier allow a wrong correction. Inside node, value and line are
  // that function's own parameters and hide the outer ones.
  const learn = async (supplier: string, value = supplier, line = 0) => {
    const node = (name: string, value: string, column: number, line: number) => {
      const locationRect = { left: 55 + column * 200, top: 80 + line * 32, width: 150, height: 22 };
      return { name, data: [{ value, pageId: 0, locationRect }] };
    };
    const nodeList = [
      node("Supplier", value, 0, line),
      node("InvoiceNumber", "4711", 1, 3),
      node("TotalAmount", "8.00", 1, 5),
    ];
    const UimData = { docType: "Invoice", nodeList };
    await run("learning", await invoice(supplier, "4711", "8,00"), {}, { UimData });
  };
  await learn("Elbtal");
  await learn("Wiesengrund", "Harbor Pumps Ltd", 1);
  const next = async (supplier: string) => {
    const id = await invoice(supplier, "WG-12", "9,00");
    const { Supplier, InvoiceNumber, TotalAmount } = valuesOf(
      (await run("extractdocument", id, {}, { DocumentType: "Invoice" })).uimData,
    );
    return [Supplier, InvoiceNumber, TotalAmount];
  };
  // The wrong correction for another supplier with the same form must not change this one's name.
  // Taught were 4711 and 8.00, so WG-12 and 9.00 show that the places were learned and not the
  // values.
  expect(await next("Elbtal")).toEqual(["Elbtal", "WG-12", "9.00"]);
  await learn("Wiesengrund");
  // The last supplier wasn't taught on this form. It profits from what the others taught about
  // number and total, but must keep its own name.
  for (const supplier of ["Elbtal", "Wiesengrund", "Nordbau & Co"])
    expect(await next(supplier)).toEqual([supplier, "WG-12", "9.00"]);
});

test("the reader's language tells the day in a date that can be read in two ways", async () => {
  const date = "Invoice date|05/11/2026";
  const dateFor = async (languages: string, ...lines: string[]) => {
    const invoice = await upload(await sheet("Harbor Pumps Ltd", date, ...lines));
    const headers = { "accept-language": languages };
    const { uimData } = await run("extractdocument", invoice, {}, { DocumentType: "Invoice" }, headers);
    return valuesOf(uimData).InvoiceDate;
  };
  // With a total in dollars, the German reader gets the month first, 11 May, and the Mexican one
  // the day first, 5 November.
  expect(await dateFor("de-DE,de;q=0.9", "Total|$12.50")).toBe("2026-05-11");
  // Must stay right before the call with "*", which names no language and expects the same date as
  // this one.
  expect(await dateFor("es-MX,es;q=0.9", "Total|$12.50")).toBe("2026-11-05");
  // A process that reads for the same person.
  expect(await dateFor("*", "Total|$12.50")).toBe("2026-11-05");
  // These two have no total, so no currency is there to help and the language alone decides: day
  // first for British English, month first for American.
  expect(await dateFor("en-GB,en;q=0.9")).toBe("2026-11-05");
  expect(await dateFor("en-US,en;q=0.9")).toBe("2026-05-11");
});

test.each([
  [(total: string) => ["Invoice", `Wages EUR|${total}`], 1],
  [(total: string) => ["Payable|EUR|1.00", `Wages|EUR|${total}`], 2],
  [(total: string) => ["Clerk|Days|Hours|Wages", `Ms Keller|1|2|${total}`], 3],
])(
  "a label is learned that names the currency, or stands apart from its value (%#)",
  async (sums, column) => {
    const invoice = async (total: string) => upload(await sheet("Harbor Pumps Ltd", ...sums(total)));
    const first = await invoice("8.00");
    const { uimData } = await run("extractdocument", first, {}, { DocumentType: "Invoice" });
    const locationRect = { left: 55 + column * 200, top: 144, width: 100, height: 22 };
    const TotalAmount = { name: "TotalAmount", data: [{ value: "8.00", pageId: 0, locationRect }] };
    // Sends the first extraction back with only the total replaced. Removing the old node first
    // keeps the name from occurring twice.
    const nodeList = [...uimData.nodeList.filter(({ name }) => name !== "TotalAmount"), TotalAmount];
    await run("learning", first, {}, { UimData: { ...uimData, nodeList } });
    const next = await run("extractdocument", await invoice("9.00"), {}, { DocumentType: "Invoice" });
    expect(valuesOf(next.uimData).TotalAmount).toBe("9.00");
  },
);

test.each([
  { questions: ["Habitable", "Water cut off"], across: 0, down: 14 },
  { questions: ["1. Habitable", "2. Dry since 2025?"], across: 0, down: 14 },
  { questions: ["Habitable", "Water cut off"], across: 150, down: 0 },
])("corrected answers of a form are learned with their own questions (%#)", async (layout) => {
  const { questions, across, down } = layout;
  // Questions below each other have their answers 150 points to the right, questions beside each
  // other have them 14 points below. In the first layout, the second question is at (45, 86) and
  // its answer at (195, 86); in the last one they are at (195, 72) and (195, 86).
  const [right, below] = across ? [0, 14] : [150, 0];
  const placeOf = (index: number) => ({ x: 45 + index * across, y: 72 + index * down });
  const form = async (...answers: string[]) => {
    const drawings = questions.flatMap((question, index): Drawing[] => {
      const { x, y } = placeOf(index);
      return [
        { kind: "text", text: question, x, y },
        { kind: "text", text: answers[index] ?? "", x: x + right, y: y + below },
      ];
    });
    return upload(await writePdf([{ base: A4, drawings }]));
  };
  const fields = ["usable", "dry"].map((name) => ({ name, fieldType: "String_v01" }));
  // Types stay in the shared sandbox, so each case needs a name of its own. The questions alone
  // wouldn't do, as the first and the last case have the same ones.
  const docType = `Damage ${questions} ${across}`;
  await sandbox.call("POST", `${SESSION}/configuration/documenttypes`, { name: docType, fields });
  const nodeList = ["Yes", "No"].map((value, index) => {
    const { x, y } = placeOf(index);
    // Turns points into pixels at 96 per inch, from a little left of and above the text. An answer
    // at (195, 86) gives left 191 * 96 / 72, about 255, and top 76 * 96 / 72, about 101. The
    // height of 16 pixels is 12 points, less than the 14 between two rows, so a box doesn't reach
    // into the next answer.
    const [left, top] = [x + right - 4, y + below - 10].map((points) => (points * 96) / 72) as [
      number,
      number,
    ];
    return {
      name: fields[index]?.name,
      data: [{ value, pageId: 0, locationRect: { left, top, width: 60, height: 16 } }],
    };
  });
  await run("learning", await form("Yes", "No"), {}, { UimData: { docType, nodeList } });
  // The answers are swapped against the taught ones. Mixing up the questions, or repeating the
  // taught values, would fail here.
  const { uimData } = await run("extractdocument", await form("No", "Yes"), {}, { DocumentType: docType });
  expect(valuesOf(uimData)).toEqual({ usable: "No", dry: "Yes" });
});

test("confirming values that were right doesn't change them in the next extraction", async () => {
  const id = await upload(await sheet("Supplier", "GLN 4333741", "Pumps Ltd", "Total|Tax", "7.00 EUR"));
  const read = async (values: object) => (await run("extractdocument", id, {}, values)).uimData;
  // This result goes back unchanged, places included, in the second call. The document type is
  // then named only inside it.
  const UimData = await read({ DocumentType: "Invoice" });
  expect(valuesOf(UimData)).toMatchObject({ Supplier: "Pumps Ltd", Currency: "EUR" });
  expect(valuesOf(await read({ UimData }))).toEqual(valuesOf(UimData));
});

test("a right value with the place of an equal one teaches nothing", async () => {
  const invoice = async (tax: string, total: string) =>
    upload(await sheet("Harbor Pumps Ltd||Invoice 42", "Goods|$7.00", `Tax|${tax}`, `Total|${total}`));
  const locationRect = { left: 255, top: 112, width: 100, height: 22 };
  const nodeList = [{ name: "TotalAmount", data: [{ value: "7.00", pageId: 0, locationRect }] }];
  await run("learning", await invoice("$0.00", "$7.00"), {}, { UimData: { docType: "Invoice", nodeList } });
  // Goods stay at 7.00 while the total becomes 8.00, so a total learned from the goods' line would
  // show. The type is named in the request's properties here, while other tests put it among the
  // item's values.
  const { uimData } = await run("extractdocument", await invoice("$1.00", "$8.00"), {
    DocumentType: "Invoice",
  });
  expect(valuesOf(uimData).TotalAmount).toBe("8.00");
});

test("validation marks missing and malformed values", async () => {
  const values = { InvoiceNumber: "", InvoiceDate: "soon", TotalAmount: "1.234,50", Currency: "" };
  const nodeList = Object.entries(values).map(([name, value]) => ({ name, data: [{ value }] }));
  const { uimData } = await run(
    "uimdata",
    SAMPLE,
    {},
    { Command: "Validate", UimData: { docType: "Invoice", nodeList } },
  );
  // Compared by position, so the nodes must come back in the order they were sent. The empty
  // number and the date "soon" are marked. An amount in German notation passes, and so does an
  // empty currency.
  expect(uimData.nodeList.map(({ data }) => Boolean(data[0]?.fieldError))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test("a file that is gone or damaged, or an unknown profile, fails its item", async () => {
  // One case for each way to fail: no such file, a PDF that ends after its header, an image that
  // isn't one, and an unknown profile. "constructor" is a name that plain JavaScript objects
  // inherit, so looking it up carelessly in an object would find something.
  const cases = [
    ["gone.TIF", "SplitPDFProfile", "ER1044"],
    [await upload(Buffer.from("%PDF-1.7")), "SplitPDFProfile", "ER1002"],
    [await upload(Buffer.from("No image"), "image/png"), "SplitPDFProfile", "ER1002"],
    [SAMPLE, "constructor", "ER1001"],
  ] as const;
  for (const [id, Profile, errorCode] of cases) {
    expect(await run("convertimages", id, { Profile })).toMatchObject({ errorCode, files: null });
  }
  expect((await sandbox.call("GET", `${SESSION}/files/gone.TIF`)).status).toBe(500);
});

test("a session's cookie lets a file be uploaded in pieces, which must come in order", async () => {
  const url = `${sandbox.address}/capture/zr-rest/session`;
  const signIn = (password: string) =>
    fetch(url, {
      method: "POST",
      headers: { "content-type": "application/hal+json" },
      body: JSON.stringify({ username: "m.keller", password }),
    });
  expect((await signIn("guess")).status).toBe(401);
  // Only the part before the first semicolon, name and value, belongs in a request's cookie
  // header; the attributes behind it don't.
  const [cookie = ""] = (await signIn("sandbox")).headers.get("set-cookie")?.split(";") ?? [];
  // Sends one piece of a file of 6 bytes. With suppress_response_codes the HTTP status is 200 even
  // for a failure, and the real one is in returnStatus, so callers have to look there. An empty
  // session stands for a request without signing in.
  async function send(path: string, body: string, range: string, session = cookie) {
    const headers = { cookie: session, "content-type": "image/png", "content-range": `bytes ${range}/6` };
    const response = await fetch(`${url}/files${path}?suppress_response_codes`, {
      method: "POST",
      headers,
      body,
    });
    expect(response.status).toBe(200);
    return (await response.json()) as { id: string; returnStatus: { status: number } };
  }
  expect((await send("", "abc", "0-2", "")).returnStatus.status).toBe(401);
  const { id } = await send("", "abc", "0-2");
  expect(id).toMatch(/PNG$/);
  // Bytes 0 to 2 are there, so a piece that starts at 4 would leave out byte 3. It is refused and
  // leaves the file as it was: the right piece from 3 still fits afterwards.
  expect((await send(`/${id}`, "ef", "4-5")).returnStatus.status).toBe(400);
  await send(`/${id}`, "def", "3-5");
  expect((await sandbox.call("GET", `${SESSION}/files/${id}`)).body).toBe("abcdef");
});

test.each([
  ["Image processing", "Finished", { files: Array(2).fill({ value: expect.stringMatching(/TIF$/) }) }],
  [
    "captureProcess",
    "Waiting",
    { values: expect.arrayContaining([{ name: "DocumentTypeName", value: "Invoice" }]) },
  ],
])("the workflow %s runs its capture task and leaves a result file", async (Name, Status, result) => {
  // The sample and a second sheet go in as two files of one item, and the checks below rely on
  // that order.
  const { body } = await sandbox.call<{ content: Record<string, string> }>("POST", `${SESSION}/workflow`, {
    workflowProps: pairs({ Env: "D", Name, Profile: "Grayscale" }),
    requestItems: [{ files: [{ value: SAMPLE }, { value: await upload(await sheet("Terms")) }] }],
  });
  const { processInstanceId, workflowSessionId } = body.content;
  const variables = () => variablesOf(processInstanceId);
  // The process runs on after the request was answered, so its variables are polled until it has
  // the expected status. Only then are the file ids read.
  await expect.poll(variables).toMatchObject({ Status, wf_session: workflowSessionId });
  const { resultFileId, fileId } = await variables();
  // fileId is one document made of both files. The sample is its first page, so the sheet's text
  // is on page 1, counted from 0.
  expect(plainText((await readOwnText(contentOf(String(fileId)), 1)).lines)).toContain("Terms");
  expect(resultFileId).not.toMatch(/55140/);
  expect((await sandbox.call("GET", `${SESSION}/files/${resultFileId}`)).body).toMatchObject({
    resultItems: [result],
  });

  // Deleting by the session's id also removes the process, which has an id of its own.
  expect((await sandbox.call("DELETE", `${SESSION}/workflow/${workflowSessionId}`)).status).toBe(200);
  expect((await sandbox.call("GET", `/workflow/v1/process-instances/${processInstanceId}`)).status).toBe(404);
});

test("a created capture task waits for the owner, and the export then leaves a PDF", async () => {
  // The id is used as the step's name, too, which is why the waiting task is called "check" below.
  const captureStep = (id: string, settings: object) =>
    step("TesselCaptureTask", id, id, { requestitems: fill("requestItems"), ...settings });
  const modelContent = drawModel({
    key: "review",
    name: "Review",
    properties: { category: "T" },
    steps: [
      step("StartNoneEvent", "begin"),
      captureStep("check", {
        operation: "CREATE_TASK",
        routingkind: "owner",
        routetousers: fill("processOwner"),
      }),
      captureStep("export", { operation: "EXPORT_BATCH", exporttype: fill("exportType") }),
      step("EndNoneEvent", "end"),
    ],
    flows: [flow("begin", "check"), flow("check", "export"), flow("export", "end")],
  });
  await sandbox.call("POST", "/workflow/v1/runtime/models", { modelType: "json", modelContent });
  // Each file becomes a request item of its own, so two files here are two items, unlike the two
  // files in one item above.
  async function start(...fileIds: string[]) {
    const { body } = await sandbox.call<{ content: Record<string, string> }>("POST", `${SESSION}/workflow`, {
      workflowProps: pairs({ Env: "T", Name: "review" }),
      requestItems: fileIds.map((value) => ({ files: [{ value }] })),
    });
    return body.content.processInstanceId;
  }
  // Takes the list out of _embedded whatever its key is, so it serves for tasks and for failed
  // jobs. An answer without _embedded gives an empty list, which lets a poll go on instead of
  // failing.
  async function rows(path: string) {
    const { body } = await sandbox.call<{ _embedded?: Record<string, { id: string }[]> }>("GET", path);
    return Object.values(body._embedded ?? {}).flat();
  }

  const id = await start(SAMPLE);
  const tasks = () => rows(`/workflow/v1/tasks?processInstanceId=${id}`);
  await expect.poll(tasks).toMatchObject([{ name: "check", assignee: "m.keller" }]);
  // Has to be checked while the task is open: the variable is gone once it was completed, as
  // asserted below.
  expect(await variablesOf(id)).toMatchObject({ wf_task_config: { type: "capture_file" } });
  await sandbox.call("POST", `/workflow/v1/tasks/${(await tasks())[0]?.id}`, { action: "complete" });
  // The export step is reached only after the task was completed, and runs in the background.
  await expect.poll(() => variablesOf(id)).toHaveProperty("resultFileId");
  expect(await variablesOf(id)).not.toHaveProperty("wf_task_config");
  const result = `${SESSION}/files/${(await variablesOf(id)).resultFileId}`;
  const [{ files }] = (await sandbox.call<{ resultItems: [Item] }>("GET", result)).body.resultItems;
  // The export must leave a new file and not hand back the uploaded one. Its text is then read
  // from disk to show that it is the same invoice.
  expect(files?.[0]?.value).not.toBe(SAMPLE);
  expect(plainText((await readOwnText(contentOf(files?.[0]?.value), 0)).lines)).toContain("55140");

  // Two items make the job fail at the first capture step: nobody completes a task for this
  // process, so it can't have got as far as the export.
  const failedJobs = `${SESSION}/workflow/history/failedasync-jobs?processInstanceId=${await start(SAMPLE, SAMPLE)}`;
  await expect
    .poll(() => rows(failedJobs))
    .toMatchObject([{ exceptionMessage: expect.stringContaining("one file") }]);
});
