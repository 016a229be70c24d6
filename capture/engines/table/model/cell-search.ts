/** Decides which of the words near a predicted place form the cell. */
import { at, type Limits, minBy, NoLimits } from "../arithmetic.ts";
import type { Quantity, TableCell } from "../cells/cell.ts";
import { cellOfWords, GetCellFromExternalCells } from "../cells/construct-cell.ts";
import { TableCellCosts } from "../cells/costs.ts";
import { GetLikelihood } from "../columns/statistics.ts";
import { type Geoword, GetCircumscribingZoneFromGeowords, splitIntoTextLines } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import { wholeNumbers } from "../page/whole-numbers.ts";
import type { TableParams } from "../params.ts";
import { type ColumnModel, measureCell } from "./column-model.ts";

/** Where a cell should lie, where to look for it, and the standard deviations of its edges. */
export interface Prediction {
  expected: Rectangle;
  search: Rectangle;
  deviations: { left: number; right: number; top: number };
}

export interface CellSearch extends Prediction {
  column: ColumnModel;
  page: GeowordStore;
  params: TableParams;
}

/** One candidate content of a cell. */
interface GeowordCombination {
  Geowords: readonly Geoword[];
  Zone: Rectangle;
  Cell: TableCell;
}

interface Costed {
  combination: GeowordCombination;
  costs: TableCellCosts;
}

/** Only the combinations nearest to the expected zone are costed. */
const maxCombinations = 5;

/** A walk cuts at most this many characters off a margin. */
const maxCutCharacters = 12;

/** White-space costs above this mean that another word follows at the distance of a blank. */
const maxWhiteCosts = 4;

export const EstimateStdDevCellBottom = (top: number, height: number) => Math.hypot(top, height);

/** The best cell for a prediction. It holds one text line; further lines join it once the rows are known. */
export function GetCell(
  search: CellSearch,
  excluded: readonly Rectangle[] = [],
  limits: Limits = NoLimits,
): TableCell | undefined {
  const { page, expected, column, params } = search;
  const { raggedness } = column.Description;
  const candidates = page.GetGeowordCandidates(search.search.widen(raggedness), excluded, limits);
  const words = FilterGeowordCandidates(candidates, expected.widen(raggedness + 2 * params.CellTolerance));
  if (!words.length) return undefined;
  if (params.UseExternalCells)
    return GetCellFromExternalCells(page, at(words, 0).Zone, column.Description, params);

  const shortline = page.completeShortline(words);
  const number = column.Description.HoldsNumbers && nearestNumber(shortline, search);
  const combinations = CreateResultArray(
    (number ? [number] : likelyRuns(shortline, search)).map((run) => combine(run, search)),
    expected,
  );
  const { Cell } = at(combinations, 0);
  // There is nothing to choose and nothing to cut.
  if (combinations.length === 1 && (Cell.IsNormalizable || column.Description.Type === "Description"))
    return Cell;
  const [best, secondBest] = GetBestGeowordCombination(combinations, search);
  const first = CutCell(best, search);
  const second = secondBest.combination.Zone.equals(best.combination.Zone)
    ? first
    : CutCell(secondBest, search);
  return (second.costs.CompareTo(first.costs, true) < 0 ? second : first).combination.Cell;
}

/** The words in the expected zone that form the line nearest to its top. */
function FilterGeowordCandidates(candidates: readonly Geoword[], expected: Rectangle): Geoword[] {
  const inside = candidates.filter(
    ({ Zone }) => Zone.VertOverlap(expected) > 0.3 && Zone.HorizontalOverlap(expected) > 0,
  );
  return (
    minBy(splitIntoTextLines(inside), (line) =>
      Math.abs(GetCircumscribingZoneFromGeowords(line).Top - expected.Top),
    ) ?? []
  );
}

/** The number that is in line with the expected zone at an edge or in the middle. */
function nearestNumber(words: readonly Geoword[], { expected, params }: CellSearch): Geoword[] | undefined {
  return minBy(wholeNumbers(words, params), (number) => {
    const { Left, Right, HorCenter } = GetCircumscribingZoneFromGeowords(number);
    return Math.min(
      Math.abs(Left - expected.Left),
      Math.abs(Right - expected.Right),
      Math.abs(HorCenter - expected.HorCenter),
    );
  });
}

/** Runs of neighboring words. Of a longer line, only those that begin and end at a likely place are tried. */
function likelyRuns(words: readonly Geoword[], search: CellSearch): Geoword[][] {
  const indices = [...words.keys()];
  const isOneShortline = words
    .slice(1)
    .every(({ Zone }, index) => Zone.Left - at(words, index).Zone.Right <= search.params.ShortlineGap);
  const borders = (edge: "Left" | "Right", outermost: number) => {
    const { column, params, expected } = search;
    const standsFree = column[`White${edge}`].Average >= params.ShortlineGap;
    // Free text that begins in its place needs no trial: it runs to the end of its short line.
    const beginsInPlace = Math.abs(at(words, 0).Zone.Left - expected.Left) <= params.DefaultHorOffset;
    if (column.Description.Type === "Description" && standsFree && beginsInPlace && isOneShortline)
      return [outermost];
    if (words.length <= 3) return indices;
    const nearest = minBy(indices, (index) => Math.abs(at(words, index).Zone[edge] - search.expected[edge]));
    return [...new Set([outermost, nearest ?? outermost])];
  };
  const ends = borders("Right", words.length - 1);
  return borders("Left", 0).flatMap((start) =>
    ends.filter((end) => end >= start).map((end) => words.slice(start, end + 1)),
  );
}

function combine(
  words: readonly Geoword[],
  { page, column, params }: CellSearch,
  zone?: Rectangle,
): GeowordCombination {
  const Cell = cellOfWords(page, words, column.Description, params);
  return { Geowords: words, Zone: zone ?? Cell.Zone, Cell };
}

function CreateResultArray(combinations: GeowordCombination[], reference: Rectangle): GeowordCombination[] {
  return combinations.sort(
    (a, b) =>
      a.Zone.GetDist2(reference) - b.Zone.GetDist2(reference) ||
      a.Geowords.length - b.Geowords.length ||
      a.Zone.Top - b.Zone.Top ||
      a.Zone.Left - b.Zone.Left ||
      a.Zone.Height - b.Zone.Height ||
      a.Zone.Width - b.Zone.Width,
  );
}

/** The cheapest combination among those that normalize, and the cheapest of all. */
function GetBestGeowordCombination(
  combinations: readonly GeowordCombination[],
  search: CellSearch,
): [Costed, Costed] {
  const costed = combinations.slice(0, maxCombinations).map((combination) => withCosts(combination, search));
  const cheapest = (normalizableFirst: boolean) =>
    costed.reduce((best, next) => (next.costs.CompareTo(best.costs, normalizableFirst) < 0 ? next : best));
  return [cheapest(true), cheapest(false)];
}

const withCosts = (combination: GeowordCombination, search: CellSearch): Costed => ({
  combination,
  costs: ComputeCellCosts(combination.Cell, search),
});

function ComputeCellCosts(cell: TableCell, search: CellSearch): TableCellCosts {
  const { column, page, params } = search;
  const measures = measureCell(cell, page);
  const costsOf = (quantity: Quantity) =>
    1 / (column[quantity].GetLikelihood(measures[quantity], params) || 1);
  // Part of a misread number may well read as a number.
  const isWhole =
    !column.isTorn("WhiteLeft", measures, params) && !column.isTorn("WhiteRight", measures, params);
  return new TableCellCosts(cell.IsCut, cell.IsNormalizable && isWhole, {
    BoxHeightCosts: costsOf("Height"),
    BoxWidthCosts: costsOf("Width"),
    KeyCosts: 1 / column.leftKey.GetLikelihood(cell.LeftKey),
    Key2Costs: 1 / column.leftKey2.GetLikelihood(cell.LeftKey2),
    NumCharsCosts: costsOf("NumChars"),
    NumGeowordsCosts: costsOf("NumGeowords"),
    NumLinesCosts: costsOf("NumLines"),
    NumShortlinesCosts: measures.NumShortlines > column.NumShortlines.Average ? costsOf("NumShortlines") : 1,
    SyntaxCosts: 1 / column.syntax.GetLikelihood(cell.Value),
    SyntaxSimpleCosts: costsOf("DigitPercentage"),
    PositionCosts: ComputeCellCosts_Position(cell.Zone, search),
    WhiteLeftCosts: 1 / column.sideLikelihood("WhiteLeft", measures.WhiteLeft, params),
    WhiteAboveCosts: costsOf("WhiteAbove"),
    WhiteRightCosts: 1 / column.sideLikelihood("WhiteRight", measures.WhiteRight, params),
    WhiteBelowCosts: costsOf("WhiteBelow"),
  });
}

/** The better side counts twice, since a cell need be aligned on one side only. */
function ComputeCellCosts_Position(
  zone: Rectangle,
  { expected, deviations, column, params }: CellSearch,
): number {
  const term = (edge: "Left" | "Right" | "Top" | "Bottom", deviation: number) =>
    1 / GetLikelihood(zone[edge], expected[edge], deviation, params);
  const side = Math.min(term("Left", deviations.left), term("Right", deviations.right));
  const bottom = term("Bottom", EstimateStdDevCellBottom(deviations.top, column.Height.StdDev));
  return (2 * side + term("Top", deviations.top) + bottom) / 4;
}

/** Cuts characters off one margin if that is securely better, as with a ruling read as part of a number. */
function CutCell(uncut: Costed, search: CellSearch): Costed {
  const { Type, IsNormalizable } = search.column.Description;
  // Costs are at least 1, so no cut can beat a cheap cell unless it makes the cell normalize.
  if (
    Type === "Description" ||
    uncut.combination.Cell.IsNormalizable ||
    (!IsNormalizable && uncut.costs.Costs <= search.params.CellCutFactor)
  )
    return uncut;
  // A cell that is torn from a longer text has its fault there, not in a margin character.
  if (Math.max(uncut.costs.components.WhiteLeftCosts, uncut.costs.components.WhiteRightCosts) > maxWhiteCosts)
    return uncut;
  const [left, right] = [cutMargin(uncut, true, search), cutMargin(uncut, false, search)];
  const order = left.costs.CompareTo(right.costs, true);
  const best = order < 0 ? left : right;
  return order !== 0 && best.costs.CompareToSecure(uncut.costs, search.params) < 0 ? best : uncut;
}

function cutMargin(uncut: Costed, fromLeft: boolean, search: CellSearch): Costed {
  let best = uncut;
  let { combination } = uncut;
  for (
    let step = 0, misses = 0;
    step < maxCutCharacters && misses < 2 && !best.costs.IsNormalizable;
    step++
  ) {
    const shorter = RemoveMarginCharacter(combination, fromLeft, search);
    if (shorter === combination || shorter.Cell.Zone.IsEmpty) break;
    combination = shorter;
    combination.Cell.IsCut = true;
    const cut = withCosts(combination, search);
    if (cut.costs.CompareTo(best.costs, false) >= 0) misses++;
    else if (cut.costs.CompareTo(best.costs, true) < 0) best = cut;
  }
  return best;
}

function RemoveMarginCharacter(
  combination: GeowordCombination,
  fromLeft: boolean,
  search: CellSearch,
): GeowordCombination {
  // The words stand in one line, so the character is in the outermost one.
  const chars = combination.Geowords.at(fromLeft ? 0 : -1)?.Chars.filter(({ Zone }) => !Zone.IsEmpty) ?? [];
  const margin = minBy(chars, ({ Zone }) => (fromLeft ? Zone.Left : -Zone.Right));
  if (!margin) return combination;
  const { Left, Top, Right, Bottom } = combination.Zone;
  const zone = Rectangle.FromEdges(
    fromLeft ? margin.Zone.Right : Left,
    Top,
    fromLeft ? Right : margin.Zone.Left,
    Bottom,
  );
  const words = combination.Geowords.map((word) =>
    word.Chars.includes(margin) ? word.Intersect(zone).RemoveChar(margin) : word.Intersect(zone),
  );
  const shorter = combine(
    words.filter(({ Zone }) => !Zone.IsEmpty),
    search,
    zone,
  );
  const { Value } = combination.Cell;
  return Value && shorter.Cell.Value === Value ? RemoveMarginCharacter(shorter, fromLeft, search) : shorter;
}
