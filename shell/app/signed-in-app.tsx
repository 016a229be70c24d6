import { useEffect } from "react";
import { useSignIn } from "#shell/signin";
import { readIdentity, startUp } from "#shell/start";
import { App } from "./app.tsx";

/** Starts the app for the developer who has signed in. */
export default function SignedInApp({ hostAnswered }: { hostAnswered: Promise<void> }) {
  const idToken = useSignIn(({ session }) => session?.idToken);
  useEffect(() => {
    if (idToken) readIdentity(idToken);
  }, [idToken]);
  useEffect(() => {
    void startUp(hostAnswered);
  }, [hostAnswered]);
  return <App />;
}
