/** A made-up invoice of two pages, drawn in the browser together with its OCR. */
import { DataApi, type FieldDefinition, OcrData } from "../api/data-api.ts";
import type { PageInput, Rectangle, WidgetDocumentInput } from "../api/input.ts";

/** A text on a page. Places are in image pixels; `x` is the right edge of a right-aligned text. */
export interface Printed {
  text: string;
  x: number;
  y: number;
  size?: number;
  isRightAligned?: boolean;
}

/**
 * Pixels per inch of the page image. At 150, the 1240 by 1754 pixels below make an A4 page of 210
 * by 297 mm.
 */
const resolution = 150;
export const pageSize = { width: 1240, height: 1754 };

/** Also returns the box of each text. */
export function printPage(texts: readonly Printed[]): { page: PageInput; boxes: Rectangle[] } {
  // Assigning `pageSize` sets the canvas's own width and height, so texts are placed in the same
  // pixels that the OCR is given.
  const canvas = Object.assign(document.createElement("canvas"), pageSize);
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  // JPEG has no transparency, so without the white ground the unpainted canvas would come out
  // black.
  context.fillStyle = "white";
  context.fillRect(0, 0, pageSize.width, pageSize.height);
  context.fillStyle = "#222";
  // With this baseline `y` is the top edge of the text, as the boxes and the OCR take it.
  context.textBaseline = "top";
  const ocrData = new OcrData();
  ocrData.setImageSize(pageSize.width, pageSize.height, resolution, resolution);
  const boxes = texts.map(({ text, x, y, size = 22, isRightAligned }, index) => {
    context.font = `${size}px sans-serif`;
    // Characters are measured and drawn one by one at whole-pixel widths, so that each OCR box
    // lies where its character is drawn. Drawing the text in one call could shift them through
    // kerning and fractions.
    const widths = [...text].map((character) => Math.round(context.measureText(character).width));
    const width = widths.reduce((sum, each) => sum + each, 0);
    // A right-aligned text ends at `x`: with x 1120 and a width of 60 its box starts at 1060.
    const box = { left: isRightAligned ? x - width : x, top: y, width, height: size };
    let { left } = box;
    for (const [position, character] of [...text].entries()) {
      context.fillText(character, left, y);
      ocrData.addCharacter(character, left, y, widths[position] ?? 0, size);
      left += widths[position] ?? 0;
    }
    // The separator has no place of its own. A next text with the same `y` continues the line
    // after a space, and otherwise, also after the last text, the line ends. Texts of one line
    // therefore have to follow each other in the list.
    ocrData.addCharacter(texts[index + 1]?.y === y ? " " : "\n", 0, 0, 0, 0);
    return box;
  });
  const imageUrl = canvas.toDataURL("image/jpeg", 0.85);
  return { page: { imageUrl, thumbnailUrl: imageUrl, ocrData }, boxes };
}

const goods =
  "Windshield|Bumper front|Headlight left|Paint work|Wheel alignment|Radiator grille|Fender right|Door mirror|Wiper blades|Brake discs|Coolant|Labor".split(
    "|",
  );

/** Description, quantity and amount of each row. */
export const itemRows = goods.map((name, row) => [
  name,
  `${1 + (row % 4)}`,
  (38.5 + ((row * 173) % 600)).toFixed(2),
]);

/**
 * The other four of the twelve rows go to the second page, under a header of their own.
 */
const rowsOnFirstPage = 8;

/**
 * The header counts as row 0, so the first item lies 44 pixels below `top`. Cells come out row by
 * row with one `y` for each row, which makes printPage join them into a line.
 */
function tableTexts(rows: string[][], top: number): Printed[] {
  return [["Description", "Qty", "Amount"], ...rows].flatMap((cells, row) =>
    cells.map((text, column) => ({
      text,
      x: [120, 820, 1120][column] ?? 0,
      y: top + 44 * row,
      isRightAligned: column > 0,
    })),
  );
}

/**
 * Added up from the printed amounts, so it agrees with the rows: 3,480.00 for these twelve.
 */
const total = itemRows
  .reduce((sum, cells) => sum + Number(cells[2]), 0)
  .toLocaleString("en-US", { minimumFractionDigits: 2 });

const pageTexts: Printed[][] = [
  [
    { text: "Northside Garage", x: 120, y: 110, size: 40 },
    { text: "Northwind Insurance", x: 120, y: 230 },
    { text: "Invoice no.", x: 720, y: 230 },
    { text: "R-20417", x: 920, y: 230 },
    { text: "12 Harbor Road", x: 120, y: 264 },
    { text: "Date", x: 720, y: 264 },
    { text: "March 14, 2025", x: 920, y: 264 },
    { text: "Portland", x: 120, y: 298 },
    { text: "Due", x: 720, y: 298 },
    { text: "04/13/2025", x: 920, y: 298 },
    { text: "[x]", x: 120, y: 370 },
    { text: "Repair approved", x: 164, y: 370 },
    ...tableTexts(itemRows.slice(0, rowsOnFirstPage), 470),
  ],
  [
    { text: "Invoice R-20417, page 2", x: 120, y: 110 },
    ...tableTexts(itemRows.slice(rowsOnFirstPage), 220),
    { text: "Total due", x: 720, y: 520 },
    { text: total, x: 1120, y: 520, isRightAligned: true },
  ],
];

const field = (name: string, type: string, fields?: FieldDefinition[]) => ({
  name,
  fieldType: `${type}_v01`,
  fields,
});

/**
 * Recipient has to stay third, since createInvoice reaches it by position to make it multiline.
 */
const fields = [
  field("Number", "String"),
  field("Date", "Date"),
  field("Recipient", "String"),
  field("Total", "Amount"),
  field("Items", "Table", [
    field("Description", "StringColumn"),
    field("Quantity", "IntegerColumn"),
    field("Amount", "AmountColumn"),
  ]),
];

export interface Invoice {
  /** Only the number is captured, and the table has two empty rows. */
  input: WidgetDocumentInput;
  /** Where a text is printed first, in image pixels. */
  find(text: string): Rectangle & { pageIndex: number };
}

export function createInvoice(): Invoice {
  const printed = pageTexts.map(printPage);
  // Matches the whole text, on the earliest page that has it. A text that isn't printed throws, so
  // a changed wording shows up at once and not as a wrong place.
  const find = (wanted: string) => {
    const pageIndex = pageTexts.findIndex((texts) => texts.some(({ text }) => text === wanted));
    const box =
      printed[pageIndex]?.boxes[pageTexts[pageIndex]?.findIndex(({ text }) => text === wanted) ?? -1];
    if (!box) throw new Error(`"${wanted}" isn't on the invoice.`);
    return { ...box, pageIndex };
  };
  const api = new DataApi();
  const invoice = api.createDocument({ name: "Invoice", locale: "en-US", fields });
  const number = invoice.getField("Number");
  // Locations are handed over in tenths of a millimeter: the number's left edge at pixel 920
  // becomes about 1558.
  const { left, top, width, height } = inTenthsOfMm(find("R-20417"));
  if (number) number.value = "R-20417";
  number?.setLocation(0, left, top, width, height);
  invoice.getTable("Items")?.addRow();
  invoice.getTable("Items")?.addRow();
  for (const { page } of printed) Object.assign(invoice.addPage(), page);
  const [input] = api.convertToTC([invoice]) as [WidgetDocumentInput];
  Object.assign(input.docType.fields[2]?.uiControlInfo ?? {}, { multiLine: true });
  return { input, find };
}

/** The same pages as a claim, whose address and check box are filled from what extraction found. */
export function createClaim({ input, find }: Invoice): WidgetDocumentInput {
  // Without a box, the value itself is looked up on the invoice, so it must be printed there
  // exactly. The page is fixed at 0, where the claim's texts lie.
  const item = (name: string, value: string, box = find(value)) => ({
    name,
    value,
    pageId: 0,
    location: inTenthsOfMm(box),
  });
  // Encloses the recipient's three lines, which start at 230, 264 and 298 pixels.
  const block = { left: 110, top: 220, width: 260, height: 110, pageIndex: 0 };
  const address = [item("RuoAddressBlock", "", block), item("Category", "", block)];
  // The keys name both the nodes of `uimData` and the fields of `docType`, which keeps the two
  // lists in step.
  const subtypes = {
    Insurer_Name: "RuoAddressBlock",
    Insurer_City: "RuoAddressBlock",
    Approved: "RuoCheckboxSingle",
  };
  return {
    ...input,
    uimData: {
      nodeList: Object.entries(subtypes).map(([name, subtype]) => ({ name, subtype, data: [{ value: "" }] })),
      batchExtractDataInfo: [
        {
          subType: "RuoAddressBlock",
          extractFieldDataInfo: [...address, item("Name", "Northwind Insurance"), item("City", "Portland")],
        },
        { subType: "RuoCheckbox", extractFieldDataInfo: [item("Box", "[x]")] },
      ],
    },
    docType: {
      name: "Claim",
      fields: Object.keys(subtypes).map((name) => ({
        name,
        internalId: name,
        isReadOnly: false,
        ...(name === "Approved" && { uiControlInfo: { controlType: "CheckBox", choices: ["No", "Yes"] } }),
      })),
    },
  };
}

/**
 * An inch has 254 tenths of a millimeter, so 150 pixels become 254.
 */
export function inTenthsOfMm({ left, top, width, height }: Rectangle): Rectangle {
  const scale = (length: number) => (length * 254) / resolution;
  return { left: scale(left), top: scale(top), width: scale(width), height: scale(height) };
}
