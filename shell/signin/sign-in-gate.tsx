import { Typography } from "@mui/material";
import { type ReactNode, useContext, useEffect } from "react";
import { AuthContext, AuthProvider } from "react-oauth2-code-pkce";
import { forgetSignIn, isEndedElsewhere } from "./client-storage.ts";
import { PausedSession } from "./paused-session.tsx";
import { endFirstRenewal, renewSession } from "./session-renewal.ts";
import { signInState } from "./sign-in-config.ts";
import { expireSession, finishArrival, ownStorage, useSignIn } from "./sign-in-store.ts";

/** Milliseconds between two looks at how old the tokens are. */
const renewalInterval = 5000;

/** How a popup tells the window that opened it that the sign-in failed. */
interface FailedSignIn {
  signInError: string;
}

interface SignInGateProps {
  /** For a developer who is signed in. It stays when the session ends, so that nothing on the screen is lost. */
  children: ReactNode;
  signedOut: ReactNode;
}

/** Runs the sign-in client, and shows the app or the way to sign in. */
export function SignInGate(props: SignInGateProps) {
  const { config, paused } = useSignIn();
  if (paused) return <PausedSession {...paused} />;
  // The client finds its storage once.
  return (
    <AuthProvider key={config.storage} authConfig={config}>
      <Gate {...props} />
    </AuthProvider>
  );
}

function Gate({ children, signedOut }: SignInGateProps) {
  const { token, loginInProgress, error, logIn, refreshAccessToken } = useContext(AuthContext);
  const { arrival, config, requested, staleToken, expired, entered } = useSignIn();
  const isRenewing = staleToken !== null && token === staleToken && !expired;
  const signedIn = Boolean(token) && token !== staleToken && !loginInProgress && arrival === "plain";

  useEffect(() => {
    if (arrival === "redirect" && !loginInProgress) finishArrival(error);
    if (arrival === "popup" && error) {
      const message: FailedSignIn = { signInError: error };
      window.opener.postMessage(message, window.location.origin);
      window.close();
    }
  }, [arrival, loginInProgress, error]);

  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener(
      "message",
      ({ origin, data }: MessageEvent<FailedSignIn | null>) => {
        if (origin !== window.location.origin || typeof data?.signInError !== "string") return;
        forgetSignIn(ownStorage().prefix);
        finishArrival(data.signInError);
      },
      listening,
    );
    // Later, since rendering replaces the client's own listeners, and those still waiting for this event would miss it.
    const expire = () => setTimeout(expireSession);
    window.addEventListener(
      "storage",
      (event) => isEndedElsewhere(event, ownStorage()) && expire(),
      listening,
    );
    return () => listening.abort();
  }, []);

  useEffect(() => {
    if (isRenewing) return;
    endFirstRenewal();
    const renew = () => void renewSession(ownStorage(), refreshAccessToken, expireSession);
    const listening = new AbortController();
    // The interval is too late after the machine wakes up.
    for (const event of ["online", "focus"]) window.addEventListener(event, renew, listening);
    const timer = setInterval(renew, renewalInterval);
    return () => {
      listening.abort();
      clearInterval(timer);
    };
  }, [refreshAccessToken, isRenewing]);

  useEffect(() => {
    if (!requested) return;
    useSignIn.setState({ requested: null });
    logIn(signInState, undefined, requested);
  }, [requested, logIn]);

  useEffect(() => {
    if (signedIn) useSignIn.setState({ entered: true });
  }, [signedIn]);

  if (signedIn || entered) return children;
  return arrival === "plain" && !config.autoLogin && !isRenewing ? signedOut : <Waiting />;
}

const Waiting = () => <Typography sx={{ p: 6, color: "soft" }}>Signing in …</Typography>;
