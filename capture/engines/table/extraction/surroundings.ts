/** Collects the lines of a text column that lie beside, above and below each row's numbers. */
import { at, largest, minBy, smallest } from "../arithmetic.ts";
import type { TableCell } from "../cells/cell.ts";
import type { TableLine } from "../cells/line.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import {
  type Geoword,
  GetCircumscribingZoneFromGeowords,
  SelectGeowordsInZone,
  splitIntoTextLines,
} from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { isMoney } from "./sums.ts";

export interface TextLine {
  words: Geoword[];
  /** The free height towards the row's numbers; 0 for a line beside them. */
  gap: number;
  /** The line begins before the column, is an amount, or has entries in columns of numbers. */
  isForeign: boolean;
}

/** The lines from a row's numbers to those of its neighbor, the nearest first. */
interface Side {
  lines: TextLine[];
  /** How many of them come before the widest gap on that way. */
  untilWidestGap: number;
}

export interface Surroundings {
  line: TableLine;
  page: GeowordStore;
  level: TextLine[];
  above: Side;
  below: Side;
}

/** How far a cell may reach from its row's numbers, in text heights. */
const maxReach = 40;

/** Characters of a position number, such as "2.10". */
const maxPositionLength = 4;

/** A row of the table, as its text column sees it. */
interface Row extends Anchor {
  line: TableLine;
  page: GeowordStore;
  /** The zones of its other cells. */
  others: Rectangle[];
}

/** A line of text between two rows' numbers. */
interface FoundText {
  words: Geoword[];
  zone: Rectangle;
  /** The line of the page to which it belongs begins before the column. */
  beginsBefore: boolean;
}

export function findSurroundings(
  model: TableModel,
  index: number,
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): Surroundings[] {
  const { HorOffsetL, HorOffsetR, raggedness } = at(model.ColumnDescriptions, index);
  const { TextHeight, ShortlineGap } = params;
  // Up to here even words behind a wide gap belong to the column.
  const widest = lines.map(
    ({ Cells, Confirmed }) => (Confirmed ? Cells[index] : Cells[index]?.Expanded)?.Zone.Right ?? 0,
  );
  const right = largest(widest, HorOffsetR.Average);
  const start = findStart(index, lines, container, params);
  const anchors = lines.map((line) => anchorOf(line, index, model, params));

  return lines.flatMap((line, position) => {
    const page = container.GetNthPage(line.PageNumber);
    const anchor = anchors[position];
    if (!page || !anchor) return [];
    const others = line.presentCells.filter((cell) => cell !== line.Cells[index]).map(({ Zone }) => Zone);
    const row: Row = { ...anchor, line, page, others };
    const neighborAt = (step: number) =>
      lines[position + step]?.PageNumber === line.PageNumber ? anchors[position + step]?.y : undefined;
    const [previous, next] = [neighborAt(-1), neighborAt(1)];
    const left = Math.min(HorOffsetL.Average - raggedness, start.left) + row.shift - TextHeight / 2;
    const top = previous === undefined ? row.y - maxReach * TextHeight : previous + TextHeight / 2;
    const bottom = next === undefined ? row.y + maxReach * TextHeight : next - TextHeight / 2;
    const strip = Rectangle.FromEdges(left, top, Math.max(right, left + 2 * ShortlineGap), bottom);
    const texts = findTexts(row, strip, start);

    const isLevel = ({ zone }: FoundText) => Math.abs(zone.VerCenter - row.y) < TextHeight / 2;
    const side = (direction: -1 | 1, neighbor: number | undefined): Side => {
      const beyond = texts.filter((text) => !isLevel(text) && direction * (text.zone.VerCenter - row.y) > 0);
      if (direction < 0) beyond.reverse();
      // Distances between centers depend less on ascenders and descenders than those between edges.
      const centers = [
        row.y,
        ...beyond.map(({ zone }) => zone.VerCenter),
        neighbor ?? direction * Number.MAX_VALUE,
      ];
      const gaps = centers
        .slice(1)
        .map((y, step) => Math.max(1, Math.abs(y - at(centers, step)) - TextHeight));
      return {
        untilWidestGap: gaps.indexOf(largest(gaps)),
        lines: beyond.map((text, step) => ({
          words: text.words,
          gap: at(gaps, step),
          isForeign:
            text.beginsBefore ||
            text.words.every(({ Value }) => isMoney(Value)) ||
            hasOtherEntries(text, row, direction > 0, model, index, params),
        })),
      };
    };
    const nextCell = smallest(
      others.filter((zone) => zone.Left > left + raggedness + ShortlineGap).map((zone) => zone.Left),
    );
    const level = texts.filter(isLevel).map(({ words }) => ({
      words: words.filter(({ Zone }) => Zone.Left < nextCell),
      gap: 0,
      isForeign: false,
    }));
    return { line, page, level, above: side(-1, previous), below: side(1, next) };
  });
}

/** Where the lines of a text column begin. */
interface Start {
  /** The leftmost place in the confirmed rows. */
  left: number;
  /** Where the entries before the column end. */
  barrier: number;
  /** A line may begin before all confirmed ones, unless these show that the text is aligned on the left. */
  varies: boolean;
}

function findStart(
  index: number,
  lines: readonly TableLine[],
  container: FulltextContainer,
  { TextHeight }: TableParams,
): Start {
  const texts = lines.flatMap(({ Confirmed, Cells, PageNumber }) => {
    const page = container.GetNthPage(PageNumber);
    const zone = Confirmed && Cells[index]?.Zone;
    if (!page || !zone) return [];
    return splitIntoTextLines(SelectGeowordsInZone(page.GetGeowordCandidates(zone), zone, false)).map(
      (words) => ({ page, zone: GetCircumscribingZoneFromGeowords(words) }),
    );
  });
  const before = texts.flatMap(({ page, zone }) =>
    page
      .GetGeowordCandidates(Rectangle.FromEdges(page.Zone.Left, zone.Top, zone.Left, zone.Bottom))
      .filter(({ Zone }) => Zone.VerticalOverlap(zone) && Zone.HorCenter < zone.Left)
      .map(({ Zone }) => Zone.Right),
  );
  const agree = (edge: "Left" | "Right") => {
    const places = texts.map(({ zone }) => zone[edge]);
    return largest(places) - smallest(places) < TextHeight / 6;
  };
  return {
    left: smallest(texts.map(({ zone }) => zone.Left)),
    barrier: largest(before),
    varies: !agree("Left") || agree("Right"),
  };
}

/** The texts that begin in the strip, or before it if the column's texts do. They may run on up to the next cell. */
function findTexts({ page, others }: Row, strip: Rectangle, { barrier, varies }: Start): FoundText[] {
  const isFree = ({ Zone }: Geoword) => !others.some((zone) => zone.Contains(Zone));
  const inStrip = page
    .GetGeowordCandidates(strip, others)
    .filter(
      ({ Zone }) =>
        Zone.HorCenter > strip.Left && Zone.VerCenter > strip.Top && Zone.VerCenter < strip.Bottom,
    );
  return splitIntoTextLines(inStrip).map((start) => {
    const run = page.completeShortline(start);
    const inside = run.indexOf(at(start, 0));
    const isBefore = (word: Geoword) => !isFree(word) || word.Zone.HorCenter < barrier;
    const first = varies
      ? run.findLastIndex((word, position) => position < inside && isBefore(word)) + 1
      : inside;
    const end = run.findIndex((word, position) => position > first && !isFree(word));
    const words = run.slice(first, end < 0 ? undefined : end);
    const before = run.slice(0, first).filter(isFree);
    return {
      words,
      zone: GetCircumscribingZoneFromGeowords(words),
      // A single number may stand close to the text, such as an article's.
      beginsBefore:
        before.length > 1 || before.some(({ Value, Zone }) => Zone.HorCenter > barrier || !/\d/.test(Value)),
    };
  });
}

/**
 * Whether columns of numbers have entries at the height of the text. Below a row only amounts and position numbers
 * count, since codes and notes may stand there.
 */
function hasOtherEntries(
  { words, zone }: FoundText,
  { line, page, y: rowY, shift, others }: Row,
  isBelow: boolean,
  model: TableModel,
  index: number,
  { TextHeight }: TableParams,
): boolean {
  const { ColumnModels } = model.Positive;
  const end = at(model.ColumnDescriptions, index).HorOffsetR.Average;
  const hasNumbersToTheRight = ColumnModels.some((column, other) => other > index && !column.isText);
  return ColumnModels.some(({ isText, NumChars, Description }, column) => {
    const holdsCodes = column < index && hasNumbersToTheRight && NumChars.Average > maxPositionLength;
    if (isText || (isBelow && holdsCodes)) return false;
    const drop = (line.Cells[column]?.Zone.VerCenter ?? rowY) - rowY;
    const y = zone.VerCenter + (Math.abs(drop) < TextHeight ? drop : 0);
    const [from, to] = [Description.HorOffsetL.Average + shift, Description.HorOffsetR.Average + shift];
    const place = Rectangle.FromEdges(from, y - TextHeight / 8, to, y + TextHeight / 8);
    // A line of the cell may run on under the numbers, but it doesn't begin there.
    const runsOn = words.length > 1 || Description.HorOffsetL.Average < end;
    return page
      .GetGeowordCandidates(place, others)
      .some((word) => !(runsOn && words.includes(word)) && (!isBelow || /\d/.test(word.Value)));
  });
}

interface Anchor {
  /** The height of a row's numbers at the text column. */
  y: number;
  /** How far the scan displaced the row to the right. */
  shift: number;
}

function anchorOf(
  line: TableLine,
  index: number,
  model: TableModel,
  { TextHeight }: TableParams,
): Anchor | undefined {
  const numbers = line.Cells.filter(
    (cell, column): cell is TableCell => !!cell && !at(model.Positive.ColumnModels, column).isText,
  );
  const own = line.Cells[index];
  const x = at(model.ColumnDescriptions, index).HorOffsetL.Average;
  const nearest = minBy(numbers.length ? numbers : line.presentCells, ({ Zone }) =>
    Math.abs(Zone.HorCenter - x),
  );
  if (!nearest) return undefined;
  const { Zone } = nearest;
  const y = numbers.length ? Zone.VerCenter : Zone.Top + TextHeight / 2;
  // The cell's own first line knows the skew better, if it stands beside the numbers.
  const isBeside = own && !own.Value.includes("\n") && Math.abs(own.Zone.VerCenter - y) < 0.6 * TextHeight;
  const offsets = line.presentCells.map((cell) => cell.ColumnDescription.offsetOf(cell.Zone));
  return { y: isBeside ? own.Zone.VerCenter : y, shift: minBy(offsets, Math.abs) ?? 0 };
}
