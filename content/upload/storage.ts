import type { Result } from "#base/result";
import { readUploadAnswer, type StoredContent, uploadPath } from "#content/publications";
import { appContext } from "#shell/context";
import { type ApiResult, type Expected, expectJson, request, serviceRequest } from "#shell/net";

export interface SendOptions {
  signal?: AbortSignal;
  onProgress?(percent: number): void;
}

/** Sends a multipart form to the storage service. The caller reports a failure. */
export function sendForm<Data>(
  method: "post" | "put",
  path: string,
  form: FormData,
  expected: Expected<Data>,
  { signal, onProgress }: SendOptions,
): Promise<ApiResult<Data>> {
  const options = { data: form, headers: { "Content-Type": "multipart/form-data" }, signal, isAction: true };
  return request(serviceRequest(method, appContext().cssUrl + path, options), expected, {
    progressKind: "upload",
    onProgress,
    quiet: true,
  });
}

interface StoreOptions extends SendOptions {
  /** The storage generation; the tenant's by default. */
  generation?: "v2" | "v3";
}

/** Puts content into the storage service in one request. The caller reports a failure. */
export function storeContent(
  content: Blob,
  name: string,
  options: StoreOptions = {},
): Promise<Result<StoredContent>> {
  const { cssVersion, tenantId } = appContext();
  const isV2 = (options.generation ?? cssVersion) === "v2";
  const form = new FormData();
  form.append("file", content, name);
  const expected = expectJson((body) => readUploadAnswer(body, isV2), 201);
  return sendForm("post", uploadPath(isV2, tenantId), form, expected, options);
}
