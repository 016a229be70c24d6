import { type PageRef, pageKey } from "#viewer/services";
import type { Markup, MarkupsById } from "./markup.ts";

/**
 * The markups to keep when only about `limit` pages may hold any: those of the wanted pages, of the pages nearest to
 * the current one, those without a page, and unsaved ones. Other publications than the wanted ones keep only the last.
 * The viewer keeps all, so only tests call it.
 */
export function nearbyMarkups(
  wanted: Record<string, number[]>,
  byId: MarkupsById,
  pageList: PageRef[],
  limit: number,
  currentPosition: number,
): MarkupsById {
  const keyOf = ({ pid, index = -1 }: Markup) => pageKey({ pid, index });
  const isExcluded = (markup: Markup) => markup.deleted && !markup.isDirty;
  const markups = Object.values(byId).filter((markup) => !isExcluded(markup));
  const marked = new Set(markups.map(keyOf));
  const pages = pageList
    .map((page, position) => ({ ...page, position }))
    .filter((page) => marked.has(pageKey(page)));
  const kept = new Set(pages.filter(({ pid, index }) => wanted[pid]?.includes(index)).map(pageKey));
  const candidates = pages.filter((page) => !kept.has(pageKey(page)));
  const earlier = candidates.filter(({ position }) => position <= currentPosition).reverse();
  const later = candidates.filter(({ position }) => position > currentPosition);
  // A step takes a page on each side, so it may exceed the limit by one.
  for (let step = 0; kept.size < limit && step < Math.max(earlier.length, later.length); step++) {
    for (const page of [earlier[step], later[step]]) if (page && wanted[page.pid]) kept.add(pageKey(page));
  }
  const stays = (markup: Markup) =>
    markup.isDirty || kept.has(keyOf(markup)) || (markup.index === undefined && wanted[markup.pid]);
  return Object.fromEntries(markups.filter(stays).map((markup) => [markup.id, markup]));
}
