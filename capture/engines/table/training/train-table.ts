/** Trains a set of models from rows, and lets the set forget. */
import { sum } from "../arithmetic.ts";
import { CellComparerByHorPos } from "../cells/cell.ts";
import { LineIsNew, type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import { findModel, type TableModel, TableModelComparerByNumTrainedRows } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { AlgorithmEnum, type TableParams } from "../params.ts";
import { AssignLinesToGlobalModels, AssignLinesToModels } from "./assignment.ts";
import { TrainExpansions, trainModel } from "./train-model.ts";

/** Every model costs a search of all pages, so only so many are kept. */
const maxModels = 20;

/** An unconfirmed row with a creator is learned as a false row, every other row as a true one. */
export function TrainTable(
  lines: readonly TableLine[],
  given: readonly TableModel[],
  container: FulltextContainer,
  params: TableParams,
  { withoutExpansions = false, withSharedCells = true } = {},
): { models: TableModel[]; trainingLines: TableLine[] } {
  if (!lines.length) return { models: [...given], trainingLines: [] };
  const assigned =
    params.Algorithm === AlgorithmEnum.Global
      ? AssignLinesToGlobalModels(lines, given, params)
      : AssignLinesToModels(lines, given, withSharedCells, params);
  for (const model of assigned) {
    trainModel(model, container, model.paramsFor(params));
    if (!withoutExpansions && !model.InvolvesComplexModel(assigned))
      TrainExpansions(model, container, model.paramsFor(params));
  }
  const models = CheckDeleteModels(AgeModels(assigned, params), assigned.length - given.length);

  const trainingLines: TableLine[] = [];
  for (const model of models) {
    for (const line of [...model.TempLinesPositive, ...model.TempLinesNegative])
      if (LineIsNew(line, trainingLines)) trainingLines.push(line);
    model.CleanTempLines();
  }
  return { models, trainingLines: trainingLines.sort(TableLineComparerByVerPos) };
}

/** Halves all row counts until their total is small enough. A model left without rows goes, with its partner. */
export function AgeModels(given: readonly TableModel[], params: TableParams): TableModel[] {
  let models = [...given];
  while (sum(models.map((model) => model.NumAllTrainedRows)) > Math.max(0, params.NumTrainedRowsMaxSize)) {
    for (const model of models) {
      model.NumSuccessfulRows >>= 1;
      model.Positive.NumTrainedRows >>= 1;
      model.Negative.NumTrainedRows >>= 1;
    }
    models = without(
      models,
      models.filter((model) => model.NumAllTrainedRows < 1),
    );
  }
  return models;
}

/** Makes room for the new models, which stand last, at the cost of the least trained old ones. */
function CheckDeleteModels(models: readonly TableModel[], numNew: number): TableModel[] {
  const old = models.slice(0, Math.max(0, models.length - numNew)).sort(TableModelComparerByNumTrainedRows);
  return without(models, old.slice(Math.max(0, maxModels - numNew)));
}

const without = (models: readonly TableModel[], deleted: readonly TableModel[]) =>
  models.filter(({ Id }) => !deleted.some((model) => model.Id === Id || model.partnerId === Id));

/** `base[i]` belongs to `shared[i]`. Only tests call it. */
export function SortOutModels(
  models: readonly TableModel[],
): Record<"plain" | "base" | "shared", TableModel[]> {
  const shared = models.filter((model) => model.Shared);
  const base = shared.map(({ Id, partnerId }) => {
    const partner = findModel(models, partnerId);
    if (!partner) throw new Error(`The shared-cells model ${Id} has no base model.`);
    return partner;
  });
  return { plain: models.filter((model) => !model.Shared && !base.includes(model)), base, shared };
}

/** Copies of the rows that can be trained. */
export function MakeLinesConsistent(lines: readonly TableLine[], params: TableParams): TableLine[] {
  return lines.flatMap((line) => {
    const consistent = MakeLineConsistent(line);
    if (!consistent) params.trace?.("Skipping untrainable row", 3);
    return consistent ?? [];
  });
}

/** The cells that have a place, from left to right. A column may occur only once. */
function MakeLineConsistent(line: TableLine): TableLine | undefined {
  const cells = line.presentCells.filter(({ Zone }) => !Zone.IsEmpty).sort(CellComparerByHorPos);
  if (!cells.length || new Set(cells.map(({ Name }) => Name)).size < cells.length) return undefined;
  const consistent = line.withCells([...cells, ...line.RegexpCells]);
  return consistent.Reduce(consistent.GetColumnDescriptions()).clone();
}

/** Removes the cells of columns that are active in no row, then the rows that are empty or have an inactive cell. */
export function SelectTrainableLines(lines: readonly TableLine[]): TableLine[] {
  const untrainable = new Set(lines.flatMap((line) => line.CheckTrainableCells()));
  for (const cell of lines.flatMap((line) => line.presentCells))
    if (cell.ColumnDescription.Active) untrainable.delete(cell.Name);
  return lines
    .map((line) => {
      const kept = line.presentCells.filter(({ Name }) => !untrainable.has(Name));
      return kept.length < line.presentCells.length ? line.withCells(kept) : line;
    })
    .filter(
      ({ presentCells }) =>
        presentCells.length && presentCells.every((cell) => cell.ColumnDescription.Active),
    );
}
