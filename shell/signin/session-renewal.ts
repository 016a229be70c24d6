import { type Success, success } from "#base/result";
import { requestTokens, type SignInFailure } from "./authorization.ts";
import type { SignInConfig } from "./sign-in-config.ts";
import {
  isStale,
  readSession,
  removeSession,
  type Session,
  sessionKey,
  storeSession,
} from "./stored-session.ts";

type Renewal = Success<Session | null> | SignInFailure;

/** Milliseconds until what one window has stored has reached the others. */
const settling = 500;

/** Tells a duplicated window, which has begun with a copy of this one's session, that its refresh token is used up. */
const copies = new BroadcastChannel("lib-session renewed");

export function followCopies(config: () => SignInConfig, signal: AbortSignal): void {
  const take = ({ data }: MessageEvent<{ used: string; renewed: Session }>) => {
    if (data.used && readSession(config())?.refreshToken === data.used) storeSession(config(), data.renewed);
  };
  copies.addEventListener("message", take, { signal });
}

/** Renewals that this page waits for, by the key of their session. */
const running = new Map<string, Promise<Renewal>>();

/**
 * The session after its renewal, if it needs one; null if it has ended. The platform takes a refresh token that comes twice
 * as stolen, and ends the session. Windows share theirs, so one at a time renews it.
 * @param refusedToken has to be replaced, whatever its age. Without a refresh token it stays: others may accept it.
 */
export function renewSession(config: SignInConfig, refusedToken = ""): Promise<Renewal> {
  const needsRenewal = (session: Session | null): session is Session =>
    session !== null && (isStale(session) || (session.token === refusedToken && session.refreshToken !== ""));
  const key = sessionKey(config);
  const stored = readSession(config);
  if (!needsRenewal(stored)) return Promise.resolve(success(stored));

  const renewal =
    running.get(key) ??
    new Promise<Renewal>((resolve) => {
      void navigator.locks.request(key, async () => {
        const session = readSession(config);
        if (!needsRenewal(session)) return resolve(success(session));
        resolve(await renew(config, session));
        await new Promise((settled) => setTimeout(settled, settling));
      });
    }).finally(() => running.delete(key));
  running.set(key, renewal);
  return renewal;
}

async function renew(config: SignInConfig, session: Session): Promise<Renewal> {
  const { refreshToken } = session;
  const answer = refreshToken
    ? await requestTokens(config, { grant_type: "refresh_token", refresh_token: refreshToken })
    : null;
  const stored = readSession(config);
  // Somebody has signed in or out meanwhile.
  if (stored?.token !== session.token) return success(stored);
  if (answer?.ok) {
    const { token, idToken, refreshToken: next, ...times } = answer.data;
    // Not every platform sends all of them again.
    const renewed = {
      ...times,
      token,
      idToken: idToken || session.idToken,
      refreshToken: next || refreshToken,
    };
    copies.postMessage({ used: refreshToken, renewed });
    return success(storeSession(config, renewed) ? renewed : null);
  }
  if (answer && !answer.isRefused) return answer;
  removeSession(config);
  return success(null);
}
