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

export const saveQuery = (): void => localStorage.setItem("preLoginSearch", window.location.search);

/** Brings the saved query back, in place of what the authorization server added to the address. */
export function replaySavedQuery(): void {
  const query = withoutSignIn(localStorage.getItem("preLoginSearch") ?? "");
  if (query) window.history.replaceState(null, "", query);
}
