/*
 * Lets a developer try out a decision with values of their own. The dialog reads the stored model
 * and derives input rows from it; edits go into local state, and the main button sends the current
 * rows to the service. A result is kept together with the rows that produced it, so it shows just
 * as long as those rows are on screen.
 */
import { Alert, FormHelperText, styled } from "@mui/material";
import { useState } from "react";
import { mapResult, type Result } from "#base/result";
import { VariableTable, type WorkflowVariable } from "#content/variables";
import { type ModelVersion, readModel } from "#perspectives/process/models";
import { areComplete, VariableRows } from "#perspectives/process/variables";
import { DialogFrame, LoadStatus, type RunningDialog, type TypedValue, useLoad } from "#shell/widgets";
import { decisionKind, isDiagram } from "./decision-kind.ts";
import { executeDecision } from "./decision-requests.ts";
import { loadInputRows, toInputVariables, withDecimals, withSharedValues } from "./test-inputs.ts";

const Outcome = styled("section")(({ theme }) => ({
  "& h3": { ...theme.typography.caption, margin: "16px 0 4px", color: theme.vars.palette.soft },
  "& p": { margin: "4px 0 0", color: theme.vars.palette.soft },
}));

interface TestDialogProps {
  decision: ModelVersion;
  onClose(): void;
}

/** Executes the latest version of a decision with inputs that the developer enters. */
export default function TestDialog({ decision: { id, key, name }, onClose }: TestDialogProps) {
  // The model stays beside its rows because a run needs it again, for the decision key and to tell
  // a diagram from a table. A failure of either read ends up in the load status.
  const load = useLoad(id, async () => {
    const model = await readModel(decisionKind, id, { quiet: true });
    return model.ok
      ? mapResult(await loadInputRows(model.data), (rows) => ({ rows, model: model.data }))
      : model;
  });
  const inputs = load.data?.rows;
  const [edited, setRows] = useState<TypedValue[]>();
  // Until the first edit the loaded rows stand in, so they need no copying into state.
  const rows = edited ?? inputs ?? [];
  // The rows are compared by identity when the result is drawn. An edit makes a new array, so the
  // old result disappears, and so does one that arrives after an edit made during the run.
  const [run, setRun] = useState<{ rows: TypedValue[]; result: Result<WorkflowVariable[]> }>();
  const execute = async (dialog: RunningDialog) => {
    if (!load.data) return dialog.stay();
    const { model } = load.data;
    // Without this, a second run with unchanged rows would show the previous result while it
    // waits.
    setRun(undefined);
    const result = await executeDecision({
      decisionKey: decisionKind.keyOf(model) || key,
      inputVariables: toInputVariables(rows),
      isDRD: isDiagram(model),
    });
    return dialog.stay(() => setRun({ rows, result }));
  };
  return (
    <DialogFrame
      open
      title={`Test ${name}`}
      hasEntries={false}
      closeLabel="Close"
      onClose={onClose}
      main={{ label: "Test", run: execute, disabled: !inputs || !areComplete(rows) }}
    >
      <LoadStatus load={load} name="inputs" skeleton />
      {inputs && (
        <VariableRows rows={rows} onChange={(next) => setRows(withDecimals(withSharedValues(next, rows)))} />
      )}
      {load.data && isDiagram(load.data.model) && (
        <FormHelperText>
          These are the inputs of the first decisions. Add those that only others need.
        </FormHelperText>
      )}
      {inputs?.some(({ type }) => type === "collection" || type === "json") && (
        <FormHelperText>Enter a list in this form: ["motor","home"].</FormHelperText>
      )}
      <Outcome aria-label="Result" aria-live="polite">
        {run?.rows === rows && <TestResult result={run.result} />}
      </Outcome>
    </DialogFrame>
  );
}

/**
 * False, 0 and an empty text count as values; null and an empty list don't.
 */
const isEmpty = ({ value }: WorkflowVariable): boolean =>
  value === null || (Array.isArray(value) && !value.length);

/** The hits of an output show without a further click. */
const unfolded = (variable: WorkflowVariable): WorkflowVariable =>
  Array.isArray(variable.value)
    ? { ...variable, type: "list", value: JSON.stringify(variable.value) }
    : variable;

/** Below many inputs, the result would come unseen. */
const reveal = (result: HTMLElement | null) => result?.scrollIntoView({ block: "nearest" });

/**
 * React calls the ref on mounting, and with null on unmounting, because the function stays the
 * same between renders. Each run clears the result first, so its new result scrolls into view
 * again.
 */
function TestResult({ result }: { result: Result<WorkflowVariable[]> }) {
  return (
    <div ref={reveal}>
      <h3>Result</h3>
      {result.ok ? (
        <VariableTable variables={result.data.map(unfolded)} />
      ) : (
        <Alert severity="error">{result.reason}</Alert>
      )}
      {result.ok && result.data.every(isEmpty) && <p>No rule gave a value for these inputs.</p>}
    </div>
  );
}
