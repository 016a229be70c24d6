import { isSameJson } from "#base/json";
import { mapResult, type Result, success } from "#base/result";

export interface PartOfList<Row> {
  rows: Row[];
  /** How many the service sent, if `rows` leaves some out. */
  sent?: number;
  /** What the service tells of the whole list; nothing if it doesn't count. */
  total?: number | null;
  /** Whether the service links a next page. */
  isLinked?: boolean;
}

/** The fewest rows to which the services limit a page. A shorter one is the last, where nothing else tells. */
const smallestLimit = 100;

/**
 * The rows of all pages, which are counted from 0. `before` is the number of rows on those before, as a service may send
 * fewer at once than it is asked for. Each row has something of its own, such as an id: a page that equals the one before comes from a service that doesn't know pages, and is the end.
 */
export async function readPages<Row>(
  readPart: (page: number, before: number) => Promise<Result<PartOfList<Row>>>,
): Promise<Result<Row[]>> {
  let all: Row[] = [];
  let previous: Row[] | undefined;
  let before = 0;
  for (let page = 0; ; page++) {
    const part = await readPart(page, before);
    if (!part.ok) return part;
    const { rows, sent = rows.length, total, isLinked = false } = part.data;
    if (isSameJson(rows, previous)) return success(all);
    all = all.concat(rows);
    previous = rows;
    before += sent;
    const hasNext = isLinked || (total == null ? sent >= smallestLimit : total > before);
    if (sent === 0 || !hasNext) return success(all);
  }
}

/** How many pages are asked for at once once the first one was full. */
const pagesAtOnce = 4;

/** The same for the administration service, which gives at most 100 rows, and as many when no page is asked for. */
export function readAdminPages<Row>(
  readPage: (paging: string, page: number) => Promise<Result<Row[]>>,
): Promise<Result<Row[]>> {
  const asked: Promise<Result<Row[]>>[] = [];
  return readPages(async (index) => {
    if (asked.length === 0)
      for (let page = index + 1; page <= index + (index === 0 ? 1 : pagesAtOnce); page++)
        asked.push(readPage(`page=${page}&items-per-page=100`, page));
    return mapResult((await asked.shift()) ?? success([]), (rows) => ({ rows }));
  });
}
