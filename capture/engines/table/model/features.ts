/** The aspects by which a model scores a candidate row, and the verdict that follows. */
import { at, GeometricalMeans, sum } from "../arithmetic.ts";
import type { FeatureResult, TableCell } from "../cells/cell.ts";
import { TableLineCosts, type WeightedFeature } from "../cells/costs.ts";
import type { TableLine } from "../cells/line.ts";
import { probabilityOf } from "../columns/statistics.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import type { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { type ColumnModel, measureCell } from "./column-model.ts";
import type { TableModel } from "./table-model.ts";

interface CellwiseFeature extends WeightedFeature {
  IsCellwise: true;
  ComputeCellLikelihood(value: FeatureResult["CellValue"], column: ColumnModel, params: TableParams): number;
}

interface LinewiseFeature extends WeightedFeature {
  IsCellwise: false;
  ComputeLineCosts(line: TableLine, model: TableModel, params: TableParams): number;
  ComputeLineProbability(line: TableLine, model: TableModel, params: TableParams): number;
}

/**
 * IsCellwise tells the two kinds apart, so a check on it is what lets the compiler allow the cell
 * or the line functions.
 */
type Feature = CellwiseFeature | LinewiseFeature;

/**
 * The position in this list is the key to each cell's FeatureResults, so the order must not change
 * between filling and reading them. The first entry must stay cellwise, because countDefects takes
 * its measures from slot 0.
 */
export const features: readonly Feature[] = [
  {
    name: "Box",
    weight: 0.5,
    IsCellwise: true,
    // The geometric mean of both sides, so that the box counts as one measure: 0.81 and 0.25 give
    // 0.45.
    ComputeCellLikelihood: ({ Width, Height }, column, params) =>
      Math.sqrt(column.Width.GetLikelihood(Width, params) * column.Height.GetLikelihood(Height, params)),
  },
  {
    name: "Syntax",
    weight: 1,
    IsCellwise: true,
    ComputeCellLikelihood: (value, column, params) =>
      column.DigitPercentage.GetLikelihood(value.DigitPercentage, params),
  },
  {
    name: "Whitespace",
    weight: 1,
    IsCellwise: true,
    // No root is taken here, so two middling sides add up to a poor result: 0.5 and 0.5 give 0.25.
    ComputeCellLikelihood: ({ WhiteLeft, WhiteRight }, column, params) =>
      column.sideLikelihood("WhiteLeft", WhiteLeft, params) *
      column.sideLikelihood("WhiteRight", WhiteRight, params),
  },
  {
    name: "Vector",
    weight: 1,
    IsCellwise: false,
    // ScaleValue keeps every factor at 0.1 or more for likelihoods from 0 up, so a single hopeless
    // pair can't make this divide by zero.
    ComputeLineCosts: (line, model, params) => 1 / ComputeLineLikelihood_Vector(line, model, params),
    ComputeLineProbability: ComputeLineProbability_Vector,
  },
  {
    name: "Completeness",
    weight: 2,
    IsCellwise: false,
    // Above 1 exactly when the row has more defects than the model allows, by more than a half.
    ComputeLineCosts: (line, model, params) =>
      (countDefects(line, model, params) + 0.25) / (model.allowedDefects() + 0.75),
    // Neutral, yet its weight still counts in LineFits: if the other four features all gave 0, the
    // row's probability would be 2 * 0.5 / 5.5, about 0.18.
    ComputeLineProbability: () => 0.5,
  },
];

/** A missing cell counts as 1, between a good cell and a bad one. */
const ScaleValue = (likelihood: number) => 0.1 + 1.9 * likelihood;

/**
 * Must run before the row is scored, since a cell without results passes for a missing one. The
 * column has to come from the positive half model, because ComputeLineProbability takes the stored
 * likelihood as the positive side.
 */
export function InitCellFeatureResults(
  cell: TableCell,
  column: ColumnModel,
  page: GeowordStore,
  params: TableParams,
): void {
  // Kept with each result so that the same measures can later be scored against the negative half
  // model without the page.
  const CellValue = measureCell(cell, page);
  cell.FeatureResults = features.map((feature) =>
    feature.IsCellwise
      ? { CellValue, CellLikelihood: feature.ComputeCellLikelihood(CellValue, column, params) }
      : undefined,
  );
}

/** 1 accepts the row, 0 keeps it as doubtful, -1 rejects it. Sets the row's costs. */
export function LineFits(line: TableLine, model: TableModel, params: TableParams): -1 | 0 | 1 {
  // A confirmed row returns before anything is computed, so its Costs stay as they were.
  if (line.Confirmed) return 1;
  const costs = ComputeCostsForLine(line, model, params);
  line.Costs = costs;
  // Without false rows there is nothing to compare with, and the costs alone decide.
  if (model.Negative.NumTrainedRows > 0) {
    const terms = features.map(
      (feature, index) => feature.weight * ComputeLineProbability(line, index, model, params),
    );
    const probability = sum(terms) / sum(features.map(({ weight }) => weight));
    costs.ProbabilityAgainstAntimodel = probability;
    // A row at 0.5 or above isn't accepted yet; it must still pass the test of costs below.
    if (probability < 0.5) return probability < params.TotalRejectThreshold ? -1 : 0;
  }
  const isTooHigh = !params.UseExternalCells && costs.TooHigh(params, model.NumAllTrainedRows);
  // Only an explicit false counts against the row, not an undefined value. Costs can make a row
  // doubtful but never reject it.
  return isTooHigh || line.IsNormalizable === false ? 0 : 1;
}

function ComputeCostsForLine(line: TableLine, model: TableModel, params: TableParams): TableLineCosts {
  const costs = features.map((feature, index) =>
    feature.IsCellwise ? GetLineCosts(line, index, params) : feature.ComputeLineCosts(line, model, params),
  );
  return new TableLineCosts(features, costs, model.Id);
}

/**
 * Costs below 1 speak for the row. Two cells of likelihood 1 and a missing one scale to 2, 2 and
 * 1, with a mean of about 1.59 and costs of about 0.63. The cut factor stands outside the mean, so
 * further columns don't dilute it.
 */
function GetLineCosts({ Cells }: TableLine, feature: number, params: TableParams): number {
  const values = Cells.map((cell) => {
    const result = cell?.FeatureResults[feature];
    return result ? ScaleValue(result.CellLikelihood) : 1;
  });
  return params.CellCutFactor2 ** Cells.filter((cell) => cell?.IsCut).length / GeometricalMeans(values);
}

function ComputeLineProbability(
  line: TableLine,
  index: number,
  model: TableModel,
  params: TableParams,
): number {
  const feature = at(features, index);
  if (!feature.IsCellwise) return feature.ComputeLineProbability(line, model, params);
  // The slot in the row selects the negative column, so the cells must be in the model's column
  // order. Missing cells are left out here, whereas GetLineCosts counts them as 1.
  const probabilities = line.Cells.flatMap((cell, column) => {
    const result = cell?.FeatureResults[index];
    if (!result) return [];
    const against = feature.ComputeCellLikelihood(
      result.CellValue,
      at(model.Negative.ColumnModels, column),
      params,
    );
    return probabilityOf(result.CellLikelihood, against, model.rowCounts);
  });
  return GeometricalMeans(probabilities);
}

const aligned = (zone: Rectangle, column: number, model: TableModel) => ({
  zone,
  alignment: at(model.ColumnDescriptions, column).Alignment,
});

function ComputeLineLikelihood_Vector(line: TableLine, model: TableModel, params: TableParams): number {
  const likelihoods = model.Positive.cellPairs(line.Cells).map(({ i, j, from, to }) =>
    ScaleValue(
      model.Positive.vector(i, j).ComputeModelLikelihood(
        aligned(from, i, model),
        aligned(to, j, model),
        params,
      ),
    ),
  );
  return GeometricalMeans(likelihoods);
}

function ComputeLineProbability_Vector(line: TableLine, model: TableModel, params: TableParams): number {
  // A single cell forms no pair, so its place says nothing either way.
  if (line.NumCells < 2) return 0.5;
  const { Positive, Negative, rowCounts } = model;
  // The pairs of the positive half serve for both, since the two halves are built from the same
  // columns and page break.
  const probabilities = Positive.cellPairs(line.Cells).map(({ i, j, from, to }) =>
    Positive.vector(i, j).ComputeModelProbability(
      aligned(from, i, model),
      aligned(to, j, model),
      Negative.vector(i, j),
      rowCounts,
      params,
    ),
  );
  return GeometricalMeans(probabilities);
}

/** A missing cell or one of the wrong kind counts 1, a cell that seems torn from a longer text one half. */
export function countDefects(line: TableLine, model: TableModel, params: TableParams): number {
  const defects = model.Positive.ColumnModels.map((column, index) => {
    const cell = line.Cells[index];
    // An optional column, or one put off to the second round, may be empty without a defect.
    if (!cell) return Number(model.isRequired(column));
    if (isOfWrongKind(cell.Value, column)) return 1;
    const measures = cell.FeatureResults[0]?.CellValue;
    const isTorn = (side: "WhiteLeft" | "WhiteRight") => measures && column.isTorn(side, measures, params);
    // Text may end anywhere, so only other columns are tested on the right. A cell torn on both
    // sides still counts one half, and one without measures counts 0.
    return isTorn("WhiteLeft") || (!column.isText && isTorn("WhiteRight")) ? 0.5 : 0;
  });
  return sum(defects);
}

/** Words where the column has numbers, as in a header, or the reverse. One character may be misread. */
function isOfWrongKind(value: string, { DigitPercentage }: ColumnModel): boolean {
  if (value.length < 2) return false;
  const digits = value.replace(/\D/g, "").length;
  const letters = value.replace(/\P{L}/gu, "").length;
  // In a column of numbers "AB1" passes, with 2 letters against 1 digit, but "ABC1" and "--"
  // don't.
  if (DigitPercentage.Average >= 90) return letters > digits + 1 || digits === 0;
  // In a mixed column only a value without digits is wrong. Below 40 percent it is the reverse:
  // "12" is wrong, while "5-" passes with its single digit.
  return DigitPercentage.Average >= 40 ? digits === 0 : letters === 0 && digits > 1;
}
