/*
 * Checks the row filters on made-up lines, with no page behind them. Each case builds lines that
 * differ in position, costs, confirmation or offset, runs one filter and compares the tops of the
 * rows that remain, so a top serves as a row's identity.
 */
import { describe, expect, it } from "vitest";
import { TableLineCostsTopDown } from "../cells/costs.ts";
import type { TableLine } from "../cells/line.ts";
import { TableModel } from "../model/table-model.ts";
import { TableParams } from "../params.ts";
import { lineAt } from "../testing/pages.ts";
import { RemoveOverlappingLines } from "./overlaps.ts";
import { RemoveLineOutliers, SelectBestCluster, TryToFillInSomeDubiousLines } from "./row-filters.ts";

const params = new TableParams();
const rowsAt = (...tops: number[]) => tops.map((top) => lineAt(`0 ${top} 100 30`));
const tops = (lines: TableLine[]) => lines.map((line) => line.Top);

describe("overlapping rows", () => {
  it.each([
    ["the bad middle one goes", [1, 9, 1], -1, [0, 120]],
    ["the good middle one stays", [9, 1, 9], -1, [60]],
    ["a confirmed one stays", [1, 9, 1], 1, [60]],
    ["equal ones don't all stay", [1, 1, 1], -1, [0, 120]],
  ])("of three, %s", (_, costs, confirmed, kept) => {
    // Neighbors share 40 units of height, the outer two none. With equal costs each tie adds 1 to
    // a start of -1, so the middle row reaches 1, the outer ones 0, and only the middle goes.
    const lines = costs.map((depth, index) =>
      lineAt(`0 ${60 * index} 100 100`, {
        Costs: new TableLineCostsTopDown(depth),
        Confirmed: index === confirmed,
      }),
    );
    expect(tops(RemoveOverlappingLines(lines, [], params))).toEqual(kept);
  });
});

describe("a model's rows", () => {
  const model = new TableModel([], params);
  model.LineDistance.Add(50);
  model.LineDistance.Update();

  it("loses outliers at its ends only, and no confirmed row", () => {
    const lines = rowsAt(0, 1000, 1050, 2000, 2050, 3000);
    // The gap from 1050 to 2000 is as wide as those at the ends, yet costs no row.
    expect(tops(RemoveLineOutliers(model, lines, params))).toEqual([1000, 1050, 2000, 2050]);
    for (const line of lines.slice(0, 1)) line.Confirmed = true;
    expect(tops(RemoveLineOutliers(model, lines, params))).toEqual([0, 1000, 1050, 2000, 2050]);
  });

  it("takes a doubtful row where it makes the spacing regular", () => {
    const filled = TryToFillInSomeDubiousLines(
      model,
      rowsAt(0, 50, 100, 200, 250, 500),
      rowsAt(150, 300, 550),
      params,
    );
    // 150 halves the step from 100 to 200, while 300 and 550 merely continue a run.
    expect(tops(filled)).toEqual([0, 50, 100, 150, 200, 250, 500]);
  });

  it("keeps the largest cluster of offsets", () => {
    const lines = [-900, 0, 30, 60, 700, 710].map((HorizontalOffset, index) =>
      lineAt(`0 ${index} 9 9`, { HorizontalOffset }),
    );
    expect(tops(SelectBestCluster(lines, params))).toEqual([1, 2, 3]);
  });
});
