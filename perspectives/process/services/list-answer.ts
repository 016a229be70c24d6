import { readList, readNumber, readRecord, readText } from "#base/json";
import { request, serviceRequest } from "#shell/net";
import type { ListFailure, ListPage, ListQuery } from "#shell/widgets";
import { reasonOf } from "./outcome.ts";

type Position = Pick<ListQuery<unknown>, "page" | "rowsPerPage">;

/** Makes a row of what the service lists; null for what is none. */
type ReadRow<Row> = (value: unknown) => Row | null;

export const pageQuery = ({ page, rowsPerPage }: Position): string =>
  `offset=${page * rowsPerPage}&count=${rowsPerPage}`;

/** Nothing where the service's own order will do. */
export const sortQuery = ({ sort, order }: Pick<ListQuery<unknown>, "sort" | "order">): string =>
  sort && `&sort=${sort}&order=${order}`;

/** The rows of a list, which the workflow, history and decision services keep under the list's own name. */
export const readRows = <Row>(answer: unknown, name: string, readRow: ReadRow<Row>): Row[] =>
  readList(readRecord(readRecord(answer)._embedded)[name])
    .map(readRow)
    .filter((row) => row !== null);

/** One page of a list, in the form that a list table loads. */
export async function readPage<Row>(
  path: string,
  name: string,
  readRow: ReadRow<Row>,
  signal: AbortSignal,
): Promise<ListPage<Row> | ListFailure> {
  const answer = await request(serviceRequest("get", path, { signal, isAction: true }), { quiet: true });
  if (answer.message !== undefined) return { message: reasonOf(answer) };
  const { page, _links } = readRecord(answer.data);
  const links = readRecord(_links);
  const total = readNumber(readRecord(page).totalElements);
  return {
    rows: readRows(answer.data, name, readRow),
    // Some lists don't tell how many rows there are, only whether there are more.
    ...(total === null ? { nextLink: linkOf(links.next), prevLink: linkOf(links.previous) } : { total }),
  };
}

const linkOf = (link: unknown): string => readText(readRecord(link).href);

/** All rows of a short list. Null after a failure, which stands in the notification bar. */
export async function readAll<Row>(
  path: string,
  name: string,
  readRow: ReadRow<Row>,
  isAction = false,
): Promise<Row[] | null> {
  const { data, message } = await request(serviceRequest("get", path, { isAction }));
  return message === undefined ? readRows(data, name, readRow) : null;
}
