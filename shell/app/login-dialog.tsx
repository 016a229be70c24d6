import { styled } from "@mui/material";
import { useState } from "react";
import {
  findPlatformProblem,
  ImportMessage,
  LoginFields,
  Message,
  SettingsFileActions,
  type SignInProblem,
  useLoginDraft,
} from "#shell/signin";
import { confirmLeave, DialogFrame, type RunningDialog } from "#shell/widgets";

const Body = styled("div")({
  display: "grid",
  gap: 16,
});

/** The login settings of a signed-in developer. Changes apply with a new sign-in. */
export default function LoginDialog({ onClose }: { onClose(): void }) {
  const draft = useLoginDraft();
  const [problem, setProblem] = useState<SignInProblem | null>(null);

  // Saving ends the current session, so first check that the platform can be reached.
  const save = async (dialog: RunningDialog) => {
    const found = await findPlatformProblem(draft.settings.baseUrl);
    return dialog.stay(() => {
      setProblem(found);
      if (!found) confirmLeave(() => draft.save(true));
    });
  };

  return (
    <DialogFrame
      open
      title="Login settings"
      // Saving reloads the page, which the guard would hold up.
      hasEntries={false}
      onClose={onClose}
      main={{ label: "Save and sign in", run: save }}
    >
      <Body>
        <LoginFields draft={draft} />
        <SettingsFileActions draft={draft} />
        {problem ? (
          <Message kind="failed" title={problem.reason} text={problem.advice} />
        ) : (
          <ImportMessage draft={draft} />
        )}
      </Body>
    </DialogFrame>
  );
}
