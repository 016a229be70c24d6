/** Collects the lines of a text column that lie beside, above and below each row's numbers. */
import { at, largest, minBy, smallest } from "../arithmetic.ts";
import type { TableCell } from "../cells/cell.ts";
import type { TableLine } from "../cells/line.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { type Geoword, GetCircumscribingZoneFromGeowords, splitIntoTextLines } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";

export interface TextLine {
  words: Geoword[];
  /** The free height towards the row's numbers; 0 for a line beside them. */
  gap: number;
  /** The line begins before the column, or has entries in columns of numbers. */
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

export function findSurroundings(
  model: TableModel,
  index: number,
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): Surroundings[] {
  const { ColumnModels } = model.Positive;
  const { HorOffsetL, HorOffsetR, raggedness } = at(model.ColumnDescriptions, index);
  const { TextHeight, ShortlineGap } = params;
  // Up to here even words behind a wide gap belong to the column.
  const widest = lines.map(
    ({ Cells, Confirmed }) => (Confirmed ? Cells[index] : Cells[index]?.Expanded)?.Zone.Right ?? 0,
  );
  const right = largest(widest, HorOffsetR.Average);
  const hasNumbersToTheRight = ColumnModels.some((column, other) => other > index && !column.isText);
  const anchors = lines.map((line) => anchorOf(line, index, model, params));

  return lines.flatMap((line, row) => {
    const page = container.GetNthPage(line.PageNumber);
    const anchor = anchors[row];
    if (!page || !anchor) return [];
    const left = HorOffsetL.Average + anchor.shift - raggedness - TextHeight / 2;
    const others = line.presentCells.filter((cell) => cell !== line.Cells[index]).map(({ Zone }) => Zone);
    const neighborAt = (step: number) =>
      lines[row + step]?.PageNumber === line.PageNumber ? anchors[row + step]?.y : undefined;
    const [previous, next] = [neighborAt(-1), neighborAt(1)];
    const top = previous === undefined ? anchor.y - maxReach * TextHeight : previous + TextHeight / 2;
    const bottom = next === undefined ? anchor.y + maxReach * TextHeight : next - TextHeight / 2;

    const isFree = ({ Zone }: Geoword) => !others.some((zone) => zone.Contains(Zone));
    const inStrip = page
      .GetGeowordCandidates(
        Rectangle.FromEdges(left, top, Math.max(right, left + 2 * ShortlineGap), bottom),
        others,
      )
      .filter(({ Zone }) => Zone.HorCenter > left && Zone.VerCenter > top && Zone.VerCenter < bottom);
    const found = splitIntoTextLines(inStrip).map((start) => {
      const run = page.completeShortline(start);
      const first = run.indexOf(at(start, 0));
      const end = run.findIndex((word, position) => position > first && !isFree(word));
      const words = run.slice(first, end < 0 ? undefined : end);
      return {
        words,
        zone: GetCircumscribingZoneFromGeowords(words),
        beginsBefore: run.slice(0, first).some(isFree),
      };
    });

    /** Below a row only amounts and position numbers count, since codes and notes may stand there. */
    const hasOtherEntries = (words: readonly Geoword[], zone: Rectangle, isBelow: boolean) =>
      ColumnModels.some(({ isText, NumChars, Description }, column) => {
        const holdsCodes = column < index && hasNumbersToTheRight && NumChars.Average > maxPositionLength;
        if (isText || (isBelow && holdsCodes)) return false;
        const drop = (line.Cells[column]?.Zone.VerCenter ?? anchor.y) - anchor.y;
        const y = zone.VerCenter + (Math.abs(drop) < TextHeight ? drop : 0);
        const [from, to] = [
          Description.HorOffsetL.Average + anchor.shift,
          Description.HorOffsetR.Average + anchor.shift,
        ];
        const place = Rectangle.FromEdges(from, y - TextHeight / 8, to, y + TextHeight / 8);
        // A line of the cell may run on under the numbers, but it doesn't begin there.
        const runsOn = words.length > 1 || Description.HorOffsetL.Average < HorOffsetR.Average;
        return page
          .GetGeowordCandidates(place, others)
          .some((word) => !(runsOn && words.includes(word)) && (!isBelow || /\d/.test(word.Value)));
      });
    const isLevel = ({ zone }: { zone: Rectangle }) => Math.abs(zone.VerCenter - anchor.y) < TextHeight / 2;
    const side = (direction: -1 | 1, neighbor: number | undefined): Side => {
      const beyond = found.filter(
        (text) => !isLevel(text) && direction * (text.zone.VerCenter - anchor.y) > 0,
      );
      if (direction < 0) beyond.reverse();
      // Distances between centers depend less on ascenders and descenders than those between edges.
      const centers = [
        anchor.y,
        ...beyond.map(({ zone }) => zone.VerCenter),
        neighbor ?? direction * Number.MAX_VALUE,
      ];
      const gaps = centers
        .slice(1)
        .map((y, step) => Math.max(1, Math.abs(y - at(centers, step)) - TextHeight));
      return {
        untilWidestGap: gaps.indexOf(largest(gaps)),
        lines: beyond.map(({ words, zone, beginsBefore }, step) => ({
          words,
          gap: at(gaps, step),
          isForeign: beginsBefore || hasOtherEntries(words, zone, direction > 0),
        })),
      };
    };
    const nextCell = smallest(
      others.filter((zone) => zone.Left > left + raggedness + ShortlineGap).map((zone) => zone.Left),
    );
    const level = found.filter(isLevel).map(({ words }) => ({
      words: words.filter(({ Zone }) => Zone.Left < nextCell),
      gap: 0,
      isForeign: false,
    }));
    return { line, page, level, above: side(-1, previous), below: side(1, next) };
  });
}

/** The height of a row's numbers at the text column, and how far the scan displaced the row to the right. */
function anchorOf(
  line: TableLine,
  index: number,
  model: TableModel,
  { TextHeight }: TableParams,
): { y: number; shift: number } | undefined {
  const numbers = line.Cells.filter(
    (cell, column): cell is TableCell => !!cell && !at(model.Positive.ColumnModels, column).isText,
  );
  const own = line.Cells[index];
  const x = at(model.ColumnDescriptions, index).HorOffsetL.Average;
  const nearest = minBy(numbers.length ? numbers : line.presentCells, ({ Zone }) =>
    Math.abs(Zone.HorCenter - x),
  );
  if (!nearest) return undefined;
  const { Zone, ColumnDescription } = nearest;
  const y = numbers.length ? Zone.VerCenter : Zone.Top + TextHeight / 2;
  // The cell's own first line knows the skew better, if it stands beside the numbers.
  const isBeside = own && !own.Value.includes("\n") && Math.abs(own.Zone.VerCenter - y) < 0.6 * TextHeight;
  return { y: isBeside ? own.Zone.VerCenter : y, shift: ColumnDescription.offsetOf(Zone) };
}
