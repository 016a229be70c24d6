import { readRecord, readText } from "#base/json";
import { messageOf } from "#base/result";

export interface ApiRequest {
  method: "GET" | "POST" | "DELETE";
  url: string;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  data?: unknown;
  /** Without it, a body that parses as JSON is JSON and any other is text. */
  responseType?: "json" | "blob" | "text";
  signal?: AbortSignal;
}

export interface ApiClient {
  (request: ApiRequest & { responseType: "blob" }): Promise<Blob>;
  (request: ApiRequest & { responseType: "text" }): Promise<string>;
  (request: ApiRequest): Promise<unknown>;
}

const markupService = "/markup/api/v1";
const services = ["/viewer/api/v1", markupService, "/search/api/v1", "/publication/api/v1"];
const markupTokenHeader = "x-zbq-token";
const requestIdPrefix = "com.lumetry.viewer";

/**
 * Sends a request with cookies and resolves with the response body. Rejects with the body of an error response,
 * or with the failure's message when there is no response.
 */
export const ViewerApiClient = (async (request: ApiRequest): Promise<unknown> => {
  const { method, url, data, responseType, signal } = request;
  const rejectWithMessage = (error: unknown) => Promise.reject(messageOf(error));
  const response = await fetch(url, {
    method,
    headers: headersOf(request),
    body: data === undefined ? undefined : JSON.stringify(data),
    credentials: "include",
    signal,
  }).catch(rejectWithMessage);
  if (response.ok && responseType === "blob") return response.blob().catch(rejectWithMessage);
  const text = await response.text().catch(rejectWithMessage);
  if (!response.ok) throw parseIfJson(text) || `HTTP ${response.status}`;
  return responseType === "text" ? text : parseIfJson(text);
}) as ApiClient;

/** One line for the user from whatever a request was rejected with. */
export function describeFailure(error: unknown): string {
  // Gateways answer with a whole HTML page.
  if (typeof error === "string" && error.trimStart().startsWith("<"))
    return (/<title>([^<]+)/i.exec(error)?.[1] ?? error.replace(/<[^>]*>/g, " "))
      .replace(/\s+/g, " ")
      .trim()
      .slice(0, 200);
  if (typeof error === "string" || error instanceof Error) return messageOf(error);
  const body = readRecord(error);
  return readText(body.details) || readText(body.message) || readText(body.error) || JSON.stringify(error);
}

function headersOf({ url, headers: given }: ApiRequest): Record<string, string> {
  const headers = { ...given };
  if (!url.includes(markupService)) delete headers[markupTokenHeader];
  if (services.some((prefix) => url.includes(prefix))) {
    headers["X-View-Request-Id"] = btoa(`${requestIdPrefix}:${Date.now()}`);
  }
  return headers;
}

function parseIfJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
