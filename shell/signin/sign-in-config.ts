import type { TAuthConfig } from "react-oauth2-code-pkce";
import type { LoginSettings } from "#shell/settings";

export const signInState = "library_app_state";

/**
 * The sign-in client keeps everything that belongs to a sign-in under this prefix. It names the address, so no token,
 * code or refresh token can reach another one, whatever the login settings have become since.
 */
export const storagePrefix = (address: string): string => `ROCP_${address} `;

/** What the sign-in client needs to know: authorization code with PKCE against the tenant's endpoints. */
export function signInConfig(settings: LoginSettings): TAuthConfig {
  const { baseUrl, tenantId, clientId, userName, partitionId, storageMode } = settings;
  const endpoints = `${baseUrl}/tenants/${tenantId}/oauth2`;
  return {
    clientId: clientId || "none",
    authorizationEndpoint: `${endpoints}/auth`,
    tokenEndpoint: `${endpoints}/token`,
    logoutEndpoint: `${endpoints}/logout`,
    scope: partitionId ? `openid rgpartition:${partitionId}` : "openid",
    extraAuthParameters: userName ? { qvds_username: userName } : undefined,
    storage: storageMode || "session",
    storageKeyPrefix: storagePrefix(baseUrl),
    state: signInState,
    clearURL: true,
  };
}
