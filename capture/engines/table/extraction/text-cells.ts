/**
 * Gives text cells their further lines. Tables differ in how they wrap text, so the rule is chosen by trial:
 * the one that would have given the confirmed values wins.
 */
import { at, largest, minBy, sum } from "../arithmetic.ts";
import { cellOfWords } from "../cells/construct-cell.ts";
import type { TableLine } from "../cells/line.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { TableParams } from "../params.ts";
import { findSurroundings, type Surroundings, type TextLine } from "./surroundings.ts";

/** Where a row's numbers stand: beside its text, or in a line of their own before or after it. */
const numberPlaces = ["top", "middle", "bottom", "before", "after"] as const;

interface WrapRule {
  numbersAt: (typeof numberPlaces)[number];
  /** The widest gap between two lines of a cell, in text heights. */
  maxGap: number;
  /** A line with entries in other columns, such as a subtotal, ends the cell. */
  endsAtOtherColumns: boolean;
  maxLines: number;
}

const usualGap = 1.5;
const paragraphGap = 3.5;

/** Where the confirmed rows leave it open, another place of the numbers must fit the page this much better. */
const requiredLead = 1.15;

/** The rows are the model's own, in vertical order. */
export function growTextCells(
  model: TableModel,
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): void {
  for (const [index, column] of model.Positive.ColumnModels.entries()) {
    if (!column.isText) continue;
    const rows = findSurroundings(model, index, lines, container, params);
    const mayWrap = column.Description.ExpandBottom.cntFalse <= column.Description.ExpandBottom.cntTrue;
    const rule = chooseRule(rows, index, mayWrap, params);
    if (!rule) continue;
    for (const row of rows) {
      const words = linesOf(row, rule, params).flatMap((line) => line.words);
      if (row.line.Confirmed || !words.length) continue;
      row.line.Cells[index] = cellOfWords(row.page, words, column.Description, params);
      row.line.Init();
    }
  }
}

/** Nothing when the user took only parts of lines, which the cell search has learned better. */
function chooseRule(
  rows: readonly Surroundings[],
  column: number,
  mayWrap: boolean,
  params: TableParams,
): WrapRule | undefined {
  const examples = rows.flatMap((row) => {
    const value = row.line.Confirmed ? row.line.Cells[column]?.Value : undefined;
    return value ? { row, value } : [];
  });
  const mostLines = largest(
    examples.map(({ value }) => value.split("\n").length),
    1,
  );
  const rules = allRules(examples.length || mayWrap ? [Number.POSITIVE_INFINITY, mostLines] : [1]);
  const textOf = (lines: TextLine[]) =>
    lines.flatMap(({ words }) => words.map(({ Value }) => Value)).join("");
  const hits = rules.map(
    (rule) =>
      examples.filter(({ row, value }) => textOf(linesOf(row, rule, params)) === value.replace(/\s/g, ""))
        .length,
  );
  const mostHits = largest(hits);
  if (examples.length && !mostHits && mostLines === 1) return undefined;

  const best = rules.filter((_, index) => hits[index] === mostHits);
  const first = at(best, 0);
  const rivals = best.filter(
    ({ maxGap, endsAtOtherColumns, maxLines }) =>
      maxGap === first.maxGap &&
      endsAtOtherColumns === first.endsAtOtherColumns &&
      maxLines === first.maxLines,
  );
  /** Lines that stand close together belong together. */
  const cohesion = (rule: WrapRule) =>
    sum(
      rows.flatMap((row) =>
        linesOf(row, rule, params).map((line) =>
          line.gap ? paragraphGap * params.TextHeight - 2 * line.gap : 0,
        ),
      ),
    );
  return rivals.length > 1
    ? minBy(rivals, (rule) => -cohesion(rule) * (rule === first ? requiredLead : 1))
    : first;
}

/** The most common ones first. */
function allRules(lineLimits: readonly number[]): WrapRule[] {
  return lineLimits.flatMap((maxLines) =>
    [true, false].flatMap((endsAtOtherColumns) =>
      [usualGap, paragraphGap].flatMap((maxGap) =>
        numberPlaces.map((numbersAt) => ({
          numbersAt,
          maxGap,
          endsAtOtherColumns,
          maxLines,
        })),
      ),
    ),
  );
}

/** The lines of a row's cell under a rule, from the top. */
function linesOf(row: Surroundings, rule: WrapRule, params: TableParams): TextLine[] {
  const reach = (lines: readonly TextLine[]) => {
    const end = lines.findIndex(
      (line) => line.gap > rule.maxGap * params.TextHeight || (rule.endsAtOtherColumns && line.isForeign),
    );
    return end < 0 ? lines.length : end;
  };
  let above = ["top", "before"].includes(rule.numbersAt) ? 0 : reach(row.above.lines);
  let below = ["bottom", "after"].includes(rule.numbersAt) ? 0 : reach(row.below.lines);
  if (rule.numbersAt === "middle")
    above = below = Math.min(above, below, row.above.untilWidestGap, row.below.untilWidestGap);
  const level = ["before", "after"].includes(rule.numbersAt) ? [] : row.level;
  return [...row.above.lines.slice(0, above).reverse(), ...level, ...row.below.lines.slice(0, below)].slice(
    0,
    rule.maxLines,
  );
}
