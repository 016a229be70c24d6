import { isRecord, readList, readRecord } from "#base/json";
import { type Result, success } from "#base/result";
import { expectJson } from "#shell/net";
import { useLoad } from "#shell/widgets";
import { organisationRequest } from "./organisation-request.ts";

const pageSize = 100;

/** A service that ignores the page number would answer with the first page forever. */
const mostPages = 100;

/** All entries of a list of the administration service, which keeps each list under its own name. */
export const useAdminList = <Entry>(url: string, token: string, name: string) =>
  useLoad(url, (signal) => readPages<Entry>(url, token, name, signal), token);

async function readPages<Entry>(
  url: string,
  token: string,
  name: string,
  signal: AbortSignal,
): Promise<Result<Entry[]>> {
  const headers = { Authorization: `Bearer ${token}`, Accept: "*/*" };
  const expected = expectJson((body) => readList(readRecord(body._embedded)[name]));
  const entries: unknown[] = [];
  for (let page = 1; page <= mostPages; page++) {
    const address = `${url}?page=${page}&items-per-page=${pageSize}`;
    const read = await organisationRequest({ method: "get", url: address, headers, signal }, expected);
    if (!read.ok) return read;
    entries.push(...read.data);
    if (read.data.length < pageSize) break;
  }
  return success(entries.filter(isRecord) as Entry[]);
}
