/**
 * Gives text cells their further lines. Tables differ in how they wrap text, so the rule is chosen by trial:
 * the one that would have given the confirmed values wins.
 */
import { at, largest, minBy, smallest, sum } from "../arithmetic.ts";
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
  /** The first words of lines that belong to no cell. */
  leftOut: ReadonlySet<string>;
}

const usualGap = 1.5;
const paragraphGap = 3.5;

/** Smaller differences between two gaps come from rounding and skew. */
const leastGapDifference = 0.2;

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
    const rule = chooseRule(rows, index, mayWrap, column.Description.IsOneLine, params);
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
  isOneLine: boolean,
  params: TableParams,
): WrapRule | undefined {
  const examples = rows.flatMap((row) => {
    const value = row.line.Confirmed ? row.line.Cells[column]?.Value : undefined;
    return value ? { row, value: value.replace(/\s/g, "") } : [];
  });
  const mostLines = largest(
    rows.map(({ line }) => (line.Confirmed ? line.Cells[column]?.Value.split("\n").length : 0) ?? 0),
    1,
  );
  // A field for one line probably takes the first one, if the user left others out.
  const takesOneLine =
    isOneLine && mostLines === 1 && examples.slice(0, -1).some(({ row }) => leavesOutLine(row, params));
  const lineLimits = takesOneLine
    ? [1]
    : examples.length || mayWrap
      ? [Number.POSITIVE_INFINITY, mostLines]
      : [1];
  const rules = allRules(gapLimits(rows, params), lineLimits, leftOutOpenings(examples));
  const hits = rules.map(
    (rule) => examples.filter(({ row, value }) => textOf(linesOf(row, rule, params)) === value).length,
  );
  const mostHits = largest(hits);
  if (examples.length && !mostHits && mostLines === 1) return undefined;

  const best = rules.filter((_, index) => hits[index] === mostHits);
  const first = at(best, 0);
  // Lines between the confirmed rows have already shown where they belong. A single one may be a subtotal.
  const showsPlace = ({ above: { lines } }: Surroundings) =>
    lines.length > 1 || lines[0]?.isForeign === false;
  if (examples.slice(1).some(({ row }) => showsPlace(row))) return first;
  const rivals = numberPlaces.flatMap((place) => best.find(({ numbersAt }) => numbersAt === place) ?? []);
  /** Lines that stand close together belong together, whether the user takes them or not. */
  const cohesion = (rule: WrapRule) => {
    const unlimited = { ...rule, maxLines: Number.POSITIVE_INFINITY, leftOut: new Set<string>() };
    const lines = rows.flatMap((row) => linesOf(row, unlimited, params));
    return sum(lines.map(({ gap }) => (gap ? paragraphGap * params.TextHeight - 2 * gap : 0)));
  };
  return rivals.length > 1
    ? minBy(rivals, (rule) => -cohesion(rule) * (rule === first ? requiredLead : 1))
    : first;
}

const leavesOutLine = ({ below }: Surroundings, { TextHeight }: TableParams) => {
  const [next] = below.lines;
  return !!next && !next.isForeign && next.gap < usualGap * TextHeight;
};

const textOf = (lines: readonly TextLine[]) =>
  lines.flatMap(({ words }) => words.map(({ Value }) => Value)).join("");

const openingOf = ({ words }: TextLine) => words[0]?.Value ?? "";

/** How the lines after the given texts begin, where several do so alike: "Gross price 4.00" isn't part of a text. */
function leftOutOpenings(examples: readonly { row: Surroundings; value: string }[]): Set<string> {
  const openings = examples.flatMap(({ row: { level, below }, value }) => {
    const end = below.lines.findIndex(
      (_, index) => textOf([...level, ...below.lines.slice(0, index)]) === value,
    );
    return end < 0 ? [] : openingOf(at(below.lines, end));
  });
  return new Set(openings.filter((opening, index) => openings.indexOf(opening) < index));
}

/** In text heights: the usual limits, and those that the gaps around the confirmed texts suggest. */
function gapLimits(rows: readonly Surroundings[], { TextHeight }: TableParams): number[] {
  const gapsOf = ({ above, below }: Surroundings) =>
    [...above.lines, ...below.lines].map(({ gap }) => gap / TextHeight);
  const gaps = [smallest(rows.flatMap(gapsOf)), ...rows.filter(({ line }) => line.Confirmed).flatMap(gapsOf)];
  const sorted = gaps.sort((a, b) => a - b);
  const limits = sorted.flatMap((gap, index) => {
    const previous = sorted[index - 1] ?? gap;
    return gap - previous > leastGapDifference && gap < paragraphGap ? (previous + gap) / 2 : [];
  });
  return [usualGap, ...limits.reverse(), paragraphGap];
}

/** The most common ones first. */
function allRules(
  gaps: readonly number[],
  lineLimits: readonly number[],
  leftOut: ReadonlySet<string>,
): WrapRule[] {
  return numberPlaces.flatMap((numbersAt) =>
    lineLimits.flatMap((maxLines) =>
      [true, false].flatMap((endsAtOtherColumns) =>
        gaps.map((maxGap) => ({ numbersAt, maxGap, endsAtOtherColumns, maxLines, leftOut })),
      ),
    ),
  );
}

/** The lines of a row's cell under a rule, from the top. */
function linesOf(row: Surroundings, rule: WrapRule, params: TableParams): TextLine[] {
  const reach = (lines: readonly TextLine[], isBelow = false) => {
    const end = lines.findIndex(
      (line) =>
        line.gap > rule.maxGap * params.TextHeight ||
        (rule.endsAtOtherColumns && line.isForeign) ||
        (isBelow && rule.leftOut.has(openingOf(line))),
    );
    return end < 0 ? lines.length : end;
  };
  let above = ["top", "before"].includes(rule.numbersAt) ? 0 : reach(row.above.lines);
  let below = ["bottom", "after"].includes(rule.numbersAt) ? 0 : reach(row.below.lines, true);
  if (rule.numbersAt === "middle")
    above = below = Math.min(above, below, row.above.untilWidestGap, row.below.untilWidestGap);
  const level = ["before", "after"].includes(rule.numbersAt) ? [] : row.level;
  return [...row.above.lines.slice(0, above).reverse(), ...level, ...row.below.lines.slice(0, below)].slice(
    0,
    rule.maxLines,
  );
}
