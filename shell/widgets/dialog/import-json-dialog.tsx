import { FormHelperText, styled } from "@mui/material";
import { type ReactNode, useState } from "react";
import { isRecord, readExactJson } from "#base/json";
import { CodeEditor } from "#shell/json";
import { tokens } from "#shell/theme";
import { DialogFrame } from "./dialog-frame.tsx";

const Field = styled("div")(({ theme }) => ({
  height: 316,
  padding: "8px 0",
  overflow: "auto",
  border: `1px solid ${theme.vars.palette.edge}`,
  borderRadius: tokens.radius.control,
  "&:focus-within": {
    borderColor: theme.vars.palette.here,
    boxShadow: `inset 0 0 0 1px ${theme.vars.palette.here}, 0 0 0 3px ${theme.vars.palette.hereSoft}`,
  },
  "&[data-wrong=true]": {
    borderColor: theme.vars.palette.failed,
    boxShadow: `inset 0 0 0 1px ${theme.vars.palette.failed}`,
  },
}));

const focusText = (field: HTMLElement | null) => field?.querySelector("textarea")?.focus();

/** The document that a text holds; undefined if it isn't one. */
function parseDocument(text: string): object | undefined {
  const value = readExactJson(text);
  return isRecord(value) || Array.isArray(value) ? value : undefined;
}

interface ImportJsonDialogProps {
  open: boolean;
  /** Receives the parsed text. The dialog forgets the text once the answer is true. The signal aborts when it closes before. */
  onSave(json: object, signal: AbortSignal): Promise<boolean>;
  onClose(): void;
  /** Shown above the text, such as a name for what is imported. */
  extraFields?: ReactNode;
}

/** Takes a definition or a model as pasted JSON. */
export function ImportJsonDialog({ open, onSave, onClose, extraFields }: ImportJsonDialogProps) {
  const [text, setText] = useState("");
  const json = parseDocument(text);
  const wrong = text !== "" && !json;
  const save = async (signal: AbortSignal) => {
    if (json && (await onSave(json, signal))) setText("");
  };
  return (
    <DialogFrame
      open={open}
      title="Import JSON"
      width="large"
      hasEntries={text !== ""}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Save", run: save, disabled: !json }}
    >
      {extraFields}
      <Field data-wrong={wrong} ref={focusText}>
        <CodeEditor isJson label="Import JSON" value={text} onChange={setText} />
      </Field>
      <FormHelperText error={wrong}>{wrong ? "Not a valid JSON" : " "}</FormHelperText>
    </DialogFrame>
  );
}
