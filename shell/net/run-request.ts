import axios, { AxiosError, type AxiosProgressEvent } from "axios";
import { newId } from "#base/id";
import { appContext, notify } from "#shell/context";
import type { ApiRequest, ApiResult } from "./api-request.ts";
import { addRecords, reportCall } from "./call-log.ts";
import type { ApiCallRecord } from "./call-record.ts";
import { serviceKey, splitAddress } from "./service-key.ts";

export interface Replacement {
  /** Text in the success message that gives way to … */
  name: string;
  /** … this member of the answer. */
  node: string;
}

/** Sends a call, or records a finished one of a script interface. `onResult` is called once. */
export type RunRequest = (
  request: ApiRequest | ApiCallRecord,
  onResult?: (result: ApiResult) => void,
  successMessage?: string,
  replacements?: Replacement[],
  onProgress?: (percent: number) => void,
  progressKind?: "upload" | "download" | "",
  quiet?: boolean,
) => void;

/** The stop buttons of the calls that run. */
const running = new Map<string, AbortController>();

export const cancelCall = (id: string): void => running.get(id)?.abort();

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function recordedBody(data: unknown): unknown {
  if (data === undefined || data === null || data === "") return "none";
  if (data instanceof FormData) return "form-data";
  if (data instanceof Blob) return "file-content";
  if (typeof data !== "object" || Array.isArray(data)) return data;
  const masked = { ...data } as Record<string, unknown>;
  for (const secret of ["client_secret", "password"]) if (masked[secret]) masked[secret] = "********";
  return masked;
}

function newRecord(request: ApiRequest): ApiCallRecord {
  return {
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
  };
}

interface Transfer {
  onUploadProgress?: (event: AxiosProgressEvent) => void;
  onDownloadProgress?: (event: AxiosProgressEvent) => void;
}

async function send(request: ApiRequest, signal: AbortSignal, transfer: Transfer): Promise<ApiResult> {
  // A header can't carry every character, so the address travels in its normal form.
  const target = new URL(request.url).href;
  const { useProxy } = appContext();
  const answer = await axios.request({
    ...transfer,
    method: request.method,
    url: useProxy ? "/proxy" : target,
    headers: useProxy ? { ...request.headers, qvProxyUrl: target } : request.headers,
    data: request.data,
    responseType: request.responseType ?? "json",
    timeout: request.timeout ?? 0,
    signal,
  });
  return {
    status: answer.status,
    data: answer.data,
    headers: { ...answer.headers } as Record<string, string>,
  };
}

function failure(error: unknown): { result: ApiResult; code: string } {
  const { response, code } = error instanceof AxiosError ? error : { response: undefined, code: undefined };
  const message = (error instanceof Error && error.message) || "Error, please check the console log.";
  return {
    result: {
      status: response?.status ?? -1,
      message,
      data: response?.data ?? {},
      headers: { ...response?.headers } as Record<string, string>,
    },
    code: String(response?.status ?? code ?? "ERR"),
  };
}

async function sendRecorded(request: ApiRequest, transfer: Transfer, quiet: boolean): Promise<ApiResult> {
  await wait(appContext().pause);
  const record = newRecord(request);
  const stop = new AbortController();
  running.set(record.id, stop);
  request.signal?.addEventListener("abort", () => stop.abort(), { once: true });
  reportCall(record);
  const start = performance.now();
  const finish = (
    status: ApiCallRecord["status"],
    { status: statusCode, headers, data }: ApiResult,
    response: unknown,
  ) =>
    reportCall(
      {
        ...record,
        apiTime: Math.round(performance.now() - start),
        status,
        statusCode: Math.max(statusCode, 0),
        contentType: headers["content-type"]?.split(";")[0] ?? "",
        response: response ?? data,
      },
      record.id,
    );
  try {
    const result = await send(request, stop.signal, transfer);
    finish("SUCCESS", result, appContext().saveOutput ? result.data : "");
    return result;
  } catch (error) {
    const { result, code } = failure(error);
    const canceled = stop.signal.aborted;
    finish(canceled ? "CANCELED" : "ERROR", result, undefined);
    if (!quiet && !canceled) notify("error", `${result.message}|Code: ${code}`);
    return result;
  } finally {
    running.delete(record.id);
  }
}

/** The promise form of `runRequest`: it never rejects. A result without `message` is a success. */
export const request = <Data = unknown>(
  apiRequest: ApiRequest,
  options: {
    quiet?: boolean;
    onProgress?: (percent: number) => void;
    progressKind?: "upload" | "download" | "";
  } = {},
): Promise<ApiResult<Data>> => {
  const report = ({ loaded, total }: AxiosProgressEvent) =>
    total && options.onProgress?.(Math.floor((loaded / total) * 100));
  const transfer: Transfer = {};
  if (options.progressKind === "upload") transfer.onUploadProgress = report;
  if (options.progressKind === "download") transfer.onDownloadProgress = report;
  return sendRecorded(apiRequest, transfer, options.quiet === true) as Promise<ApiResult<Data>>;
};

const member = (data: unknown, node: string): string => {
  const value = (data as Record<string, unknown> | null)?.[node];
  return value === undefined || value === null ? "" : String(value);
};

export const runRequest: RunRequest = async (
  apiRequest,
  onResult = () => {},
  successMessage = "",
  replacements = [],
  onProgress,
  progressKind,
  quiet,
) => {
  if ("isJSApi" in apiRequest) {
    addRecords(apiRequest);
    return;
  }
  const result = await request(apiRequest, { onProgress, progressKind, quiet });
  if (successMessage && result.message === undefined) {
    const text = replacements.reduce(
      (message, { name, node }) => message.replaceAll(name, () => member(result.data, node)),
      successMessage,
    );
    notify("success", text);
  }
  try {
    onResult(result);
  } catch (error) {
    notify("error", `POSTPROCESSING ERROR: ${error instanceof Error ? error.message : error}`);
  }
};
