import { useState } from "react";
import { mapResult } from "#base/result";
import { type ContentObject, changeObject, contentChanged, readStoredObject } from "#content/objects";
import { DialogFrame, type RunningDialog, StackedField, saveChanges, TextInput } from "#shell/widgets";
import { findNamesake, type SavedKind } from "./saved-file.ts";

interface RenameDialogProps {
  kind: SavedKind;
  file: ContentObject;
  onRenamed(file: ContentObject): void;
  onClose(): void;
}

/** Gives a saved file another name, which no other of its kind has. */
export function RenameDialog({ kind, file, onRenamed, onClose }: RenameDialogProps) {
  const [name, setName] = useState(file.name);
  const [takenName, setTakenName] = useState("");
  const newName = name.trim();
  const rename = async ({ signal, closeIf }: RunningDialog) => {
    let latest = file;
    const isRenamed = await saveChanges({
      name: file.name,
      original: { name: file.name },
      edited: { name: newName },
      fields: { name: { label: "Name" } },
      read: async () =>
        mapResult(await readStoredObject(file), (stored) => {
          latest = stored ?? file;
          return stored && { name: stored.name };
        }),
      async write() {
        const namesake = await findNamesake(kind.description, newName);
        if (!namesake.ok || signal.aborted) return false;
        if (!namesake.data) return (await changeObject(latest, { name: newName })).ok;
        // An earlier attempt may have renamed it though its answer was lost.
        const isDone = namesake.data.id === latest.id;
        if (!isDone) setTakenName(newName);
        return isDone;
      },
      signal,
      onStale: contentChanged,
    });
    if (isRenamed) {
      contentChanged();
      onRenamed({ ...file, name: newName });
    }
    return closeIf(isRenamed);
  };
  return (
    <DialogFrame
      open
      title={`Rename ${file.name}`}
      width="small"
      onClose={onClose}
      main={{ label: "Rename", run: rename, disabled: newName === "" || newName === file.name }}
    >
      <StackedField label="Name" error={newName === takenName ? "This name is taken." : undefined}>
        {(field) => <TextInput {...field} value={name} onChange={setName} autoFocus />}
      </StackedField>
    </DialogFrame>
  );
}
