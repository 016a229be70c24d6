import { isRecord, readList, readRecord } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { expectJson, readAdminPages } from "#shell/net";
import { useLoad } from "#shell/widgets";
import { organisationRequest } from "./organisation-request.ts";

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
  const entries = await readAdminPages((paging) =>
    organisationRequest({ method: "get", url: `${url}?${paging}`, headers, signal }, expected),
  );
  return mapResult(entries, (all) => all.filter(isRecord) as Entry[]);
}
