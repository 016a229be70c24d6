/*
 * Shows the outcome of a step's last run: the failure, the progress of a transfer, the inputs and
 * the result. The whole step is masked first, and everything below reads the masked copy only. A
 * pending step gets a single hint instead.
 */
import { styled } from "@mui/material";
import { useMemo } from "react";
import { isRecord, readRecord, readText } from "#base/json";
import { readVariables, VariableTable } from "#content/variables";
import { JsonViewer } from "#shell/json";
import { maskTokens } from "#shell/net";
import { tokens } from "#shell/theme";
import { ProgressWithLabel, TextView } from "#shell/widgets";
import type { RunnerState } from "./runner.ts";
import type { AutomationStep } from "./steps.ts";

const Reason = styled("div")(({ theme }) => ({
  padding: "8px 12px",
  borderRadius: tokens.radius.control,
  background: theme.vars.palette.failedSoft,
  overflowWrap: "anywhere",
  userSelect: "text",
  "& strong": { color: theme.vars.palette.failed },
}));

/** What a step was given and what it has returned. */
export function StepResultView({ step, transfer }: { step: AutomationStep } & Pick<RunnerState, "transfer">) {
  // Masking is repeated only when `step` is another object, so a step has to be replaced, not
  // changed in place, for its new result to appear.
  const { execution, inputs, result, runAction, timerRun, hidesFailure } = useMemo(
    () => maskTokens(step),
    [step],
  );
  // This return has to stay below `useMemo`, since React needs the same hooks in the same order on
  // every render.
  if (execution === "pending") return <p className="hint">This step hasn't run yet.</p>;
  const { variables: returned, error, detail } = readRecord(result);
  const variables = readVariables(returned);
  // Only an empty string and a record without keys count as no result. A failure leaves a record
  // with `error`, so its result section is shown as well.
  const hasResult = result !== "" && !(isRecord(result) && Object.keys(result).length === 0);
  // An output step that returned variables shows just their table: the inputs and the raw result
  // are left out.
  const isValues = runAction === "output" && variables.length > 0;
  // The runner has one `transfer` for all steps, so the bar is tied to the step that runs and
  // doesn't appear on another one that is selected meanwhile.
  return (
    <>
      {execution === "error" && (
        <Reason role="alert">
          <strong>{readText(error)}</strong>
          <div>{readText(detail)}</div>
        </Reason>
      )}
      {timerRun >= 0 && hidesFailure && (
        <p className="hint">
          You may not list failed jobs. If the instance has one, this step waits until you stop it.
        </p>
      )}
      {execution === "running" && transfer && (
        <ProgressWithLabel
          value={transfer.percent}
          caption={transfer.kind === "upload" ? "Uploading" : "Downloading"}
        />
      )}
      {inputs.length > 0 && !isValues && (
        <section aria-label="Input">
          <h3>Input</h3>
          <VariableTable variables={readVariables(inputs)} />
        </section>
      )}
      {hasResult && (
        <section aria-label="Result">
          <h3>Result</h3>
          {variables.length > 0 && <VariableTable variables={variables} />}
          {!isValues &&
            (typeof result === "string" ? <TextView text={result} /> : <JsonViewer jsonValue={result} />)}
        </section>
      )}
    </>
  );
}
