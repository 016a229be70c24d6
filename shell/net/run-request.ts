import { newId } from "#base/id";
import { messageOf } from "#base/result";
import { appContext, notify } from "#shell/context";
import type { ApiRequest } from "./api-request.ts";
import { type ApiResult, notifyFailure, toResult } from "./api-result.ts";
import { addRecords, reportCall } from "./call-log.ts";
import type { ApiCallRecord } from "./call-record.ts";
import { type Expected, expectAnything } from "./expected.ts";
import { maskSecrets, maskTokens, renewTokenIn } from "./secrets.ts";
import { serviceKey, splitAddress } from "./service-key.ts";
import { retry, tellsOf } from "./shown-failure.ts";
import { renewToken } from "./token-renewal.ts";
import { type Progress, send } from "./transport.ts";

export interface Replacement {
  /** Placeholder in the success message. */
  name: string;
  /** Member of the response body that replaces it. */
  node: string;
}

type RunOptions = [
  onResult?: (result: ApiResult) => void,
  successMessage?: string,
  replacements?: Replacement[],
  onProgress?: (percent: number) => void,
  progressKind?: Progress["kind"] | "",
  quiet?: boolean,
];

/** Sends a call, or records a finished one of a script interface. `onResult` is called once. */
export type RunRequest = (request: ApiRequest | ApiCallRecord, ...options: RunOptions) => void;

export interface RequestOptions {
  /** Keeps failures out of the notification bar, unless the user has to sign in again. */
  quiet?: boolean;
  onProgress?: (percent: number) => void;
  progressKind?: Progress["kind"] | "";
}

/** Abort controllers of running calls, by record id. */
const running = new Map<string, AbortController>();

export const cancelCall = (id: string): void => running.get(id)?.abort();

/** A body as the API Drawer shows it. */
export function recordedBody(data: unknown): unknown {
  if (data === undefined || data === null || data === "") return "none";
  if (data instanceof FormData) return "form-data";
  if (data instanceof Blob || data instanceof ArrayBuffer || ArrayBuffer.isView(data)) return "file-content";
  return maskSecrets(data instanceof URLSearchParams ? data.toString() : data);
}

/** Bytes. The browser keeps a recorded file on the user's disk, and takes no new ones once its share is used up. */
const maxRecordedFile = 10 * 1024 * 1024;

/** Responses can be very large, so only those that are known to hold secrets are searched. */
function recordedResponse({ url, hasSecretResponse }: ApiRequest, data: unknown): unknown {
  if (data instanceof Blob && data.size > maxRecordedFile) return "file-content";
  if (hasSecretResponse) return maskSecrets(data);
  // An instance returns the variables that it was started with.
  return serviceKey(url) === "workflow" ? maskTokens(data) : data;
}

/** The record of a call that starts now. */
export const newRecord = (request: ApiRequest): ApiCallRecord => ({
  id: newId(),
  origUrl: request.url,
  apiTime: 0,
  expanded: false,
  method: request.method,
  isBackend: false,
  isJSApi: false,
  contentType: "",
  service: serviceKey(request.url),
  ...splitAddress(request.url),
  status: "RUNNING",
  statusCode: 0,
  header: request.headers,
  data: recordedBody(request.data),
  response: undefined,
  postError: null,
  isAction: request.isAction === true,
  isPinned: false,
});

/** Sends and records a call. It never rejects: a response other than the `expected` one is a failed result. */
export async function request<Data>(
  apiRequest: ApiRequest,
  expected: Expected<Data>,
  { quiet, onProgress, progressKind }: RequestOptions = {},
): Promise<ApiResult<Data>> {
  const { pause, token, isDemoEnv } = appContext();
  const endFailure = retry(apiRequest);
  if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
  const usesAppToken = apiRequest.headers.Authorization === `Bearer ${token}`;
  const record = { ...newRecord(apiRequest), sent: apiRequest, usesAppToken };
  const stop = new AbortController();
  running.set(record.id, stop);
  reportCall(record);

  const signal = apiRequest.signal ? AbortSignal.any([stop.signal, apiRequest.signal]) : stop.signal;
  const start = performance.now();
  const progress = onProgress && progressKind ? { kind: progressKind, report: onProgress } : undefined;
  let response = await send(apiRequest, signal, progress);
  // A machine that wakes up has an old token. Whoever refuses it has done nothing yet, so a change can be sent again too.
  const renewed = usesAppToken && response.status === 401 ? await renewToken(token) : "";
  if (renewed) {
    const headers = { ...apiRequest.headers, Authorization: `Bearer ${renewed}` };
    const data = renewTokenIn(apiRequest.data, token, renewed);
    response = await send({ ...apiRequest, headers, data }, signal, progress);
  }
  running.delete(record.id);

  const tokenRefused = usesAppToken && !isDemoEnv && response.status === 401;
  const result = toResult({ ...response, tokenRefused }, expected);
  const failed = !result.ok;
  const canceled = failed && signal.aborted;
  // Where no answer came, the record says why, as the proxy's own answers do.
  const answer = response.status < 0 && !canceled ? { message: response.message } : response.data;
  reportCall(
    {
      ...record,
      apiTime: Math.round(performance.now() - start),
      status: canceled ? "CANCELED" : failed ? "ERROR" : "SUCCESS",
      statusCode: Math.max(result.status, 0),
      contentType: result.headers["content-type"]?.split(";")[0] ?? "",
      response: failed || appContext().saveOutput ? recordedResponse(apiRequest, answer) : undefined,
    },
    record.id,
  );
  if (result.ok) endFailure();
  else tellsOf(apiRequest);
  const isShown = !apiRequest.ignoreError && (!quiet || tokenRefused);
  if (!result.ok && !canceled && isShown) notifyFailure(result);
  return result;
}

/** The callback form of a request function. It accepts any 2xx response and reports exceptions of `onResult`. */
export const withCallback =
  (sendRequest: typeof request, { hasPatterns = false, errorLabel = "" } = {}) =>
  async (
    apiRequest: ApiRequest,
    ...[onResult, successMessage, replacements = [], onProgress, progressKind, quiet]: RunOptions
  ): Promise<void> => {
    const result = await sendRequest(apiRequest, expectAnything, {
      onProgress,
      progressKind,
      quiet: quiet === true,
    });
    if (successMessage && result.ok) {
      const text = replacements.reduce(
        (message, { name, node }) =>
          message.replaceAll(hasPatterns ? new RegExp(name, "g") : name, () => memberText(result.data, node)),
        successMessage,
      );
      notify("success", text);
    }
    try {
      onResult?.(result);
    } catch (error) {
      console.error(...(errorLabel ? [errorLabel] : []), error);
      notify("error", `POSTPROCESSING ERROR: ${messageOf(error)}`);
    }
  };

const runRecorded = withCallback(request);

export const runRequest: RunRequest = (apiRequest, ...options) =>
  "isJSApi" in apiRequest ? addRecords(apiRequest) : void runRecorded(apiRequest, ...options);

function memberText(data: unknown, node: string): string {
  const value = typeof data === "object" ? (data as Record<string, unknown> | null)?.[node] : undefined;
  return String(value ?? "");
}
