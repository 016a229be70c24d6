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

const unreachable = (baseUrl: string): SignInProblem => ({
  reason: `${baseUrl} can't be reached.`,
  advice: connectionAdvice,
});

/** Turns an error of the sign-in client or the authorization server into a message. */
export function explainSignInError(message: string, baseUrl: string): SignInProblem {
  if (message === "Failed to fetch") return unreachable(baseUrl);
  if (/^Bad authorization state|not found in URL|CodeVerifier/.test(message)) {
    return { reason: "The sign-in wasn't finished.", advice: "Sign in again." };
  }
  // The client passes on the JSON parser's error.
  if (/is not valid JSON|Unexpected end of JSON/.test(message)) {
    return {
      reason: `${baseUrl} answered without a token.`,
      advice: connectionAdvice,
    };
  }
  return {
    reason: (reasonIn(message) || "The platform gave no reason").replace(/[^.]$/, "$&."),
    advice: "Check the tenant ID and the client ID, then sign in again.",
  };
}

/** Token endpoints answer {error, error_description}. */
function reasonIn(message: string): string {
  try {
    const answer = JSON.parse(message) as { error?: string; error_description?: string; message?: string };
    return answer.error_description || answer.message || answer.error || "";
  } catch {
    return message;
  }
}
