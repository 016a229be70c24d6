import { describe, expect, it } from "vitest";
import { TableLine } from "../cells/line.ts";
import { ColumnDescription } from "../columns/column-description.ts";
import { TableModel } from "../model/table-model.ts";
import { TableParams } from "../params.ts";
import { cellAt, lineAt } from "../testing/pages.ts";
import { AssignPositiveLinesToModels, AssignPositiveLineToModels } from "./assignment.ts";
import { PrepareLearn } from "./line-pairs.ts";
import { AlignmentCombinations } from "./train-model.ts";
import { AgeModels, SelectTrainableLines, SortOutModels } from "./train-table.ts";

const params = new TableParams();

function trained(positive: number, negative: number, Id?: string): TableModel {
  const model = Object.assign(new TableModel([new ColumnDescription("a")], params), Id && { Id });
  [model.Positive.NumTrainedRows, model.Negative.NumTrainedRows] = [positive, negative];
  return model;
}

describe("training", () => {
  it("gives a row to every model that fits, or makes one", () => {
    const models: TableModel[] = [];
    AssignPositiveLineToModels(models, true, params, lineAt("0 0 9 9"));
    expect(models).toEqual([]);
    AssignPositiveLineToModels(models, false, params, lineAt("0 0 9 9"));
    models.push(trained(0, 0));
    AssignPositiveLineToModels(models, false, params, lineAt("0 50 9 9"));
    expect(AssignPositiveLinesToModels([lineAt("0 99 9 9")], models, false)).toEqual([]);
    expect(
      models.map(
        (model) => model.TempLinesPositive.filter((line) => line.CreatorModelId === model.Id).length,
      ),
    ).toEqual([3, 1]);
  });

  it("halves the counts of old models, and deletes an empty one with its partner", () => {
    const models = [trained(8, 4), trained(6, 2), trained(2, 0, "x"), trained(1, 0, "x$")];
    expect(SortOutModels(models)).toEqual({
      plain: models.slice(0, 2),
      base: [models[2]],
      shared: [models[3]],
    });
    const aged = AgeModels(models, Object.assign(new TableParams(), { NumTrainedRowsMaxSize: 10 }));
    expect(aged.map((model) => model.rowCounts)).toEqual([
      { positive: 4, negative: 2 },
      { positive: 3, negative: 1 },
    ]);
  });

  it("pairs found and corrected rows by their similarity", () => {
    const row = (top: number, lastWidth = 90) =>
      new TableLine(
        [90, 90, lastWidth].map((width, index) =>
          cellAt(`${100 * index} ${top} ${width} 30`, new ColumnDescription(`c${index}`), `${width}`),
        ),
        0,
      );
    const pairs = PrepareLearn([row(0), row(50), row(100)], [row(0, 40), row(50), row(150)], params);
    expect(pairs.map(({ found, corrected, similarity }) => [found?.Top, corrected?.Top, similarity])).toEqual(
      [
        [50, 50, 1],
        [0, 0, 5 / 6],
        [100, undefined, 0],
        [undefined, 150, 0],
      ],
    );
  });

  it("drops a column that is never active, and rows with any other inactive cell", () => {
    const cell = (name: string, Active: boolean) =>
      cellAt("0 0 9 9", Object.assign(new ColumnDescription(name), { Active }));
    const rows = [true, false, false].map(
      (isActive) => new TableLine([cell("a", isActive), cell("b", false)], 0),
    );
    expect(SelectTrainableLines(rows).map((line) => line.Cells.map((cell) => cell?.Name))).toEqual([["a"]]);
  });

  it("enumerates alignments in binary order, on demand", () => {
    expect([...AlignmentCombinations(2)].map((choice) => choice.map(Number).join(""))).toEqual([
      "00",
      "10",
      "01",
      "11",
    ]);
    expect(AlignmentCombinations(60).next().value).toHaveLength(60);
  });
});
