import { FormHelperText, styled } from "@mui/material";
import { useId, useState } from "react";
import { readRecord } from "#base/json";
import { defineWorkflowModeler } from "#modelers/workflow";
import { findModel } from "#perspectives/process/models";
import { DialogFrame, TextInput } from "#shell/widgets";
import { openModel } from "./open-model.ts";
import { checkKey, keyFor } from "./process-key.ts";
import { processKind } from "./process-kind.ts";

const Fields = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 12,
  "& label": { ...theme.typography.caption, display: "block", color: theme.vars.palette.soft },
}));

/** Gives a new process its name and key, and opens it. */
export default function NewModelDialog({ onClose }: { onClose(): void }) {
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
    const found = await findModel(processKind, key);
    if (!found.ok) return;
    if (found.data) return setTakenKey(key);
    openModel(await newProcess(key, name.trim()), {
      deploymentSpace: "TENANT",
      sourceType: null,
      version: null,
    });
    onClose();
  };
  return (
    <DialogFrame
      open
      width="small"
      title="Add process model"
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

/** The modeler supplies the default model. */
async function newProcess(key: string, name: string) {
  await defineWorkflowModeler();
  const { getDefaultWFJson } = globalThis as unknown as {
    getDefaultWFJson(key: string, name: string, namespace: string): string;
  };
  const model = readRecord(JSON.parse(getDefaultWFJson(key, name, "")));
  return { ...model, properties: { ...readRecord(model.properties), documentation: "" } };
}
