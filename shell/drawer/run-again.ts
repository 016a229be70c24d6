import { appContext } from "#shell/context";
import { findJsonError } from "#shell/json";
import {
  type ApiCallRecord,
  type ApiRequest,
  expectAnything,
  hasOriginOf,
  isPlatformAddress,
  type Method,
  renewTokenIn,
  request,
  restoreSecrets,
} from "#shell/net";
import { bodyText, canHaveBody, type Draft, isOpaqueBody, toDraft, urlOf } from "./draft.ts";
import { sayOutcome, selectCallOf } from "./drawer-store.ts";
import { forgetEdits, isBeingEdited } from "./edits.ts";

/** Why a call can't be run, or "". */
export function findRunProblem(record: ApiCallRecord, draft: Draft): string {
  if (isOpaqueBody(record) && !record.sent) return "The content that was sent isn't known.";
  if (isJsonBody(record, draft) && findJsonError(draft.body)) return "Correct the body first.";
  return "";
}

const contentType = ({ header }: Draft): string | undefined =>
  Object.entries(header).find(([name]) => name.toLowerCase() === "content-type")?.[1];

/** Whether the body is sent as JSON, according to its header. Without one, the recorded or the new body tells. */
export function isJsonBody(record: ApiCallRecord, draft: Draft): boolean {
  if (draft.body.trim() === "") return false;
  const type = contentType(draft);
  return type ? /[/+]json/i.test(type) : typeof record.data === "object" || /^\s*[{[]/.test(draft.body);
}

/** Whether the call is redirected to a host that may get no token and no secret but those that the developer enters. */
function isForeign(record: ApiCallRecord, draft: Draft): boolean {
  const url = urlOf(draft);
  return !hasOriginOf(url, [record.origUrl]) && !isPlatformAddress(url);
}

/** A call as it goes out when it runs again, here or as a copy. Its secrets are still masked. */
export function toSend(record: ApiCallRecord, edited: Draft): Draft {
  const draft = canHaveBody(edited) ? edited : { ...edited, body: "" };
  return { ...draft, header: sentHeader(record, draft) };
}

/** Sends a call again as it was edited. It becomes a record of its own, which is then the selected one. */
export function runAgain(record: ApiCallRecord, edited: Draft): void {
  const draft = toSend(record, edited);
  const repeated: ApiRequest = {
    method: draft.method as Method,
    url: urlOf(draft),
    headers: draft.header,
    data: canHaveBody(draft) ? sentBody(record, draft) : undefined,
    responseType: record.sent?.responseType,
    timeout: record.sent?.timeout,
    hasSecretResponse: record.sent?.hasSecretResponse,
    exactNumbers: true,
    isAction: true,
  };
  if (isBeingEdited(record.id)) forgetEdits(record.id);
  sayOutcome("");
  // The drawer itself shows whether the call fails.
  void request(repeated, expectAnything, { quiet: true }).then((result) =>
    sayOutcome(result.ok ? `Succeeded: ${result.status}` : `Failed: ${result.reason}`),
  );
  selectCallOf(repeated);
}

function sentHeader(record: ApiCallRecord, draft: Draft): Record<string, string> {
  const header = { ...draft.header };
  if (header.Authorization && header.Authorization === record.header.Authorization) {
    if (isForeign(record, draft)) delete header.Authorization;
    // The developer's token may have been renewed since.
    else if (record.usesAppToken) header.Authorization = `Bearer ${appContext().token}`;
  }
  if (isJsonBody(record, draft) && !contentType(draft)) header["Content-Type"] = "application/json";
  return header;
}

/** An edited body is sent verbatim: parsing it would round long numbers. */
function sentBody(record: ApiCallRecord, draft: Draft): unknown {
  if (isForeign(record, draft) && !isOpaqueBody(record)) return draft.body || undefined;
  const { sent, usesAppToken } = record;
  const isEdited = draft.body !== toDraft(record).body || !sent;
  const body = isEdited ? restoreSecrets(draft.body, bodyText(sent?.data)) || undefined : sent.data;
  const sentToken = sent?.headers.Authorization?.replace(/^Bearer /, "") ?? "";
  // As in the header, it may have been renewed since.
  return usesAppToken ? renewTokenIn(body, sentToken, appContext().token) : body;
}
