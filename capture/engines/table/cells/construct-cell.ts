/** Builds cells from the words of a page. */
import type { ColumnDescription } from "../columns/column-description.ts";
import { type Geoword, SelectGeowordsInZone } from "../page/geoword.ts";
import type { GeowordStore, LeftKeys } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { TableCell } from "./cell.ts";

/** Joins words in reading order: blanks within a short line, tabs between short lines, line feeds between lines. */
function ConstructCell(
  words: readonly Geoword[],
  column: ColumnDescription,
  keys: LeftKeys,
  params: TableParams,
): TableCell {
  let cell = new TableCell(column, Rectangle.Empty, "", keys);
  let previous: Rectangle | undefined;
  for (const word of words) {
    const isFar = previous && word.Zone.Left - previous.Right > params.ShortlineGap;
    cell = cell.Union(word, previous?.VerticalOverlap(word.Zone) === false ? "\n" : isFar ? "\t" : " ");
    previous = word.Zone;
  }
  return cell.Normalize(words);
}

/** The cell of the given words, with the left keys of the first. */
export function cellOfWords(
  page: GeowordStore,
  words: readonly Geoword[],
  column: ColumnDescription,
  params: TableParams,
): TableCell {
  return ConstructCell(words, column, words[0] ? page.DetermineLeftKeys(words[0]) : {}, params);
}

/** With `clip`, words that reach out of the zone are cut; without, a word is in or out as a whole. */
export function cellInZone(
  page: GeowordStore,
  zone: Rectangle,
  column: ColumnDescription,
  clip: boolean,
  params: TableParams,
): TableCell {
  return cellOfWords(page, SelectGeowordsInZone(page.GetGeowordCandidates(zone), zone, clip), column, params);
}

/** The words that mainly overlap the zone, or the one word that holds the whole zone. */
export function ConstructExpandedCell(
  page: GeowordStore,
  zone: Rectangle,
  column: ColumnDescription,
  params: TableParams,
): TableCell {
  const words = page.GetGeowordCandidates(zone).filter(({ Zone }) => Zone.MainlyOverlapping(zone));
  const holder = words.find(({ Zone }) => Zone.Inflate(params.CellTolerance).Contains(zone));
  return ConstructCell(holder ? [holder] : words, column, {}, params);
}

/** The cell grown from its top left corner to the limits, by at most `MaxExpansion`. */
export function expandCell(
  page: GeowordStore,
  cell: TableCell,
  right: number,
  bottom: number,
  params: TableParams,
): TableCell {
  const { Left, Top, Width, Height } = cell.Zone;
  const width = Math.min(right - Left, Math.trunc(Width * params.MaxExpansion));
  const height = Math.min(bottom - Top, Math.trunc(Height * params.MaxExpansion));
  return cellInZone(page, new Rectangle(Left, Top, width, height), cell.ColumnDescription, false, params);
}

/** The caller's own cell that covers the zone. */
export function GetCellFromExternalCells(
  page: GeowordStore,
  zone: Rectangle,
  column: ColumnDescription,
  params: TableParams,
): TableCell | undefined {
  const external = page.ExternalCells.find((cell) => cell.MainlyOverlapping(zone));
  return external && ConstructExpandedCell(page, external, column, params);
}
