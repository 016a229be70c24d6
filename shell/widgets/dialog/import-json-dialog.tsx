import { TextField } from "@mui/material";
import { type ReactNode, useState } from "react";
import { DialogFrame } from "./dialog-frame.tsx";

/** The document that a text holds; nothing when it isn't one. */
function parseDocument(text: string): object | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === "object" && value !== null ? value : undefined;
  } catch {
    return undefined;
  }
}

interface ImportJsonDialogProps {
  open: boolean;
  /** Receives the parsed text. The dialog forgets the text once the answer is true. */
  onSave(json: object): Promise<boolean>;
  onClose(): void;
  /** Stands above the text, such as a name for what is imported. */
  extraFields?: ReactNode;
}

/** Takes a definition or a model as pasted JSON. */
export function ImportJsonDialog({ open, onSave, onClose, extraFields }: ImportJsonDialogProps) {
  const [text, setText] = useState("");
  const json = parseDocument(text);
  const wrong = text !== "" && !json;
  const save = async () => {
    if (json && (await onSave(json))) setText("");
  };
  return (
    <DialogFrame
      open={open}
      title="Import JSON"
      width="large"
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Save", run: save, disabled: !json }}
    >
      {extraFields}
      <TextField
        label="Import JSON"
        multiline
        fullWidth
        required
        autoFocus
        minRows={15}
        maxRows={30}
        margin="dense"
        value={text}
        error={wrong}
        helperText={wrong ? "Not a valid JSON" : " "}
        onChange={({ target }) => setText(target.value)}
        slotProps={{ htmlInput: { className: "code", spellCheck: false } }}
      />
    </DialogFrame>
  );
}
