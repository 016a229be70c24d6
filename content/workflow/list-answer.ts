import { type JsonRecord, readCount, readList, readRecord } from "#base/json";
import type { Result } from "#base/result";
import { type Expected, expectJson, readPages, request, serviceRequest } from "#shell/net";
import type { ListPage, ListQuery } from "#shell/widgets";

type Position = Pick<ListQuery<unknown>, "page" | "rowsPerPage">;

/** Reads one entry of a list; null if it is invalid. */
type ReadRow<Row> = (value: unknown) => Row | null;

export const pageQuery = ({ page, rowsPerPage }: Position): string =>
  `offset=${page * rowsPerPage}&count=${rowsPerPage}`;

/** Empty if no column is sorted. */
export const sortQuery = ({ sort, order }: Pick<ListQuery<unknown>, "sort" | "order">): string =>
  sort && `&sort=${sort}&order=${order}`;

/** A further query parameter; empty without a value. */
export const optionalQuery = (name: string, value: string | boolean): string =>
  value ? `&${name}=${encodeURIComponent(value)}` : "";

/** The rows of a list, which the workflow, history and decision services keep under the list's own name. */
export const readRows = <Row>(answer: unknown, name: string, readRow: ReadRow<Row>): Row[] =>
  readList(readRecord(readRecord(answer)._embedded)[name])
    .map((row) => readRow(row))
    .filter((row) => row !== null);

/** The rows of a list as the service sent them. */
export const expectRows = (name: string): Expected<JsonRecord[]> =>
  expectJson((body) => readRows(body, name, readRecord));

/** One page of a list, in the form that a list table loads. */
export const readPage = <Row>(
  path: string,
  name: string,
  readRow: ReadRow<Row>,
  signal: AbortSignal,
): Promise<Result<ListPage<Row>>> =>
  request(
    serviceRequest("get", path, { signal, isAction: true }),
    expectJson((body) => {
      const links = readRecord(body._links);
      const total = readCount(readRecord(body.page).totalElements);
      return {
        rows: readRows(body, name, readRow),
        // Some lists don't tell how many rows there are, only whether there are more.
        ...(total === null ? { nextLink: linkOf(links.next), prevLink: linkOf(links.previous) } : { total }),
      };
    }),
    { quiet: true },
  );

/** Services write links in several ways. Here only counts whether there is one. */
const linkOf = (link: unknown): string => (link ? "yes" : "");

export interface ReadAllOptions {
  isAction?: boolean;
  signal?: AbortSignal;
  /** See `ApiRequest`. */
  exactNumbers?: boolean;
  /** Leaves it to the caller to show a failure. */
  quiet?: boolean;
}

/** Asks for all rows of a list. Any other paging in a path is a limit. */
const wholeList = "offset=0&count=1000";

/** The rows of a list: all of them, if the path asks for 1000 from the start. A failure also shows in the notification bar. */
export const readAll = <Row>(
  path: string,
  name: string,
  readRow: ReadRow<Row>,
  { quiet, ...options }: ReadAllOptions = {},
): Promise<Result<Row[]>> => {
  let offset = 0;
  return readPages(() => {
    const address = path.replace(wholeList, `offset=${offset}&count=1000`);
    const expected = expectJson((body) => {
      const count = readRows(body, name, () => true).length;
      offset += count;
      const total = readCount(readRecord(body.page).totalElements);
      const hasNext = total === null ? linkOf(readRecord(body._links).next) !== "" : total > offset;
      return {
        rows: readRows(body, name, readRow),
        hasNext: path.includes(wholeList) && count > 0 && hasNext,
      };
    }, 200);
    return request(serviceRequest("get", address, options), expected, { quiet });
  });
};
