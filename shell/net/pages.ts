import { isSameJson } from "#base/json";
import { mapResult, type Result, success } from "#base/result";

export interface PartOfList<Row> {
  rows: Row[];
  hasNext: boolean;
}

/**
 * The rows of all pages, which are counted from 0. `before` is the number of rows on those before. Each row has something
 * of its own, such as an id: a page that equals the one before comes from a service that doesn't know pages, and is the end.
 */
export async function readPages<Row>(
  readPart: (page: number, before: number) => Promise<Result<PartOfList<Row>>>,
): Promise<Result<Row[]>> {
  let all: Row[] = [];
  let previous: Row[] | undefined;
  for (let page = 0; ; page++) {
    const part = await readPart(page, all.length);
    if (!part.ok) return part;
    const { rows, hasNext } = part.data;
    if (isSameJson(rows, previous)) return success(all);
    all = all.concat(rows);
    previous = rows;
    if (!hasNext) return success(all);
  }
}

/** What the administration service gives at most, and also when no page is asked for. */
const adminPageSize = 100;

/** The same for the administration service, which doesn't count: a full page is taken to have a next one. */
export const readAdminPages = <Row>(
  readPage: (paging: string, page: number) => Promise<Result<Row[]>>,
): Promise<Result<Row[]>> =>
  readPages(async (index) => {
    const page = index + 1;
    return mapResult(await readPage(`page=${page}&items-per-page=${adminPageSize}`, page), (rows) => ({
      rows,
      hasNext: rows.length === adminPageSize,
    }));
  });
