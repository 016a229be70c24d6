import type { IncomingMessage } from "node:http";
import { readBody } from "./body.ts";
import { readCaller } from "./caller.ts";
import type { Router } from "./router.ts";
import { type Answer, type Call, HttpError } from "./service.ts";
import type { Tokens } from "./tokens.ts";

export interface Target {
  method: string;
  path: string;
  query: string;
}

export function targetOf({ method = "GET", url = "/" }: IncomingMessage): Target {
  const [path = "/", ...query] = url.split("?");
  return { method, path, query: query.join("?") };
}

/** Authenticates a request and passes it to the matching route. */
export function dispatch(
  request: IncomingMessage,
  { method, path, query }: Target,
  router: Router,
  tokens: Tokens,
): Answer | Promise<Answer> {
  const found = router.find(method, path);
  if ("allowed" in found) return refuseTarget(method, path, found.allowed);
  const { headers } = request;
  let body: Promise<unknown> | undefined;
  const call: Call = {
    method,
    path,
    params: found.params,
    query: new URLSearchParams(query),
    headers,
    caller: readCaller(found.route, headers, tokens),
    origin: `http://${headers.host}`,
    body<T>() {
      body ??= readBody(request);
      return body as Promise<T>;
    },
    request,
  };
  return found.route.answer(call);
}

/** The answer for a thrown error. Unexpected errors are logged and answered with 500. */
export function errorAnswer(error: unknown): Answer {
  if (error instanceof HttpError) return { status: error.status, body: error.body };
  if (error instanceof URIError) return errorAnswer(new HttpError(400, "The path is not well encoded"));
  const isCallerGone = (error as NodeJS.ErrnoException).code === "ECONNRESET";
  if (!isCallerGone) console.error(error);
  return errorAnswer(
    new HttpError(500, "The sandbox failed; its log says why", { errorCode: "INTERNAL_ERROR" }),
  );
}

function refuseTarget(method: string, path: string, allowed: string[]): Answer {
  if (!allowed.length) throw new HttpError(404, `Nothing answers ${path}`, { errorCode: "NOT_FOUND" });
  const refusal = new HttpError(405, `${path} doesn't take ${method}`, { errorCode: "METHOD_NOT_ALLOWED" });
  return { ...errorAnswer(refusal), headers: { allow: allowed.join(", ") } };
}
