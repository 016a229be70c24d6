/*
 * Checks the running statistics behind the column models, and how a table model matches rows to
 * its columns. Models and rows are built from strings in which each letter names one column, and
 * nothing is trained, so the results depend on names and order alone. All cells share one box
 * because their place doesn't matter here.
 */
import { describe, expect, it } from "vitest";
import { TableLine } from "../cells/line.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { HistorySize, Keyword, StatisticsNumber } from "../columns/statistics.ts";
import { TableParams } from "../params.ts";
import { cellAt } from "../testing/pages.ts";
import { TableModel } from "./table-model.ts";

const params = new TableParams();
const modelOf = (names: string) =>
  new TableModel(
    [...names].map((name) => new ColumnDescription(name)),
    params,
  );
/**
 * These descriptions are new objects, so a row can match a model only through Equals, not by
 * identity.
 */
const rowOf = (names: string) =>
  new TableLine(
    [...names].map((name) => cellAt("0 0 9 9", new ColumnDescription(name))),
    0,
  );

describe("statistics", () => {
  // The first value also seeds one value above and one below it. A proportional deviation is
  // multiplied by the value, so 0.5 at 4 gives 2, and a deviation of 0 adds no seeds.
  it.each([
    [2, false, 10, [10, 12, 8], 2],
    [0.5, true, 4, [4, 6, 2], 2],
    [0, false, 7, [7], 0],
  ])(
    "with start deviation %d (proportional: %s) seeds %d as %j",
    (deviation, proportional, value, history, StdDev) => {
      const statistics = new StatisticsNumber(deviation, proportional);
      statistics.Add(value);
      statistics.Update();
      expect(statistics).toMatchObject({ history, Average: value, StdDev });
    },
  );

  it("forgets old values, and widens around its average", () => {
    const statistics = new StatisticsNumber(2);
    // As many fifties as the history holds push out 10 and its seeds, which leaves no spread.
    for (const value of [10, ...new Array(HistorySize).fill(50)]) statistics.Add(value);
    statistics.Update();
    expect(statistics).toMatchObject({ Average: 50, StdDev: 0 });
    const narrow = statistics.GetLikelihood(56, params);
    statistics.IncreaseVariance();
    expect(statistics.Average).toBe(50);
    expect(statistics.GetLikelihood(56, params)).toBeGreaterThan(10 * narrow);
    expect(() => statistics.invert().Add(1)).toThrow("No add allowed on inverted statistics number.");
  });

  // Both numbers share a shape and thus a hash: 192 % 31 is 6, plus 1 is 7. The added 1 keeps such
  // hashes apart from the 0 of "--".
  it("classes words by their shape", () => {
    const keyword = new Keyword(params);
    expect(["ab12cd34", "Total"].map(Keyword.FormatGeoword)).toEqual(["AB0D00", "TOTAL"]);
    // The bytes of "00" are 48, 0, 48, 0.
    expect(["12", "99", "--"].map((word) => keyword.GetHashcode(word))).toEqual([
      1 + ((48 + 3 * 48) % 31),
      7,
      0,
    ]);
  });
});

describe("a model", () => {
  it("puts off its last column only when more than one remains", () => {
    const [two, three] = [modelOf("ab"), modelOf("abc")];
    for (const model of [two, three]) {
      // Has to come first, since the deactivation goes by SearchOrder. Here c comes last.
      model.DetermineSearchOrder(params);
      model.DeactivateLastColumn();
    }
    expect([two, three].map((model) => model.activeColumns.map(({ Name }) => Name).join(""))).toEqual([
      "ab",
      "ab",
    ]);
    expect(two.CoincidesWith(three)).toBe(true);
    expect(three.Fits_OnlyActiveColumns(rowOf("ab"))).toBe(true);
    expect(three.InflateLine(rowOf("ab")).Cells.map((cell) => cell?.Name)).toEqual(["a", "b", undefined]);
  });

  it("fits rows of its own columns, or interleaved with another model's", () => {
    // Some of the columns are enough, but b is unknown to the model.
    expect(["ac", "c", "ab"].map((names) => modelOf("ac").Fits(rowOf(names)))).toEqual([true, true, false]);
    // With a second model every column must be present and in order: "cba" fails at c, as a and b
    // head the queues.
    expect(["abc", "cba", "ab"].map((names) => modelOf("ac").Fits(rowOf(names), modelOf("b")))).toEqual([
      true,
      false,
      false,
    ]);
  });
});
