import axios, { AxiosError, type AxiosProgressEvent } from "axios";
import { appContext } from "#shell/context";
import type { ApiRequest } from "./api-request.ts";
import type { RawResponse } from "./api-result.ts";
import { parseJson, parseJsonPieces } from "./parse-json.ts";
import { pieceSize, textPieces } from "./text-pieces.ts";

export interface Progress {
  kind: "upload" | "download";
  report(percent: number): void;
}

/** Sends a request, through the local proxy if the app uses it. Failures are results with a `message`. */
export async function send(
  request: ApiRequest,
  signal: AbortSignal,
  progress?: Progress,
): Promise<RawResponse> {
  const { useProxy } = appContext();
  try {
    // A header can't carry every character, so the address travels in its normal form.
    const target = new URL(request.url).href;
    const onProgress = ({ loaded, total }: AxiosProgressEvent) =>
      total && progress?.report(Math.floor((loaded / total) * 100));
    const isFile = request.responseType === "blob" || request.responseType === "arraybuffer";
    const answer = await axios.request<Blob | ArrayBuffer>({
      method: request.method,
      url: useProxy ? "/proxy" : target,
      headers: useProxy ? proxied(request.headers, target) : request.headers,
      // As `data` it would be copied first, without members that are called "prototype" or "constructor".
      transformRequest: [() => request.data, ...[axios.defaults.transformRequest ?? []].flat()],
      responseType: responseTypeOf(request),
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
    const isDone = status >= 200 && status < 300;
    const data = !hasContent(request)
      ? ""
      : isDone && isFile
        ? answer.data
        : await readBody(
            new Blob([answer.data], { type: headers["content-type"] }),
            headers["content-type"] ?? "",
            isDone,
            request.exactNumbers,
          );
    if (isDone) return { status, data, headers, finalUrl };
    return {
      status,
      data: data || {},
      headers,
      finalUrl,
      message: `Request failed with status code ${status}`,
    };
  } catch (error) {
    const message = (error instanceof Error && error.message) || "Error, please check the console log.";
    const code = error instanceof AxiosError ? error.code : undefined;
    return { status: -1, data: {}, headers: {}, finalUrl: request.url, message, code };
  }
}

/**
 * A blob, also for text and JSON: the browser would hold up the page while it turns a long answer into text by itself.
 * But it prepares a file for a blob of the announced length, also for HEAD, which can wait for the disk.
 */
function responseTypeOf(request: ApiRequest): "arraybuffer" | "blob" | "text" {
  if (!hasContent(request)) return "text";
  return request.responseType === "arraybuffer" ? "arraybuffer" : "blob";
}

/** The answer to HEAD describes a file, but doesn't bring it. */
const hasContent = ({ method }: ApiRequest): boolean => method !== "head";

/**
 * The proxy sets the cookies that a page itself can't send. Pragma bypasses the browser's cache, which would queue
 * all GETs behind each other because they share one address.
 */
function proxied(headers: Record<string, string>, target: string): Record<string, string> {
  const own = Object.entries(headers).map(([name, value]) => [
    /^cookie$/i.test(name) ? "qvCookies" : name,
    value,
  ]);
  return { ...Object.fromEntries(own), Pragma: "no-cache", qvProxyUrl: target };
}

/** Content that makes no sense as text. */
const binaryType = /^(?:image\/(?!svg)|audio\/|video\/|application\/(?:pdf|zip))|officedocument/;

/** The body as text, or as the value that it is the JSON of. What makes no sense as either stays a file. */
async function readBody(
  body: Blob,
  contentType: string,
  isSuccess: boolean,
  exactNumbers?: boolean,
): Promise<unknown> {
  if (binaryType.test(contentType)) return body;
  const isJson = /[/+]json/.test(contentType);
  // Large successful answers are parsed as they stream in, and not walked again.
  if (isSuccess && isJson && body.size > pieceSize) {
    const value = await parseJsonPieces(textPieces(body, contentType), exactNumbers).catch(() => undefined);
    if (value !== undefined) return value;
  }
  let text = "";
  for await (const piece of textPieces(body, contentType)) text += piece;
  if (!isJson && text.includes("\0")) return body;
  if (!isJson && !/^\s*[[{]/.test(text)) return text;
  const value = await parseJson(text, exactNumbers).catch(() => text);
  return isDeeperThan(maxDepth, value) ? text : value;
}

/** Deeper JSON stays text: everything that walks or serializes it would overflow the stack. */
const maxDepth = 500;

const isDeeperThan = (depth: number, value: unknown): boolean =>
  typeof value === "object" &&
  value !== null &&
  (depth === 0 || Object.values(value).some((member) => isDeeperThan(depth - 1, member)));
