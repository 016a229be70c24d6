import type { IncomingHttpHeaders } from "node:http";
import { type Caller, HttpError, type Route } from "./service.ts";
import { isExpired, type Tokens } from "./tokens.ts";

const NOBODY: Caller = { userId: "", email: "", tenantId: "", contractId: "", roles: [] };

/** Reads the caller from the access token. Throws if the route doesn't accept the token. */
export function readCaller(route: Route, headers: IncomingHttpHeaders, tokens: Tokens): Caller {
  if (route.open) return NOBODY;
  const caller = readToken(headers, tokens);
  if (caller.contractId || route.unsubscribed) return caller;
  throw new HttpError(403, "This needs a sign-in to a tenant", { errorCode: "SUBSCRIPTION_MISSING" });
}

function readToken(headers: IncomingHttpHeaders, tokens: Tokens): Caller {
  const token = /^Bearer +(\S+)$/i.exec(headers.authorization ?? "")?.[1];
  if (!token) throw refusal("ACCESS_TOKEN_MISSING", "The request has no access token");
  const claims = tokens.read(token);
  if (claims?.token_use !== "access") {
    throw refusal("ACCESS_TOKEN_INVALID", "The access token was not issued by this authorization server");
  }
  if (isExpired(claims)) throw refusal("ACCESS_TOKEN_EXPIRED", "The access token has expired");
  return {
    userId: String(claims.sub),
    email: String(claims.email ?? ""),
    tenantId: String(claims.tenant_id ?? ""),
    contractId: String(claims.contract_id ?? ""),
    roles: Array.isArray(claims.role) ? claims.role.map((role) => String(role).split("@", 1)[0] ?? "") : [],
  };
}

function refusal(errorCode: string, message: string): HttpError {
  return new HttpError(401, message, { errorCode });
}
