import type { StoredSignIn } from "./client-storage.ts";

/**
 * What a loaded page has to do about the sign-in: take the answer of the authorization server, as the popup of
 * another window or in its own; sign in; renew the session; begin anew, since the last attempt or session has
 * ended; or nothing.
 */
export type SignInTask = "popup" | "redirect" | "signIn" | "renew" | "startOver" | "expired" | "none";

export function findSignInTask(
  search: string,
  { underWay, inPopup, session }: Pick<StoredSignIn, "underWay" | "inPopup" | "session">,
  hasOpener: boolean,
): SignInTask {
  const query = new URLSearchParams(search);
  if (underWay) {
    // After an abandoned sign-in, show the settings instead of signing in again.
    if (!query.has("code") && !query.has("error")) return "startOver";
    return inPopup && hasOpener ? "popup" : "redirect";
  }
  if (query.get("forcelogin") === "true") return "signIn";
  if (session === "stale") return "renew";
  if (session === "valid") return "none";
  if (query.get("autologin") === "true") return "signIn";
  return session === "ended" ? "expired" : "none";
}
