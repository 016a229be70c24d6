import { lazy, Suspense } from "react";
import { prepareSignIn, SignInGate } from "#shell/signin";
import { readHostSettings } from "#shell/start";

console.log("App init - wrapping authService");
const hostAnswered = readHostSettings();
// Decides whether to render the app, the login screen or nothing.
prepareSignIn();

const LoginScreen = lazy(() => import("./login-screen.tsx"));
const SignedInApp = lazy(() => import("./signed-in-app.tsx"));

/** The app, or the login screen. */
export default function AppStart() {
  return (
    <SignInGate
      signedOut={
        <Suspense>
          <LoginScreen />
        </Suspense>
      }
    >
      <Suspense>
        <SignedInApp hostAnswered={hostAnswered} />
      </Suspense>
    </SignInGate>
  );
}
