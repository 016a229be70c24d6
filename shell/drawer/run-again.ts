import { appContext } from "#shell/context";
import { findJsonError } from "#shell/json";
import { type ApiCallRecord, type ApiRequest, type Method, request, restoreSecrets } from "#shell/net";
import { bodyText, type Draft, isOpaqueBody, toDraft } from "./draft.ts";
import { selectCallOf } from "./drawer-store.ts";
import { forgetEdits } from "./edits.ts";

/** Why a call can't be run as it stands, or "". */
export function obstacle(record: ApiCallRecord, draft: Draft): string {
  if (isOpaqueBody(record) && !record.sent) return "The content that was sent isn't known.";
  if (isJsonBody(record, draft) && findJsonError(draft.body)) return "Correct the body first.";
  return "";
}

/** Whether the body travels as JSON, as its header or the recorded body says. */
export function isJsonBody(record: ApiCallRecord, { header, body }: Draft): boolean {
  if (body.trim() === "") return false;
  const type = Object.entries(header).find(([name]) => name.toLowerCase() === "content-type")?.[1];
  return type ? /[/+]json/i.test(type) : typeof record.data === "object";
}

/** Sends a call again as it was edited. It becomes a record of its own, which is then the selected one. */
export function runAgain(record: ApiCallRecord, draft: Draft): void {
  const repeated: ApiRequest = {
    method: draft.method as Method,
    url: draft.origin + draft.address,
    headers: withPresentToken(record, draft.header),
    data: sentBody(record, draft),
    responseType: record.sent?.responseType,
    timeout: record.sent?.timeout,
    isAction: true,
  };
  forgetEdits(record.id);
  // The drawer itself shows whether the call fails.
  void request(repeated, { quiet: true });
  selectCallOf(repeated);
}

/** The developer's token may have been renewed since. One that was edited stays as it is. */
function withPresentToken(record: ApiCallRecord, header: Record<string, string>): Record<string, string> {
  const isOld = record.usesAppToken && header.Authorization === record.header.Authorization;
  return isOld ? { ...header, Authorization: `Bearer ${appContext().token}` } : header;
}

function sentBody(record: ApiCallRecord, draft: Draft): unknown {
  if (draft.body === toDraft(record).body && record.sent) return record.sent.data;
  if (draft.body === "") return undefined;
  const text = restoreSecrets(draft.body, bodyText(record.sent?.data));
  return isJsonBody(record, draft) ? JSON.parse(text) : text;
}
