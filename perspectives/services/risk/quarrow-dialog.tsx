import { Alert, Box } from "@mui/material";
import { useState } from "react";
import { isRecord, readRecord } from "#base/json";
import { mapResult } from "#base/result";
import {
  loadProfiles,
  mineText,
  type QuarrowChoice,
  type QuarrowTask,
  quarrowActions,
  quarrowEndpoints,
  quarrowParameters,
  takesProfile,
} from "#perspectives/services/clients/risk";
import { JsonViewer } from "#shell/json";
import {
  BusyButton,
  Choice,
  FieldGrid,
  FigureInput,
  LoadedChoice,
  StackedField,
  TextView,
  useLoad,
} from "#shell/widgets";
import { AnalysisPanel, type AnalysisPanelProps, useAnalysis } from "./analysis-panel.tsx";
import { categoryLines, riskReport, type Thresholds } from "./risk-report.ts";
import { RiskReport } from "./risk-report-line.tsx";

interface Outcome {
  /** What gave the answer; the fields may have changed since. */
  task: QuarrowTask;
  answer: unknown;
}

/** Runs one action of the text-mining service on a document. */
export default function QuarrowDialog(props: AnalysisPanelProps) {
  const { object } = props;
  const analysis = useAnalysis(object);
  const [task, setTask] = useState<QuarrowTask>({ endpoint: "process", action: "risk-extraction" });
  const [outcome, setOutcome] = useState<Outcome>();

  const run = () =>
    analysis.analyze(
      (content, options) => mineText(content, object.name, task, options),
      (answer) => setOutcome({ task, answer }),
    );

  return (
    <AnalysisPanel
      {...props}
      title="Text mining"
      analysis={analysis}
      fields={<TaskFields task={task} onChange={(change) => setTask({ ...task, ...change })} />}
      buttons={
        <BusyButton variant="contained" color="primary" busy={analysis.isBusy} onClick={run}>
          Run
        </BusyButton>
      }
    >
      {outcome && outcome.task !== task && <p className="hint">This is the answer to an earlier choice.</p>}
      {outcome && <OutcomeView {...outcome} />}
    </AnalysisPanel>
  );
}

function TaskFields({ task, onChange }: { task: QuarrowTask; onChange(change: Partial<QuarrowTask>): void }) {
  const { endpoint, action, parameter = "pii", profile = "" } = task;
  const parameters = quarrowParameters(action);
  const actions = [...quarrowActions(endpoint, "panel"), { name: "", label: "The service's default" }];
  const profiles = useLoad("profiles", async (signal) =>
    mapResult(await loadProfiles(signal), (all) =>
      all.map(({ name, desc }) => ({ val: name, label: desc ? `${name}: ${desc}` : name })),
    ),
  );
  const choice = (label: string, value: string, choices: QuarrowChoice[], choose: (name: string) => void) => (
    <StackedField label={label}>
      {(field) => (
        <Choice
          {...field}
          value={value}
          choices={choices.map(({ name, label }) => ({ val: name, label }))}
          onChange={choose}
        />
      )}
    </StackedField>
  );
  return (
    <FieldGrid columns={2}>
      {choice("Endpoint", endpoint, quarrowEndpoints, (name) =>
        onChange({ endpoint: name, action: quarrowActions(name, "panel")[0]?.name ?? "" }),
      )}
      {choice("Action", action, actions, (name) => onChange({ action: name }))}
      {takesProfile(endpoint) && (
        <StackedField label="Profile">
          {(field) => (
            <LoadedChoice
              {...field}
              load={profiles}
              placeholder="The service's default"
              value={profile}
              onChange={(name) => onChange({ profile: name })}
            />
          )}
        </StackedField>
      )}
      {parameters.length > 0 &&
        choice("Parameter", parameter, parameters, (name) => onChange({ parameter: name }))}
    </FieldGrid>
  );
}

const thresholdFields = [
  ["medium", "Medium risk from"],
  ["high", "High risk from"],
] as const;

function OutcomeView({ task: { endpoint }, answer }: Outcome) {
  const [percent, setPercent] = useState<Partial<Thresholds>>({ medium: 40, high: 70 });
  if (answer === "" || (isRecord(answer) && Object.keys(answer).length === 0))
    return <Alert severity="warning">The service's answer is empty.</Alert>;

  const thresholds = { medium: (percent.medium ?? 0) / 100, high: (percent.high ?? 0) / 100 };
  const findings = categoryLines(readRecord(answer), thresholds);
  const lines = endpoint === "process" && isRecord(answer) ? riskReport(answer, thresholds) : findings;
  const { result } = readRecord(answer);
  const text = typeof answer === "string" ? answer : readRecord(result).text;
  return (
    <>
      {lines.length > 0 && <RiskReport name="Risk report" lines={lines} />}
      {endpoint === "process" && isRecord(result) && findings.length === 0 && (
        <p className="hint">No findings.</p>
      )}
      {findings.length > 0 && (
        <FieldGrid columns={4}>
          {thresholdFields.map(([name, label]) => (
            <StackedField key={name} label={label}>
              {(field) => (
                <FigureInput
                  {...field}
                  hasDecimal
                  unit="%"
                  value={percent[name]}
                  onChange={(value) => setPercent({ ...percent, [name]: value })}
                />
              )}
            </StackedField>
          ))}
        </FieldGrid>
      )}
      <h2>Answer</h2>
      <Box component="section" aria-label="Answer">
        {typeof text === "string" && text ? <TextView text={text} /> : <JsonViewer jsonValue={answer} />}
      </Box>
    </>
  );
}
