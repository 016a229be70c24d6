/** Runs the extraction that the parameters choose. */
import { groupByPage, type TableLine, TableLineComparerByVerPos } from "./cells/line.ts";
import { CreateItemText, FillRegexpColumns } from "./extraction/item-text.ts";
import { Extract_Traditional } from "./extraction/traditional.ts";
import type { TableModel } from "./model/table-model.ts";
import type { FulltextContainer } from "./page/fulltext.ts";
import { AlgorithmEnum, type TableParams } from "./params.ts";
import { completeTopDown, extractTopDown } from "./top-down/top-down.ts";

/** Finds the rows of a document with models that were trained before. */
export function Extract(
  container: FulltextContainer,
  models: readonly TableModel[],
  params: TableParams,
): TableLine[] {
  const lines = extractLines(container, models, [], params);
  CreateItemText(lines, container, params);
  FillRegexpColumns(lines, container, models, params);
  return lines;
}

/** All rows, or with confirmed rows at least those after them. */
export function extractLines(
  container: FulltextContainer,
  models: readonly TableModel[],
  confirmed: readonly TableLine[],
  params: TableParams,
): TableLine[] {
  const traditional = () => Extract_Traditional(container, models, confirmed, params);
  // Without confirmed rows, the rows that the statistics find are the seeds.
  const topDown = (seeds: () => TableLine[]) =>
    confirmed.length
      ? completeTopDown(container, confirmed, models, params)
      : extractTopDown(container, seeds(), models, true, params);
  const { Algorithm } = params;
  if (Algorithm === AlgorithmEnum.TopDown) return topDown(traditional);
  if (Algorithm === AlgorithmEnum.Both) {
    const lines = traditional();
    return CanUseTopdown(models)
      ? Vote(
          lines,
          topDown(() => lines),
          params,
        )
      : lines;
  }
  // Global models are a way to train; a completion searches with them as with any others.
  const isGlobalCompletion = Algorithm === AlgorithmEnum.Global && confirmed.length > 0;
  if (Algorithm === AlgorithmEnum.Traditional || Algorithm === AlgorithmEnum.Nested || isGlobalCompletion)
    return traditional();
  throw new RangeError(`No extraction for the algorithm ${Algorithm}.`);
}

/** White space shows only plain tables of several columns. */
const CanUseTopdown = (models: readonly TableModel[]) =>
  models.every((model) => model.NumColumns > 1 && model.PageBreak === "False" && !model.Shared);

/** The traditional rows, and the top-down rows that overlap none of them. */
function Vote(
  traditional: readonly TableLine[],
  topDown: readonly TableLine[],
  params: TableParams,
): TableLine[] {
  const pages = groupByPage(traditional);
  const isNew = (line: TableLine) =>
    !pages.get(line.PageNumber)?.some((other) => other.OverlapsWith(line, params));
  return [...traditional, ...topDown.filter(isNew)].sort(TableLineComparerByVerPos);
}
