/*
 * Edits a draft of the access token and hands it over only when the user confirms, so closing the
 * dialog otherwise keeps the current one.
 */
import { useState } from "react";
import { readTokenClaims } from "#shell/signin";
import { DialogFrame, StackedField, TextInput } from "#shell/widgets";

interface TokenDialogProps {
  curToken: string;
  setCurToken(token: string): void;
  onClose(): void;
}

/** Takes the token with which HTTP tasks run. It is kept in memory only. */
export function TokenDialog({ curToken, setCurToken, onClose }: TokenDialogProps) {
  const [text, setText] = useState(curToken);
  // A token pasted together with its header prefix works too: " Bearer abc" becomes "abc".
  // Trimming comes first, as the pattern matches only at the start.
  const token = text.trim().replace(/^Bearer\s+/i, "");
  const { email, sub: userId = email } = readTokenClaims(token);
  const save = () => {
    setCurToken(token);
    onClose();
  };
  return (
    <DialogFrame open title="Set token for HTTP tasks" onClose={onClose} main={{ label: "Set", run: save }}>
      <p>HTTP tasks that use the current token run with this one. Leave it empty to use your own.</p>
      <StackedField label="Access token" hint={userId && `Issued to ${email ?? userId}`}>
        {(field) => <TextInput {...field} type="password" code value={text} onChange={setText} />}
      </StackedField>
    </DialogFrame>
  );
}
