/** How a request is sent, and how its answer is read. */
import { isRecord, type JsonRecord, readList, readNumber, readRecord, readText } from "#base/json";
import { parseJsonFromString } from "#forms/definition";
import type { FormClientConfig } from "../config.ts";
import type { Paging } from "../parameters.ts";
import { ResponseError } from "./errors.ts";

export interface RequestOptions {
  method?: "POST" | "PATCH" | "PUT" | "DELETE";
  body?: JsonRecord;
  /** The `updateTime` that the caller knows. The service refuses the change if it has a later one. */
  unmodifiedSince?: string;
}

/** Resolves with the JSON body, or with an empty object for any other body. */
export async function sendRequest(
  config: FormClientConfig,
  url: string,
  { method, body, unmodifiedSince }: RequestOptions = {},
): Promise<unknown> {
  const { request = fetch } = config;
  const response = await request(url, {
    method: method ?? "GET",
    headers: {
      ...config.headers,
      ...(body && { "Content-Type": "application/json" }),
      ...(unmodifiedSince && { "If-Unmodified-Since": unmodifiedSince }),
    },
    ...(method && { credentials: "same-origin" }),
    ...(body && { body: JSON.stringify(body) }),
  });
  return handleResponse(config, response);
}

/** One page of a list. Without a total in the answer, a link to a next page counts as one further entry. */
export function readPage<Entry>(
  answer: unknown,
  member: string,
  readEntry: (entry: JsonRecord) => Entry,
  { offset = 0, size = -1 }: Paging,
): { total: number; entries: Entry[] } {
  if (!isRecord(answer)) return { total: 0, entries: [] };
  const entries = readList(answer[member]).map((entry) => readEntry(readRecord(entry)));
  const hasNext = readRecord(answer._links).next !== undefined;
  const count = hasNext ? (size >= 0 ? size : entries.length) + 1 : entries.length;
  return { total: readNumber(answer.total) ?? (offset >= 0 ? offset : 0) + count, entries };
}

async function handleResponse(config: FormClientConfig, response: Response): Promise<unknown> {
  const { status, statusText } = response;
  if (status === 401) config.failedAuthenticationCallback?.({ status, reason: statusText });
  const body = parseJsonFromString(await response.text());
  if (response.ok) return body ?? {};
  // HTTP/2 has no status texts.
  throw new ResponseError(readText(readRecord(body).message) || statusText || `Status ${status}`, status);
}
