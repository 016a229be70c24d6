import { useState } from "react";
import type { ContentObject } from "#content/objects";
import { DialogFrame, type RunningDialog, StackedField, TextInput } from "#shell/widgets";
import type { SavedKind } from "./saved-file.ts";

interface SaveDialogProps {
  kind: SavedKind;
  /** The file that gets a new version; without one a new file is made. */
  target: ContentObject | null;
  /** Answers true when it is saved, which closes the dialog. Once the signal has aborted, nothing is saved. */
  onSave(name: string, target: ContentObject | null, signal: AbortSignal): Promise<boolean>;
  onClose(): void;
}

/** Asks for the name under which something is saved. */
export function SaveDialog({ kind, target, onSave, onClose }: SaveDialogProps) {
  const [name, setName] = useState(target?.name ?? "");
  const save = (dialog: RunningDialog) => dialog.closeIf(onSave(name.trim(), target, dialog.signal));
  return (
    <DialogFrame
      open
      title={target ? `Save ${target.name}` : `Save ${kind.names.one}`}
      width="small"
      onClose={onClose}
      main={{ label: "Save", run: save, disabled: name.trim() === "" }}
    >
      <StackedField
        label="Name"
        hint={
          target
            ? `The ${kind.names.one} becomes a new version of its file.`
            : "All users of the subscription can open it."
        }
      >
        {(field) => <TextInput {...field} value={name} onChange={setName} autoFocus />}
      </StackedField>
    </DialogFrame>
  );
}
