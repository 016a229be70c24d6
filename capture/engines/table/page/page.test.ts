/*
 * Checks page geometry on small built pages, from words to rows. Pages made by `storeOf` show how
 * gaps turn into blanks, tabs or line breaks, how zones are measured and widened, and how words
 * are clipped. Hand-made cells, separators and rows then exercise subdivision, merging and footer
 * filtering without a page. The default settings are shared by the tests, so a test that needs
 * another value assigns it to a fresh `TableParams`.
 */
import { describe, expect, it } from "vitest";
import { at } from "../arithmetic.ts";
import { ConstructExpandedCell, cellInZone } from "../cells/construct-cell.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { TableParams } from "../params.ts";
import { storeOf, typed } from "../testing/pages.ts";
import { FilterFooterLines } from "../top-down/top-down.ts";
import { GraphicalCell, GraphicalLine } from "./graphical-cell.ts";
import { Rectangle } from "./rectangle.ts";
import { MergeSeparators, SeparatorLine } from "./separator-line.ts";
import { Subdivide } from "./whitespace.ts";

const params = new TableParams();
const zone = Rectangle.ReadZone;
const column = new ColumnDescription("a");
/**
 * The first word ends at x = 40, so `gap` is exactly the blank between the two. `top` lowers the
 * second word only.
 */
const twoWords = (gap: number, top = 0) =>
  storeOf([
    { text: "a", left: 0, top: 0, width: 40, height: 30 },
    { text: "b", left: 40 + gap, top, width: 40, height: 30 },
  ]);

describe("the words of a page", () => {
  it.each([
    [params.ShortlineGap, 0, "a b"],
    [params.ShortlineGap + 1, 0, "a\tb"],
    [0, 40, "a\nb"],
  ])("joins words %i apart and %i lower as %j", (gap, top, text) => {
    const page = twoWords(gap, top);
    expect(cellInZone(page, page.Zone, column, false, params).Value).toBe(text);
    // The characters of a zone carry the line break too, but show the tab between short lines as a
    // blank.
    expect(
      page
        .GetCharsInZone(page.Zone)
        .map(({ Value }) => Value)
        .join(""),
    ).toBe(text.replace("\t", " "));
  });

  // The default maximum of 120 caps the gap of 500, and a gap of 1 gives that maximum as well.
  it.each([
    [1, params.WhitespaceMax],
    [2, 2],
    [500, params.WhitespaceMax],
  ])("measures a gap of %i as %i", (gap, white) => {
    expect(twoWords(gap).GetWhiteRight(zone("0 0 40 30"))).toBe(white);
    expect(twoWords(gap).GetWhiteLeft(zone(`${40 + gap} 0 40 30`))).toBe(white);
  });

  it("widens a zone only over gaps below the short-line gap", () => {
    const widths = [-1, 0].map(
      (more) =>
        twoWords(params.ShortlineGap + more).ExpandHorizontallyUntilGaps([zone("0 0 40 30")])[0]?.Width,
    );
    // A gap of 35 is crossed, giving 40 + 35 + 40 = 115, while one of exactly 36 stops the zone at
    // its own 40.
    expect(widths).toEqual([115, 40]);
  });

  it("clips a word by its characters", () => {
    const word = at(storeOf(typed("abcd")).Geowords, 0);
    // `toBe` demands the same object: a zone that cuts only 5 units off the first letter returns
    // the word itself, not a copy.
    expect(word.Intersect(zone("105 0 500 500"))).toBe(word);
    expect(word.Intersect(zone("125 0 500 500")).Value).toBe("bcd");
    expect(word.Intersect(zone("180 0 500 500")).Zone.IsEmpty).toBe(true);
    expect(word.RemoveChar(at(word.Chars, 3))).toMatchObject({ Value: "abc", Zone: { Width: 60 } });
  });

  it("expands a zone inside a word to that word", () => {
    expect(
      ConstructExpandedCell(storeOf(typed("abcd ef")), zone("110 105 30 20"), column, params).Value,
    ).toBe("abcd");
  });

  it("finds nothing without a grid", () => {
    const page = storeOf(typed("a b"), Object.assign(new TableParams(), { GridSize: 0 }));
    expect(page.GetGeowordCandidates(page.Zone)).toEqual([]);
  });
});

describe("white space", () => {
  it("cuts a zone with one empty quarter into three pieces", () => {
    const words = ["0 0 100 30", "200 0 100 30", "0 70 100 30"].map(zone);
    const pieces = Subdivide(new GraphicalCell(zone("0 0 300 100"), words), params);
    // The rows 30 to 70 and the columns 100 to 200 are free, so the cuts fall at y = 50 and x =
    // 150. The lower right piece holds no word and is dropped.
    expect(pieces.map((piece) => piece.Zone)).toEqual(
      ["0 0 150 50", "150 0 150 50", "0 50 150 50"].map(zone),
    );
    expect(pieces.map((piece) => piece.GetInnerZone())).toEqual(words);
    // Outer edges keep the root's depth 0, and cut edges get one more.
    expect(pieces[0]).toMatchObject({ DepthLeft: 0, DepthRight: 1, DepthTop: 0, DepthBottom: 1 });
  });

  it("merges separators up to one unit apart, and tells crossing from touching", () => {
    const merged = MergeSeparators(
      [
        [92, 99, 0],
        [51, 90, 1],
        [10, 50, 2],
      ].map(([begin = 0, end = 0, depth = 0]) => new SeparatorLine(false, 55, begin, end, depth)),
    );
    // 51 directly follows 50, so these two join and keep the smaller depth 1. 92 lies two units
    // after 90 and stays apart.
    expect(merged.map((line) => `${line} ${line.Depth}`)).toEqual(["h55 10-90 1", "h55 92-99 0"]);
    expect([10, 11].map((x) => merged[0]?.Crosses(new SeparatorLine(true, x, 0, 100, 0)))).toEqual([
      false,
      true,
    ]);
  });

  it.each([
    [1.5, false, 2],
    [1.2, false, 0],
    [1.2, true, 1],
  ])(
    "with a footer tolerance of %d and a first row confirmed %s, keeps %i rows",
    (TopDownFooterTolerance, confirmed, count) => {
      const row = (margin: number, isConfirmed: boolean) =>
        new GraphicalLine(
          [0, 50].map(
            (left) => new GraphicalCell(zone(`${left} 0 50 50`), [zone(`${left} 0 50 50`).Inflate(-margin)]),
          ),
          isConfirmed,
        );
      // Margins of 2 and 4 have a mean of 3, and 4 / 3 is about 1.33, between the two tolerances.
      // At 1.2 the first row goes too unless it is confirmed.
      expect(
        FilterFooterLines(
          [row(2, confirmed), row(4, false)],
          Object.assign(new TableParams(), { TopDownFooterTolerance }),
        ),
      ).toHaveLength(count);
    },
  );
});
