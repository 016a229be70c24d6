/*
 * Collects new variables in editable rows and hands them to the caller's `send` once they are
 * complete. The rows live in this dialog's state: `VariableRows` replaces them on a change, and
 * the main button converts them with `toWorkflowVariables`.
 */
import { useState } from "react";
import { toWorkflowVariables, type WorkflowVariable } from "#content/variables";
import { DialogFrame, type Ending, newTypedValue, type RunningDialog, type TypedValue } from "#shell/widgets";
import { areComplete, VariableRows } from "./variable-rows.tsx";

interface AddVariablesDialogProps {
  instanceObj: { id: string };
  title?: string;
  send(variables: WorkflowVariable[], dialog: RunningDialog): Promise<Ending>;
  /** Closes the dialog; true after the variables were taken. */
  onExecuteSuccess(added: boolean): void;
}

/** Asks for new variables. */
export function AddVariablesDialog({
  instanceObj: { id },
  title = `Add variables for instance id: ${id}`,
  send,
  onExecuteSuccess,
}: AddVariablesDialogProps) {
  const [rows, setRows] = useState<TypedValue[]>([newTypedValue("string")]);
  const inject = (dialog: RunningDialog) => send(toWorkflowVariables(rows), dialog);
  // An empty list needs its own check below, because `areComplete` is true for no rows at all.
  return (
    <DialogFrame
      open
      title={title}
      onClose={onExecuteSuccess}
      main={{ label: "Inject", run: inject, disabled: rows.length === 0 || !areComplete(rows) }}
    >
      <div className="exec-instance">
        <VariableRows rows={rows} onChange={setRows} />
      </div>
    </DialogFrame>
  );
}
