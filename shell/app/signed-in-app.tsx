import { useContext, useEffect, useState } from "react";
import { AuthContext } from "react-oauth2-code-pkce";
import { updateAppContext } from "#shell/context";
import { acceptToken } from "#shell/signin";
import { readIdentity, startUp } from "#shell/start";
import { App } from "./app.tsx";

/** Starts the app with the developer's tokens, and keeps it in step with them. */
export default function SignedInApp({ hostAnswered }: { hostAnswered: Promise<void> }) {
  const { token, idToken } = useContext(AuthContext);
  const [firstToken] = useState(token);
  useEffect(() => {
    // After an expired session there is none, until the developer signs in again.
    const isAccepted = acceptToken(token ?? "", firstToken, idToken);
    updateAppContext({ token: isAccepted ? (token ?? "") : "" });
    if (isAccepted && token && idToken) readIdentity(idToken);
  }, [token, idToken, firstToken]);
  useEffect(() => {
    void startUp(hostAnswered);
  }, [hostAnswered]);
  return <App />;
}
