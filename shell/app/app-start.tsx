import { lazy, Suspense } from "react";
import { prepareSignIn, SignInGate } from "#shell/signin";
import { readHostSettings } from "#shell/start";

console.log("App init - wrapping authService");
const hostAnswered = readHostSettings();
// Whether to draw the app, the way to sign in or nothing at all depends on it.
await prepareSignIn();

const LoginScreen = lazy(() => import("./login-screen.tsx"));
const SignedInApp = lazy(() => import("./signed-in-app.tsx"));

/** The app, or the way to sign in to it. */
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
