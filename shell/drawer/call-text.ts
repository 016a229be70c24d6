import { type ApiCallRecord, failureReason } from "#shell/net";
import { readErrorFragment } from "#shell/script-calls";

export interface AddressParts {
  /** The service, where the path alone doesn't tell it. */
  service: string;
  /** The start of the path, which is cut off first. */
  head: string;
  /** The last segment, which says what the call is about; the last two if that is an id. */
  tail: string;
}

const servicesOnOtherHosts = ["css", "quarrow"];

/** A UUID or another long hexadecimal id. Its first eight digits tell calls apart. */
const longId = /\b([\da-f]{8})[\da-f-]{16,}/gi;

export function addressParts({ isJSApi, service, url }: ApiCallRecord): AddressParts {
  if (isJSApi) return { service, head: "", tail: url };
  const path = url.replace(/\/$/, "").replace(longId, "$1…");
  const last = path.lastIndexOf("/");
  const end = path.endsWith("…") ? path.lastIndexOf("/", last - 1) : last;
  return {
    service: servicesOnOtherHosts.includes(service) ? service : "",
    head: path.slice(0, Math.max(end, 0)),
    tail: path.slice(Math.max(end, 0)) || "/",
  };
}

/** Script calls keep their case; HTTP methods are upper case. */
export const methodText = ({ isJSApi, method }: ApiCallRecord): string =>
  isJSApi ? method : method.toUpperCase();

/** The HTTP status, or a placeholder if there is none. */
export function statusText({ isJSApi, status, statusCode }: ApiCallRecord): string {
  if (status === "RUNNING") return "…";
  if (status === "CANCELED") return "canceled";
  if (status === "TRIGGERED") return "–";
  if (isJSApi || statusCode === 0) return status === "SUCCESS" ? "ok" : "failed";
  return String(statusCode);
}

const reasons = new WeakMap<ApiCallRecord, string>();

/** Why a call failed, in one line; "" for other calls. Cached, since long lists ask often. */
export function callReason(record: ApiCallRecord): string {
  if (record.status !== "ERROR") return "";
  let reason = reasons.get(record);
  if (reason === undefined) {
    reason = record.isJSApi
      ? (readErrorFragment(record.response)?.message ?? "")
      : failureReason({ data: record.response }).replaceAll("|", ". ");
    reasons.set(record, reason);
  }
  return reason;
}
