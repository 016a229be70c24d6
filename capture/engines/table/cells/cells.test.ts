/*
 * Pins down how cells and rows of a table behave, from reading a value up to merging rows across a
 * page break. The first group feeds plain strings to the parsers; the others place cells by left,
 * top, width and height and check what is derived from them. All tests share one set of default
 * parameters, so the cost test changes a fresh set instead.
 */
import { describe, expect, it } from "vitest";
import { ColumnDescription } from "../columns/column-description.ts";
import { TableParams } from "../params.ts";
import { cellAt, lineAt, storeOf, typed } from "../testing/pages.ts";
import { cellInZone } from "./construct-cell.ts";
import { type CostComponents, TableCellCosts } from "./costs.ts";
import { TableLine } from "./line.ts";
import { ParseDateString, ParseDecimalString } from "./values.ts";

const params = new TableParams();
const following = new ColumnDescription("b", "Generic", true);

describe("values", () => {
  // A lone point is the decimal sign, so "1.234" stays as it is; where both signs occur, the last
  // one is, and the other is dropped.
  it.each([
    ["1,234.56", "1234.56"],
    ["1.234,56", "1234.56"],
    ["1.234", "1.234"],
    ["12.", "12.0"],
    [".5", "0.5"],
    ["(12.50)", "12.50"],
    ["12.50 EUR", "12.50"],
    ["S12", "12"],
    ["5%", "5"],
    ["12AB", "12"],
    ["-12", "-12"],
    ["12-", "12-"],
    ["1'234.50", "1234.50"],
    ["1 234", "1234"],
    ["1O,5l", "10.51"],
    ["12\u066b5", "12.5"],
    ["3\u2009825,21", "3825.21"],
  ])("reads %j as %s", (text, decimal) => {
    expect(ParseDecimalString(text)).toBe(decimal);
  });

  it.each(["", "12 kg", "1..2", "%", "$€", "12ab", "1\t2", "1-2", "lO", "-", "1".repeat(21)])(
    "reads no number in %j",
    (text) => {
      expect(ParseDecimalString(text)).toBeUndefined();
    },
  );

  it("reads a date by its locale, also with stray blanks", () => {
    // The blank inside "0 1" is dropped, and a day that the month lacks gives nothing instead of
    // rolling over into March.
    expect(["2.1.2025", "02. 0 1.2025", "30.2.2025"].map((text) => ParseDateString(text, "de-DE"))).toEqual([
      "20250102",
      "20250102",
      undefined,
    ]);
  });
});

describe("cells", () => {
  it("applies a column's cut rule before it reads the number", () => {
    // This rule drops three of the seven characters, "No:", so both the cut text and the cut zone
    // begin at the fourth.
    const column = Object.assign(new ColumnDescription("a", "Amount"), {
      Cut: { Work: () => ({ start: 3, end: 0 }) },
    });
    const page = storeOf(typed("No:12,5"));
    expect(cellInZone(page, page.Zone, column, false, params)).toMatchObject({
      ValueCut: "12,5",
      ZoneCut: { Left: 160 },
      NormalizedValueInside: "12.5",
    });
  });

  // Equal values excuse up to two differing edges, unequal ones none. In the fourth case all four
  // edges differ; the fifth passes because its column is normalizable and 1.5 equals 1.50 as a
  // number.
  it.each([
    ["0 0 100 30", "y", "Generic", true],
    ["0 0 150 30", "y", "Generic", false],
    ["0 0 150 30", "1.50", "Generic", true],
    ["50 15 100 40", "1.50", "Generic", false],
    ["50 15 100 40", "1.5", "Amount", true],
    ["200 0 100 30", "1.50", "Amount", false],
  ] as const)(
    "takes %s with %j in a column of type %s as identical: %s",
    (zone, value, type, isIdentical) => {
      const column = new ColumnDescription("a", type);
      expect(cellAt("0 0 100 30", column, "1.50").IsIdenticalWith(cellAt(zone, column, value), params)).toBe(
        isIdentical,
      );
    },
  );

  // With factor 2, costs of 4 count as 8 and beat 10, while 6 counts as 12 and leaves the order
  // open, hence 0 and not 1. A normalizable cut cell is spared the factor, so 9 wins even with the
  // largest one.
  it.each([
    [2, 4, undefined, -1],
    [2, 6, undefined, 0],
    [Number.MAX_VALUE, 1, undefined, 0],
    [Number.MAX_VALUE, 9, true, -1],
    [2, 11, true, 0],
  ])(
    "with a cut factor of %d, compares cut costs of %d (normalizable: %s) with 10 as %i",
    (CellCutFactor, Costs, isNormalizable, order) => {
      const costs = (isCut: boolean, normalizable?: boolean) =>
        new TableCellCosts(isCut, normalizable, {} as CostComponents);
      const [cut, whole] = [
        Object.assign(costs(true, isNormalizable), { Costs }),
        Object.assign(costs(false), { Costs: 10 }),
      ];
      expect(cut.CompareToSecure(whole, Object.assign(new TableParams(), { CellCutFactor }))).toBe(order);
    },
  );
});

describe("rows", () => {
  // Built anew for each use, because DeleteNthCell changes the row in place.
  const broken = () => new TableLine([cellAt("0 900 50 30"), cellAt("100 20 50 30", following)], 3);

  it("bounds a broken row on both its pages, and moves it on when its first page empties", () => {
    const line = broken();
    expect(line).toMatchObject({
      Top: 900,
      BottomOfFirstCell: 930,
      TopOfLastCell: 20,
      Bottom: 50,
      LastPageNumber: 4,
    });
    expect(line.Reduce([following])).toMatchObject({ PageNumber: 4, WithPageBreak: false, NumCells: 1 });
    line.DeleteNthCell(0);
    expect(line).toMatchObject({ PageNumber: 4, WithPageBreak: false });
  });

  it("merges rows of neighboring pages only", () => {
    const merged = TableLine.Merge(lineAt("100 0 50 30", { PageNumber: 1 }), lineAt("0 900 50 30"));
    expect(merged?.GetColumnDescriptions()).toMatchObject([
      { Shared: true, OnFollowingPage: false },
      { Shared: false, OnFollowingPage: true },
    ]);
    // The broken row already covers pages 3 and 4, so page 2 would make it span three.
    expect(TableLine.Merge(broken(), lineAt("0 0 9 9", { PageNumber: 2 }))).toBeUndefined();
  });

  it("overlaps when rows interleave or cells intersect, but not by shared cells", () => {
    const tall = new TableLine([cellAt("0 0 50 30"), cellAt("100 100 50 30")], 0);
    const shared = new TableLine(
      [cellAt("0 0 50 30", new ColumnDescription("a", "Generic", false, true))],
      0,
    );
    // In order: between the tall row's cells, on its first cell, just touching its lower edge at
    // 130, and on the first cell but shared.
    const others = [lineAt("300 50 50 30"), lineAt("0 0 50 30"), lineAt("100 130 50 30"), shared];
    expect(others.map((other) => tall.OverlapsWith(other, params))).toEqual([true, true, false, false]);
  });
});
