import { readJson, readRecord, readText } from "#base/json";
import { type Success, success } from "#base/result";
import type { LoginMode } from "#shell/settings";
import type { SignInConfig } from "./sign-in-config.ts";
import {
  answeredWithoutToken,
  explainRefusal,
  type SignInProblem,
  storageFull,
  unfinished,
  unreachable,
} from "./sign-in-problem.ts";
import { type Session, sessionKey, storeSession } from "./stored-session.ts";

/** A sign-in that has begun in this window. A popup begins with a copy of its opener's. */
interface StartedSignIn {
  /** The session that it is for. */
  key: string;
  /** Proves to the token endpoint that the code was sent to whoever has asked for it. */
  verifier: string;
  inPopup: boolean;
}

const startedKey = "lib-signin";

export function readStartedSignIn(config: SignInConfig): StartedSignIn | null {
  const { key, verifier, inPopup } = readRecord(readJson(sessionStorage.getItem(startedKey)));
  return key === sessionKey(config) ? { key, verifier: readText(verifier), inPopup: inPopup === true } : null;
}

export const dropStartedSignIn = (): void => sessionStorage.removeItem(startedKey);

const base64Url = (bytes: Uint8Array): string =>
  btoa(String.fromCharCode(...bytes))
    .replaceAll("+", "-")
    .replaceAll("/", "_")
    .replaceAll("=", "");

/** Opens the platform's sign-in page, in place of this one unless it can be a popup. Answers where. */
export async function openSignInPage(config: SignInConfig, mode: LoginMode): Promise<LoginMode> {
  const verifier = base64Url(crypto.getRandomValues(new Uint8Array(32)));
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(verifier));
  const query = new URLSearchParams({
    response_type: "code",
    client_id: config.clientId,
    scope: config.scope,
    redirect_uri: config.redirectUri,
    state: config.state,
    code_challenge: base64Url(new Uint8Array(digest)),
    code_challenge_method: "S256",
    ...config.extraAuthParameters,
  });
  const address = `${config.authorizationEndpoint}?${query}`;
  const begin = (inPopup: boolean) => {
    const started: StartedSignIn = { key: sessionKey(config), verifier, inPopup };
    sessionStorage.setItem(startedKey, JSON.stringify(started));
  };

  config.preLogin();
  begin(mode === "popup");
  if (mode === "popup" && openPopup(address)) return "popup";
  begin(false);
  window.location.assign(address);
  return "redirect";
}

function openPopup(address: string): Window | null {
  const size = 600;
  const left = Math.max(0, window.screenLeft + (window.innerWidth - size) / 2);
  const top = Math.max(0, window.screenTop + (window.innerHeight - size) / 2);
  return window.open(address, "loginPopup", `width=${size},height=${size},left=${left},top=${top}`);
}

export interface SignInFailure extends SignInProblem {
  ok: false;
  /** The platform has decided. Other failures may pass. */
  isRefused: boolean;
}

/** Redeems the answer that the authorization server has added to the address of the page, and stores the session. */
export async function completeSignIn(
  config: SignInConfig,
  search: string,
): Promise<Success<Session> | SignInFailure> {
  const started = readStartedSignIn(config);
  dropStartedSignIn();
  const answer = new URLSearchParams(search);
  const refusal = answer.get("error");
  if (refusal) return refuse(explainRefusal(refusal, answer.get("error_description") ?? ""));
  const code = answer.get("code");
  if (!started || !code || answer.get("state") !== config.state) return refuse(unfinished);
  const tokens = await requestTokens(config, {
    grant_type: "authorization_code",
    code,
    code_verifier: started.verifier,
    redirect_uri: config.redirectUri,
  });
  return !tokens.ok || storeSession(config, tokens.data) ? tokens : refuse(storageFull);
}

const refuse = (problem: SignInProblem): SignInFailure => ({ ok: false, isRefused: true, ...problem });

/** Milliseconds. Calls wait for a new token. */
const tokenTimeout = 30_000;

/** Seconds that a token lasts if the platform doesn't say. */
const defaultLife = 600;

export async function requestTokens(
  { clientId, tokenEndpoint }: SignInConfig,
  grant: Record<string, string>,
): Promise<Success<Session> | SignInFailure> {
  const { origin } = new URL(tokenEndpoint);
  const issued = Date.now();
  try {
    const response = await fetch(tokenEndpoint, {
      method: "POST",
      body: new URLSearchParams({ client_id: clientId, ...grant }),
      signal: AbortSignal.timeout(tokenTimeout),
    });
    const answer = readRecord(readJson(await response.text()));
    const token = readText(answer.access_token);
    if (response.ok && token) {
      return success({
        token,
        idToken: readText(answer.id_token),
        refreshToken: readText(answer.refresh_token),
        issued,
        life: Number(answer.expires_in) || defaultLife,
      });
    }
    const { status } = response;
    const problem = answer.error
      ? explainRefusal(readText(answer.error), readText(answer.error_description))
      : answeredWithoutToken(origin, status);
    return { ok: false, isRefused: status === 400 || status === 401, ...problem };
  } catch {
    return { ok: false, isRefused: false, ...unreachable(origin) };
  }
}

/**
 * The page on which the platform ends the session, and leads back here. Its address stays in histories and logs: a refresh
 * token is worth nothing once the page has opened, while services accept an access token until it expires.
 */
export function signOutAddress(config: SignInConfig, { token, refreshToken, idToken }: Session): string {
  const query = new URLSearchParams({
    token: refreshToken || token,
    token_type_hint: refreshToken ? "refresh_token" : "access_token",
    client_id: config.clientId,
    ui_locales: navigator.languages.join(" "),
    ...(idToken && { id_token_hint: idToken }),
    post_logout_redirect_uri: config.redirectUri,
  });
  return `${config.logoutEndpoint}?${query}`;
}
