import type { IncomingHttpHeaders, OutgoingHttpHeaders } from "node:http";
import { redirectLocation, type Target } from "./proxy-target.ts";

/** These describe one connection, not the message. Trailers are not forwarded, so neither is their announcement. */
const hopByHop = new Set([
  "connection",
  "keep-alive",
  "proxy-connection",
  "te",
  "trailer",
  "upgrade",
  "expect",
]);

/** The proxy's own headers, and the page's origin, cookies and markers. */
const pageOnly = new Set([
  "qvproxyurl",
  "qvcookies",
  "cookie",
  "x-xsrf-token",
  "referer",
  "sec-fetch-dest",
  "sec-fetch-mode",
  "sec-fetch-site",
  "origin",
]);

/** What may follow a redirect to another origin. Any other header could be a credential. */
const anonymousHeader = /^(accept|content-|if-|range$|user-agent$|transfer-encoding$)/;

/** The browser would apply these to the app's origin: to its storage, cookies, sign-in prompts and reports. */
const originHeaders = new Set([
  "accept-ch",
  "alt-svc",
  "clear-site-data",
  "critical-ch",
  "nel",
  "refresh",
  "report-to",
  "reporting-endpoints",
  "service-worker-allowed",
  "set-cookie",
  "strict-transport-security",
  "use-as-dictionary",
  "www-authenticate",
]);

const redirects = new Set([301, 302, 303, 307, 308]);

export function headersToTarget(
  headers: IncomingHttpHeaders,
  { url, isAnonymous }: Target,
): OutgoingHttpHeaders {
  const result = copyHeaders(headers, (name) =>
    isAnonymous ? anonymousHeader.test(name) : !pageOnly.has(name),
  );
  result.host = url.host;
  if (headers.qvcookies && !isAnonymous) result.cookie = headers.qvcookies;
  return result;
}

export function headersToPage(
  status: number,
  headers: IncomingHttpHeaders,
  target: Target,
): OutgoingHttpHeaders {
  return {
    ...copyHeaders(
      headers,
      (name) =>
        !originHeaders.has(name) && !name.startsWith("access-control-") && name !== "transfer-encoding",
    ),
    ...(redirects.has(status) &&
      headers.location !== undefined && { location: redirectLocation(headers.location, target) }),
    // All calls share one address, so a cached answer would be served for every later call.
    "cache-control": "no-store",
    // An answer that is opened as a page gets no access to the app's origin.
    "content-security-policy": "sandbox",
    qvfinalurl: target.url.href,
  };
}

function copyHeaders(headers: IncomingHttpHeaders, isKept: (name: string) => boolean): OutgoingHttpHeaders {
  // Node re-encodes a Content-Disposition that follows Content-Length, and throws on a Latin-1 file name.
  const { "content-length": length, ...others } = headers;
  const kept = Object.entries(others).filter(([name]) => !hopByHop.has(name) && isKept(name));
  return { ...Object.fromEntries(kept), ...(length !== undefined && { "content-length": length }) };
}
