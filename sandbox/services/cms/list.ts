/*
 * Turns lists of records into paged JSON answers, driven by the query of a call. Control runs from
 * listAnswer, which filters and then sorts, through pageAnswer to pageOf, which cuts out one page
 * and adds links to its neighbours. Callers that filter and sort by themselves enter at
 * pageAnswer. The view is applied after the cut, so records outside the page aren't converted.
 */
import { type Answer, type Call, HttpError, writeJson } from "#sandbox/kernel";
import { type Fields, readFilter, sort } from "#sandbox/services/filter";

const DEFAULT_SIZE = 100;
const LARGEST_SIZE = 1000;

export function json(status: number, body: unknown): Answer {
  return { status, headers: { "content-type": "application/json" }, body: writeJson(body) };
}

export function pageAnswer<T>(call: Call, all: T[], view: (item: T) => unknown): Answer {
  return json(200, pageOf(call, all, view));
}

/** The page that a call asks for of a list that is filtered and sorted already. */
export function pageOf<T>(call: Call, all: T[], view: (item: T) => unknown) {
  const { query, origin, path } = call;
  const page = wholeNumber(query, "page", 1, Number.MAX_SAFE_INTEGER);
  const size = wholeNumber(query, "items-per-page", DEFAULT_SIZE, LARGEST_SIZE);
  // Page 3 of size 100 has end 300, so the slice takes indexes 200 to 299. A page beyond the list
  // is an empty collection, not an error.
  const end = page * size;
  const links: Record<string, { href: string }> = { self: { href: address(page) } };
  if (end < all.length) links.next = { href: address(page + 1) };
  if (page > 1) links.prev = { href: address(page - 1) };
  return {
    ...(query.get("include-total") === "true" && { total: all.length }),
    _embedded: { collection: all.slice(end - size, end).map(view) },
    _links: links,
  };

  function address(number: number): string {
    // A copy of the query keeps filter, order and page size in the links; only page differs.
    const next = new URLSearchParams(query);
    next.set("page", String(number));
    return `${origin}${path}?${next}`;
  }
}

/** Answers a list of records: filters and sorts them, and takes the page. */
export function listAnswer<T>(
  call: Call,
  all: Iterable<T>,
  fields: Fields<T>,
  view: (item: T) => unknown,
): Answer {
  const filter = call.query.get("filter");
  const order = call.query.get("sortby");
  let items = [...all];
  if (filter) items = items.filter(readFilter(filter, fields).test);
  if (order) items = sort(items, order, fields);
  return pageAnswer(call, items, view);
}

function wholeNumber(query: URLSearchParams, name: string, missing: number, most: number): number {
  const text = query.get(name);
  if (text === null) return missing;
  const value = Number(text);
  // The pattern refuses texts that Number would take, such as 1e2 or 2.0.
  if (!/^\d+$/.test(text) || value < 1 || value > most) {
    throw new HttpError(
      400,
      `${name} must be a whole number from 1${most === LARGEST_SIZE ? ` to ${most}` : ""}`,
      {
        errorCode: "INVALID_PAGING",
      },
    );
  }
  return value;
}
