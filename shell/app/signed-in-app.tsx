import { useContext, useEffect } from "react";
import { AuthContext } from "react-oauth2-code-pkce";
import { updateAppContext } from "#shell/context";
import { prepareSignIn, SignInGate } from "#shell/signin";
import { readHostSettings, readIdentity, startUp } from "#shell/start";
import { App } from "./app.tsx";
import { LoginScreen } from "./login-screen.tsx";

console.log("App init - wrapping authService");
const hostAnswered = readHostSettings();
// Whether to draw the app, the way to sign in or nothing at all depends on it.
await prepareSignIn();

export default function SignedInApp() {
  return (
    <SignInGate signedOut={<LoginScreen />}>
      <SignedIn />
    </SignInGate>
  );
}

function SignedIn() {
  const { token, idToken } = useContext(AuthContext);
  useEffect(() => {
    // After an expired session there is none, until the developer signs in again.
    updateAppContext({ token: token ?? "" });
    if (idToken) readIdentity(idToken);
  }, [token, idToken]);
  useEffect(() => {
    void startUp(hostAnswered);
  }, []);
  return <App />;
}
