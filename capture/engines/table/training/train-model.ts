/** How one model learns from the rows that were assigned to it. */
import { at, GetMedian, mean, NoBottomLimit } from "../arithmetic.ts";
import { expandCell } from "../cells/construct-cell.ts";
import { type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import type { Alignment } from "../columns/column-description.ts";
import { GetLimits, rightBoundOf } from "../model/candidates.ts";
import { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";

/** Learns the model's working rows, and leaves them in vertical order with one slot for each column. */
export function trainModel(model: TableModel, container: FulltextContainer, params: TableParams): void {
  model.TempLinesConsistency();
  const lines = model.TempLinesPositive.sort(TableLineComparerByVerPos);
  TrainAllLines(model, container);
  for (const distance of GetLineDistances(lines)) if (distance > 0) model.LineDistance.Add(distance);
  model.NumSuccessfulRows += lines.length;
  finishTraining(model);
  EstimateAlignments(model, lines, params);
}

function TrainAllLines(model: TableModel, container: FulltextContainer): void {
  for (const line of model.TempLinesPositive) TrainLine(model, line, false, container);
  for (const line of model.TempLinesNegative) TrainLine(model, line, true, container);
}

function TrainLine(
  model: TableModel,
  line: TableLine,
  isNegative: boolean,
  container: FulltextContainer,
): void {
  (isNegative ? model.Negative : model.Positive).TrainLine(line, container);
  if (isNegative) return;
  const zones = line.presentCells.map(({ Zone }) => Zone);
  const entries = line.WithPageBreak
    ? zones
    : container.GetNthPage(line.PageNumber)?.ExpandHorizontallyUntilGaps(zones);
  for (const [index, { ColumnDescription, Value, Zone }] of line.presentCells.entries())
    ColumnDescription.Train(Zone, Value, entries?.[index]?.Width);
}

function finishTraining(model: TableModel): void {
  model.Positive.FinishTrain();
  model.Negative.FinishTrain();
  model.LineDistance.Update();
  for (const { HorOffsetL, HorOffsetR } of model.ColumnDescriptions) {
    HorOffsetL.Update();
    HorOffsetR.Update();
  }
}

/** A model over the first row's columns that has learned every row that fits it. */
export function ComputeModel(
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): TableModel | undefined {
  const [first] = lines;
  if (!first) return undefined;
  const model = new TableModel(first.GetColumnDescriptions(), params, "False");
  model.TempLinesPositive = lines.filter((line) => model.Fits(line));
  trainModel(model, container, params);
  model.CleanTempLines();
  return model;
}

/** From top to top, for neighboring rows of one page. */
export function* GetLineDistances(lines: readonly TableLine[]): Generator<number> {
  for (const [index, line] of lines.entries()) {
    const previous = lines[index - 1];
    if (previous?.PageNumber === line.PageNumber) yield line.Top - previous.Top;
  }
}

/** Decides each active column's alignment on its own. Rows that don't show it leave it as it was. */
export function EstimateAlignments(
  model: TableModel,
  lines: readonly TableLine[],
  params: TableParams,
): void {
  for (const [index, column] of model.ColumnDescriptions.entries()) {
    if (column.Active)
      column.Alignment =
        alignmentOf(
          lines.flatMap((line) => line.Cells[index]?.Zone ?? []),
          params,
        ) ?? column.Alignment;
  }
}

/** The edge that is clearly steadier from row to row. */
function alignmentOf(zones: readonly Rectangle[], { CellTolerance }: TableParams): Alignment | undefined {
  const spread = (edge: "Left" | "Right") => {
    const middle = GetMedian(zones.map((zone) => zone[edge]));
    // The cap keeps a few false rows from deciding.
    return mean(zones.map((zone) => Math.min(Math.abs(zone[edge] - middle), 4 * CellTolerance)));
  };
  const [left, right] = [spread("Left"), spread("Right")];
  if (Math.abs(left - right) <= CellTolerance / 2) return undefined;
  return left < right ? "Left" : "Right";
}

/** Every choice between two alignments for `count` columns, in binary order, one at a time. Only tests call it. */
export function* AlignmentCombinations(count: number): Generator<boolean[]> {
  for (let choice = 0; choice < 2 ** count; choice++) {
    yield Array.from({ length: count }, (_, position) => Math.floor(choice / 2 ** position) % 2 === 1);
  }
}

/** A column learns to expand when that wouldn't have changed its confirmed values. */
export function TrainExpansions(model: TableModel, container: FulltextContainer, params: TableParams): void {
  if (model.PageBreak !== "False") return;
  const lines = model.TempLinesPositive;
  for (const [row, line] of lines.entries()) {
    const page = line.Confirmed && container.GetNthPage(line.PageNumber);
    if (!page) continue;
    const { lower } = GetLimits(model, lines, row, params);
    for (const [index, cell] of line.Cells.entries()) {
      const column = at(model.ColumnDescriptions, index);
      if (!cell || !column.Active) continue;
      const keepsValue = (right: number, bottom: number) =>
        expandCell(page, cell, right, bottom, params).Value === cell.Value;
      // Without a next row, nothing tells how far the cell could have reached.
      const down = lower === NoBottomLimit ? null : keepsValue(cell.Zone.Right, lower);
      column.ExpandBottom.Add(down);
      const right = rightBoundOf(line.Cells, index);
      if (right !== undefined) column.ExpandRight.Add(keepsValue(right, down ? lower : cell.Zone.Bottom));
    }
  }
  for (const { ExpandBottom, ExpandRight } of model.ColumnDescriptions) {
    ExpandBottom.Update();
    ExpandRight.Update();
  }
}
