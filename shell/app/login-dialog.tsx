import { styled } from "@mui/material";
import { ImportMessage, LoginFields, SettingsFileActions, useLoginDraft } from "#shell/signin";
import { DialogFrame } from "#shell/widgets";

const Body = styled("div")({
  display: "grid",
  gap: 16,
});

/** The login settings of a developer who is signed in. New ones count from a new sign-in. */
export default function LoginDialog({ onClose }: { onClose(): void }) {
  const draft = useLoginDraft();
  return (
    <DialogFrame
      open
      title="Login settings"
      onClose={onClose}
      main={{ label: "Save and sign in", run: () => draft.save(true) }}
    >
      <Body>
        <LoginFields draft={draft} />
        <SettingsFileActions draft={draft} />
        <ImportMessage draft={draft} />
      </Body>
    </DialogFrame>
  );
}
