import { Button, styled } from "@mui/material";
import { useState } from "react";
import { toWorkflowVariables, VariableTable, type WorkflowVariable } from "#content/variables";
import type { ProcessInstance } from "#perspectives/process/services";
import { areComplete, VariableRows } from "#perspectives/process/variables";
import { CodeEditor } from "#shell/json";
import { tokens } from "#shell/theme";
import {
  DialogFrame,
  newTypedValue,
  type RunningDialog,
  type TypedValue,
  updateTypedValue,
} from "#shell/widgets";
import { runScript } from "./script-run.ts";

const Parts = styled("div")(({ theme }) => ({
  display: "grid",
  gap: "4px 24px",
  gridTemplateColumns: "minmax(0, 3fr) minmax(0, 2fr)",
  "& h3": { ...theme.typography.h3, margin: "8px 0 0" },
  "& .script": {
    height: 180,
    padding: "8px 0",
    overflow: "auto",
    border: `1px solid ${theme.vars.palette.edge}`,
    borderRadius: tokens.radius.control,
  },
  "& .script:focus-within": { borderColor: theme.vars.palette.here },
  "& .problem": { color: theme.vars.palette.failed, overflowWrap: "anywhere" },
  "& .none": { color: theme.vars.palette.faint },
}));

const toRow = ({ name, type, value }: WorkflowVariable): TypedValue => {
  const row = { ...newTypedValue(type), name };
  return updateTypedValue([row], 0, "value", value)[0] ?? row;
};

const noVariable: WorkflowVariable = {
  name: "NO VARIABLES RETURNED",
  type: "string",
  value: "--------",
  encryption: false,
  scope: "local",
};

/** Tries a script as a script task would run it. */
export default function TestRunDialog({ onClose }: { onClose(): void }) {
  const [script, setScript] = useState("");
  const [rows, setRows] = useState<TypedValue[]>([]);
  const [result, setResult] = useState<ProcessInstance>();
  const [problem, setProblem] = useState("");
  const run = async (dialog: RunningDialog) => {
    const answer = await runScript(script, toWorkflowVariables(rows));
    return dialog.stay(() => {
      setProblem(answer.ok ? "" : answer.reason);
      if (answer.ok) setResult(answer.data);
    });
  };
  /** A variable can be given only once, so a result replaces the row of its name. */
  const append = (variables: readonly WorkflowVariable[]) =>
    setRows([
      ...rows.filter((row) => variables.every(({ name }) => name !== row.name)),
      ...variables.map(toRow),
    ]);
  return (
    <DialogFrame
      open
      width="large"
      title="Debug script"
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Run", run, disabled: script.trim() === "" || !areComplete(rows) }}
    >
      <Parts>
        <div>
          <h3>Script</h3>
          <div className="script">
            <CodeEditor isJson={false} label="Script" value={script} onChange={setScript} />
          </div>
          <h3>Variables before</h3>
          <VariableRows rows={rows} onChange={setRows} />
        </div>
        <div aria-live="polite">
          <h3>Variables after</h3>
          {problem && (
            <p className="problem" role="alert">
              ERROR: {problem}
            </p>
          )}
          {(result || !problem) && <ScriptResult result={result} onUse={(variable) => append([variable])} />}
          {result && result.variables.length > 0 && (
            <Button variant="text" onClick={() => append(result.variables)}>
              Use all in the next run
            </Button>
          )}
        </div>
      </Parts>
    </DialogFrame>
  );
}

interface ScriptResultProps {
  /** That of the last run that has succeeded. */
  result: ProcessInstance | undefined;
  /** Gives the next run a variable of this one. */
  onUse(variable: WorkflowVariable): void;
}

function ScriptResult({ result, onUse }: ScriptResultProps) {
  if (!result) return <p className="none">Run the script to see its variables.</p>;
  const { id, variables } = result;
  return (
    <>
      <p className="none">Instance {id}</p>
      {variables.length > 0 ? (
        <VariableTable variables={variables} onUse={onUse} />
      ) : (
        <VariableTable variables={[noVariable]} />
      )}
    </>
  );
}
