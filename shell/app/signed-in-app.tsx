import { useContext, useEffect } from "react";
import { AuthContext } from "react-oauth2-code-pkce";
import { updateAppContext } from "#shell/context";
import { prepareSignIn, SignInGate } from "#shell/signin";
import { readHostSettings, readIdentity, startUp } from "#shell/start";
import { App } from "./app.tsx";
import { LoginScreen } from "./login-screen.tsx";

/** What must be settled before anything is drawn. */
export async function prepareStart(): Promise<void> {
  void readHostSettings();
  await prepareSignIn();
}

export const SignedInApp = () => (
  <SignInGate signedOut={<LoginScreen />}>
    <SignedIn />
  </SignInGate>
);

function SignedIn() {
  const { token, idToken } = useContext(AuthContext);
  useEffect(() => {
    // After an expired session there is none, until the developer signs in again.
    updateAppContext({ token: token ?? "" });
    if (idToken) readIdentity(idToken);
  }, [token, idToken]);
  useEffect(() => {
    void startUp();
  }, []);
  return <App />;
}
