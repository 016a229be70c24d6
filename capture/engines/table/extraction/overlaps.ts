/** Decides which rows go when several claim the same words. */
import { at, compare } from "../arithmetic.ts";
import {
  groupByPage,
  type TableLine,
  TableLineComparerByCosts,
  TableLineComparerByVerPos,
} from "../cells/line.ts";
import { findModel, type TableModel } from "../model/table-model.ts";
import type { TableParams } from "../params.ts";

/** Two overlapping rows by their indices, A before B. */
interface TableLineOverlap {
  A: number;
  B: number;
  /** Negative when A is the better row. */
  CostsForA: number;
}

/** Each row is compared with this many following ones. */
const comparedRows = 9;

/** The rows to keep, in vertical order. Confirmed rows always stay. */
export function RemoveOverlappingLines(
  lines: readonly TableLine[],
  models: readonly TableModel[],
  params: TableParams,
): TableLine[] {
  params.trace?.(`Before filtering: Found ${lines.length} rows`, 6);
  const pages = groupByPage(lines.filter((line) => line.Finished));
  let kept = [...pages.values()].flatMap((page) => RemoveOverlappingLinesOnPage(page, models, params));
  if (models.some((model) => model.PageBreak !== "False"))
    kept = RemoveOverlappingLinesOnPage(kept, models, params);
  kept = kept.concat(lines.filter((line) => !line.Finished)).sort(TableLineComparerByVerPos);
  params.trace?.(`After filtering: Found ${kept.length} rows`, 6);
  return kept;
}

function RemoveOverlappingLinesOnPage(
  given: readonly TableLine[],
  models: readonly TableModel[],
  params: TableParams,
): TableLine[] {
  const lines = given.toSorted(TableLineComparerByVerPos);
  const plan = new Set(
    independentGroups(CollectOverlaps(lines, models, params)).flatMap((group) =>
      FillRemovePlan(lines, group),
    ),
  );
  if (params.trace)
    for (const index of [...plan].sort((a, b) => b - a)) params.trace(`Removed row ${index}`, 6);
  return lines.filter((_, index) => !plan.has(index));
}

function CollectOverlaps(
  lines: readonly TableLine[],
  models: readonly TableModel[],
  params: TableParams,
): TableLineOverlap[] {
  const successes = (line: TableLine) => findModel(models, line.CreatorModelId)?.NumSuccessfulRows ?? 0;
  const overlaps: TableLineOverlap[] = [];
  for (const [A, a] of lines.entries()) {
    for (let B = A + 1; B <= A + comparedRows && B < lines.length; B++) {
      const b = at(lines, B);
      if (a.OverlapsWith(b, params))
        overlaps.push({ A, B, CostsForA: -CompareLines(a, successes(a), b, successes(b)) });
    }
  }
  return overlaps;
}

/** Splits the overlaps where no row links them, so that a long table takes linear time. */
function independentGroups(overlaps: readonly TableLineOverlap[]): TableLineOverlap[][] {
  const groups: TableLineOverlap[][] = [];
  let reached = -1;
  for (const overlap of overlaps) {
    if (overlap.A > reached) groups.push([]);
    groups.at(-1)?.push(overlap);
    reached = Math.max(reached, overlap.B);
  }
  return groups;
}

/** Positive when `a` is the better row. */
function CompareLines(a: TableLine, successesA: number, b: TableLine, successesB: number): number {
  const [normalizesA, normalizesB] = [a.IsNormalizable, b.IsNormalizable];
  return (
    compare(a.Confirmed, b.Confirmed) ||
    (normalizesA !== undefined && normalizesB !== undefined && compare(normalizesA, normalizesB)) ||
    (a.Costs && b.Costs?.CompareSecureTo(a.Costs)) ||
    compare(successesA, successesB) ||
    compare(a.presentCells.length, b.presentCells.length) ||
    TableLineComparerByCosts(b, a)
  );
}

function FillRemovePlan(lines: readonly TableLine[], group: readonly TableLineOverlap[]): number[] {
  const plan: number[] = [];
  let overlaps = group;
  for (;;) {
    const worst = WorstOverlappingLine(lines, overlaps);
    if (worst < 0) return plan;
    plan.push(worst);
    overlaps = overlaps.filter(({ A, B }) => A !== worst && B !== worst);
  }
}

/** The first unconfirmed row with the most losses, or -1. */
function WorstOverlappingLine(lines: readonly TableLine[], overlaps: readonly TableLineOverlap[]): number {
  const running = new Map<number, number>();
  for (const { A, B, CostsForA } of overlaps) {
    running.set(A, AddOverlapCosts(running.get(A) ?? -1, CostsForA));
    running.set(B, AddOverlapCosts(running.get(B) ?? -1, -CostsForA));
  }
  let [worst, highest] = [-1, -1];
  for (const [index, costs] of running) {
    if (!at(lines, index).Confirmed && (costs > highest || (costs === highest && index < worst)))
      [worst, highest] = [index, costs];
  }
  return worst;
}

/** A loss counts 2 and a tie 1, so that of two equal rows one goes. Wins don't make up for losses. */
const AddOverlapCosts = (running: number, costs: number) => running + Math.sign(costs) + 1;
