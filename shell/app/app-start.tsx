import { lazy, Suspense } from "react";
import { prepareSignIn, SignInGate } from "#shell/signin";
import { readHostSettings } from "#shell/start";
import { LoginScreen } from "./login-screen.tsx";

console.log("App init - wrapping authService");
const hostAnswered = readHostSettings();
// Whether to draw the app, the way to sign in or nothing at all depends on it.
await prepareSignIn();

const SignedInApp = lazy(() => import("./signed-in-app.tsx"));

/** The app, or the way to sign in to it. */
export default function AppStart() {
  return (
    <SignInGate signedOut={<LoginScreen />}>
      <Suspense>
        <SignedInApp hostAnswered={hostAnswered} />
      </Suspense>
    </SignInGate>
  );
}
