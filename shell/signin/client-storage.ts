import type { TAuthConfig } from "react-oauth2-code-pkce";
import { readJson } from "#base/json";
import type { StorageMode } from "#shell/settings";

/**
 * The sign-in client keeps its state in browser storage and follows the storage events of other windows. That is
 * how it can be told something from outside.
 */
export interface ClientStorage {
  storage: Storage;
  /** Before the names of the client's entries. Each address of the platform has a prefix of its own. */
  prefix: string;
}

const clientPrefix = "ROCP_";

/** The one entry that the client keeps under the same name for all addresses. */
const stateKey = `${clientPrefix}auth_state`;

export const clientStorage = ({
  storage,
  storageKeyPrefix = clientPrefix,
}: Pick<TAuthConfig, "storage" | "storageKeyPrefix">): ClientStorage => ({
  storage: storage === "local" ? localStorage : sessionStorage,
  prefix: storageKeyPrefix,
});

const keysOf = ({ storage, prefix }: ClientStorage) =>
  Object.keys(storage).filter((key) => key.startsWith(prefix) || key === stateKey);

/**
 * The mode in which the sign-in was begun that this load of the page ends. Another window can have changed the setting
 * since, and an open page keeps its own.
 */
export function arrivalMode(search: string, setting: StorageMode, storageKeyPrefix: string): StorageMode {
  const query = new URLSearchParams(search);
  if (!query.has("code") && !query.has("error")) return setting;
  const modes: StorageMode[] = [setting, "local", "session"];
  const isUnderWay = (storage: StorageMode) =>
    readStoredSignIn(clientStorage({ storage, storageKeyPrefix })).underWay;
  return modes.find(isUnderWay) ?? setting;
}

/** Takes a sign-in along to another storage. */
export function moveSignIn(from: ClientStorage, { storage }: ClientStorage): void {
  for (const key of keysOf(from)) {
    storage.setItem(key, from.storage.getItem(key) ?? "");
    from.storage.removeItem(key);
  }
}

export interface StoredSignIn {
  /** The page has left, or a popup has opened, for a sign-in that hasn't ended. */
  underWay: boolean;
  inPopup: boolean;
  token: string;
  /** A stale session has a token that is too old to be sent, and can be renewed. */
  session: "none" | "valid" | "stale" | "ended";
}

/** Damaged entries count as absent. */
export function readStoredSignIn({ storage, prefix }: ClientStorage): StoredSignIn {
  const read = (name: string): unknown => readJson(storage.getItem(prefix + name)) ?? null;
  // The client itself renews tokens that have less than half a minute left.
  const isPast = (name: string) => Number(read(name)) <= Date.now() / 1000 + 30;
  const token = String(read("token") ?? "");

  function session(): StoredSignIn["session"] {
    if (!token) return "none";
    if (!isPast("tokenExpire")) return "valid";
    return read("refreshToken") && !isPast("refreshTokenExpire") ? "stale" : "ended";
  }
  return {
    underWay: read("loginInProgress") === true,
    inPopup: read("loginMethod") === "popup",
    token,
    session: session(),
  };
}

/**
 * The client closes the window in which a popup sign-in ends. Where the popup was blocked, that is the main
 * window.
 */
export const keepWindowOpen = ({ storage, prefix }: ClientStorage): void =>
  storage.setItem(`${prefix}loginMethod`, '"redirect"');

/** Keeps the client from renewing tokens by itself, which it doesn't do while another window seems to. */
export function holdClientRenewal({ storage, prefix }: ClientStorage): void {
  const key = `${prefix}refreshInProgress`;
  if (storage.getItem(key) === "true") return;
  storage.setItem(key, "true");
  window.dispatchEvent(new StorageEvent("storage", { key, newValue: "true", storageArea: storage }));
}

/**
 * Ends the sign-ins whose entries have the prefix, by default those to all addresses, in this page and, where windows
 * share them, in the others.
 */
export function forgetSignIn(prefix = clientPrefix): void {
  for (const storage of [localStorage, sessionStorage]) {
    const keys = keysOf({ storage, prefix });
    leaveSignIn({ storage, prefix });
    for (const key of keys) storage.removeItem(key);
  }
}

/** Makes the client of this page forget the sign-in, which stays for other windows. */
export function leaveSignIn({ storage, prefix }: ClientStorage): void {
  for (const key of keysOf({ storage, prefix }))
    window.dispatchEvent(new StorageEvent("storage", { key, newValue: null, storageArea: storage }));
}

/** Whether another window has ended the session. Events that a page sends itself aren't trusted. */
export const isEndedElsewhere = (
  { isTrusted, key, oldValue, newValue }: StorageEvent,
  { prefix }: ClientStorage,
): boolean => isTrusted && key === `${prefix}token` && Boolean(readJson(oldValue)) && !readJson(newValue);

/**
 * Gives the sign-in that this popup completed to the window that opened it. Local storage is shared anyway, but
 * each window has a session storage of its own. The last entry says that the sign-in is over.
 */
export function handSignInOver(own: ClientStorage, opener: Window & typeof globalThis): void {
  const target = opener.sessionStorage;
  const last = `${own.prefix}loginInProgress`;
  for (const key of [...keysOf(own).filter((name) => name !== last), last]) {
    const newValue = key === last ? "false" : own.storage.getItem(key);
    target.setItem(key, newValue ?? "");
    opener.dispatchEvent(new opener.StorageEvent("storage", { key, newValue, storageArea: target }));
  }
}
