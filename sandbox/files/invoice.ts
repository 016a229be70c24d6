import { bar, write } from "./pdf-content.ts";

/** An invoice that the insurer receives. */
export interface Invoice {
  /** Name and address, a line each. */
  supplier: string[];
  /** Digits, which are also printed as a barcode. */
  number: string;
  /** As printed. */
  date: string;
  currency: string;
  taxPercent: number;
  items: [description: string, quantity: number, unitPriceInCents: number][];
}

const [LEFT, RIGHT] = [56, 539];
const ROW_HEIGHT = 22;
const ROWS_ON_FIRST_PAGE = 20;

/** Right edges of the numeric columns. */
const COLUMNS = { quantity: 380, price: 460, amount: RIGHT };

/** Code 39 for 0 to 9 and the start and stop sign: bars and gaps in turn, 1 for a wide one. */
const CODE_39 =
  "000110100 100100001 001100001 101100000 000110001 100110000 001110000 000100101 100100100 001100100".split(
    " ",
  );
const CODE_39_END = "010010100";

/** The content of each page: the table runs on to a second page, and the totals follow it. */
export function invoicePages(invoice: Invoice): string[] {
  const { items } = invoice;
  const parts = [items.slice(0, ROWS_ON_FIRST_PAGE), items.slice(ROWS_ON_FIRST_PAGE)].filter(
    (part) => part.length,
  );
  return parts.map((rows, index) => {
    const top = index ? 760 : 560;
    return [
      ...(index ? [] : head(invoice)),
      ...table(rows, index * ROWS_ON_FIRST_PAGE, top),
      ...(index === parts.length - 1 ? totals(invoice, top - (rows.length + 2) * ROW_HEIGHT) : []),
      write("F1", 9, LEFT, 40, `Page ${index + 1} of ${parts.length}`),
    ].join("\n");
  });
}

function head({ supplier: [name = "", ...address], number, date, currency }: Invoice): string[] {
  const recipient = ["Nordwind Insurance", "Claims Department", "Hafenallee 12", "20457 Hamburg"];
  const facts = { "Invoice number:": number, "Invoice date:": date, "Currency:": currency };
  return [
    write("F2", 16, LEFT, 780, name),
    ...address.map((line, index) => write("F1", 10, LEFT, 762 - index * 14, line)),
    ...recipient.map((line, index) => write("F1", 11, LEFT, 690 - index * 15, line)),
    ...barcode(number, 419, 64),
    write("F2", 20, 360, 690, "Invoice"),
    ...Object.entries(facts).flatMap(([label, value], index) => [
      write("F1", 11, 360, 665 - index * 16, label),
      write("F1", 11, 460, 665 - index * 16, value),
    ]),
  ];
}

function table(rows: Invoice["items"], rowsBefore: number, top: number): string[] {
  return [
    write("F2", 11, LEFT, top, "Item"),
    write("F2", 11, 100, top, "Description"),
    write("F2", 11, COLUMNS.quantity - 45, top, "Quantity"),
    write("F2", 11, COLUMNS.price - 50, top, "Unit price"),
    write("F2", 11, COLUMNS.amount - 42, top, "Amount"),
    bar(LEFT, top - 8, RIGHT - LEFT, 0.6),
    ...rows.flatMap(([description, quantity, price], index) => {
      const y = top - (index + 1) * ROW_HEIGHT;
      return [
        write("F1", 11, LEFT, y, String((rowsBefore + index + 1) * 10)),
        write("F1", 11, 100, y, description),
        figure(quantity * 100, COLUMNS.quantity, y),
        figure(price, COLUMNS.price, y),
        figure(quantity * price, COLUMNS.amount, y),
      ];
    }),
  ];
}

function totals({ items, taxPercent }: Invoice, top: number): string[] {
  const net = items.reduce((sum, [, quantity, price]) => sum + Math.round(quantity * price), 0);
  const tax = Math.round((net * taxPercent) / 100);
  const sums = { "Net amount": net, [`VAT ${taxPercent}%`]: tax, "Total due": net + tax };
  return Object.entries(sums).flatMap(([label, cents], index) => [
    write("F2", 11, 360, top - index * 18, label),
    figure(cents, COLUMNS.amount, top - index * 18),
  ]);
}

/** A number with two decimals that ends at `right`. In Helvetica a separator is half as wide as a digit. */
function figure(hundredths: number, right: number, y: number): string {
  const text = (Math.round(hundredths) / 100).toLocaleString("en-US", { minimumFractionDigits: 2 });
  const width = [...text].reduce((sum, character) => sum + (/\d/.test(character) ? 0.556 : 0.278), 0) * 11;
  return write("F1", 11, right - width, y, text);
}

function barcode(digits: string, left: number, bottom: number): string[] {
  const signs = [CODE_39_END, ...[...digits].map((digit) => CODE_39[Number(digit)]), CODE_39_END];
  let x = left;
  return [...signs.join("0")].flatMap((element, index) => {
    const width = element === "1" ? 3.24 : 1.08;
    x += width;
    return index % 2 ? [] : [bar(x - width, bottom, width, 32)];
  });
}
