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
export const readWorkflowPage = <Row>(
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

/** Whether a path asks for fewer rows than a service may send at once, and so only for these. */
const isLimited = (path: string): boolean => Number(/[?&]count=(\d+)/.exec(path)?.[1] ?? 1000) < 1000;

/** The path of the rows from `offset` on. */
function pathFrom(path: string, offset: number): string {
  if (offset === 0) return path;
  const start = `offset=${offset}`;
  return path.includes("offset=0") ? path.replace("offset=0", start) : `${path}&${start}`;
}

/** The rows of a list: all of them, unless the path asks for fewer than 1000. A failure also shows in the notification bar. */
export const readAll = <Row>(
  path: string,
  name: string,
  readRow: ReadRow<Row>,
  { quiet, ...options }: ReadAllOptions = {},
): Promise<Result<Row[]>> =>
  readPages((_page, offset) => {
    const expected = expectJson((body) => {
      const sent = isLimited(path) ? 0 : readRows(body, name, () => true).length;
      const total = readCount(readRecord(body.page).totalElements);
      const isLinked = total === null && Boolean(readRecord(body._links).next);
      return { rows: readRows(body, name, readRow), sent, total, isLinked };
    }, 200);
    return request(serviceRequest("get", pathFrom(path, offset), options), expected, { quiet });
  });
