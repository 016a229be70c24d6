import type { IncomingMessage } from "node:http";
import { isLoopbackAddress } from "./loopback.ts";
import { HttpError } from "./service.ts";

const EXPOSED = "content-disposition, content-length, content-range, accept-ranges, etag, location";
const METHODS = "GET, HEAD, POST, PUT, PATCH, DELETE";

/** Rejects requests from pages of other hosts, which the developer's browser may have open at the same time. */
export function rejectForeignOrigins({ headers }: IncomingMessage): void {
  if (!isLoopbackAddress(`http://${headers.host}`)) {
    throw new HttpError(421, `The sandbox is reached as localhost, not as ${headers.host}`);
  }
  if (headers.origin !== undefined && !isLoopbackAddress(headers.origin)) {
    throw new HttpError(403, `The sandbox doesn't answer pages of ${headers.origin}`);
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
