import type { TAuthConfig } from "react-oauth2-code-pkce";
import type { LoginSettings } from "#shell/settings";

export const signInState = "library_app_state";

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
    state: signInState,
    clearURL: true,
  };
}
