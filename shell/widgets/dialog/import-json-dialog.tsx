import { FormHelperText, styled } from "@mui/material";
import { type ReactNode, useState } from "react";
import { isRecord, readExactJson } from "#base/json";
import { CodeEditor } from "#shell/json";
import { tokens } from "#shell/theme";
import { DialogFrame } from "./dialog-frame.tsx";
import type { Ending, RunningDialog } from "./running-dialog.ts";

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
  /** Receives the parsed text, which the dialog forgets once it is stored. */
  onSave(json: object, dialog: RunningDialog): Promise<Ending>;
  /** See `DialogFrame`. */
  onClose(isDone: boolean): void;
  /** Shown above the text, such as a name for what is imported. */
  extraFields?: ReactNode;
}

/** Takes a definition or a model as pasted JSON. */
export function ImportJsonDialog({ open, onSave, onClose, extraFields }: ImportJsonDialogProps) {
  const [text, setText] = useState("");
  const json = parseDocument(text);
  const wrong = text !== "" && !json;
  const save = async (dialog: RunningDialog) => {
    if (!json) return dialog.stay();
    const ending = await onSave(json, dialog);
    if (ending.isDone) setText("");
    return ending;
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
