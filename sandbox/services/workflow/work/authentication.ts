import type { Authentication } from "#sandbox/models/engine";
import { WorkFailure } from "./failure.ts";
import type { JobContext } from "./job-context.ts";
import { callLoopback } from "./loopback-call.ts";

/** Long enough for the calls of one step. */
const tokenLife = 300;

/** The Authorization header for the calls of a step; none for a step that leaves open whose token it takes. */
export async function authorize(settings: Authentication, context: JobContext): Promise<string | undefined> {
  const { useCurrentAuthToken, useInitiatorAuthToken, useConnectionAuthToken, connectionName } = settings;
  if (useCurrentAuthToken === true || useInitiatorAuthToken === true) return ownToken(context);
  if (useConnectionAuthToken === true)
    throw new WorkFailure(`The sandbox has no connection ${connectionName}`);
  return typeof settings.authenticationUrl === "string" && settings.authenticationUrl
    ? `Bearer ${await requestToken(settings, context)}`
    : undefined;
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
  username: "username",
  password: "password",
  redirectURI: "redirect_uri",
  code: "code",
};

async function requestToken(settings: Authentication, { signal }: JobContext): Promise<string> {
  const form = new URLSearchParams({ grant_type: "client_credentials" });
  for (const [name, field] of Object.entries(fields)) {
    if (typeof settings[name] === "string" && settings[name]) form.set(field, settings[name]);
  }
  const reply = await callLoopback({
    method: "POST",
    url: String(settings.authenticationUrl),
    headers: { "content-type": "application/x-www-form-urlencoded" },
    body: form.toString(),
    signal,
    timeout: 10_000,
  });
  const answer = readJson(reply.content.toString());
  if (typeof answer.access_token === "string") return answer.access_token;
  throw new WorkFailure(
    `There is no token for the step: ${answer.error_description ?? `status ${reply.status}`}`,
  );
}

function readJson(text: string): Record<string, unknown> {
  try {
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}
