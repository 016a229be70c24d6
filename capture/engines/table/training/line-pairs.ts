/** Pairs the rows that the engine found with the rows as the user corrected them. */
import { single, sum, takeOut } from "../arithmetic.ts";
import { TableLine } from "../cells/line.ts";
import type { TableParams } from "../params.ts";

export interface TableLinePair {
  found?: TableLine;
  corrected?: TableLine;
  /** From 0 to 1; 0 when one side is missing. */
  similarity: number;
  creatorModelId?: string;
}

/** Exact pairs first, then loose ones, then the rows without a partner. */
export function PrepareLearn(
  foundLines: readonly TableLine[],
  correctedLines: readonly TableLine[],
  params: TableParams,
): TableLinePair[] {
  for (const line of [...foundLines, ...correctedLines]) line.DeleteCellsWithoutGeometry();
  const found = foundLines.filter((line) => line.NumCells);
  const corrected = correctedLines.filter((line) => line.NumCells);
  if (!corrected.length) return [];
  const pairs = [true, false].flatMap((exact) => ExtractMatchingLines(found, corrected, exact, params));
  // A row typed by hand may be any of the found rows, so none of them counts as false.
  if (found.length && corrected.some((line) => line.NoGeometry)) return pairs;
  return [
    ...pairs,
    ...found.map((line) => ({ found: line, similarity: 0, creatorModelId: line.CreatorModelId })),
    ...corrected.map((line) => ({ corrected: line, similarity: 0 })),
  ];
}

/** The first match wins, and both rows leave their lists. */
function ExtractMatchingLines(
  found: TableLine[],
  corrected: TableLine[],
  exact: boolean,
  params: TableParams,
): TableLinePair[] {
  const pairs: TableLinePair[] = [];
  takeOut(found, (candidate) =>
    corrected.some((partner, index) => {
      const { line, similarity } = LineIdentity(candidate, partner, exact, params);
      if (exact ? similarity < 1 : similarity === 0) return false;
      pairs.push({ found: line, corrected: partner, similarity, creatorModelId: candidate.CreatorModelId });
      corrected.splice(index, 1);
      return true;
    }),
  );
  return pairs;
}

/** An identical cell scores 2, an intersecting one 1. */
function LineIdentity(
  found: TableLine,
  corrected: TableLine,
  exact: boolean,
  params: TableParams,
): { line: TableLine; similarity: number } {
  const unrelated = { line: found, similarity: 0 };
  if (
    (exact && found.NumCells !== corrected.NumCells) ||
    found.PageNumber !== corrected.PageNumber ||
    corrected.NoGeometry
  )
    return unrelated;
  const matches = corrected.presentCells.flatMap((cell) => {
    const own = single(found.presentCells, ({ Name }) => Name === cell.Name, `cell ${cell.Name}`);
    return own
      ? { own, score: own.IsIdenticalWith(cell, params) ? 2 : Number(own.IntersectsWith(cell)) }
      : [];
  });
  const score = sum(matches.map((match) => match.score));
  if (score === 0) return unrelated;
  const line =
    found.NumCells > corrected.NumCells
      ? found.clone()
      : new TableLine(
          matches.map(({ own }) => own),
          found.PageNumber,
          found.CreatorModelId,
        );
  return { line, similarity: score / (2 * Math.max(corrected.NumCells, line.NumCells)) };
}
