/** The entries of a heading list: the rows of the models that its property refers to. */
import { readRecord, readText } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import type { ReadOnlyRow } from "#forms/protocol";
import type { ControlElement } from "../core/index.ts";
import { type Facet, matchesFacets } from "../facets/index.ts";

/** A theme's picture, or one that is embedded: an entry can't make the page load an address. */
const safeImage =
  /^(var\(--[\w-]+\)|url\(("data:image\/[^"\\\n\r\f]*"|'data:image\/[^'\\\n\r\f]*'|data:image\/[^"'()\\\s]*)\))$/;

export const getEntryValue = (entry: ReadOnlyRow, name: string): unknown => readRecord(entry[name]).value;

/** Stripping parses the text, which is too slow for every comparison and rendering. */
const texts = new WeakMap<ReadOnlyRow, string>();

export function getEntryText(entry: ReadOnlyRow): string {
  const text = texts.get(entry) ?? stripAllTags(readRecord(entry.text).text);
  texts.set(entry, text);
  return text;
}

export const isFolder = (entry: ReadOnlyRow): boolean => getEntryValue(entry, "isFolder") === true;

/** The declaration that draws the entry's icon; empty without one. */
export function getEntryImage(entry: ReadOnlyRow): string {
  const image = readText(getEntryValue(entry, "imageCss")).trim();
  return safeImage.test(image) ? `background-image: ${image};` : "";
}

/** Sorts in place by display text, for the orders "asc" and "desc". */
export function sortOptions(entries: ReadOnlyRow[], order: string, collator: Intl.Collator): void {
  if (order !== "asc" && order !== "desc") return;
  const direction = order === "asc" ? 1 : -1;
  entries.sort((a, b) => direction * collator.compare(getEntryText(a), getEntryText(b)));
}

/** The entries that contain the search text, in any letter case, and have the selected facet values. */
export function filterEntries(
  control: Pick<ControlElement, "toLowerCase">,
  entries: ReadOnlyRow[],
  searchText: string,
  facets: readonly Facet[],
): ReadOnlyRow[] {
  const wanted = control.toLowerCase(searchText.trim());
  return entries.filter(
    (entry) =>
      control.toLowerCase(getEntryText(entry)).includes(wanted) &&
      matchesFacets(facets, (name) => [getEntryValue(entry, name)].flat()),
  );
}
