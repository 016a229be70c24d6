import { useState } from "react";
import { type ContentObject, changeObject } from "#content/objects";
import { DialogFrame, StackedField, TextInput } from "#shell/widgets";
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
  const rename = async () => {
    const namesake = await findNamesake(kind.description, newName);
    if (!namesake.ok) return;
    if (namesake.data) return setTakenName(newName);
    if (!(await changeObject(file, { name: newName })).ok) return;
    onRenamed({ ...file, name: newName });
    onClose();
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
