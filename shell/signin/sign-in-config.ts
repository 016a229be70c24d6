import type { LoginSettings, StorageMode } from "#shell/settings";
import { saveQuery } from "./saved-query.ts";

/** Where and how to sign in: authorization code with PKCE. */
export interface SignInConfig {
  clientId: string;
  authorizationEndpoint: string;
  tokenEndpoint: string;
  logoutEndpoint: string;
  redirectUri: string;
  scope: string;
  state: string;
  extraAuthParameters?: Record<string, string>;
  /** Where the tokens are kept: for all windows of the browser, or for one. */
  storage: StorageMode;
  /** Saves what the page needs again when it comes back. */
  preLogin(): void;
}

/** The sign-in to the tenant that the login settings name. */
export function signInConfig(settings: LoginSettings): SignInConfig {
  const { baseUrl, tenantId, clientId, userName, partitionId, storageMode } = settings;
  const endpoints = `${baseUrl}/tenants/${tenantId}/oauth2`;
  return {
    clientId: clientId || "none",
    authorizationEndpoint: `${endpoints}/auth`,
    tokenEndpoint: `${endpoints}/token`,
    logoutEndpoint: `${endpoints}/logout`,
    redirectUri: globalThis.location?.origin,
    scope: partitionId ? `openid rgpartition:${partitionId}` : "openid",
    state: "library_app_state",
    extraAuthParameters: userName ? { qvds_username: userName } : undefined,
    storage: storageMode || "session",
    preLogin: saveQuery,
  };
}
