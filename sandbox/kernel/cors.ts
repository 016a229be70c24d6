import type { IncomingMessage } from "node:http";
import { isLoopbackAddress } from "./loopback.ts";
import { Refusal } from "./service.ts";

const EXPOSED = "content-disposition, content-length, content-range, accept-ranges, etag, location";
const METHODS = "GET, HEAD, POST, PUT, PATCH, DELETE";

/**
 * Everything here is open to programs and pages of this machine. A page from elsewhere, which a developer's
 * browser may show at the same time, has no business with it.
 */
export function refuseStrangers({ headers }: IncomingMessage): void {
  if (!isLoopbackAddress(`http://${headers.host}`)) {
    throw new Refusal(421, `The sandbox is reached as localhost, not as ${headers.host}`);
  }
  if (headers.origin !== undefined && !isLoopbackAddress(headers.origin)) {
    throw new Refusal(403, `The sandbox doesn't answer pages of ${headers.origin}`);
  }
}

/** Lets pages of other ports read the answers. */
export function corsHeaders({ method, headers }: IncomingMessage): Record<string, string> {
  const { origin } = headers;
  if (origin === undefined || !isLoopbackAddress(origin)) return {};
  return {
    "access-control-allow-origin": origin,
    "access-control-allow-credentials": "true",
    vary: "Origin",
    ...(method === "OPTIONS"
      ? {
          "access-control-allow-methods": METHODS,
          "access-control-allow-headers": headers["access-control-request-headers"] ?? "",
          "access-control-max-age": "600",
        }
      : { "access-control-expose-headers": EXPOSED }),
  };
}
