import type { TAuthConfig } from "react-oauth2-code-pkce";
import { readSetting } from "#shell/settings";

export const signInState = "library_app_state";

/** What the sign-in client needs to know: authorisation code with PKCE against the tenant's endpoints. */
export function signInConfig(): TAuthConfig {
  const base = readSetting("REACT_APP_BASE_URL", "lib-appbaseurl", "");
  const tenant = readSetting("REACT_APP_TENANT_ID", "lib-apptenantid", "");
  const endpoints = `${base}/tenants/${tenant}/oauth2`;
  return {
    clientId: readSetting("REACT_APP_CLIENT_ID", "lib-appclientid", "none"),
    authorizationEndpoint: `${endpoints}/auth`,
    tokenEndpoint: `${endpoints}/token`,
    logoutEndpoint: `${endpoints}/logout`,
    redirectUri: window.location.origin,
    scope: "openid",
    state: signInState,
    storage:
      readSetting("REACT_APP_STORAGE_MODE", "lib-storagemode", "session") === "local" ? "local" : "session",
    autoLogin: new URLSearchParams(window.location.search).get("autologin") === "true",
    clearURL: true,
  };
}
