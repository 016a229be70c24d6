/** Tells where the table ends because another one begins, such as that of taxes or payments. */
import { at } from "../arithmetic.ts";
import { type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { type Geoword, splitIntoTextLines } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";

/** Fewer entries may be a title or a note between two rows. */
const minHeadings = 3;

/** Text with wide blanks has no headings, so they stand this many short-line gaps apart. */
const headingGap = 1.5;

/** A line with so many of a confirmed row's entries in their places is a row, whatever stands before it. */
const minResemblance = 0.75;

/** The rows up to the first line of another table, and those after a repeated heading of their own. */
export function withoutOtherTables(
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): TableLine[] {
  const rows = lines.toSorted(TableLineComparerByVerPos);
  const first = rows.find((line) => line.Confirmed);
  const firstPage = first && container.GetNthPage(first.PageNumber);
  if (!firstPage) return rows;
  const wordsAbove = firstPage.GetGeowordCandidates(firstPage.band(firstPage.Zone.Top, first.Top));
  const isRepeated = ({ Value, Zone }: Geoword) =>
    wordsAbove.some((word) => word.Value === Value && word.Zone.HorizontalOverlap(Zone) > 0);
  const isOwn = (heading: readonly Geoword[]) => 2 * heading.filter(isRepeated).length >= heading.length;
  const confirmed = rows.filter((line) => line.Confirmed).map((line) => findEntries(line, container, params));
  const resemblesRow = (line: TableLine) => {
    const entries = findEntries(line, container, params);
    return confirmed.some(
      (others) =>
        countAligned(others, entries, params) >= minResemblance * Math.max(others.length, entries.length),
    );
  };
  const standsInColumns = (line: TableLine) => {
    const entries = findEntries(line, container, params);
    return confirmed.some((others) => 2 * countAligned(entries, others, params) > entries.length);
  };

  let isInTable = true;
  const own = rows.filter((line, index) => {
    const previous = rows[index - 1];
    if (line.Confirmed || !previous) return true;
    for (let number = previous.PageNumber; number <= line.PageNumber; number++) {
      const page = container.GetNthPage(number);
      if (!page) continue;
      const top = number === previous.PageNumber ? previous.Bottom : page.Zone.Top;
      const bottom = number === line.PageNumber ? line.Top : page.Zone.Bottom;
      for (const heading of findHeadings(page, top, bottom, params)) isInTable = isOwn(heading);
    }
    isInTable ||= resemblesRow(line);
    return isInTable;
  });
  // A table may also begin without headings. Then most entries of its lines stand elsewhere.
  const last = own.findLastIndex((line) => line.Confirmed || resemblesRow(line));
  return own.filter((line, index) => index <= last || standsInColumns(line));
}

/** The zones of all entries at the height of the row's last cell, captured or not, from the left. */
function findEntries(
  line: TableLine,
  container: FulltextContainer,
  { ShortlineGap }: TableParams,
): Rectangle[] {
  const page = container.GetNthPage(line.PageNumber);
  const last = line.presentCells.at(-1)?.Zone;
  if (!page || !last) return [];
  const words = page
    .GetGeowordCandidates(page.band(last.Top, last.Bottom))
    .map(({ Zone }) => Zone)
    .filter((word) => word.VerticalOverlap(last))
    .sort((a, b) => a.Left - b.Left);
  const entries: Rectangle[] = [];
  for (const word of words) {
    const entry = entries.at(-1);
    if (entry && word.Left - entry.Right <= ShortlineGap)
      entries[entries.length - 1] = Rectangle.Union(entry, word);
    else entries.push(word);
  }
  return entries;
}

/**
 * How many entries stand in line with one of the others, at an edge or in the middle. On a skewed page the whole
 * line is shifted, by as much as its last entry, the amount.
 */
function countAligned(a: readonly Rectangle[], b: readonly Rectangle[], { TextHeight }: TableParams): number {
  const skew = (b.at(-1)?.Right ?? 0) - (a.at(-1)?.Right ?? 0);
  const isAligned = (one: Rectangle, other: Rectangle, shift: number) =>
    [other.Left - one.Left, other.Right - one.Right, other.HorCenter - one.HorCenter].some(
      (offset) => Math.abs(offset - shift) < TextHeight / 3,
    );
  const counts = [0, skew].map(
    (shift) => a.filter((one) => b.some((other) => isAligned(one, other, shift))).length,
  );
  return Math.max(...counts);
}

/** Lines of several entries without a digit. */
function findHeadings(
  page: GeowordStore,
  top: number,
  bottom: number,
  { ShortlineGap }: TableParams,
): Geoword[][] {
  if (bottom <= top) return [];
  const words = page
    .GetGeowordCandidates(page.band(top, bottom))
    .filter(({ Zone }) => Zone.VerCenter > top && Zone.VerCenter < bottom);
  return splitIntoTextLines(words).filter((line) => {
    const gaps = line
      .slice(1)
      .filter(({ Zone }, index) => Zone.Left - at(line, index).Zone.Right > headingGap * ShortlineGap);
    return gaps.length >= minHeadings - 1 && !line.some(({ Value }) => /\d/.test(Value));
  });
}
