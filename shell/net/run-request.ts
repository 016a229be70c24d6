import { newId } from "#base/id";
import { appContext, notify } from "#shell/context";
import type { ApiRequest, ApiResult } from "./api-request.ts";
import { addRecords, reportCall } from "./call-log.ts";
import type { ApiCallRecord } from "./call-record.ts";
import { failureReason } from "./error-text.ts";
import { maskSecrets } from "./secrets.ts";
import { serviceKey, splitAddress } from "./service-key.ts";
import { type Progress, send } from "./transport.ts";

export interface Replacement {
  /** Text in the success message that gives way to … */
  name: string;
  /** … this member of the answer. */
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
  /** Keeps failures out of the notification bar. */
  quiet?: boolean;
  onProgress?: (percent: number) => void;
  progressKind?: Progress["kind"] | "";
}

/** The stop buttons of the calls that run. */
const running = new Map<string, AbortController>();

export const cancelCall = (id: string): void => running.get(id)?.abort();

/** A body as the API Drawer shows it. */
export function recordedBody(data: unknown): unknown {
  if (data === undefined || data === null || data === "") return "none";
  if (data instanceof FormData) return "form-data";
  if (data instanceof Blob || data instanceof ArrayBuffer || ArrayBuffer.isView(data)) return "file-content";
  return maskSecrets(data instanceof URLSearchParams ? data.toString() : data);
}

const newRecord = (request: ApiRequest): ApiCallRecord => ({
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
  sent: request,
  usesAppToken: request.headers.Authorization === `Bearer ${appContext().token}`,
});

/** The promise form of `runRequest`: it never rejects. A result without `message` is a success. */
export async function request<Data = unknown>(
  apiRequest: ApiRequest,
  { quiet, onProgress, progressKind }: RequestOptions = {},
): Promise<ApiResult<Data>> {
  const { pause } = appContext();
  if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
  const record = newRecord(apiRequest);
  const stop = new AbortController();
  running.set(record.id, stop);
  reportCall(record);

  const signal = apiRequest.signal ? AbortSignal.any([stop.signal, apiRequest.signal]) : stop.signal;
  const start = performance.now();
  const { code, ...result } = await send(
    apiRequest,
    signal,
    onProgress && progressKind ? { kind: progressKind, report: onProgress } : undefined,
  );
  running.delete(record.id);

  const failed = result.message !== undefined;
  const canceled = failed && signal.aborted;
  reportCall(
    {
      ...record,
      apiTime: Math.round(performance.now() - start),
      status: canceled ? "CANCELED" : failed ? "ERROR" : "SUCCESS",
      statusCode: Math.max(result.status, 0),
      contentType: result.headers["content-type"]?.split(";")[0] ?? "",
      response: failed || appContext().saveOutput ? result.data : undefined,
    },
    record.id,
  );
  if (failed && !canceled && !quiet && !apiRequest.ignoreError)
    notify("error", `${failureReason(result)}|Code: ${result.status > 0 ? result.status : (code ?? "ERR")}`);
  return result as ApiResult<Data>;
}

/** The callback form of `ask`: it words the success, and reports faults of `onResult`. */
export const runThrough =
  (ask: typeof request) =>
  async (
    apiRequest: ApiRequest,
    ...[onResult, successMessage, replacements = [], onProgress, progressKind, quiet]: RunOptions
  ): Promise<void> => {
    const result = await ask(apiRequest, { onProgress, progressKind, quiet: quiet === true });
    if (successMessage && result.message === undefined) {
      const text = replacements.reduce(
        (message, { name, node }) => message.replaceAll(name, () => memberText(result.data, node)),
        successMessage,
      );
      notify("success", text);
    }
    try {
      onResult?.(result);
    } catch (error) {
      console.error(error);
      notify("error", `POSTPROCESSING ERROR: ${error instanceof Error ? error.message : error}`);
    }
  };

const runRecorded = runThrough(request);

export const runRequest: RunRequest = (apiRequest, ...options) =>
  "isJSApi" in apiRequest ? addRecords(apiRequest) : void runRecorded(apiRequest, ...options);

function memberText(data: unknown, node: string): string {
  const value = typeof data === "object" ? (data as Record<string, unknown> | null)?.[node] : undefined;
  return String(value ?? "");
}
