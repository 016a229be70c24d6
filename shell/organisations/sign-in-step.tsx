import { styled } from "@mui/material";
import { type ReactNode, useEffect, useState } from "react";
import {
  completeSignIn,
  findPlatformProblem,
  Message,
  openSignInPage,
  readSession,
  readStartedSignIn,
  renewSession,
  type SignInConfig,
  type SignInProblem,
  sessionKey,
} from "#shell/signin";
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
  config: SignInConfig;
  /** The button's label and the explanation. */
  label: string;
  text: string;
  children(token: string): ReactNode;
}

/** Milliseconds between two looks at how old the token is. */
const renewalInterval = 5000;

/** Asks for a sign-in, and shows what it opens. */
export const SignInStep = (props: SignInStepProps) => <SignIn key={sessionKey(props.config)} {...props} />;

function SignIn({ config: initialConfig, label, text, children }: SignInStepProps) {
  const [config] = useState(initialConfig);
  const [token, setToken] = useState(() => readSession(config)?.token ?? "");
  const [problem, setProblem] = useState<SignInProblem | null>(null);
  const [busy, setBusy] = useState(false);

  useEffect(() => {
    if (!readStartedSignIn(config)) return;
    setBusy(true);
    void completeSignIn(config, window.location.search).then((answer) => {
      setBusy(false);
      if (answer.ok) setToken(answer.data.token);
      else setProblem(answer);
      void stopCallbackServer();
      // Leaves the code out.
      window.history.replaceState(null, "", "?action=orgSelect");
    });
  }, [config]);

  useEffect(() => {
    const timer = setInterval(async () => {
      const renewal = await renewSession(config);
      if (renewal.ok) setToken(renewal.data?.token ?? "");
    }, renewalInterval);
    return () => clearInterval(timer);
  }, [config]);

  if (token) return children(token);
  return (
    <Step>
      <p>{text}</p>
      <BusyButton
        variant="contained"
        color="primary"
        busy={busy}
        onClick={async () => {
          setBusy(true);
          const found = await findPlatformProblem(new URL(config.authorizationEndpoint).origin);
          setProblem(found);
          setBusy(false);
          if (found) return;
          await startCallbackServer();
          await openSignInPage(config, "redirect");
        }}
      >
        {label}
      </BusyButton>
      {problem && (
        <Message kind="failed" title="Signing in failed" text={`${problem.reason} ${problem.advice}`} />
      )}
    </Step>
  );
}
