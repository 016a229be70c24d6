import type { ListPage } from "#shell/widgets";

/** One page of rows that are all at hand. If they have become fewer, it is the last one. */
export function pageOf<Row>(
  all: readonly Row[],
  query: { page: number; rowsPerPage: number },
): ListPage<Row> {
  const { rowsPerPage } = query;
  const page = Math.min(query.page, Math.floor(Math.max(all.length - 1, 0) / rowsPerPage));
  return { rows: all.slice(page * rowsPerPage, (page + 1) * rowsPerPage), total: all.length, page };
}
