import { FormHelperText, styled } from "@mui/material";
import { useId, useState } from "react";
import { DialogFrame, TextInput } from "#shell/widgets";
import { checkKey, keyFor } from "./model-key.ts";
import type { ModelKind } from "./model-kind.ts";
import { findModel } from "./model-requests.ts";

const Fields = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 12,
  "& label": { ...theme.typography.caption, display: "block", color: theme.vars.palette.soft },
}));

interface NewModelDialogProps {
  kind: ModelKind;
  onAdd(key: string, name: string): Promise<void>;
  onClose(): void;
}

/** Gives a new model its name and a free key. */
export default function NewModelDialog({ kind, onAdd, onClose }: NewModelDialogProps) {
  const id = useId();
  const [name, setName] = useState("");
  const [typedKey, setTypedKey] = useState<string>();
  const [takenKey, setTakenKey] = useState<string>();
  const key = typedKey ?? keyFor(name);
  const problem =
    key === takenKey
      ? `A model with the key ${key} exists. Open that one, or choose another key.`
      : checkKey(key);
  const isWrong = problem !== undefined && key !== "";
  const create = async () => {
    const found = await findModel(kind, key);
    if (!found.ok) return;
    if (found.data) return setTakenKey(key);
    await onAdd(key, name.trim());
    onClose();
  };
  return (
    <DialogFrame
      open
      width="small"
      title={`Add ${kind.names.one}`}
      onClose={onClose}
      main={{ label: "Add", run: create, disabled: name.trim() === "" || problem !== undefined }}
    >
      <Fields>
        <div>
          <label htmlFor={`${id}name`}>Name</label>
          <TextInput id={`${id}name`} autoFocus value={name} onChange={setName} />
        </div>
        <div>
          <label htmlFor={`${id}key`}>Key</label>
          <TextInput
            id={`${id}key`}
            code
            value={key}
            onChange={setTypedKey}
            error={isWrong}
            aria-describedby={`${id}note`}
          />
          <FormHelperText id={`${id}note`} error={isWrong} role={isWrong ? "alert" : undefined}>
            {isWrong ? problem : "Used to start instances."}
          </FormHelperText>
        </div>
      </Fields>
    </DialogFrame>
  );
}
