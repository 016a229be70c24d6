/** In a complex table, a shared row holds cells that belong to each of the remainder rows next to it. */
import { at } from "../arithmetic.ts";
import { TableLine, TableLineComparerByCosts, TableLineComparerByVerPos } from "../cells/line.ts";
import { findModel, type TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { TableParams } from "../params.ts";
import { type Candidates, FinishExtractLines } from "./finish.ts";
import { RemoveOverlappingLines } from "./overlaps.ts";

/** Merges the rows of every pair of a base and a shared-cells model. */
export function CombineResultsOfComplexTables(
  models: readonly TableModel[],
  candidates: Candidates,
  container: FulltextContainer,
  params: TableParams,
): Candidates {
  const pairs = models.flatMap((shared) => {
    const base = shared.Shared && findModel(models, shared.partnerId);
    return base ? [[base, shared]] : [];
  });
  if (!pairs.length) return candidates;
  let found = FinishExtractLines(models, candidates, container, params).sort(TableLineComparerByVerPos);
  for (const pair of pairs) found = CombineResultsOfComplexTablesForId(found, pair, params);
  return {
    found,
    doubtful: candidates.doubtful.filter((line) => !findModel(pairs.flat(), line.CreatorModelId)),
  };
}

function CombineResultsOfComplexTablesForId(
  lines: readonly TableLine[],
  pair: readonly TableModel[],
  params: TableParams,
): TableLine[] {
  const own = lines.filter((line) => findModel(pair, line.CreatorModelId));
  const others = lines.filter((line) => !findModel(pair, line.CreatorModelId));
  const confirmed = own.filter((line) => line.Confirmed);
  const rest = RemoveOverlappingLines(
    own.filter((line) => !line.Confirmed),
    pair,
    params,
  );
  if (!own.length) return others;
  const isRetrograde = LinesRetrograde(confirmed.length ? confirmed : rest);
  // The last confirmed shared row also heads the found rows that follow it.
  const carried = isRetrograde ? [] : confirmed.filter((line) => line.Shared).slice(-1);
  const merged = [confirmed, [...carried, ...rest]].flatMap((group) =>
    mergeWithSharedRows(isRetrograde ? group.toReversed() : group),
  );
  return [...merged, ...others].sort(TableLineComparerByVerPos);
}

/** Whether shared rows stand after their remainder rows. */
function LinesRetrograde(lines: readonly TableLine[]): boolean {
  const [first, last] = [at(lines, 0), at(lines, lines.length - 1)];
  if (first.Shared !== last.Shared) return last.Shared;
  const order = TableLineComparerByCosts(first, last);
  return first.Shared ? order > 0 : order < 0 && lines.some((line) => line.Shared);
}

function mergeWithSharedRows(lines: readonly TableLine[]): readonly TableLine[] {
  if (!lines.some((line) => line.Shared)) return lines;
  let shared: TableLine | undefined;
  let isUsed = false;
  return lines.flatMap((line) => {
    if (!line.Shared) {
      isUsed = true;
      return (shared ? TableLine.Merge(line, shared) : line.Confirmed && line) || [];
    }
    // Of two shared rows in succession the cheaper one counts.
    if (!shared || isUsed || TableLineComparerByCosts(line, shared) <= 0) [shared, isUsed] = [line, false];
    return [];
  });
}
