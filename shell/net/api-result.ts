import type { Failure, Success } from "#base/result";
import { notify } from "#shell/context";
import { failureReason } from "./error-text.ts";
import { type Expected, isHtmlPage } from "./expected.ts";
import { advice, asSentence, isRefusal, nameOf } from "./refusal.ts";

interface ResponseHead {
  /** -1 when no response arrived. */
  status: number;
  /** Names are in lower case. */
  headers: Record<string, string>;
  /** The address that answered, after redirects. */
  finalUrl: string;
}

/** A response as the transport delivers it, before it is compared with what the caller expects. */
export interface RawResponse extends ResponseHead {
  data: unknown;
  /** Set unless the status is 2xx. */
  message?: string;
  /** The HTTP client's error code when no response arrived. */
  code?: string;
  /** The call had the app's own token, and the service doesn't accept that. */
  tokenRefused?: boolean;
}

export interface ApiSuccess<Data> extends ResponseHead, Success<Data> {}

export interface ApiFailure extends ResponseHead, Failure {
  /** The HTTP client's message. `reason` prefers the service's own words. */
  message: string;
  /** The response body, or {}. */
  data: unknown;
  code?: string;
  tokenRefused?: boolean;
}

export type ApiResult<Data = unknown> = ApiSuccess<Data> | ApiFailure;

/** A success only if both status and body are what the caller expects. */
export function toResult<Data>(response: RawResponse, expected: Expected<Data>): ApiResult<Data> {
  const { status, headers, finalUrl, message } = response;
  if (message !== undefined) {
    const ownReason = failureReason(response).replaceAll("|", " ");
    const reason = isRefusal(response) ? `${asSentence(ownReason)} ${advice()}`.trim() : ownReason;
    return { ...response, ok: false, message, reason };
  }
  const data = (expected.statuses?.includes(status) ?? true) ? expected.read(response) : null;
  if (data !== null) return { ok: true, status, headers, finalUrl, data };
  const reason = describeMismatch(response, expected);
  return { ...response, ok: false, message: reason, reason };
}

function describeMismatch(response: RawResponse, { statuses }: Expected<unknown>): string {
  const { status, data } = response;
  if (isHtmlPage(response)) return "The service answered with a web page instead of the expected data.";
  if (statuses && !statuses.includes(status))
    return `The service answered with status ${status} instead of ${statuses.join(" or ")}.`;
  const isEmpty = data === "" || (data instanceof Blob && data.size === 0);
  return isEmpty ? "The service's answer is empty." : "The service's answer isn't in the expected format.";
}

const is2xx = (status: number): boolean => status >= 200 && status < 300;

type Status = Pick<ResponseHead, "status">;

/** Whether the service itself hasn't answered: nothing came, or a gateway on the way says that it got nothing. */
export const isUnanswered = ({ status }: Status): boolean => status < 0 || (status >= 502 && status <= 504);

/** Whether the same call may succeed later: the service wasn't reached, is too busy or waits for a newer token. */
export const isPassing = (result: Status): boolean =>
  isUnanswered(result) || result.status === 401 || result.status === 429;

/** Whether a failed write may have been carried out: the service has neither confirmed nor refused it. */
export const isUnconfirmed = (result: ApiFailure): boolean => isUnanswered(result) || is2xx(result.status);

/** Shows a failure in the notification bar. */
export function notifyFailure(result: ApiFailure): void {
  const { status, code = "ERR", reason, tokenRefused } = result;
  const text = is2xx(status) ? reason : failureReason(result);
  const lines = isRefusal(result)
    ? [`${nameOf(result.finalUrl)}: ${text}`, advice()].filter(Boolean)
    : [text];
  notify(
    "error",
    [...lines, `Code: ${status > 0 ? status : code}`].join("|"),
    tokenRefused ? "signIn" : undefined,
  );
}
