import { appContext } from "#shell/context";
import { findJsonError } from "#shell/json";
import {
  type ApiCallRecord,
  type ApiRequest,
  expectAnything,
  hasOriginOf,
  isPlatformAddress,
  type Method,
  request,
  restoreSecrets,
} from "#shell/net";
import { bodyText, type Draft, isOpaqueBody, toDraft } from "./draft.ts";
import { selectCallOf } from "./drawer-store.ts";
import { forgetEdits } from "./edits.ts";

/** Why a call can't be run, or "". */
export function findRunProblem(record: ApiCallRecord, draft: Draft): string {
  if (isOpaqueBody(record) && !record.sent) return "The content that was sent isn't known.";
  if (isJsonBody(record, draft) && findJsonError(draft.body)) return "Correct the body first.";
  return "";
}

const contentType = ({ header }: Draft): string | undefined =>
  Object.entries(header).find(([name]) => name.toLowerCase() === "content-type")?.[1];

/** Whether the body is sent as JSON, according to its header or the recorded body. */
export function isJsonBody(record: ApiCallRecord, draft: Draft): boolean {
  if (draft.body.trim() === "") return false;
  const type = contentType(draft);
  return type ? /[/+]json/i.test(type) : typeof record.data === "object";
}

/**
 * Sends a call again as it was edited. It becomes a record of its own, which is then the selected one. A foreign host to
 * which the call is redirected gets no token and no secret but those that the developer has entered.
 */
export function runAgain(record: ApiCallRecord, draft: Draft): void {
  const url = draft.origin + draft.address;
  const isForeign = !hasOriginOf(url, [record.origUrl]) && !isPlatformAddress(url);
  const repeated: ApiRequest = {
    method: draft.method as Method,
    url,
    headers: sentHeader(record, draft, isForeign),
    data: sentBody(record, draft, isForeign),
    responseType: record.sent?.responseType,
    timeout: record.sent?.timeout,
    hasSecretResponse: record.sent?.hasSecretResponse,
    isAction: true,
  };
  forgetEdits(record.id);
  // The drawer itself shows whether the call fails.
  void request(repeated, expectAnything, { quiet: true });
  selectCallOf(repeated);
}

function sentHeader(record: ApiCallRecord, draft: Draft, isForeign: boolean): Record<string, string> {
  const header = { ...draft.header };
  if (header.Authorization && header.Authorization === record.header.Authorization) {
    if (isForeign) delete header.Authorization;
    // The developer's token may have been renewed since.
    else if (record.usesAppToken) header.Authorization = `Bearer ${appContext().token}`;
  }
  if (isJsonBody(record, draft) && !contentType(draft)) header["Content-Type"] = "application/json";
  return header;
}

/** An edited body is sent verbatim: parsing it would round long numbers. */
function sentBody(record: ApiCallRecord, draft: Draft, isForeign: boolean): unknown {
  if (isForeign && !isOpaqueBody(record)) return draft.body || undefined;
  if (draft.body === toDraft(record).body && record.sent) return record.sent.data;
  return draft.body === "" ? undefined : restoreSecrets(draft.body, bodyText(record.sent?.data));
}
