import { timingSafeEqual } from "node:crypto";
import type { Answer, Call } from "#sandbox/kernel";
import { type GrantContext, grants } from "./grants.ts";
import { OAuthError } from "./oauth-error.ts";
import type { Client, Realm } from "./realm.ts";

/** Answers a request for tokens: finds out which client asks, then lets the grant decide. */
export async function answerTokenRequest(
  call: Call,
  realm: Realm,
  services: Omit<GrantContext, "realm" | "client" | "fields" | "issuer">,
): Promise<Answer> {
  const headers = { "cache-control": "no-store", pragma: "no-cache" };
  try {
    const fields = { ...readFields(await call.body()), ...readBasic(call.headers.authorization) };
    const client = identifyClient(fields, realm);
    const grant = Object.hasOwn(grants, fields.grant_type ?? "") && grants[fields.grant_type ?? ""];
    if (!grant) {
      throw fields.grant_type
        ? new OAuthError("unsupported_grant_type", `The grant type ${fields.grant_type} is not supported`)
        : new OAuthError("invalid_request", "grant_type is missing");
    }
    const issuer = `${call.origin}${realm.path}`;
    return { status: 200, headers, body: grant({ ...services, realm, client, fields, issuer }) };
  } catch (error) {
    if (!(error instanceof OAuthError)) throw error;
    return {
      status: error.status,
      headers,
      body: { error: error.code, error_description: error.message },
    };
  }
}

function readFields(body: unknown): Record<string, string> {
  const entries = typeof body === "object" && body !== null ? Object.entries(body) : [];
  const fields: Record<string, string> = {};
  for (const [name, value] of entries) {
    if (typeof value === "string") fields[name] = value;
    else if (value !== null) throw new OAuthError("invalid_request", `${name} is not a text`);
  }
  return fields;
}

/** A client may also name itself in the Authorization header. */
function readBasic(header = ""): Record<string, string> {
  const encoded = /^Basic +(\S+)$/i.exec(header)?.[1];
  if (!encoded) return {};
  const [id = "", secret = ""] = Buffer.from(encoded, "base64").toString().split(":", 2);
  return { client_id: decodeURIComponent(id), client_secret: decodeURIComponent(secret) };
}

function identifyClient({ client_id, client_secret }: Record<string, string>, realm: Realm): Client {
  const client = realm.clients.find(({ consumerKey }) => consumerKey === client_id);
  if (!client) throw new OAuthError("invalid_client", `The client ${client_id} is not known`, 401);
  if (client.secret !== undefined && !isEqual(client.secret, client_secret ?? "")) {
    throw new OAuthError("invalid_client", "The client secret is wrong", 401);
  }
  return client;
}

function isEqual(one: string, other: string): boolean {
  const [left, right] = [Buffer.from(one), Buffer.from(other)];
  return left.length === right.length && timingSafeEqual(left, right);
}
