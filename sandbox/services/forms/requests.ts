/** What the resources of the forms service share: filters, pages, and the guard against stale changes. */
import { type Answer, type Call, type Fields, HttpError, malformed } from "#sandbox/kernel";
import type { Described } from "./records.ts";

export const root = "/ui/v2";

const DEFAULT_SIZE = 25;

/** An empty parameter fits every record. Of several version labels, a record needs all. */
export function fitsFilter(record: Described, query: URLSearchParams): boolean {
  const status = query.get("status");
  if (status && status !== "DRAFT" && status !== "PUBLISHED")
    throw malformed("status must be DRAFT or PUBLISHED");
  return (
    (["namespace", "name", "status"] as const).every(
      (name) => !query.get(name) || query.get(name) === record[name],
    ) && listOf(query, "versionLabels").every((label) => record.versionLabels.includes(label))
  );
}

/** With the parameter `locale`, only the translations into those locales. */
export function inLocales<Entry extends { locale: string }>(
  entries: Entry[],
  query: URLSearchParams,
): Entry[] {
  const locales = listOf(query, "locale");
  return locales.length > 0 ? entries.filter(({ locale }) => locales.includes(locale)) : entries;
}

export function answerPage<Row extends object>(
  { query, origin, path }: Call,
  key: string,
  rows: Row[],
  view: (row: Row) => object = (row) => row,
): Answer {
  const [size, offset] = [readCount(query, "size", DEFAULT_SIZE), readCount(query, "offset", 0)];
  const next = new URLSearchParams(query);
  next.set("offset", String(offset + size));
  const page = sorted(rows, listOf(query, "sortBy")).slice(offset, offset + size);
  const _links = offset + size < rows.length ? { next: { href: `${origin}${path}?${next}` } } : {};
  return { status: 200, body: { [key]: page.map(view), total: rows.length, _links } };
}

export function readCount(query: URLSearchParams, name: string, missing: number): number {
  const text = query.get(name) ?? String(missing);
  if (/^\d+$/.test(text)) return Number(text);
  throw malformed(`${name} must be a whole number from 0`);
}

/** Refuses a change by a caller who hasn't seen the record's last one. */
export function requireUnmodified({ headers }: Call, updateTime: string, what: string): void {
  const since = Date.parse(headers["if-unmodified-since"] ?? "");
  if (Number.isNaN(since))
    throw new HttpError(428, "If-Unmodified-Since must be the updateTime of the last change");
  if (since < Date.parse(updateTime))
    throw new HttpError(412, `The ${what} was changed at ${updateTime}, after it was loaded`);
}

/** The present, or later: two changes within a millisecond must differ in their times. */
export const timeAfter = (updateTime: string): string =>
  new Date(Math.max(Date.now(), Date.parse(updateTime) + 1)).toISOString();

const listOf = (query: URLSearchParams, name: string): string[] =>
  (query.get(name) ?? "").split(",").filter(Boolean);

function sorted<Row extends object>(rows: Row[], sortBy: string[]): Row[] {
  return sortBy.reduceRight((result, entry) => {
    const [field = "", order = "asc"] = entry.trim().split(" ");
    if (!["asc", "desc"].includes(order) || rows.some((row) => !Object.hasOwn(row, field)))
      throw malformed(`Can't sort by "${entry.trim()}"`);
    const textOf = (row: Row) => String((row as Fields)[field]);
    return result.toSorted((a, b) => textOf(a).localeCompare(textOf(b), "en") * (order === "asc" ? 1 : -1));
  }, rows);
}
