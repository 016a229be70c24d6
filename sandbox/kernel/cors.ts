import type { IncomingMessage } from "node:http";

const EXPOSED = "content-disposition, content-length, content-range, accept-ranges, etag, location";
const METHODS = "GET, HEAD, POST, PUT, PATCH, DELETE";

/** True for localhost, each name below it, and the loopback addresses. */
export function isLoopback(hostname: string): boolean {
  return /^(?:(?:.+\.)?localhost|127\.0\.0\.1|\[::1\])$/i.test(hostname);
}

/** Lets pages of this machine, from whatever port, read the answers. Other pages are not let in. */
export function corsHeaders({ headers }: IncomingMessage): Record<string, string> {
  const { origin } = headers;
  if (!origin || !URL.canParse(origin) || !isLoopback(new URL(origin).hostname)) return {};
  return {
    "access-control-allow-origin": origin,
    "access-control-allow-credentials": "true",
    "access-control-allow-methods": METHODS,
    "access-control-allow-headers": headers["access-control-request-headers"] ?? "",
    "access-control-expose-headers": EXPOSED,
    "access-control-max-age": "600",
    vary: "Origin",
  };
}
