/**
 * What a loaded page has to do about the sign-in: take the answer of the authorization server, as the popup of
 * another window or in its own; sign in; or nothing.
 */
export type SignInTask = "popup" | "redirect" | "signIn" | "none";

export function findSignInTask(
  search: string,
  started: { inPopup: boolean } | null,
  hasSession: boolean,
  hasOpener: boolean,
): SignInTask {
  const query = new URLSearchParams(search);
  const isAnswer = query.has("code") || query.has("error");
  if (isAnswer && hasOpener && started?.inPopup !== false) return "popup";
  if (isAnswer && started) return "redirect";
  // After an abandoned sign-in, show the settings instead of signing in again.
  if (started?.inPopup === false) return "none";
  if (query.get("forcelogin") === "true") return "signIn";
  return query.get("autologin") === "true" && !hasSession ? "signIn" : "none";
}
