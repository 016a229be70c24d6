import { styled } from "@mui/material";
import { useMemo } from "react";
import { readText } from "#base/json";
import { readVariables, VariableTable } from "#content/variables";
import { JsonViewer } from "#shell/json";
import { maskTokens } from "#shell/net";
import { tokens } from "#shell/theme";
import { ProgressWithLabel } from "#shell/widgets";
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
  const { execution, inputs, result, runAction, timerRun, hidesFailure } = useMemo(
    () => maskTokens(step),
    [step],
  );
  if (execution === "pending") return <p className="hint">This step hasn't run yet.</p>;
  const variables = readVariables(result.variables);
  const isValues = runAction === "output" && variables.length > 0;
  return (
    <>
      {execution === "error" && (
        <Reason role="alert">
          <strong>{readText(result.error)}</strong>
          <div>{readText(result.detail)}</div>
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
      {Object.keys(result).length > 0 && (
        <section aria-label="Result">
          <h3>Result</h3>
          {variables.length > 0 && <VariableTable variables={variables} />}
          {!isValues && <JsonViewer jsonValue={result} />}
        </section>
      )}
    </>
  );
}
