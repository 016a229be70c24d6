import { readJson, readNumber, readRecord, readText } from "#base/json";
import type { SignInConfig } from "./sign-in-config.ts";

export interface Session {
  token: string;
  idToken: string;
  /** "" if the platform gave none. Then the session ends with its token. */
  refreshToken: string;
  /** When the platform gave the token, in milliseconds since 1970. */
  issued: number;
  /** Seconds that the token lasts. */
  life: number;
}

const prefix = "lib-session ";

/** No token, refresh token or code may reach another tenant or client than it was issued for. */
export const sessionKey = ({ authorizationEndpoint, clientId, scope }: SignInConfig): string =>
  `${prefix}${authorizationEndpoint} ${clientId} ${scope}`;

const storageOf = ({ storage }: SignInConfig): Storage =>
  storage === "local" ? localStorage : sessionStorage;

export function readSession(config: SignInConfig): Session | null {
  const stored = readRecord(readJson(storageOf(config).getItem(sessionKey(config))));
  const token = readText(stored.token);
  if (!token) return null;
  return {
    token,
    idToken: readText(stored.idToken),
    refreshToken: readText(stored.refreshToken),
    issued: readNumber(stored.issued) ?? 0,
    life: readNumber(stored.life) ?? 0,
  };
}

/** False if the storage is full. What it had of the session is worth nothing then: a refresh token works once. */
export function storeSession(config: SignInConfig, session: Session): boolean {
  try {
    storageOf(config).setItem(sessionKey(config), JSON.stringify(session));
    return true;
  } catch {
    removeSession(config);
    return false;
  }
}

export const removeSession = (config: SignInConfig): void => storageOf(config).removeItem(sessionKey(config));

/** Windows hold a lock of this name for the session that they show. */
const shownName = (key: string): string => `shown ${key}`;

export function markAsShown(config: SignInConfig): void {
  const untilClosed = new Promise<void>(() => {});
  void navigator.locks.request(shownName(sessionKey(config)), { mode: "shared" }, () => untilClosed);
}

/**
 * Ends a session, and forgets those that no window shows. Earlier versions of the app have left tokens under names of
 * their own.
 */
export async function removeUnusedSessions(ended: SignInConfig): Promise<void> {
  removeSession(ended);
  const { held = [] } = await navigator.locks.query();
  const shown = held.map(({ name }) => name);
  for (const storage of [localStorage, sessionStorage])
    for (const key of Object.keys(storage))
      if ((key.startsWith(prefix) && !shown.includes(shownName(key))) || key.startsWith("ROCP_"))
        storage.removeItem(key);
}

const ageOf = ({ issued }: Session): number => (Date.now() - issued) / 1000;

/** Whether it is time for a new token: half a minute before the end, or at half the life of a very short one. */
export const isStale = (session: Session): boolean =>
  ageOf(session) >= Math.max(session.life - 30, session.life / 2);

/** Whether the token is so new that the platform must have refused it for another reason than its age. */
export const isNew = (session: Session): boolean => ageOf(session) >= 0 && ageOf(session) < 30;
