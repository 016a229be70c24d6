/**
 * The query that the page had before it left to sign in, without the parts that asked for a sign-in; "" when
 * nothing else was there.
 */
export function withoutSignIn(query: string): string {
  const parts = query
    .replace(/^\?/, "")
    .split("&")
    .filter((part) => part && !part.includes("autologin") && !part.includes("forcelogin"));
  return parts.length ? `?${parts.join("&")}` : "";
}

const storageKey = "preLoginSearch";

export const saveQuery = (): void => sessionStorage.setItem(storageKey, window.location.search);

/** Shows a query in the address, without the parts that asked for a sign-in. */
export function replaceQuery(query: string): void {
  const { pathname, hash } = window.location;
  window.history.replaceState(window.history.state, "", pathname + withoutSignIn(query) + hash);
}

/** Brings the saved query back, in place of what the authorization server added to the address. */
export const replaySavedQuery = (): void => replaceQuery(sessionStorage.getItem(storageKey) ?? "");
