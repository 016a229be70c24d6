/** Why a sign-in failed, and what the developer can do about it. */
export interface SignInProblem {
  reason: string;
  advice: string;
}

/** Milliseconds. After this the sign-in starts anyway, and the browser shows its own progress. */
const probeTimeout = 2500;

/**
 * Signing in leaves this page. Where the platform doesn't answer, the browser would show an error page of its own
 * and the developer could not get back to the settings.
 */
export async function findPlatformProblem(baseUrl: string): Promise<SignInProblem | null> {
  try {
    await fetch(baseUrl, { mode: "no-cors", credentials: "omit", signal: AbortSignal.timeout(probeTimeout) });
    return null;
  } catch (error) {
    return error instanceof DOMException && error.name === "TimeoutError" ? null : unreachable(baseUrl);
  }
}

const connectionAdvice = "Check the base URL and your network connection, then sign in again.";

export const unreachable = (baseUrl: string): SignInProblem => ({
  reason: `${baseUrl} can't be reached.`,
  advice: connectionAdvice,
});

export const answeredWithoutToken = (baseUrl: string, status: number): SignInProblem => ({
  reason: `${baseUrl} answered without a token, with status ${status}.`,
  advice: status >= 500 || status === 429 ? laterAdvice : connectionAdvice,
});

export const unfinished: SignInProblem = {
  reason: "The sign-in wasn't finished.",
  advice: "Sign in again.",
};

export const storageFull: SignInProblem = {
  reason: "The browser's storage has no room for the session.",
  advice: 'Choose the storage mode "Session" in the login settings, then sign in again.',
};

const laterAdvice = "Sign in again in a few minutes.";

/** What helps against an error of the authorization server. Most others come from the login settings. */
const advices: Record<string, string> = {
  access_denied: unfinished.advice,
  server_error: laterAdvice,
  temporarily_unavailable: laterAdvice,
};

/** Turns an error of the authorization server into a message. A description isn't required. */
export const explainRefusal = (error: string, description: string): SignInProblem => ({
  reason: (description || `The platform gave only the reason "${error}"`).replace(/[^.]$/, "$&."),
  advice: advices[error] ?? "Check the tenant ID and the client ID, then sign in again.",
});
