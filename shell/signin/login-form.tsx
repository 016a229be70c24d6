import { Button, styled, Typography } from "@mui/material";
import { useState } from "react";
import { tokens } from "#shell/theme";
import { BusyButton } from "#shell/widgets";
import { useLoginDraft } from "./login-draft.ts";
import { LoginFields } from "./login-fields.tsx";
import { Message } from "./message.tsx";
import { ImportMessage, SettingsFileActions } from "./settings-file-actions.tsx";
import { startSignIn, useSignIn } from "./sign-in-store.ts";

const Form = styled("form")(({ theme }) => ({
  position: "relative",
  width: "100%",
  maxWidth: 600,
  "& h1": { ...theme.typography.h1, margin: "0 0 20px" },
  "& .foot": { display: "flex", flexWrap: "wrap", gap: 12, marginTop: 28 },
  "& .foot > :last-child": { marginLeft: "auto" },
  "& .foot .MuiButton-root": { height: tokens.height.controlInForm, padding: "0 14px" },
  "& .foot .MuiButton-text": { padding: "0 0 0 4px" },
  // Below the form, so that a message moves nothing.
  "& .message": { position: "absolute", top: "calc(100% + 8px)", left: 0, right: 0 },
}));

/** The first screen of a developer who isn't signed in. */
export function LoginForm() {
  const draft = useLoginDraft();
  const { inPopup, problem, expired } = useSignIn();
  const [checking, setChecking] = useState(false);
  const [saved, setSaved] = useState(false);

  const signIn = async () => {
    setSaved(false);
    if (!draft.save(true)) return;
    setChecking(true);
    await startSignIn();
    setChecking(false);
  };

  return (
    <Form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void signIn();
      }}
    >
      <Typography variant="h1">Login settings</Typography>
      <LoginFields draft={draft} />
      <div className="foot">
        <BusyButton type="submit" variant="contained" color="primary" busy={checking}>
          Sign in
        </BusyButton>
        <Button onClick={() => setSaved(draft.save(false))}>Save</Button>
        <SettingsFileActions draft={draft} />
      </div>
      <div className="message">{message()}</div>
    </Form>
  );

  function message() {
    if (draft.imported) return <ImportMessage draft={draft} />;
    if (problem) {
      return <Message kind="failed" title="Signing in failed" text={`${problem.reason} ${problem.advice}`} />;
    }
    if (expired) return <Message kind="here" title="Your session has expired." text="Sign in again." />;
    if (inPopup) {
      return (
        <Message
          kind="here"
          title="Continue in the sign-in window."
          text="If you have closed it, sign in again."
        />
      );
    }
    return saved && <Message kind="done" title="The login settings are saved." />;
  }
}
