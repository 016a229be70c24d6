import { at, type Limits, NoLimits, roundHalfEven } from "../arithmetic.ts";
import type { Cells, TableLine } from "../cells/line.ts";
import type { Alignment, ColumnDescription } from "../columns/column-description.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { EstimateStdDevCellBottom, GetCell, type Prediction } from "./cell-search.ts";
import { ColumnModel } from "./column-model.ts";
import { Vector } from "./vector.ts";

/** The page of a row and the one after it. */
export interface RowPages {
  page: GeowordStore;
  nextPage: GeowordStore | undefined;
}

/** The place of the pair i < j among the vectors. Part of the stored format. */
const GetVectorIndex = (i: number, j: number) => (j * (j - 1)) / 2 + i;

/** How far a search zone reaches beyond the predicted box. */
const ExpandValue = (deviation: number) => 2 * deviation;

/** What was learned from a table's true rows, or from its false ones. */
export class TableHalfModel {
  readonly ColumnModels: ColumnModel[];
  /** One for each pair of columns. */
  readonly Vectors: Vector[];
  NumTrainedRows = 0;

  constructor(
    private readonly columns: readonly ColumnDescription[],
    params: TableParams,
    /** Cells on the following page are related to that page's origin, not to the other cells. */
    private readonly relatesToOrigin = false,
  ) {
    this.ColumnModels = columns.map((column) => new ColumnModel(column, params));
    this.Vectors = Array.from(
      { length: GetVectorIndex(0, columns.length) },
      () => new Vector(params.StartDeviationVectorHor, params.StartDeviationVectorVer),
    );
  }

  /** From column i to column j, in either order. */
  vector(i: number, j: number): Vector {
    return i < j ? at(this.Vectors, GetVectorIndex(i, j)) : this.vector(j, i).ComputeInverted();
  }

  /** The zones that the vectors relate, for each pair i < j of present cells. */
  cellPairs(cells: Readonly<Cells>): { i: number; j: number; from: Rectangle; to: Rectangle }[] {
    const pairs = [];
    for (const [j, b] of cells.entries()) {
      for (let i = 0; b && i < j; i++) {
        const a = cells[i];
        if (a) pairs.push({ i, j, from: this.startsAtOrigin(j) ? Rectangle.Empty : a.Zone, to: b.Zone });
      }
    }
    return pairs;
  }

  TrainLine(line: TableLine, container: FulltextContainer): void {
    line.Cells.forEach((cell, index) => {
      if (cell) at(this.ColumnModels, index).Train(cell, container.GetNthPage(line.GetCellPageNumber(cell)));
    });
    for (const { i, j, from, to } of this.cellPairs(line.Cells)) this.vector(i, j).Train(from, to);
    this.NumTrainedRows++;
  }

  FinishTrain(): void {
    for (const part of [...this.ColumnModels, ...this.Vectors]) part.FinishTrain();
  }

  /**
   * Finds the missing cells of the active columns, each from its nearest known neighbor. Gives nothing when
   * more than `maxMissing` can't be found, or when a column's page doesn't exist.
   */
  ConstructLine(
    pages: RowPages,
    given: Readonly<Cells>,
    limits: Limits,
    params: TableParams,
    maxMissing = 0,
  ): Cells | undefined {
    const cells = [...given];
    let missing = 0;
    let range = limits;
    for (const index of this.DetermineProcessingOrder(cells)) {
      const column = at(this.ColumnModels, index);
      const { Active, OnFollowingPage } = column.Description;
      if (!Active) continue;
      const page = OnFollowingPage ? pages.nextPage : pages.page;
      if (!page) return undefined;
      if (OnFollowingPage) range = NoLimits;
      if (cells[index]) continue;
      const prediction = this.PredictNextCell(cells, index, params);
      if (prediction) {
        const [expected, search] = [within(prediction.expected, range), within(prediction.search, range)];
        cells[index] = GetCell(
          { expected, search, deviations: prediction.deviations, column, page, params },
          [],
          range,
        );
      }
      if (!cells[index] && ++missing > maxMissing) return undefined;
    }
    return cells;
  }

  /** The nearest column with a cell that was ever seen together with this column, or -1. */
  DeterminePreviousColumn(column: number, cells: Readonly<Cells>): number {
    const isUsable = (index: number) =>
      cells[index] && this.vector(Math.min(index, column), Math.max(index, column)).DistVer.Any;
    for (let distance = 1; distance < cells.length; distance++) {
      const [left, right] = [column - distance, column + distance];
      if (!isUsable(right)) {
        if (isUsable(left)) return left;
      } else
        return isUsable(left) && at(this.columns, left).SearchOrder <= at(this.columns, right).SearchOrder
          ? left
          : right;
    }
    return -1;
  }

  /** Predicts a column's cell from a zone, by the zone's aligned edge or else by its steadier one. */
  PredictCell(
    zone: Rectangle,
    vector: Vector,
    alignment: Alignment,
    column: number,
    params: TableParams,
  ): Prediction {
    const spread = (edge: "Left" | "Right") =>
      Math.min(vector.between(edge, "Left").StdDev, vector.between(edge, "Right").StdDev);
    const steadier = spread("Left") < spread("Right") ? "Left" : "Right";
    const edge = alignment === "Undetermined" ? steadier : alignment;
    const [toLeft, toRight] = [vector.between(edge, "Left"), vector.between(edge, "Right")];
    const deviations = { left: toLeft.StdDev, right: toRight.StdDev, top: vector.DistVer.StdDev };

    const { Height, Description } = at(this.ColumnModels, column);
    const [left, right] = [zone[edge] + toLeft.Average, zone[edge] + toRight.Average];
    const top = zone.Top + vector.DistVer.Average;
    const bottom = top + Height.Average;
    const widening = Description.Type === "Description" ? params.DescriptionExpandFactor : 0;
    return {
      deviations,
      expected: rounded(left - widening * deviations.left, top, right + widening * deviations.right, bottom),
      search: rounded(
        left - ExpandValue(deviations.left),
        top - ExpandValue(deviations.top),
        right + ExpandValue(deviations.right),
        bottom + ExpandValue(EstimateStdDevCellBottom(deviations.top, Height.StdDev)),
      ),
    };
  }

  private PredictNextCell(
    cells: Readonly<Cells>,
    column: number,
    params: TableParams,
  ): Prediction | undefined {
    // Text may begin above or below its row's numbers, so it is the last resort for a prediction.
    const numbers = cells.map((cell, index) => (at(this.ColumnModels, index).isText ? undefined : cell));
    const nearestNumber = this.DeterminePreviousColumn(column, numbers);
    const previous = nearestNumber < 0 ? this.DeterminePreviousColumn(column, cells) : nearestNumber;
    const zone = cells[previous]?.Zone;
    if (!zone) return undefined;
    const description = at(this.columns, previous);
    const vector = this.vector(previous, column);
    if (previous < column && this.startsAtOrigin(column))
      return this.PredictCell(Rectangle.Empty, vector, "Left", column, params);
    // A cell that is wider than those learned would displace the prediction, so it stands in at the usual width.
    const [left, right] = [description.HorOffsetL.Average, description.HorOffsetR.Average];
    const usual = new Rectangle(left + description.offsetOf(zone), zone.Top, right - left, zone.Height);
    return this.PredictCell(
      description.HorOffsetL.Any ? usual : zone,
      vector,
      description.Alignment,
      column,
      params,
    );
  }

  /** Outwards from the known cell, so that each step is short and skew matters little; the next page last. */
  private DetermineProcessingOrder(cells: Readonly<Cells>): number[] {
    const start = cells.findIndex(Boolean);
    const rank = (index: number) =>
      Math.abs(index - start) + (at(this.columns, index).OnFollowingPage ? cells.length : 0);
    return [...cells.keys()].sort((a, b) => rank(a) - rank(b));
  }

  private startsAtOrigin(column: number): boolean {
    return this.relatesToOrigin && at(this.columns, column).OnFollowingPage;
  }
}

const rounded = (left: number, top: number, right: number, bottom: number) =>
  new Rectangle(
    roundHalfEven(left),
    roundHalfEven(top),
    roundHalfEven(right - left),
    roundHalfEven(bottom - top),
  );

const within = ({ Left, Top, Right, Bottom }: Rectangle, { upper, lower }: Limits) =>
  Rectangle.FromEdges(Left, Math.max(Top, upper), Right, Math.min(Bottom, lower));
