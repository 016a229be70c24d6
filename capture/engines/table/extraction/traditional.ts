/** The traditional extraction: every model grows candidate rows from start cells and judges them. */
import { largest } from "../arithmetic.ts";
import { groupByPage, type TableLine } from "../cells/line.ts";
import { FindLineCandidates, FindStartLines } from "../model/candidates.ts";
import { LineFits } from "../model/features.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { TableParams } from "../params.ts";
import { AssignLinesToModelsById } from "../training/assignment.ts";
import { EstimateAlignments, TrainExpansions } from "../training/train-model.ts";
import { CombineResultsOfComplexTables } from "./complex-tables.ts";
import { type Candidates, FinishExtractLines } from "./finish.ts";
import { RemoveOverlappingLines } from "./overlaps.ts";

/** What stays the same during one extraction. */
interface Run {
  container: FulltextContainer;
  models: readonly TableModel[];
  params: TableParams;
  /** The page of the last given row, or -1. Only rows after that row are searched. */
  lastPage: number;
}

interface Pass {
  /** Rows are limited by their neighbors, and their cells may grow. */
  withExpansions?: boolean;
  withoutAlignment?: boolean;
}

/** With confirmed rows, the result holds them and the rows after them. The parameters stay unchanged. */
export function Extract_Traditional(
  container: FulltextContainer,
  models: readonly TableModel[],
  confirmed: readonly TableLine[],
  given: TableParams,
): TableLine[] {
  const params = given.clone();
  // One row can't tell what belongs to a value and what doesn't.
  if (confirmed.length === 1) params.CellCutFactor = Number.MAX_VALUE;
  const run = {
    container,
    models,
    params,
    lastPage: largest(
      confirmed.map((line) => line.PageNumber),
      -1,
    ),
  };
  const hasSecondRound = !params.UseExternalCells && !models.some((model) => model.Shared);

  for (const model of models) model.DetermineSearchOrder(params);
  if (hasSecondRound) DeactivateDescriptionColumns(models);
  for (const model of models) FindStartLines(model, container, confirmed, params, run.lastPage);
  let candidates = ExtractLines(run, {});
  if (hasSecondRound) {
    for (const model of models) model.ToggleColumnActive();
    candidates = ExtractSecondRound(run, candidates);
  }
  for (const model of models) {
    model.SetAllColumnsActive();
    model.CleanTempLines();
  }

  const lines = RemoveOverlappingLines(
    FinishExtractLines(models, candidates, container, params),
    models,
    params,
  );
  for (const line of lines) line.RearrangeCells();
  TraceResult(lines, "Extract_Traditional", params);
  return lines;
}

function TraceResult(lines: readonly TableLine[], name: string, params: TableParams): void {
  params.trace?.(
    `Table result of RVQ.Table ${name}, altogether ${lines.length} lines : ${lines.map((line) => `[${line}]`).join("")}`,
    6,
  );
}

/** Models that can't be told apart without their description columns keep them. */
function DeactivateDescriptionColumns(models: readonly TableModel[]): void {
  for (const model of models) model.DeactivateLastColumn();
  const ambiguous = models.filter((model) =>
    models.some((other) => other !== model && model.CoincidesWith(other)),
  );
  for (const model of ambiguous) model.SetAllColumnsActive();
}

/** Searches the columns that were put off, now that each row's neighbors are known. */
function ExtractSecondRound(run: Run, { found, doubtful }: Candidates): Candidates {
  const { models, params } = run;
  AssignLinesToModelsById(found, models);
  const sure = ExtractLines(run, { withExpansions: true });
  AssignLinesToModelsById(doubtful, models);
  const unsure = ExtractLines(run, { withoutAlignment: true });
  return {
    found: RemoveOverlappingLines([...found, ...sure.found, ...unsure.found], models, params),
    doubtful: RemoveOverlappingLines([...doubtful, ...sure.doubtful, ...unsure.doubtful], models, params),
  };
}

/** One pass of all models over their working rows. */
function ExtractLines(run: Run, pass: Pass): Candidates {
  const { container, models, params } = run;
  const results = models
    .filter((model) => model.NumActiveColumns)
    .map((model) => {
      if (run.lastPage >= 0 && pass.withExpansions && !model.InvolvesComplexModel(models))
        TrainExpansions(model, container, params);
      return extractLinesOfModel(model, run, pass);
    });
  const all = {
    found: results.flatMap(({ found }) => found),
    doubtful: results.flatMap(({ doubtful }) => doubtful),
  };
  const { found, doubtful } = CombineResultsOfComplexTables(models, all, container, params);
  return {
    found: RemoveOverlappingLines(found, models, params),
    doubtful: RemoveOverlappingLines(doubtful, models, params),
  };
}

function extractLinesOfModel(
  model: TableModel,
  { container, lastPage, ...run }: Run,
  pass: Pass,
): Candidates {
  const params = model.paramsFor(run.params);
  const candidates = [...groupByPage(model.TempLinesPositive)].flatMap(([number, seeds]) => {
    const page = number >= lastPage && container.GetNthPage(number);
    if (!page) return seeds.filter((line) => line.Confirmed);
    const nextPage = model.PageBreak === "False" ? undefined : container.GetNthPage(number + 1);
    return RemoveLinesAboveLastConfirmedLine(
      FindLineCandidates(model, seeds, { page, nextPage }, pass.withExpansions ?? false, params),
    );
  });
  const estimatesAlignments = lastPage >= 0 && !pass.withoutAlignment;
  if (estimatesAlignments) EstimateAlignments(model, candidates, params);
  const verdicts = candidates.map((line) => LineFits(line, model, params));
  const found = RemoveOverlappingLines(
    candidates.filter((_, index) => verdicts[index] === 1),
    [model],
    params,
  );
  if (estimatesAlignments) EstimateAlignments(model, found, params);
  return { found, doubtful: candidates.filter((_, index) => verdicts[index] === 0) };
}

/** For the rows of one page. */
function RemoveLinesAboveLastConfirmedLine(lines: readonly TableLine[]): TableLine[] {
  const top = largest(lines.filter((line) => line.Confirmed).map((line) => line.Top));
  return lines.filter((line) => line.Confirmed || line.Top > top);
}
