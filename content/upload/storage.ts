import { readList, readRecord, readText } from "#content/objects";
import type { StoredContent } from "#content/publications";
import { appContext } from "#shell/context";
import { type ApiResult, failureReason, request, serviceRequest } from "#shell/net";

/** Why something didn't work, as the developer reads it. */
export interface Failure {
  message: string;
}

export const failureOf = (answer: ApiResult): Failure => ({
  message: failureReason(answer).replaceAll("|", " "),
});

export interface SendOptions {
  signal?: AbortSignal;
  onProgress?(percent: number): void;
}

/** Sends a form whose field "file" holds the content, under a name if it has one. Its failures are for the caller to tell. */
export function sendForm(
  method: "post" | "put",
  path: string,
  form: FormData,
  { signal, onProgress }: SendOptions,
): Promise<ApiResult> {
  const options = { data: form, headers: { "Content-Type": "multipart/form-data" }, signal, isAction: true };
  return request(serviceRequest(method, appContext().cssUrl + path, options), {
    progressKind: "upload",
    onProgress,
    quiet: true,
  });
}

/** Puts content into the storage service in one request. */
export async function storeContent(
  content: Blob,
  name: string,
  options: SendOptions = {},
): Promise<StoredContent | Failure> {
  const { cssVersion, tenantId } = appContext();
  const isV2 = cssVersion === "v2";
  const form = new FormData();
  form.append("file", content, name);
  const path = isV2 ? `/v2/tenant/${tenantId}/content?avs-scan=false` : "/v3/files/fromStream";
  const answer = await sendForm("post", path, form, options);
  if (answer.status !== 201) return failureOf(answer);
  const { id, entries } = readRecord(answer.data);
  return isV2
    ? { blob_id: readText(readRecord(readList(entries)[0]).id) }
    : { blob_id: readText(id), source: "FILE_ID" };
}
