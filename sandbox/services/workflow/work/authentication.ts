/*
 * Decides which Authorization header a step's calls carry. The settings are looked at in a fixed
 * order, and the first that applies decides: current token, connection, initiator, then a token
 * endpoint. The first and third sign a token here from the starter's data, a connection is
 * refused, and an endpoint is asked with a form built from the settings.
 */
import type { Authentication } from "#sandbox/models/engine";
import { WorkFailure } from "../failure.ts";
import { absoluteUrl, type JobContext } from "./job-context.ts";
import { callLoopback } from "./loopback-call.ts";

/** Long enough for the calls of one step. */
const tokenLife = 300;

/** The Authorization header for the calls of a step; none for a step that leaves open whose token it takes. */
export async function authorize(settings: Authentication, context: JobContext): Promise<string | undefined> {
  // A flag may be the boolean or the text "true", which String makes alike; authTokenType is the
  // other way to choose the same.
  const uses = (flag: string, type: string) =>
    String(settings[flag]) === "true" || settings.authTokenType === type;
  if (uses("useCurrentAuthToken", "current")) return ownToken(context);
  if (uses("useConnectionAuthToken", "connection"))
    throw new WorkFailure(`The sandbox has no connection ${settings.connectionName ?? "without a name"}`);
  // This comes to the same token as the current one, since both stand for the starter.
  if (uses("useInitiatorAuthToken", "initiator")) return ownToken(context);
  if (settings.authenticationUrl) return `Bearer ${await requestToken(settings, context)}`;
  // Credentials without a URL fail here, as the calls would otherwise go out without a token and
  // without a hint why. The constant `fields` stands further down, but is read only once the
  // module has loaded.
  if (Object.keys(fields).some((name) => settings[name]))
    throw new WorkFailure("The step's authentication details have no authentication URL");
  return undefined;
}

/** A token like that of whoever started the instance. */
export function ownToken({ starter, tokens }: JobContext): string {
  const claims = {
    sub: starter.userId,
    email: starter.email,
    tenant_id: starter.tenantId,
    contract_id: starter.contractId,
    role: starter.roles,
    token_use: "access",
  };
  return `Bearer ${tokens.sign(claims, tokenLife)}`;
}

/** The names that token endpoints have for the settings. */
const fields: Record<string, string> = {
  clientId: "client_id",
  clientSecret: "client_secret",
  grantType: "grant_type",
  scope: "scope",
  clientData: "client_data",
  username: "username",
  password: "password",
  redirectURI: "redirect_uri",
  code: "code",
};

async function requestToken(settings: Authentication, context: JobContext): Promise<string> {
  // This grant type is a default: a filled grantType among the settings overwrites it in the loop.
  const form = new URLSearchParams({ grant_type: "client_credentials" });
  for (const [name, field] of Object.entries(fields)) {
    if (typeof settings[name] === "string" && settings[name]) form.set(field, settings[name]);
  }
  const isJson = settings.contentType === "application/json";
  const reply = await callLoopback({
    method: "POST",
    url: absoluteUrl(String(settings.authenticationUrl), context),
    headers: { "content-type": isJson ? "application/json" : "application/x-www-form-urlencoded" },
    body: isJson ? JSON.stringify(Object.fromEntries(form)) : form.toString(),
    signal: context.signal,
    timeout: 10_000,
  });
  const answer = readJson(reply.content.toString());
  // The token alone decides, not the status; without one, the endpoint's description or else the
  // status explains the failure.
  if (typeof answer.access_token === "string") return answer.access_token;
  throw new WorkFailure(
    `There is no token for the step: ${answer.error_description ?? `status ${reply.status}`}`,
  );
}

function readJson(text: string): Record<string, unknown> {
  try {
    // Object turns JSON such as null or 5 into an object, so that looking for a token in it finds
    // nothing instead of throwing.
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}
