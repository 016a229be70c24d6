import type { TAuthConfig } from "react-oauth2-code-pkce";
import { create } from "zustand";
import type { AppConfig } from "#shell/config";
import { appContext, placeOf, updateAppContext } from "#shell/context";
import { type LoginMode, type LoginSettings, readLoginSettings, storeLoginSettings } from "#shell/settings";
import { isWindowGuarded } from "#shell/widgets";
import {
  arrivalMode,
  clientStorage,
  forgetSignIn,
  handSignInOver,
  keepWindowOpen,
  leaveSignIn,
  moveSignIn,
  readStoredSignIn,
} from "./client-storage.ts";
import { replaySavedQuery, saveQuery, withoutSignIn } from "./saved-query.ts";
import { startFirstRenewal } from "./session-renewal.ts";
import { signInConfig, storagePrefix } from "./sign-in-config.ts";
import { explainSignInError, findPlatformProblem, type SignInProblem } from "./sign-in-problem.ts";
import { findSignInTask } from "./sign-in-task.ts";
import { readTokenClaims } from "./token-claims.ts";

interface Replacement {
  /** Who has signed in, unless it is the same person. */
  person?: string;
}

interface SignIn {
  config: TAuthConfig;
  /**
   * How the page came to be loaded: by itself, by the authorization server at the end of a sign-in, or as the
   * popup in which another window signs in.
   */
  arrival: "plain" | "redirect" | "popup";
  /** The client is about to replace this token; nothing may be sent with it. */
  staleToken: string | null;
  /** Why a session that has to be renewed can't go on for now. */
  paused: SignInProblem | null;
  /** A sign-in that the client is to start as soon as it has the present configuration. */
  requested: LoginMode | null;
  problem: SignInProblem | null;
  /** The session has ended, and the developer has yet to say whether to sign in again. */
  expired: boolean;
  /** The app is on the screen. It stays when the session ends, so that nothing is lost. */
  entered: boolean;
  /** The session now belongs to another tenant, subscription or person than this page does. */
  replaced: Replacement | null;
}

/** The address is that of this page. Another window can have saved another one since the page was loaded. */
const ownConfig = () => signInConfig({ ...readLoginSettings(), baseUrl: appContext().baseUrl });

export const useSignIn = create<SignIn>(() => ({
  config: {
    ...ownConfig(),
    redirectUri: window.location.origin,
    autoLogin: false,
    preLogin: saveQuery,
    onRefreshTokenExpire: expireSession,
  },
  arrival: "plain",
  staleToken: null,
  paused: null,
  requested: null,
  problem: null,
  expired: false,
  entered: false,
  replaced: null,
}));

/** While the developer reads why signing in has failed, there is nothing to ask. */
export function expireSession(): void {
  useSignIn.setState(({ problem }) => ({ expired: problem === null }));
}

const changeConfig = (changes: Partial<TAuthConfig>) =>
  useSignIn.setState(({ config }) => ({ config: { ...config, ...changes } }));

/** Where the sign-in client of this page keeps its state. */
export const ownStorage = () => clientStorage(useSignIn.getState().config);

/** Decides before the first render what this page load has to do about signing in. */
export async function prepareSignIn(): Promise<void> {
  const settings = readLoginSettings();
  const { baseUrl } = appContext();
  const storageKeyPrefix = storagePrefix(baseUrl);
  const { pathname, search } = window.location;
  const storageMode = arrivalMode(search, settings.storageMode, storageKeyPrefix);
  const storage = clientStorage({ storage: storageMode, storageKeyPrefix });
  const stored = readStoredSignIn(storage);
  let task = findSignInTask(search, stored, window.opener !== null);

  if (task === "popup") {
    useSignIn.setState({ arrival: task });
    changeConfig({ storage: storageMode });
    if (storageMode === "session") changeConfig({ postLogin: () => handSignInOver(storage, window.opener) });
    return;
  }
  if (task === "redirect") {
    useSignIn.setState({ arrival: task });
    const own = clientStorage({ storage: settings.storageMode, storageKeyPrefix });
    if (own.storage !== storage.storage) moveSignIn(storage, own);
    return keepWindowOpen(own);
  }

  const problem = task === "signIn" || task === "renew" ? await findPlatformProblem(baseUrl) : null;
  // The client would end the session if renewing failed.
  if (task === "renew" && problem) return useSignIn.setState({ paused: problem });
  if (task === "renew" && !(await startFirstRenewal(storage))) task = "none";
  if (task === "signIn" || task === "startOver" || task === "expired" || problem)
    forgetSignIn(storage.prefix);
  if (task === "signIn" && !problem) return changeConfig({ autoLogin: true });
  if (withoutSignIn(search) !== search) {
    window.history.replaceState(null, "", pathname + withoutSignIn(search));
  }
  useSignIn.setState({
    problem,
    expired: task === "expired",
    staleToken: task === "renew" ? stored.token : null,
  });
}

/** Called once the client has handled the authorization server's answer, successfully or not. */
export function finishArrival(error: string | null): void {
  replaySavedQuery();
  useSignIn.setState({
    arrival: "plain",
    problem: error ? explainSignInError(error, appContext().baseUrl) : null,
  });
}

/** An open app belongs to the platform that it was loaded for, with its session or after it. */
const hasEntered = (): boolean => appContext().isDemoEnv || useSignIn.getState().entered;

/** Stores the settings. An open app starts anew with them. */
export function saveLoginSettings(settings: LoginSettings, configuration: AppConfig | null): void {
  storeLoginSettings(settings);
  if (configuration) localStorage.setItem("lib-configdata", JSON.stringify(configuration, null, 2));
  if (hasEntered()) {
    signInAnew();
    return;
  }
  updateAppContext({ ...placeOf(settings), ...(configuration && { config: configuration }) });
  applyTenantLogin(settings.clientId, settings.tenantId, settings.userName);
}

/** Ends the session, and starts the app again with a new one. */
export function signInAnew(): void {
  const { pathname, search } = window.location;
  window.location.assign(`${pathname}${search}${search ? "&" : "?"}forcelogin=true`);
}

/** Sets the client and tenant for future sign-ins. */
function applyTenantLogin(clientId: string, tenantId: string, userName: string): void {
  storeLoginSettings({ clientId, tenantId, userName });
  updateAppContext({ tenantId });
  followLoginSettings();
}

const isForOtherAddress = (): boolean => readLoginSettings().baseUrl !== appContext().baseUrl;

/** Another window may have changed them since this page was loaded. */
function followLoginSettings(): void {
  const { entered, config } = useSignIn.getState();
  if (entered && isForOtherAddress()) return;
  const { storage, ...others } = ownConfig();
  if (config.storageKeyPrefix !== others.storageKeyPrefix) leaveSignIn(ownStorage());
  // Another storage mounts the page anew, which an open app must not suffer.
  changeConfig(entered ? others : { storage, ...others });
}

/**
 * Windows share their session, and somebody can have signed in to another one in its place. Answers whether a token that
 * has arrived belongs to the tenant, the subscription and the person of this page, as its first token does.
 */
export function acceptToken(token: string, firstToken: string, idToken = ""): boolean {
  const now = readTokenClaims(token);
  const first = readTokenClaims(firstToken);
  const isOther = (claim: "tenant_id" | "contract_id" | "sub") => token !== "" && now[claim] !== first[claim];
  const { name, email } = readTokenClaims(idToken);
  const person = isOther("sub") ? name || email || now.sub : undefined;
  const isReplaced = isOther("tenant_id") || isOther("contract_id") || isOther("sub");
  if (isReplaced) followLoginSettings();
  useSignIn.setState({ replaced: isReplaced ? { person } : null, ...(token && { expired: false }) });
  return !isReplaced;
}

/** Signs in with the current settings, if the platform can be reached. Work that isn't saved keeps the page where it is. */
export async function startSignIn(): Promise<void> {
  useSignIn.setState({ problem: null, expired: false });
  if (useSignIn.getState().entered && isForOtherAddress()) return signInAnew();
  followLoginSettings();
  const { loginMode } = readLoginSettings();
  const problem = await findPlatformProblem(appContext().baseUrl);
  useSignIn.setState(problem ? { problem } : { requested: isWindowGuarded() ? "popup" : loginMode });
}

/** The developer keeps the screen as it is, without a token, and signs in later. */
export function endSession(): void {
  // Without one, another window may be signing in.
  const own = ownStorage();
  if (readStoredSignIn(own).token) forgetSignIn(own.prefix);
  useSignIn.setState({ expired: false });
}

/** Ends the session at the platform too, as long as that can be reached and lead back here. */
export async function signOut(logOut: () => void): Promise<void> {
  const problem = await findPlatformProblem(appContext().baseUrl);
  forgetSignIn();
  if (problem) window.location.assign("/");
  else logOut();
}
