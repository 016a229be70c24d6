/**
 * Finds numbers that stand far from their column, as in centered cells with units of different widths. Their order
 * on the line tells them: the price may be the first number before the quantity in every row.
 */
import { at, minBy } from "../arithmetic.ts";
import { cellOfWords } from "../cells/construct-cell.ts";
import type { TableLine } from "../cells/line.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import { type Geoword, GetCircumscribingZoneFromGeowords } from "../page/geoword.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { wholeNumbers } from "../page/whole-numbers.ts";
import type { TableParams } from "../params.ts";

/** In text heights. */
const maxDisplacement = 4;

export function addMissingNumbers(
  model: TableModel,
  lines: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): void {
  const columns = model.ColumnDescriptions;
  const confirmed = lines.filter((line) => line.Confirmed);
  /** From a row's cell in one column towards another column, the nearest first. */
  const numbersBetween = ({ Cells, PageNumber }: TableLine, from: number, to: number) => {
    const page = container.GetNthPage(PageNumber);
    const zone = Cells[from]?.Zone;
    if (!page || !zone) return [];
    const y = zone.VerCenter + model.Positive.vector(from, to).DistVer.Average;
    const numbers = numbersAt(y, page, params);
    return from < to
      ? numbers.filter((number) => at(number, 0).Zone.Left >= zone.Right)
      : numbers.filter((number) => at(number, 0).Zone.Right <= zone.Left).reverse();
  };

  for (const [index, column] of columns.entries()) {
    if (!column.HoldsNumbers || column.OnFollowingPage) continue;
    for (const line of lines.filter(({ Cells }) => !Cells[index])) {
      const page = container.GetNthPage(line.PageNumber);
      const neighbors = [...columns.keys()].filter(
        (other) => line.Cells[other] && columns[other]?.HoldsNumbers,
      );
      const neighbor = minBy(neighbors, (other) => Math.abs(other - index));
      if (!page || neighbor === undefined) continue;
      const orders = new Set(
        confirmed.map((other) =>
          numbersBetween(other, neighbor, index).findIndex((number) =>
            other.Cells[index]?.Zone.Contains(at(number, 0).Zone),
          ),
        ),
      );
      const [order = -1] = orders;
      const number = orders.size === 1 && numbersBetween(line, neighbor, index)[order];
      if (!number) continue;
      const cell = cellOfWords(page, number, column, params);
      const standsInLine = (words: Geoword[]) => {
        const { Left, Right } = GetCircumscribingZoneFromGeowords(words);
        return (
          Math.min(Math.abs(Left - cell.Zone.Left), Math.abs(Right - cell.Zone.Right)) < params.TextHeight / 4
        );
      };
      // A column that the user left out may have its number there, such as the positions.
      const isTaken =
        line.presentCells.some((other) => other.IntersectsWith(cell)) ||
        confirmed.some((other) =>
          numbersBetween(other, neighbor, index).toSpliced(order, 1).some(standsInLine),
        );
      if (isTaken || Math.abs(column.offsetOf(cell.Zone)) > maxDisplacement * params.TextHeight) continue;
      line.Cells[index] = cell;
      line.Init();
    }
  }
}

/** All numbers of a line, from the left. */
function numbersAt(y: number, page: GeowordStore, params: TableParams): Geoword[][] {
  const height = params.TextHeight / 2;
  const words = page
    .GetGeowordCandidates(page.band(y - height, y + height))
    .filter(({ Zone }) => Math.abs(Zone.VerCenter - y) < height);
  return wholeNumbers(
    words.sort((a, b) => a.Zone.Left - b.Zone.Left),
    params,
  );
}
