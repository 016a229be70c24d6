import { type JsonRecord, readCount, readList, readRecord } from "#base/json";
import type { Result } from "#base/result";
import { buildCmsFilterExpression } from "#content/cms";
import { type Expected, expectJson, readPages, request, serviceRequest } from "#shell/net";
import type { HeadCell, ListPage, ListQuery } from "#shell/widgets";

interface PageQuery extends Pick<ListQuery<unknown>, "page" | "rowsPerPage" | "sort" | "order"> {
  /** An expression of the content service, percent-encoded as `cmsCondition` gives it; "" for all. */
  filter?: string;
  signal?: AbortSignal;
  /** The API Drawer keeps the call also while it records only actions. */
  isAction?: boolean;
}

/** Joins the conditions that apply. */
export const joinFilters = (...conditions: string[]): string =>
  conditions.filter((condition) => condition !== "").join(" and ");

/** The answer's rows, which all lists of the content service keep in the same place. */
export const readCollection = <Row>(answer: unknown, readRow: (row: unknown) => Row | null): Row[] =>
  readList(readRecord(readRecord(answer)._embedded).collection)
    .map(readRow)
    .filter((row) => row !== null);

/** A list response. An empty list has no `_embedded`. */
export const expectCollection = <Row>(readRow: (row: unknown) => Row | null): Expected<Row[]> =>
  expectJson((body) => readCollection(body, readRow));

const readTotal = ({ total }: JsonRecord): number => readCount(total) ?? 0;

/** One page of a list of the content service. `path` starts with "/cms/". The caller reports a failure. */
export function readCmsPage<Row>(
  path: string,
  { page, rowsPerPage, sort, order, filter = "", signal, isAction }: PageQuery,
  readRow: (row: unknown) => Row | null,
): Promise<Result<ListPage<Row>>> {
  const query = [
    "include-total=true",
    `page=${page + 1}`,
    `items-per-page=${rowsPerPage}`,
    sort && `sortby=${sort} ${order}`,
    filter && `filter=${filter}`,
  ];
  const address = `${path}${path.includes("?") ? "&" : "?"}${query.filter(Boolean).join("&")}`;
  const expected = expectJson((body) => ({
    rows: readCollection(body, readRow),
    total: readTotal(body),
  }));
  return request(serviceRequest("get", address, { signal, isAction }), expected, { quiet: true });
}

/** Rows of a page where all are wanted. */
const largestPage = 1000;

/** All rows of a list of the content service, however many pages it has. The caller reports a failure. */
export function readAllRows<Row>(
  path: string,
  readRow: (row: unknown) => Row | null,
  signal?: AbortSignal,
): Promise<Result<Row[]>> {
  const separator = path.includes("?") ? "&" : "?";
  return readPages((page) => {
    const address = `${path}${separator}include-total=true&page=${page + 1}&items-per-page=${largestPage}`;
    const expected = expectJson((body) => {
      const sent = readCollection(body, () => true).length;
      const isLinked = Boolean(readRecord(body._links).next);
      return { rows: readCollection(body, readRow), sent, total: readCount(body.total), isLinked };
    });
    return request(serviceRequest("get", address, { signal }), expected, { quiet: true });
  });
}

/** Loads the pages of a list table from a list of the content service, with the filters of the table's head. */
export const loadPages =
  <Row>(path: string, headCells: readonly HeadCell<Row>[], readRow: (row: unknown) => Row | null) =>
  ({ filters, ...query }: ListQuery<unknown> & Omit<PageQuery, "filter">) =>
    readCmsPage(path, { ...query, filter: buildCmsFilterExpression(filters, headCells) }, readRow);
