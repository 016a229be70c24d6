import { Checkbox, FormControlLabel, styled } from "@mui/material";
import { useId, useState } from "react";
import {
  type InstanceStartRequest,
  startInstance,
  toWorkflowVariables,
} from "#perspectives/process/services";
import { areComplete, VariableRows } from "#perspectives/process/variables";
import { DialogFrame, TextInput, type TypedValue } from "#shell/widgets";

const Fields = styled("div")(({ theme }) => ({
  display: "grid",
  gap: 16,
  "& label.above": { ...theme.typography.caption, display: "block", color: theme.vars.palette.soft },
  "& .options": { display: "flex", gap: 16 },
}));

interface StartDialogProps {
  name: string;
  /** What is started. */
  definition: Pick<InstanceStartRequest, "processDefinitionKey" | "processDefinitionId">;
  variables: TypedValue[];
  onClose(): void;
}

/** Starts an instance of a process with a name and variables. */
export default function StartDialog({ name, definition, variables, onClose }: StartDialogProps) {
  const id = useId();
  const [instanceName, setInstanceName] = useState("");
  const [rows, setRows] = useState(variables);
  const [isAsync, setAsync] = useState(false);
  const [isDebugged, setDebugged] = useState(false);
  const start = async () => {
    const started = await startInstance({
      ...definition,
      name: instanceName,
      variables: toWorkflowVariables(rows),
      ...(isDebugged && { debugMode: true }),
      ...(isAsync && { async: true }),
    });
    if (started) onClose();
  };
  return (
    <DialogFrame
      open
      title={`Start ${name}`}
      onClose={onClose}
      main={{ label: "Start", run: start, disabled: !areComplete(rows) }}
    >
      <Fields>
        <div>
          <label className="above" htmlFor={id}>
            Instance name
          </label>
          <TextInput id={id} autoFocus value={instanceName} onChange={setInstanceName} />
        </div>
        <VariableRows rows={rows} onChange={setRows} />
        <div className="options">
          <FormControlLabel
            label="Don't wait for the instance"
            control={<Checkbox checked={isAsync} onChange={(_, checked) => setAsync(checked)} />}
          />
          <FormControlLabel
            label="Debug mode"
            control={<Checkbox checked={isDebugged} onChange={(_, checked) => setDebugged(checked)} />}
          />
        </div>
      </Fields>
    </DialogFrame>
  );
}
