import { styled } from "@mui/material";
import { type ReactNode, useContext, useEffect, useRef, useState } from "react";
import { AuthContext, AuthProvider, type TAuthConfig } from "react-oauth2-code-pkce";
import { explainSignInError, findPlatformProblem, Message, type SignInProblem } from "#shell/signin";
import { BusyButton } from "#shell/widgets";
import { startCallbackServer, stopCallbackServer } from "./callback-server.ts";

const Step = styled("div")(({ theme }) => ({
  display: "grid",
  justifyItems: "start",
  alignContent: "start",
  gap: 12,
  padding: 16,
  "& p": { margin: 0, color: theme.vars.palette.soft },
}));

interface SignInStepProps {
  config: TAuthConfig;
  /** The button's label and the explanation. */
  label: string;
  text: string;
  children(token: string): ReactNode;
}

/** Asks for a sign-in, and shows what it opens. */
export const SignInStep = (props: SignInStepProps) => (
  <AuthProvider key={props.config.storageKeyPrefix} authConfig={props.config}>
    <SignIn {...props} />
  </AuthProvider>
);

function SignIn({ config, label, text, children }: SignInStepProps) {
  const { token, loginInProgress, error, logIn } = useContext(AuthContext);
  const address = new URL(config.authorizationEndpoint).origin;
  const [problem, setProblem] = useState<SignInProblem | null>(null);
  const [checking, setChecking] = useState(false);
  const returned = useRef(loginInProgress);

  useEffect(() => {
    if (!returned.current || loginInProgress) return;
    returned.current = false;
    void stopCallbackServer();
    // The client has emptied the address. Without its action, a reload would open the app in this window.
    window.history.replaceState(null, "", "?action=orgSelect");
  }, [loginInProgress]);

  if (token && !loginInProgress) return children(token);
  const shown = problem ?? (error ? explainSignInError(error, address) : null);
  return (
    <Step>
      <p>{text}</p>
      <BusyButton
        variant="contained"
        color="primary"
        busy={checking || loginInProgress}
        onClick={async () => {
          setChecking(true);
          const found = await findPlatformProblem(address);
          setProblem(found);
          setChecking(false);
          if (found) return;
          await startCallbackServer();
          logIn();
        }}
      >
        {label}
      </BusyButton>
      {shown && <Message kind="failed" title="Signing in failed" text={`${shown.reason} ${shown.advice}`} />}
    </Step>
  );
}
