/*
 * Checks table completion, extraction with trained models and the reading of parameter texts on
 * small pages typed as lines of characters. A typical test picks the cells of one or two rows from
 * such a page, marks them as the user's rows, and compares the text of the rows that the
 * completion adds. Character positions in the typed lines become coordinates, so spaces in the
 * page data are part of each test. The extraction tests first train a model on completed rows and
 * then run it without any confirmed row.
 */
import { describe, expect, it } from "vitest";
import {
  AlgorithmEnum,
  ColumnDescription,
  CompletionMemory,
  ComputeModel,
  Extract,
  FulltextContainerSimple,
  TableAutoCompletion,
  TableAutoCompletionJS,
  TableLine,
  TableParams,
} from "./index.ts";
import { generateDetailedInvoice } from "./testing/detailed-invoices.ts";
import { hostilePages } from "./testing/hostile-pages.ts";
import { generateInvoice } from "./testing/invoices.ts";
import { picked, pickedRow, typed } from "./testing/pages.ts";
import { scoreAll } from "./testing/scoring.ts";

const names = ["text", "quantity", "price", "amount"];
const invoice = [
  "Description          Qty     Price     Amount",
  "Copy paper             2      4.50       9.00",
  "Toner                  1     61.00      61.00",
  "Cable, gray and long  12  1 203.10  14 437.20",
  "with two plugs",
  "Subtotal                            14 507.20",
  "Delivery                      8.00       8.00",
  "Stapler                3      7.00      21.00",
  "",
  "Total                               14 536.20",
];
/**
 * A row prints as its present cells joined by bars. Delivery has no quantity and so shows three
 * parts, while the cable's text keeps the line break between its two printed lines.
 */
const otherRows = [
  "Cable, gray and long\nwith two plugs | 12 | 1 203.10 | 14 437.20",
  "Delivery | 8.00 | 8.00",
  "Stapler | 3 | 7.00 | 21.00",
];
/**
 * Index 0 is the heading, so the rows are 1 and 2. Each call builds new rows, which matters
 * because a completion changes those it gets: it shrinks their cells, sets `Confirmed` and writes
 * `CreatorModelId`.
 */
const firstTwo = (columns: Parameters<typeof pickedRow>[2] = names) =>
  [1, 2].map((row) => pickedRow(invoice, row, columns));
const paramsWith = (changes: Partial<TableParams>) => Object.assign(new TableParams(), changes);
/**
 * Given rows come back with `Confirmed` set, so filtering on it leaves just what the completion
 * found.
 */
const added = (lines: TableLine[]) => lines.filter((line) => !line.Confirmed).map(String);
const containerOf = (lines: string[], params = new TableParams()) =>
  new FulltextContainerSimple([typed(...lines)], undefined, params);

describe("completing a table", () => {
  // Global is accepted here because confirmed rows are present; a completion then searches the
  // traditional way. Without them the same setting throws, as a later test expects.
  it.each(["Traditional", "TopDown", "Global", "Both"] as const)(
    "finds the other rows and no sums with the algorithm %s",
    (name) => {
      const lines = TableAutoCompletionJS(
        firstTwo(),
        [typed(...invoice)],
        paramsWith({ Algorithm: AlgorithmEnum[name] }),
      );
      expect(lines.map(String)).toEqual([
        "Copy paper | 2 | 4.50 | 9.00",
        "Toner | 1 | 61.00 | 61.00",
        ...otherRows,
      ]);
      expect(lines.map((line) => line.Confirmed)).toEqual([true, true, false, false, false]);
      expect(lines[0]?.Cells[0]?.Zone).toMatchObject({ Left: 100, Top: 150, Width: 200, Height: 32 });
      expect(lines[4]?.Cells[3]).toMatchObject({ Name: "amount", Zone: { Left: 900, Top: 450, Width: 100 } });
    },
  );

  it("goes on over an empty page, past a repeated header, and beyond x = 5000", () => {
    // 300 leading spaces at 20 units each shift the table by 6000, which puts even its first
    // column beyond 5000.
    const wide = invoice.map((line) => " ".repeat(300) + line);
    const lines = TableAutoCompletionJS(
      [pickedRow(wide, 1, names)],
      [typed(...wide.slice(0, 2)), [], typed(...wide)],
    );
    // Page 0 gives the confirmed row, page 1 is empty, and page 2 prints the whole invoice again.
    // Copy paper and Toner are therefore found there as new rows, and the next check skips these
    // two.
    expect(lines.map((line) => line.PageNumber)).toEqual([0, 2, 2, 2, 2, 2]);
    expect(added(lines).slice(2)).toEqual(otherRows);
  });

  it("completes generated invoices", () => {
    const { right, noRows } = scoreAll(
      Array.from({ length: 40 }, (_, index) => generateInvoice(2000 + index)),
    );
    expect(right).toBeGreaterThan(95);
    expect(noRows).toBeLessThan(2);
  });

  it.each(["full", "first", "numbers", "few"] as const)(
    "completes invoices with details and further tables: %s",
    (capture) => {
      const invoices = Array.from({ length: 25 }, (_, index) =>
        generateDetailedInvoice(2000 + index, capture),
      );
      const { right, noRows } = scoreAll(invoices);
      expect(right).toBeGreaterThan(90);
      expect(noRows).toBeLessThan(2);
    },
  );

  // The completion scales a copy of the parameters to the text height, so the caller's object must
  // still equal a fresh one. With no rows there is nothing to train on and the given list comes
  // back, here empty.
  it("leaves the parameters unchanged, and returns nothing without confirmed rows", () => {
    const params = new TableParams();
    TableAutoCompletionJS(firstTwo().slice(0, 1), [typed(...invoice)], params);
    expect(params).toEqual(new TableParams());
    expect(TableAutoCompletionJS([], [typed(...invoice)], params)).toEqual([]);
    expect(added(TableAutoCompletionJS(firstTwo(), [[]], params))).toEqual([]);
  });

  it.each(Object.entries(hostilePages()))("answers: %s", (_, { lines, pages }) => {
    expect(TableAutoCompletionJS(lines, pages).length).toBeGreaterThan(2);
  });

  it("cuts a ruling off an amount", () => {
    const page = ["Nuts     12.50", "Bolts    13.75", "Rings   [14.00"];
    const columns = ["text", new ColumnDescription("amount", "Amount")];
    const lines = TableAutoCompletionJS(
      [0, 1].map((row) => pickedRow(page, row, columns)),
      [typed(...page)],
    );
    expect(lines[2]?.Cells[1]).toMatchObject({ Value: "14.00", IsCut: true, NormalizedValueInside: "14.00" });
  });

  it("leaves a text the number at its end, though another column's number follows closely", () => {
    const page = ["Tiles             24", "Machine parts    112", "Paint of class 3 640"];
    // Widening the 3 to the left by 12 leaves a gap of 8 to "class" but still 20 to 640. The digit
    // thus stands closer to its text, although "3 640" could also be read as one number with a
    // space between its thousands.
    const words = typed(...page).map((word) =>
      word.text === "3" ? { ...word, left: word.left - 12, width: word.width + 12 } : word,
    );
    const columns = ["text", new ColumnDescription("packages", "Number")];
    const lines = TableAutoCompletionJS([pickedRow(page, 0, columns)], [words]);
    expect(added(lines)).toEqual(["Machine parts | 112", "Paint of class 3 | 640"]);
  });

  // The balance ends at character 27, left of the amounts, which start at 31 or later. It lies
  // beneath the text column instead, where it could be taken for a second line of "Account fees".
  it("leaves the balance below a statement's last text out of it", () => {
    const page = [
      "01 July  Rent and heating      -1850.00",
      "03 July  Donation                250.00",
      "07 July  Office supplies         -84.95",
      "31 July  Account fees            -12.90",
      "New balance        10845.25",
    ];
    const columns = ["day", "text", new ColumnDescription("amount", "Amount")];
    const lines = TableAutoCompletionJS(
      [0, 1].map((row) => pickedRow(page, row, columns)),
      [typed(...page)],
    );
    expect(added(lines)).toEqual(["07 July | Office supplies | -84.95", "31 July | Account fees | -12.90"]);
  });

  // Both confirmed rows pass over the line below them, and that choice carries over to Rings. In
  // the invoice above no confirmed row leaves out such a line, so there the cable keeps its second
  // one.
  it("keeps to the first line of a text when the user did", () => {
    const page = ["Nuts     12.50", "of steel", "Bolts    13.75", "of brass", "Rings    14.00", "of rubber"];
    const lines = TableAutoCompletionJS(
      [0, 2].map((row) => pickedRow(page, row, ["text", "amount"])),
      [typed(...page)],
    );
    expect(added(lines)).toEqual(["Rings | 14.00"]);
  });

  // The sums decide what counts as a row. 12.50 + 13.75 + 73.75 makes the net 100.00, so that
  // freight belongs to the table; 12.50 + 13.75 + 10.00 makes 36.25, so the 5.00 beside "of brass"
  // doesn't. A dash adds nothing to 40.25. With two columns, "Net 55.00" has the same shape as a
  // row, and 10 + 20 + 30 - 5 = 55 gives it away.
  it.each([
    [
      "a flat fee between rows, but no subtotal",
      ["Nuts     2   12.50", "Bolts    4   13.75", "Freight       5.00", "Pins     1   10.00"],
      ["Parts        41.25", "Rings    7   14.00"],
      ["Freight | 5.00", "Pins | 1 | 10.00", "Rings | 7 | 14.00"],
    ],
    [
      "a last flat fee that the sum counts, but no tax",
      ["Nuts     2   12.50", "Bolts    4   13.75", "Freight      73.75"],
      ["Net         100.00", "Tax          19.00", "Total       119.00"],
      ["Freight | 73.75"],
    ],
    [
      "no detail that the sum leaves out",
      ["Nuts     2   12.50", "Bolts    4   13.75", "of brass      5.00", "Pins     1   10.00"],
      ["Total        36.25"],
      ["Pins | 1 | 10.00"],
    ],
    [
      "a row with a dash for its amount",
      ["Nuts     2   12.50", "Bolts    4   13.75", "Pins     1       -", "Rings    7   14.00"],
      ["Total        40.25"],
      ["Pins | 1 | -", "Rings | 7 | 14.00"],
    ],
    [
      "no sums under two columns",
      ["Nuts     10.00", "Bolts    20.00", "Pins     30.00", "Refund   -5.00"],
      ["Net      55.00", "Tax      11.00", "Total    66.00"],
      ["Pins | 30.00", "Refund | -5.00"],
    ],
  ])("finds %s", (_, rows, closing, expected) => {
    const page = [...rows, ...closing];
    // A quantity of 2 in the first row marks the pages with three columns. A new case needs that
    // quantity, or it is read as text and amount alone.
    const columns = page[0]?.includes(" 2 ") ? ["text", "quantity", "amount"] : ["text", "amount"];
    const confirmed = [0, 1].map((row) => pickedRow(page, row, columns));
    expect(added(TableAutoCompletionJS(confirmed, [typed(...page)]))).toEqual(expected);
  });

  // The lower lines also hold four values, but their arithmetic differs: in a row 15 × 12.00 =
  // 180.00, whereas below 200.00 - 5.00 = 195.00 and the last value is a tax on that.
  it("finds no taxes that stand in the rows' own columns", () => {
    const page = [
      "Cream        10   2.00    20.00",
      "Sugar        50   1.45    72.50",
      "Beer         15  12.00   180.00",
      "",
      "200.00    -5.00  195.00   37.05",
      "119.00    -2.00  117.00    8.19",
    ];
    const confirmed = [0, 1].map((row) => pickedRow(page, row, names));
    expect(added(TableAutoCompletionJS(confirmed, [typed(...page)]))).toEqual(["Beer | 15 | 12.00 | 180.00"]);
  });

  it.each([
    {
      finds: "the first lines of texts, if the user took only those",
      page: [
        "Lawn green         3    12.00",
        "from Wales",
        "Steak              5    27.50",
        "frozen",
        "Water medium      20   109.80",
        "12 x 1 l",
        "Deposit           20    55.40",
      ],
      confirmed: [
        [0, "Lawn green", "3", "12.00"],
        [2, "Steak", "5", "27.50"],
      ],
      expected: ["Water medium | 20 | 109.80", "Deposit | 20 | 55.40"],
    },
    {
      finds: "right-aligned texts from their first words on",
      page: [
        "                EQ, 30 TB     3     12.00",
        "        address, server B     5     27.50",
        "additional address, server   20    109.80",
        "                 A4 paper     7      5.40",
      ],
      confirmed: [
        [0, "EQ, 30 TB", "3 ", "12.00"],
        [1, "address, server B", "5", "27.50"],
      ],
      expected: ["additional address, server | 20 | 109.80", "A4 paper | 7 | 5.40"],
    },
    {
      finds: "texts without the dots that lead to their amounts",
      page: [
        "Nuts ............ 2    12.50",
        "Long bolts ...... 4    13.75",
        "Rings of rubber . 5    14.00",
        "Pins . . . . . .  1    10.00",
      ],
      confirmed: [
        [0, "Nuts", "2", "12.50"],
        [1, "Long bolts", "4", "13.75"],
      ],
      expected: ["Rings of rubber | 5 | 14.00", "Pins | 1 | 10.00"],
    },
    {
      finds: "no taxes behind headings of their own",
      page: [
        "Cream 100ml       10    20.00",
        "Sugar extra       50    72.50",
        "Beer 20/0500      15   180.00",
        "",
        "Goods       Discount      Tax",
        "200.00         -5.00    37.05",
        "119.00         -2.00     8.19",
        "Sum of rows            272.50",
      ],
      confirmed: [
        [0, "Cream 100ml", "10 ", "20.00"],
        [1, "Sugar extra", "50", "72.50"],
      ],
      expected: ["Beer 20/0500 | 15 | 180.00"],
    },
    {
      finds: "no discounts, whose entries stand elsewhere, and no rates among amounts",
      page: [
        "Cream 100ml       10      2.00   20.00",
        "Sugar extra       50      1.45   72.50",
        "Beer 20/0500      15     12.00  180.00",
        "Parts of it      250               19",
        "",
        "Loyalty      2   272.50    19 %  -5.45",
        "Shipping     1   272.50    19 %   2.73",
        "Total                            269.78",
      ],
      confirmed: [
        [0, "Cream 100ml", "10 ", "20.00"],
        [1, "Sugar extra", "50", "72.50"],
      ],
      expected: ["Beer 20/0500 | 15 | 180.00"],
    },
    {
      finds: "quantities without what stands beside them",
      page: [
        "Nuts          2 pcs   19 % VAT   12.50",
        "Bolts     10000 pcs 19 % VAT     13.75",
        "Pins           28 h 19 % VAT     10.00",
        "Rings        3500 g   7 % VAT     9.00",
      ],
      confirmed: [
        [0, "Nuts", "2", "12.50"],
        [1, "Bolts", "10000", "13.75"],
      ],
      expected: ["Pins | 28 | 10.00", "Rings | 3500 | 9.00"],
    },
  ])("finds $finds", ({ page, confirmed, expected }) => {
    const columns = [
      "text",
      new ColumnDescription("quantity", "Number"),
      new ColumnDescription("amount", "Amount"),
    ];
    const lines = confirmed.map(([row, ...texts]) => {
      // The first match in the line gives the cell's position, so some texts carry a trailing
      // space: "10 " skips the 10 in "100ml", and "3 " skips the one in "30 TB". The space is
      // trimmed off before the cell is picked.
      const start = (text: string) => page[Number(row)]?.indexOf(text);
      const cells = texts
        .map(String)
        .map((text, index) => picked(page, Number(row), text.trim(), columns[index] ?? "", start(text)));
      return new TableLine(cells, 0);
    });
    expect(added(TableAutoCompletionJS(lines, [typed(...page)]))).toEqual(expected);
  });

  it("learns a found row that the user deleted as a false one", () => {
    const memory = new CompletionMemory();
    const pages = [typed(...invoice)];
    // Drops Delivery, which stands above the kept Stapler. The position matters: found rows below
    // the last training example aren't compared with the user's rows, so deleting the last one
    // would teach nothing.
    const kept = TableAutoCompletionJS(firstTwo(), pages, undefined, memory).toSpliced(3, 1);
    TableAutoCompletionJS(kept, pages, undefined, memory);
    expect(memory.CurrentTACModels.map((model) => model.Negative.NumTrainedRows)).toEqual([1]);
    // Fresh rows name no model, which makes the completion treat them as a new document and empty
    // the memory. Just the two new rows are then counted, without the earlier false one.
    TableAutoCompletionJS(firstTwo(), pages, undefined, memory);
    expect(memory.CurrentTACModels.map((model) => model.NumAllTrainedRows)).toEqual([2]);
  });

  it("repeats a shared cell in each row of its group", () => {
    const page = [
      "ORD-1001",
      "           Nuts    2   12.50",
      "           Bolts   4   13.75",
      "           Pins    1   10.00",
      "ORD-1002",
      "           Rings   7   14.00",
    ];
    const row = (index: number) =>
      new TableLine(
        [
          picked(page, 0, "ORD-1001", "order"),
          ...pickedRow(page, index, ["text", "quantity", "amount"]).Cells,
        ],
        0,
      );
    // Pins follows the last confirmed row, so the heading ORD-1001 has to be carried over from the
    // confirmed rows. ORD-1002 must then replace it for Rings.
    expect(added(TableAutoCompletionJS([row(1), row(2)], [typed(...page)]))).toEqual([
      "ORD-1001 | Pins | 1 | 10.00",
      "ORD-1002 | Rings | 7 | 14.00",
    ]);
  });

  it("finds rows that are broken over a page end", () => {
    const pages = [
      ["", "", "1001   Nuts"],
      ["                12.50", "", "1002   Bolts"],
      ["                13.75"],
    ];
    const [first = [], second = []] = pages;
    const amount = picked(second, 0, "12.50", new ColumnDescription("amount", "Amount", true));
    const row = new TableLine([...pickedRow(first, 2, ["code", "text"]).Cells, amount], 0);
    const lines = TableAutoCompletionJS(
      [row],
      pages.map((page) => typed(...page)),
    );
    expect(added(lines)).toEqual(["1002 | Bolts | 13.75"]);
    // The row starts on page 1 and its amount stands on page 2, so the page has to be asked for
    // cell by cell.
    expect(lines[1]?.presentCells.map((cell) => lines[1]?.GetCellPageNumber(cell))).toEqual([1, 1, 2]);
  });

  it("adds each row's whole text, and the columns found in it by pattern", () => {
    const plugs = Object.assign(new ColumnDescription("plugs"), { RegExpReplacement: "$1" });
    plugs.SearchByRegExp("with (\\w+) plugs");
    const params = paramsWith({ CreateItemText: "item" });
    // This entry takes configured columns, which `TableAutoCompletionJS` always passes as an empty
    // list. Rows without a match still get a pattern cell, with an empty value; the cable's second
    // line yields "two".
    const lines = TableAutoCompletion(firstTwo(), containerOf(invoice), params, [plugs]);
    expect(lines.map((line) => line.RegexpCells[0]?.Value)).toEqual(["", "", "two", "", ""]);
    expect(lines[3]?.Cells.at(-1)).toMatchObject({
      Name: "item",
      Value: "Delivery 8.00 8.00",
      Zone: { Left: 0, Height: 50 },
    });
  });
});

describe("extracting with a trained model", () => {
  const params = new TableParams();
  // The completion serves to fit the two picked rows to their text and confirm them; the slice
  // drops the rows it found, so the model learns from two examples.
  const train = () =>
    ComputeModel(
      TableAutoCompletionJS(firstTwo(), [typed(...invoice)]).slice(0, 2),
      containerOf(invoice),
      params,
    ) ?? [];

  it.each(["Traditional", "TopDown"] as const)(
    "finds the rows of a whole document with the algorithm %s",
    (name) => {
      const lines = Extract(
        containerOf(invoice),
        [train()].flat(),
        paramsWith({ Algorithm: AlgorithmEnum[name] }),
      );
      expect(lines.map(String)).toHaveLength(5);
      expect(String(lines[0])).toBe("Copy paper | 2 | 4.50 | 9.00");
    },
  );

  it("takes only the caller's cells when told to", () => {
    // The boxes reach from 440 to 490 and so frame the Stapler line, whose text starts at 450. The
    // model would match five rows, but the others have no box.
    const cells = [0, 420, 500, 720].map((left, index) => ({
      left: 90 + left,
      top: 440,
      width: [400, 60, 200, 200][index] ?? 0,
      height: 50,
    }));
    const container = new FulltextContainerSimple([typed(...invoice)], [cells], params);
    expect(Extract(container, [train()].flat(), paramsWith({ UseExternalCells: true })).map(String)).toEqual([
      otherRows[2],
    ]);
  });

  it("refuses an algorithm that only trains", () => {
    expect(() => Extract(containerOf(invoice), [], paramsWith({ Algorithm: AlgorithmEnum.Global }))).toThrow(
      RangeError,
    );
  });
});

describe("a parameter text", () => {
  it("holds values to their range, and lets later lines win", () => {
    // Fields are name, value, minimum and maximum, split by tabs. 500 is held to 200 and replaces
    // the earlier 1. Where the minimum 9 exceeds the maximum 7, the maximum wins. Parameters not
    // named keep their defaults.
    const params = TableParams.FromText(
      "GridSize\t1\t0\t9\nGridSize\t500\t0\t200\nMaxExpansion\t2.5\t1\t3\r\nKeepNBest\t5\t9\t7\n",
    );
    expect(params).toMatchObject({ GridSize: 200, MaxExpansion: 2.5, KeepNBest: 7, CellCutFactor: 2 });
  });

  // Names must match exactly, including case. An empty line at the start is refused, though a line
  // break at the end is accepted above, and a decimal comma is a syntax error instead of a range
  // error.
  it.each([
    ["GridSize\t1\t2", RangeError],
    ["gridSize\t1\t0\t2", RangeError],
    ["clone\t1\t0\t2", RangeError],
    ["\nGridSize\t1\t0\t2", RangeError],
    ["GridSize\t1,5\t0\t2", SyntaxError],
  ])("refuses %j", (text, error) => {
    expect(() => TableParams.FromText(text)).toThrow(error);
  });
});
