import { Typography } from "@mui/material";
import { type ReactNode, useEffect } from "react";
import { PausedSession } from "./paused-session.tsx";
import { keepSession, useSignIn } from "./sign-in-store.ts";

interface SignInGateProps {
  /** For a developer who is signed in. It stays when the session ends, so that nothing on the screen is lost. */
  children: ReactNode;
  signedOut: ReactNode;
}

/** Shows the app or the way to sign in. */
export function SignInGate({ children, signedOut }: SignInGateProps) {
  const { stage, paused } = useSignIn();
  useEffect(() => {
    const shown = new AbortController();
    keepSession(shown.signal);
    return () => shown.abort();
  }, []);
  if (stage === "entered") return children;
  if (stage === "signedOut") return signedOut;
  if (paused) return <PausedSession {...paused} />;
  return <Typography sx={{ p: 6, color: "soft" }}>Signing in …</Typography>;
}
