import { useContext, useEffect } from "react";
import { AuthContext } from "react-oauth2-code-pkce";
import { updateAppContext } from "#shell/context";
import { readIdentity, startUp } from "#shell/start";
import { App } from "./app.tsx";

/** Starts the app with the developer's tokens, and keeps it in step with them. */
export default function SignedInApp({ hostAnswered }: { hostAnswered: Promise<void> }) {
  const { token, idToken } = useContext(AuthContext);
  useEffect(() => {
    // After an expired session there is none, until the developer signs in again.
    updateAppContext({ token: token ?? "" });
    if (idToken) readIdentity(idToken);
  }, [token, idToken]);
  useEffect(() => {
    void startUp(hostAnswered);
  }, [hostAnswered]);
  return <App />;
}
