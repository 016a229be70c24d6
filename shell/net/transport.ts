import axios, { AxiosError, type AxiosProgressEvent } from "axios";
import { appContext } from "#shell/context";
import type { ApiRequest, ApiResult } from "./api-request.ts";
import { parseJson } from "./parse-json.ts";

export interface Progress {
  kind: "upload" | "download";
  report(percent: number): void;
}

/** Sends a request, through the local proxy if the app uses it. Failures are results with a `message`. */
export async function send(
  request: ApiRequest,
  signal: AbortSignal,
  progress?: Progress,
): Promise<ApiResult & { code?: string }> {
  const { useProxy } = appContext();
  try {
    // A header can't carry every character, so the address travels in its normal form.
    const target = new URL(request.url).href;
    const onProgress = ({ loaded, total }: AxiosProgressEvent) =>
      total && progress?.report(Math.floor((loaded / total) * 100));
    const isBinary = request.responseType === "blob" || request.responseType === "arraybuffer";
    const answer = await axios.request<unknown>({
      method: request.method,
      url: useProxy ? "/proxy" : target,
      headers: useProxy ? proxied(request.headers, target) : request.headers,
      data: request.data,
      responseType: isBinary ? request.responseType : "text",
      transformResponse: (body) => body,
      validateStatus: () => true,
      timeout: request.timeout ?? 0,
      signal,
      onUploadProgress: progress?.kind === "upload" ? onProgress : undefined,
      onDownloadProgress: progress?.kind === "download" ? onProgress : undefined,
    });
    const { status } = answer;
    const headers = Object.fromEntries(
      Object.entries(answer.headers).map(([name, value]) => [name.toLowerCase(), String(value)]),
    );
    const finalUrl = headers.qvfinalurl ?? target;
    if (status >= 200 && status < 300)
      return {
        status,
        data: isBinary ? answer.data : await readText(answer.data, headers),
        headers,
        finalUrl,
      };
    const data = (await readText(await textOf(answer.data), headers)) || {};
    return { status, data, headers, finalUrl, message: `Request failed with status code ${status}` };
  } catch (error) {
    const message = (error instanceof Error && error.message) || "Error, please check the console log.";
    const code = error instanceof AxiosError ? error.code : undefined;
    return { status: -1, data: {}, headers: {}, finalUrl: request.url, message, code };
  }
}

/** The proxy sets the cookies that a page itself can't send. */
function proxied({ Cookie, ...headers }: Record<string, string>, target: string): Record<string, string> {
  return { ...headers, qvProxyUrl: target, ...(Cookie && { qvCookies: Cookie }) };
}

/** Services word a failure as text or JSON also where a file was asked for. */
const textOf = (body: unknown): Promise<string> | string =>
  body instanceof Blob || body instanceof ArrayBuffer ? new Response(body).text() : String(body ?? "");

async function readText(body: unknown, headers: Record<string, string>): Promise<unknown> {
  if (typeof body !== "string") return body;
  if (!/[/+]json/.test(headers["content-type"] ?? "") && !/^\s*[[{]/.test(body)) return body;
  return parseJson(body).catch(() => body);
}
