import { Button } from "@mui/material";
import { useContext, useEffect } from "react";
import { AuthContext } from "react-oauth2-code-pkce";
import { updateAppContext, useAppContext } from "#shell/context";
import { Frame } from "#shell/frame";
import { openPerspective } from "#shell/perspective";
import { signInState } from "#shell/signin";

/** The app for a developer who is signed in, else the way to sign in. */
export function App() {
  const { token, idTokenData, logIn } = useContext(AuthContext);
  const ready = useAppContext((appCtx) => appCtx.token !== "");
  useEffect(() => {
    if (!token) return;
    updateAppContext({ token });
    openPerspective("library");
  }, [token]);
  if (!token) return <Button onClick={() => logIn(signInState, undefined, "popup")}>Sign in</Button>;
  if (!ready) return null;
  return (
    <Frame user={idTokenData?.name} region="" onLogin={() => {}} onConfig={() => {}} onUser={() => {}} />
  );
}
