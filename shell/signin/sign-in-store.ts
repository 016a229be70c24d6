import { create } from "zustand";
import { type AppConfig, storeBrowserConfig } from "#shell/config";
import { appContext, placeOf, updateAppContext } from "#shell/context";
import { renewTokensWith } from "#shell/net";
import {
  keepLoginSettings,
  type LoginMode,
  type LoginSettings,
  readLoginSettings,
  storeLoginSettings,
} from "#shell/settings";
import { isWindowGuarded } from "#shell/widgets";
import {
  completeSignIn,
  dropStartedSignIn,
  openSignInPage,
  readStartedSignIn,
  signOutAddress,
} from "./authorization.ts";
import { replaceQuery, replaySavedQuery } from "./saved-query.ts";
import { followCopies, renewSession } from "./session-renewal.ts";
import { type SignInConfig, signInConfig } from "./sign-in-config.ts";
import { findPlatformProblem, type SignInProblem } from "./sign-in-problem.ts";
import { findSignInTask } from "./sign-in-task.ts";
import {
  isNew,
  isStale,
  markAsShown,
  readSession,
  removeUnusedSessions,
  type Session,
  sessionKey,
} from "./stored-session.ts";
import { readTokenClaims } from "./token-claims.ts";

interface Replacement {
  /** Who has signed in, unless it is the same person. */
  person?: string;
  /** The developer has read about it. */
  isRead: boolean;
}

interface SignIn {
  /** Stays as it is once the app is on the screen, whatever other windows save. */
  config: SignInConfig;
  /** The app stays on the screen when the session ends, so that nothing is lost. */
  stage: "waiting" | "signedOut" | "entered";
  session: Session | null;
  /** Whom the app was opened for. */
  owner?: { person?: string; subscription?: string };
  /** Why a session that has to be renewed first can't go on for now. */
  paused: SignInProblem | null;
  /** The platform's sign-in page was opened beside this one. */
  inPopup: boolean;
  problem: SignInProblem | null;
  /** The session has ended, and the developer has yet to say whether to sign in again. */
  expired: boolean;
  /** The windows' session now belongs to another subscription or person than this page does. */
  replaced: Replacement | null;
}

export const useSignIn = create<SignIn>(() => ({
  config: signInConfig(readLoginSettings()),
  stage: "waiting",
  session: null,
  paused: null,
  inPopup: false,
  problem: null,
  expired: false,
  replaced: null,
}));

const { getState, setState } = useSignIn;

/** Where the page goes on if there is no session to wait for. */
const withoutSession = (): SignIn["stage"] => (getState().stage === "entered" ? "entered" : "signedOut");

/** Decides what this page load has to do about signing in. */
export function prepareSignIn(): void {
  const { config } = getState();
  const { search } = window.location;
  const session = readSession(config);
  const isAlive = session !== null && (!isStale(session) || session.refreshToken !== "");
  const task = findSignInTask(search, readStartedSignIn(config), isAlive, window.opener !== null);
  if (task === "popup") {
    const answer: SignInAnswer = { signInAnswer: search };
    window.opener.postMessage(answer, window.location.origin);
    window.close();
  } else if (task === "redirect") {
    replaySavedQuery();
    void finishSignIn(search);
  } else if (task === "signIn") {
    void signIn("redirect");
  } else {
    dropStartedSignIn();
    replaceQuery(search);
    if (!session) setState({ stage: "signedOut" });
    // The page waits until it is renewed.
    else if (isStale(session)) setState({ session });
    else adopt(session);
  }
}

/** How a popup hands over what the authorization server has added to its address. */
interface SignInAnswer {
  signInAnswer: string;
}

/** Milliseconds between two looks at how old the tokens are. */
const renewalInterval = 5000;

/** Renews the session, and keeps the page in step with the other windows. */
export function keepSession(signal: AbortSignal): void {
  const renewNow = () => void renew();
  followCopies(() => getState().config, signal);
  window.addEventListener("storage", () => follow(readSession(getState().config)), { signal });
  window.addEventListener(
    "message",
    ({ origin, data }: MessageEvent<SignInAnswer | null>) => {
      if (origin === window.location.origin && typeof data?.signInAnswer === "string")
        void finishSignIn(data.signInAnswer);
    },
    { signal },
  );
  // The interval is too late after the machine wakes up, or when the browser shows a page again that it has kept.
  for (const event of ["online", "focus", "pageshow"]) window.addEventListener(event, renewNow, { signal });
  window.addEventListener("pageshow", leaveEndedSession, { signal });
  const timer = setInterval(renewNow, renewalInterval);
  signal.addEventListener("abort", () => clearInterval(timer));
  renewTokensWith(replaceToken);
  renewNow();
}

/** Whoever goes back after a sign-out would see what the browser has kept of the session. */
function leaveEndedSession({ persisted }: PageTransitionEvent): void {
  const { config, stage, session } = getState();
  const hasEnded = session === null || readSession(config) === null;
  if (persisted && stage === "entered" && hasEnded) window.location.reload();
}

export async function renew(refusedToken?: string): Promise<void> {
  const renewal = await renewSession(getState().config, refusedToken);
  if (renewal.ok) follow(renewal.data);
  else if (getState().stage === "waiting") setState({ paused: renewal });
  else console.log("The session couldn't be renewed yet", renewal.reason);
}

async function replaceToken(refusedToken: string): Promise<string> {
  const { session } = getState();
  if (session?.token === refusedToken && !isNew(session)) await renew(refusedToken);
  const token = getState().session?.token ?? "";
  return token === refusedToken ? "" : token;
}

/** Takes over what is stored now: the same session with a new token, another one, or none. */
function follow(stored: Session | null): void {
  const { stage, session, problem } = getState();
  const isSigningIn = stage === "waiting" && session === null;
  if (isSigningIn || stored?.token === session?.token) return;
  if (stored) adopt(stored);
  else {
    updateAppContext({ token: "" });
    // While the developer reads why signing in has failed, there is nothing to ask.
    setState({ session: null, expired: problem === null, stage: withoutSession() });
  }
}

const ownerOf = ({ token, idToken }: Session) => {
  const { sub, contract_id } = readTokenClaims(token);
  return { person: readTokenClaims(idToken).sub ?? sub, subscription: contract_id };
};

/** Windows share their session, and somebody can have signed in to another one in its place. */
function adopt(session: Session): void {
  const now = ownerOf(session);
  const { owner = now, replaced, stage } = getState();
  const isOtherPerson = now.person !== owner.person;
  if (isOtherPerson || now.subscription !== owner.subscription) {
    const { name, email } = readTokenClaims(session.idToken);
    const person = isOtherPerson ? name || email || now.person : undefined;
    const isRead = replaced?.person === person && replaced?.isRead === true;
    updateAppContext({ token: "" });
    setState({ ...settled, session: null, replaced: { person, isRead } });
  } else {
    if (stage !== "entered") markAsShown(getState().config);
    keepLoginSettings();
    updateAppContext({ token: session.token });
    setState({ ...settled, session, owner, stage: "entered", replaced: null });
  }
}

const settled = { paused: null, inPopup: false, problem: null, expired: false };

async function finishSignIn(search: string): Promise<void> {
  const answer = await completeSignIn(getState().config, search);
  if (answer.ok) adopt(answer.data);
  else setState({ problem: answer, inPopup: false, stage: withoutSession() });
}

async function signIn(mode: LoginMode): Promise<void> {
  const problem = await findPlatformProblem(appContext().baseUrl);
  if (problem) {
    replaceQuery(window.location.search);
    setState({ problem, stage: withoutSession() });
    return;
  }
  keepLoginSettings();
  // The browser can bring the page back as it was.
  window.addEventListener("pagehide", () => setState({ stage: withoutSession() }), { once: true });
  setState({ inPopup: (await openSignInPage(getState().config, mode)) === "popup" });
}

/** Signs in, if the platform can be reached. Work that isn't saved keeps the page where it is. */
export async function startSignIn(): Promise<void> {
  setState({ problem: null, expired: false });
  const settings = readLoginSettings();
  // A page that leaves comes back with the settings that were saved here since.
  const isOwnPlace = sessionKey(signInConfig(settings)) === sessionKey(getState().config);
  await signIn(isOwnPlace && !isWindowGuarded() ? settings.loginMode : "popup");
}

/** An open app belongs to the platform that it was loaded for, with its session or after it. */
const hasEntered = (): boolean => appContext().isDemoEnv || getState().stage === "entered";

/** Stores the settings. An open app starts anew with them. */
export function saveLoginSettings(settings: LoginSettings, configuration: AppConfig | null): void {
  storeLoginSettings(settings);
  if (configuration) storeBrowserConfig(settings, configuration);
  if (hasEntered()) {
    signInAnew();
    return;
  }
  updateAppContext({ ...placeOf(settings), ...(configuration && { config: configuration }) });
  applyTenantLogin(settings.clientId, settings.tenantId, settings.userName);
}

/** Starts the app again with a new session. */
export function signInAnew(): void {
  const { pathname, search } = window.location;
  window.location.assign(`${pathname}${search}${search ? "&" : "?"}forcelogin=true`);
}

/** Sets the client and tenant for future sign-ins. */
function applyTenantLogin(clientId: string, tenantId: string, userName: string): void {
  storeLoginSettings({ clientId, tenantId, userName });
  updateAppContext({ tenantId });
  setState({ config: signInConfig(readLoginSettings()) });
}

/** Ends the session at the platform too, as long as that can be reached and lead back here. */
export async function signOut(): Promise<void> {
  const { config, session } = getState();
  const problem = await findPlatformProblem(appContext().baseUrl);
  await removeUnusedSessions(config);
  setState({ session: null, paused: null, stage: withoutSession() });
  window.location.assign(session && !problem ? signOutAddress(config, session) : "/");
}
