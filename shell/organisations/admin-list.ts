import { isRecord, readList, readRecord } from "#base/json";
import { expectJson } from "#shell/net";
import { useLoad } from "#shell/widgets";
import { organisationRequest } from "./organisation-request.ts";

/** The first 100 entries of a list of the administration service, which keeps each list under its own name. */
export const useAdminList = <Entry>(url: string, token: string, name: string) =>
  useLoad(
    url,
    (signal) =>
      organisationRequest(
        {
          method: "get",
          url: `${url}?page=1&items-per-page=100`,
          headers: { Authorization: `Bearer ${token}`, Accept: "*/*" },
          signal,
        },
        expectJson((body) => readList(readRecord(body._embedded)[name]).filter(isRecord) as Entry[]),
      ),
    token,
  );
