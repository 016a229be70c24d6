import type { IncomingHttpHeaders } from "node:http";
import { type Caller, Refusal } from "./service.ts";
import { isExpired, type Tokens } from "./tokens.ts";

/** Reads who calls from the request's access token. */
export function readCaller(headers: IncomingHttpHeaders, tokens: Tokens): Caller {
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

function refusal(errorCode: string, message: string): Refusal {
  return new Refusal(401, message, { errorCode });
}
