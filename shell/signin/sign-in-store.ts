import type { TAuthConfig } from "react-oauth2-code-pkce";
import { create } from "zustand";
import type { AppConfig } from "#shell/config";
import { appContext, placeOf, updateAppContext } from "#shell/context";
import { type LoginMode, type LoginSettings, readLoginSettings, storeLoginSettings } from "#shell/settings";
import { forgetSignIn, handSignInOver, keepWindowOpen, readStoredSignIn } from "./client-storage.ts";
import { replaySavedQuery, saveQuery, withoutSignIn } from "./saved-query.ts";
import { signInConfig } from "./sign-in-config.ts";
import { explainSignInError, findPlatformProblem, type SignInProblem } from "./sign-in-problem.ts";

interface SignIn {
  config: TAuthConfig;
  /**
   * How the page came to be loaded: by itself, by the authorization server at the end of a sign-in, or as the
   * popup in which another window signs in.
   */
  arrival: "plain" | "redirect" | "popup";
  /** A sign-in that the client is to start as soon as it has the present configuration. */
  requested: LoginMode | null;
  problem: SignInProblem | null;
  /** The session has ended, and the developer has yet to say whether to sign in again. */
  expired: boolean;
}

export const useSignIn = create<SignIn>(() => ({
  config: {
    ...signInConfig(readLoginSettings()),
    redirectUri: window.location.origin,
    autoLogin: false,
    preLogin: saveQuery,
    onRefreshTokenExpire: () => useSignIn.setState({ expired: true }),
  },
  arrival: "plain",
  requested: null,
  problem: null,
  expired: false,
}));

const changeConfig = (changes: Partial<TAuthConfig>) =>
  useSignIn.setState(({ config }) => ({ config: { ...config, ...changes } }));

/** Settles, before anything is drawn, what this load of the page has to do with signing in. */
export async function prepareSignIn(): Promise<void> {
  const { baseUrl, storageMode } = readLoginSettings();
  const storage = storageMode === "local" ? localStorage : sessionStorage;
  const { underWay, inPopup } = readStoredSignIn(storage);
  const { pathname, search } = window.location;
  const query = new URLSearchParams(search);
  if (underWay && (query.has("code") || query.has("error"))) {
    if (inPopup && window.opener) {
      useSignIn.setState({ arrival: "popup" });
      if (storageMode === "session") changeConfig({ postLogin: () => handSignInOver(window.opener) });
    } else {
      useSignIn.setState({ arrival: "redirect" });
      keepWindowOpen(storage);
    }
    return;
  }

  const forced = query.get("forcelogin") === "true";
  if (underWay || forced) forgetSignIn();
  if (!forced && query.get("autologin") !== "true") return;
  // Whoever comes back without having signed in wants to see the settings, not the sign-in once more.
  const problem = underWay ? null : await findPlatformProblem(baseUrl);
  if (underWay || problem) {
    window.history.replaceState(null, "", pathname + withoutSignIn(search));
    useSignIn.setState({ problem });
  } else {
    changeConfig({ autoLogin: true });
  }
}

/** The client has used the answer of the authorization server, for better or worse. */
export function finishArrival(error: string | null): void {
  replaySavedQuery();
  useSignIn.setState({
    arrival: "plain",
    problem: error ? explainSignInError(error, appContext().baseUrl) : null,
  });
}

/** Keeps the form's settings. Whoever is signed in signs in anew with them. */
export function saveLoginSettings(settings: LoginSettings, configuration: AppConfig | null): void {
  storeLoginSettings(settings);
  if (configuration) localStorage.setItem("lib-configdata", JSON.stringify(configuration, null, 2));
  if (appContext().token) {
    const { pathname, search } = window.location;
    window.location.assign(`${pathname}${search}${search ? "&" : "?"}forcelogin=true`);
    return;
  }
  updateAppContext({ ...placeOf(settings), ...(configuration && { config: configuration }) });
  applyTenantLogin(settings.clientId, settings.tenantId, settings.userName);
}

/** Points the sign-ins to come at a client of a tenant. */
export function applyTenantLogin(clientId: string, tenantId: string, userName: string): void {
  storeLoginSettings({ clientId, tenantId, userName });
  updateAppContext({ tenantId });
  changeConfig(signInConfig(readLoginSettings()));
}

/** Signs in with the present settings, after a look at whether there is something to sign in to. */
export async function startSignIn(): Promise<void> {
  useSignIn.setState({ problem: null, expired: false });
  const { baseUrl, loginMode } = readLoginSettings();
  const problem = await findPlatformProblem(baseUrl);
  useSignIn.setState(problem ? { problem } : { requested: loginMode });
}

/** The developer keeps the screen as it is, without a token, and signs in later. */
export function endSession(): void {
  forgetSignIn();
  useSignIn.setState({ expired: false });
}
