import { useState } from "react";
import { DialogFrame, FieldGrid, StackedField, TextInput } from "#shell/widgets";
import { checkKey, keyFor } from "./model-key.ts";
import type { ModelKind } from "./model-kind.ts";
import { findModel } from "./model-requests.ts";

interface NewModelDialogProps {
  kind: ModelKind;
  /** Adds nothing once the signal has aborted, since another model may be open by then. */
  onAdd(key: string, name: string, signal: AbortSignal): Promise<void>;
  onClose(): void;
}

/** Gives a new model its name and a free key. */
export default function NewModelDialog({ kind, onAdd, onClose }: NewModelDialogProps) {
  const [name, setName] = useState("");
  const [typedKey, setTypedKey] = useState<string>();
  const [takenKey, setTakenKey] = useState<string>();
  const key = typedKey ?? keyFor(name);
  const problem =
    key === takenKey
      ? `A model with the key ${key} exists. Open that one, or choose another key.`
      : checkKey(key);
  const create = async (signal: AbortSignal) => {
    const found = await findModel(kind, key);
    if (!found.ok) return;
    if (found.data) return setTakenKey(key);
    await onAdd(key, name.trim(), signal);
    onClose();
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
