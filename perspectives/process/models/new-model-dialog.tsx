/*
 * Asks for a name and a key, and looks the key up before anything is created. The key follows the
 * name until the user types one. Only a key that the lookup doesn't find goes to onAdd, whose
 * ending then decides what becomes of the dialog.
 */
import { useState } from "react";
import {
  DialogFrame,
  type Ending,
  FieldGrid,
  type RunningDialog,
  StackedField,
  TextInput,
} from "#shell/widgets";
import { checkKey, keyFor } from "./model-key.ts";
import type { ModelKind } from "./model-kind.ts";
import { findModel } from "./model-requests.ts";

interface NewModelDialogProps {
  kind: ModelKind;
  onAdd(key: string, name: string, dialog: RunningDialog): Promise<Ending>;
  onClose(): void;
}

/** Gives a new model its name and a free key. */
export default function NewModelDialog({ kind, onAdd, onClose }: NewModelDialogProps) {
  const [name, setName] = useState("");
  // Undefined until the key field is edited. An emptied field holds "", which ?? keeps, so the key
  // made from the name doesn't come back.
  const [typedKey, setTypedKey] = useState<string>();
  // Holds the key itself, not a flag: the message goes as soon as the key differs, and returns if
  // the same one is entered again.
  const [takenKey, setTakenKey] = useState<string>();
  const key = typedKey ?? keyFor(name);
  const problem =
    key === takenKey
      ? `A model with the key ${key} exists. Open that one, or choose another key.`
      : checkKey(key);
  const create = async (dialog: RunningDialog) => {
    const found = await findModel(kind, key);
    // After a failed lookup nobody knows whether the key is free, so nothing is added.
    if (!found.ok || dialog.signal.aborted) return dialog.stay();
    if (found.data) return dialog.stay(() => setTakenKey(key));
    return onAdd(key, name.trim(), dialog);
  };
  return (
    <DialogFrame
      open
      width="small"
      title={`Create ${kind.names.one}`}
      onClose={onClose}
      main={{ label: "Create", run: create, disabled: name.trim() === "" || problem !== undefined }}
    >
      <FieldGrid columns={1}>
        <StackedField label="Name" required>
          {(field) => <TextInput {...field} autoFocus value={name} onChange={setName} />}
        </StackedField>
        <StackedField
          label="Key"
          required
          error={key || name ? problem : undefined}
          hint="Used to start instances."
        >
          {(field) => <TextInput {...field} code value={key} onChange={setTypedKey} />}
        </StackedField>
      </FieldGrid>
    </DialogFrame>
  );
}
