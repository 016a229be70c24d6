/** Hands rows to the models that are to learn them, and makes the models that are missing. */
import { at, takeOut } from "../arithmetic.ts";
import { CellComparerByHorPos, type TableCell } from "../cells/cell.ts";
import { inColumn, LineIsNew, type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import type { ColumnDescription } from "../columns/column-description.ts";
import { findModel, GlobalPrefix, TableModel } from "../model/table-model.ts";
import type { TableParams } from "../params.ts";

/** Rows that have cells in common, split into those cells and the rest. */
class TableCellSharing {
  readonly shared: TableLine[] = [];
  readonly remainder: TableLine[] = [];
  readonly original: TableLine[] = [];

  Add(shared: TableLine | undefined, remainder: TableLine, original: TableLine): void {
    if (shared && LineIsNew(shared, this.shared)) this.shared.push(shared);
    if (LineIsNew(remainder, this.remainder)) this.remainder.push(remainder);
    if (LineIsNew(original, this.original)) this.original.push(original);
  }
}

/** Fills the models' working lists, and returns the models with any new ones appended. */
export function AssignLinesToModels(
  lines: readonly TableLine[],
  given: readonly TableModel[],
  withSharedCells: boolean,
  params: TableParams,
): TableModel[] {
  const rows = [...lines];
  const models = [...given];
  AssignNegativeLinesToModels(rows, models);
  if (withSharedCells) assignSharing(IdentifyLinesWithSharedCells(rows, params), models, params);
  // Rows that lack different cells still belong to one table.
  const unknown = rows.filter(
    (row) =>
      !row.WithPageBreak && !models.some((model) => !model.InvolvesComplexModel(models) && model.Fits(row)),
  );
  if (unknown.length) models.push(new TableModel(allColumnsOf(unknown), params));
  for (const row of rows) AssignPositiveLineToModels(models, false, params, row);
  for (const model of models) model.TempLinesConsistency();
  return models;
}

/** Like `AssignLinesToModels`, but only global models learn, and cells are never shared. */
export function AssignLinesToGlobalModels(
  lines: readonly TableLine[],
  models: readonly TableModel[],
  params: TableParams,
): TableModel[] {
  const global = models.filter(({ Id }) => Id.startsWith(GlobalPrefix));
  const added = AssignLinesToModels(lines, global, false, params).slice(global.length);
  for (const model of added) {
    for (const line of [...lines, ...model.TempLinesPositive])
      if (line.CreatorModelId === model.Id) line.CreatorModelId = GlobalPrefix + model.Id;
    model.Id = GlobalPrefix + model.Id;
  }
  return [...models, ...added];
}

/** Every fitting model takes the row; if there is none, a new one is appended unless that is barred. */
export function AssignPositiveLineToModels(
  models: TableModel[],
  noNewModel: boolean,
  params: TableParams,
  line: TableLine,
): void {
  if (line.Cells.includes(undefined)) return;
  const takers = models.filter((model) => !model.InvolvesComplexModel(models) && model.Fits(line));
  if (!takers.length && !noNewModel) {
    const columns = line.GetColumnDescriptions();
    takers.push(new TableModel(columns, params));
    if (line.WithPageBreak) takers.push(new TableModel(columns, params, "True0"));
    models.push(...takers);
  }
  for (const [index, model] of takers.entries()) give(index ? line.clone() : line, model);
}

/** Gives each row to the first model that fits it, and returns the rows that none took. Only tests call it. */
export function AssignPositiveLinesToModels(
  lines: readonly TableLine[],
  models: readonly TableModel[],
  onlyActiveColumns: boolean,
): TableLine[] {
  return lines.filter((line) => {
    const model = models.find((model) =>
      onlyActiveColumns ? model.Fits_OnlyActiveColumns(line) : model.Fits(line),
    );
    if (!model) return true;
    line.CreatorModelId = model.Id;
    model.AddRow(onlyActiveColumns ? model.InflateLine(line) : line);
    return false;
  });
}

/** Moves the rows to the models that made them, unless a model has no active column. */
export function AssignLinesToModelsById(lines: TableLine[], models: readonly TableModel[]): void {
  for (const model of models) {
    const own = model.NumActiveColumns ? takeOut(lines, (line) => line.CreatorModelId === model.Id) : [];
    model.TempLinesPositive = own.sort(TableLineComparerByVerPos);
  }
}

/** A row that a model found and the user didn't confirm is a false row of that model. */
function AssignNegativeLinesToModels(lines: TableLine[], models: readonly TableModel[]): void {
  for (const line of takeOut(lines, (line) => !line.Confirmed && line.CreatorModelId !== undefined)) {
    findModel(models, line.CreatorModelId)?.TempLinesNegative.push(line);
  }
}

/** Takes out the rows with a column in which two rows hold the very same cell. */
function IdentifyLinesWithSharedCells(lines: TableLine[], params: TableParams): TableCellSharing {
  const columns = lines.slice(1).flatMap((line, index) => {
    const common = line.GetSharedCells(at(lines, index), params);
    return common.length < line.NumCells ? common : [];
  });
  const isShared = (cell: TableCell) => columns.some((column) => column.Equals(cell.ColumnDescription));
  const sharing = new TableCellSharing();
  for (const line of takeOut(
    lines,
    ({ presentCells }) => presentCells.some(isShared) && !presentCells.every(isShared),
  )) {
    const shared = line.presentCells.filter(isShared).map((cell) => inColumn(cell, { Shared: true }));
    sharing.Add(
      line.withCells(shared),
      line.withCells(line.presentCells.filter((cell) => !isShared(cell))),
      line,
    );
  }
  return sharing;
}

function assignSharing(
  { shared, remainder, original }: TableCellSharing,
  models: TableModel[],
  params: TableParams,
): void {
  if (!original.length) return;
  let sharedModel = models.findLast((model) => model.Shared && model.Fits(at(shared, 0)));
  let base = models.findLast((model) => !model.Shared && model.Fits(at(remainder, 0)));
  if (!sharedModel && !base) {
    base = new TableModel(allColumnsOf(remainder), params);
    sharedModel = new TableModel(allColumnsOf(shared), params);
    sharedModel.Id = base.partnerId;
    models.push(base, sharedModel);
  }
  if (!base || sharedModel?.Id !== base.partnerId) return;
  for (const line of shared) give(line.clone(), sharedModel);
  for (const line of remainder) give(line.clone(), base);
  for (const line of original) line.CreatorModelId = base.Id;
}

function give(line: TableLine, model: TableModel): void {
  line.CreatorModelId = model.Id;
  model.AddRow(line);
}

/** The columns that occur in the rows, from left to right. */
function allColumnsOf(lines: readonly TableLine[]): ColumnDescription[] {
  const cells = new Map(
    lines.flatMap((line) => [...line.presentCells, ...line.RegexpCells]).map((cell) => [cell.Name, cell]),
  );
  return [...cells.values()].sort(CellComparerByHorPos).map((cell) => cell.ColumnDescription);
}
