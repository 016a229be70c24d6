import { readNumber, readText } from "#base/json";
import { failure, type Result } from "#base/result";
import { appContext, settingAdvice } from "#shell/context";
import { type ServiceCredentials, tokenGrant } from "#shell/credentials";
import { expectJson, request } from "#shell/net";

interface CachedToken {
  token: string;
  /** By the page's clock, in milliseconds. */
  expiresAt: number;
}

/** Milliseconds before its end from which a token is no longer used, so that it doesn't expire on the way. */
const expiryMargin = 30_000;

/** Seconds, for a server that doesn't name a token's life. */
const defaultLife = 300;

/** Tokens live in memory only. Other credentials, or another tenant, make another key. */
const cache = new Map<string, CachedToken>();

function cacheKey(service: string, credentials: ServiceCredentials): string {
  const { baseUrl, tenantId } = appContext();
  return JSON.stringify([service, baseUrl, tenantId, credentials]);
}

export const hasCachedServiceToken = (service: string, credentials: ServiceCredentials): boolean =>
  (cache.get(cacheKey(service, credentials))?.expiresAt ?? 0) > Date.now();

export const readCachedServiceToken = (service: string, credentials: ServiceCredentials): string =>
  cache.get(cacheKey(service, credentials))?.token ?? "";

/** For a token that its service has refused. The next call gets a new one. */
export function forgetServiceToken(token: string): void {
  for (const [key, cached] of cache) if (cached.token === token) cache.delete(key);
}

/** Asks the service's authorization server for a token, and caches it. The caller reports a failure. */
export async function requestServiceToken(
  service: string,
  credentials: ServiceCredentials,
): Promise<Result<string>> {
  const { url, grantType, contentType, scope } = tokenGrant(service, credentials, appContext());
  const { clientId, clientSecret, username, password } = credentials;
  if (!url || !(clientId || username)) {
    return failure(
      settingAdvice("The stored credentials are incomplete or can't be read. Enter them in App Config."),
    );
  }
  const fields = Object.entries({
    grant_type: grantType,
    client_id: clientId,
    client_secret: clientSecret,
    ...(grantType === "password" && { username, password }),
    scope,
  }).filter((field): field is [string, string] => field[1] !== undefined);

  const key = cacheKey(service, credentials);
  const answer = await request(
    {
      method: "post",
      url,
      headers: { Accept: "application/json", "Content-Type": contentType },
      data:
        contentType === "application/json"
          ? Object.fromEntries(fields)
          : new URLSearchParams(fields).toString(),
      hasSecretResponse: true,
    },
    expectJson(({ access_token, expires_in }): CachedToken | null => {
      const life = readNumber(Number(expires_in)) || defaultLife;
      const token = readText(access_token);
      return token ? { token, expiresAt: Date.now() + life * 1000 - expiryMargin } : null;
    }),
    { quiet: true },
  );
  if (!answer.ok) return answer;
  cache.set(key, answer.data);
  return { ok: true, data: answer.data.token };
}
