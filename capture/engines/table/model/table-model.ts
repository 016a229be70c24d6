import { newHexId } from "#base/id";
import { at, minBy, single } from "../arithmetic.ts";
import type { TableLine } from "../cells/line.ts";
import type { ColumnDescription } from "../columns/column-description.ts";
import { CheckColumnNameIsLegal } from "../columns/separators.ts";
import { type RowCounts, StatisticsNumber } from "../columns/statistics.ts";
import type { TableParams } from "../params.ts";
import { type ColumnModel, ColumnModelComparerBySearchOrder } from "./column-model.ts";
import { TableHalfModel } from "./half-model.ts";

/**
 * Whether rows cross a page end. With `True` the cells on the following page are related to the row's other
 * cells, with `True0` to that page's origin.
 */
export type PageBreak = "False" | "True" | "True0";

const SharedCellsModelSuffix = "$";
export const GlobalPrefix = "G";

/** One learned table layout: its columns, and the statistics of its true and its false rows. */
export class TableModel {
  Id = newHexId();
  /** The columns that are found by their place, in table order. */
  readonly ColumnDescriptions: ColumnDescription[];
  readonly ColumnDescriptionsRegExp: ColumnDescription[];
  readonly Positive: TableHalfModel;
  readonly Negative: TableHalfModel;
  /** From the top of a row to the top of the next. Rows may well be twice as high as the first. */
  readonly LineDistance = new StatisticsNumber(1, true);
  NumSuccessfulRows = 0;
  /** The rows of the running extraction or training. */
  TempLinesPositive: TableLine[] = [];
  TempLinesNegative: TableLine[] = [];

  constructor(
    columns: readonly ColumnDescription[],
    params: TableParams,
    readonly PageBreak: PageBreak = columns.some((column) => column.OnFollowingPage) ? "True" : "False",
  ) {
    for (const { Name } of columns) CheckColumnNameIsLegal(Name);
    const clones = columns.map((column) => Object.assign(column.Clone(params), { Cut: column.Cut }));
    this.ColumnDescriptions = clones.filter((column) => !column.IsSearchableByRegExp);
    this.ColumnDescriptionsRegExp = clones.filter((column) => column.IsSearchableByRegExp);
    this.Positive = new TableHalfModel(this.ColumnDescriptions, params, PageBreak === "True0");
    this.Negative = new TableHalfModel(this.ColumnDescriptions, params, PageBreak === "True0");
  }

  get NumColumns(): number {
    return this.ColumnDescriptions.length;
  }

  get activeColumns(): ColumnDescription[] {
    return this.ColumnDescriptions.filter((column) => column.Active);
  }

  get NumActiveColumns(): number {
    return this.activeColumns.length;
  }

  get ColumnDescriptionNames(): string {
    return this.ColumnDescriptions.map(({ Name }) => Name).join(" ");
  }

  /** The model finds the cells that several rows of its base model share. */
  get Shared(): boolean {
    return this.Id.endsWith(SharedCellsModelSuffix);
  }

  /** The id that the other model of a pair of base and shared-cells model has. */
  get partnerId(): string {
    return this.Shared ? this.Id.slice(0, -SharedCellsModelSuffix.length) : this.Id + SharedCellsModelSuffix;
  }

  get NumAllTrainedRows(): number {
    return this.Positive.NumTrainedRows + this.Negative.NumTrainedRows;
  }

  get rowCounts(): RowCounts {
    return { positive: this.Positive.NumTrainedRows, negative: this.Negative.NumTrainedRows };
  }

  /** The index of the last column of numbers, or -1. */
  get amountColumn(): number {
    return this.Positive.ColumnModels.findLastIndex((column) => !column.isText);
  }

  /** The index of the widest column of text before the amounts, or -1. */
  get labelColumn(): number {
    const { ColumnModels } = this.Positive;
    const texts = ColumnModels.slice(0, Math.max(0, this.amountColumn)).filter((column) => column.isText);
    const widest = minBy(texts, (column) => -column.Width.Average);
    return widest ? ColumnModels.indexOf(widest) : -1;
  }

  /** A column is optional when some trained row had no cell in it. */
  isOptional(column: ColumnModel): boolean {
    return this.Positive.ColumnModels.some((other) => other.numTrainedCells > column.numTrainedCells);
  }

  /** A row should have a cell there by now: the column is neither optional nor put off to the second round. */
  isRequired(column: ColumnModel): boolean {
    const { Active, SearchOrder } = column.Description;
    return !this.isOptional(column) && (Active || SearchOrder < this.NumColumns - 1);
  }

  get numRequiredColumns(): number {
    return this.Positive.ColumnModels.filter((column) => !this.isOptional(column)).length;
  }

  /**
   * How many entries a row may lack, given the number of the table's columns that the model doesn't capture.
   * A total line has a label and an amount, so only half of the entries beyond two may.
   */
  allowedDefects(otherColumns = 0): number {
    return Math.max(0, (this.numRequiredColumns + otherColumns - 2) >> 1);
  }

  paramsFor(params: TableParams): TableParams {
    return this.NumActiveColumns === 1 ? params.OneColumnMode() : params;
  }

  /** Takes over type and cut rule by name, and tells whether any name matched. */
  ApplyConfiguration(configured: readonly ColumnDescription[]): boolean {
    const matches = configured.filter(({ Name, Type, Cut }) => {
      const column = single(this.ColumnDescriptions, (own) => own.Name === Name, `column ${Name}`);
      return column && Object.assign(column, { Type, Cut });
    });
    return matches.length > 0;
  }

  /** Numbers the columns. The last one, if generic, becomes the description. */
  DetermineSearchOrder(params: TableParams): void {
    const sorted = this.Positive.ColumnModels.toSorted(ColumnModelComparerBySearchOrder(params)).map(
      (column) => column.Description,
    );
    const order = sorted[0]?.HorOffsetL.Average === 0 ? this.ColumnDescriptions : sorted;
    for (const [position, column] of order.entries()) column.SearchOrder = position;
    const last = order.at(-1);
    if (last?.Type === "Generic") last.Type = "Description";
  }

  /** Puts the column that is searched last off to the second round, if more than one remains. */
  DeactivateLastColumn(): void {
    for (const column of this.ColumnDescriptions)
      column.Active = this.NumColumns <= 2 || column.SearchOrder !== this.NumColumns - 1;
  }

  ToggleColumnActive(): void {
    for (const column of this.ColumnDescriptions) column.Active = !column.Active;
  }

  SetAllColumnsActive(): void {
    for (const column of this.ColumnDescriptions) column.Active = true;
  }

  /** The active columns of one model begin with all those of the other. */
  CoincidesWith(other: TableModel): boolean {
    const others = other.activeColumns;
    return this.activeColumns.every((column, index) => others[index]?.Equals(column) ?? true);
  }

  InvolvesComplexModel(models: readonly TableModel[]): boolean {
    return models.some(({ Id }) => Id === this.partnerId);
  }

  /** All cells of the row belong to the model's columns. With `other`, they interleave both models' columns. */
  Fits(line: TableLine, other?: TableModel): boolean {
    const columns = line.presentCells.map((cell) => cell.ColumnDescription);
    if (!columns.length) return false;
    if (other) {
      const queues = [[...this.ColumnDescriptions], [...other.ColumnDescriptions]];
      const take = (column: ColumnDescription) => queues.find(([first]) => first?.Equals(column))?.shift();
      return columns.length === this.NumColumns + other.NumColumns && columns.every(take);
    }
    const isKnown = (column: ColumnDescription) => this.ColumnDescriptions.some((own) => own.Equals(column));
    return line.WithPageBreak === (this.PageBreak !== "False") && columns.every(isKnown);
  }

  Fits_OnlyActiveColumns({ Cells }: TableLine): boolean {
    const active = this.activeColumns;
    return (
      active.length > 0 &&
      Cells.length === active.length &&
      Cells.every((cell, index) => cell?.ColumnDescription.Equals(at(active, index)))
    );
  }

  /** Spreads a row of the active columns over all columns. */
  InflateLine(line: TableLine): TableLine {
    const cells = [...line.Cells];
    return line.withCells(
      this.ColumnDescriptions.map((column) => (column.Active ? cells.shift() : undefined)),
    );
  }

  DeleteResultsOfInactiveColumns(): void {
    for (const line of this.TempLinesPositive) {
      line.Cells = this.ColumnDescriptions.map((column, index) =>
        column.Active ? line.Cells[index] : undefined,
      );
    }
  }

  AddRow(line: TableLine): void {
    this.TempLinesPositive.push(line);
  }

  /** Gives every working row one slot for each column, and drops the rows that don't belong to the model. */
  TempLinesConsistency(): void {
    const resort = (lines: TableLine[]) => lines.flatMap((line) => line.ResortCells(this) ?? []);
    this.TempLinesPositive = resort(this.TempLinesPositive);
    this.TempLinesNegative = resort(this.TempLinesNegative);
  }

  CleanTempLines(): void {
    this.TempLinesPositive = [];
    this.TempLinesNegative = [];
  }
}

export const TableModelComparerByNumTrainedRows = (a: TableModel, b: TableModel) =>
  b.NumAllTrainedRows - a.NumAllTrainedRows ||
  b.NumColumns - a.NumColumns ||
  a.ColumnDescriptionNames.localeCompare(b.ColumnDescriptionNames) ||
  a.Id.localeCompare(b.Id);

export const findModel = (models: readonly TableModel[], id: string | undefined) =>
  single(models, ({ Id }) => Id === id, `model with the id ${id}`);
