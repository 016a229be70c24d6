/*
 * Executes decisions, deploys new tables and shows validation issues. Failures take two ways out:
 * an execution resolves to a result that the caller has to inspect, whereas creating a table
 * throws an error whose message can be shown as it is. Creating checks the configuration and the
 * key before it deploys anything.
 */
import { type JsonRecord, readNumber, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { readVariables, type WorkflowVariable } from "#content/variables";
import { getDefaultDecisionModel } from "#modelers/decision";
import { deployModel, findModel, importTarget } from "#perspectives/process/models";
import { appContext, notify } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";
import { decisionKind, decisionList } from "./decision-kind.ts";

/**
 * Joins all issues into one notification. A problem "Gap" with the description "No output" and
 * rule number 2 gives "Validation errors:|Gap (No output) - at rule number 2"; without a rule
 * number the line ends after the bracket.
 */
export function showIssues(issues: readonly object[]): void {
  const lines = issues.map(readRecord).map(({ problem, problemDescription, ruleNumber }) => {
    // Compared with null instead of tested for truth, so that a rule number of 0 would still be
    // named.
    const rule = readNumber(ruleNumber) === null ? "" : ` - at rule number ${ruleNumber}`;
    return `${readText(problem)} (${readText(problemDescription)})${rule}`;
  });
  notify("error", ["Validation errors:", ...lines].join("|"));
}

interface Execution {
  decisionKey: string;
  inputVariables: WorkflowVariable[];
  isDRD: boolean;
}

/** The caller reports a failure. */
export const executeDecision = (data: Execution): Promise<Result<WorkflowVariable[]>> =>
  request(
    serviceRequest("post", "/decision/v1/execute", { data, isAction: true }),
    expectJson(({ resultVariables }) => readVariables(resultVariables)),
    { quiet: true },
  );

/** Deploys an empty table under a free key. Rejects with a message for the user. */
export async function createDecisionTable({
  name,
  key,
  description,
}: Record<"name" | "key" | "description", string>): Promise<JsonRecord> {
  if (appContext().config.process.allow_decision_model_save === false) {
    throw new Error("Creating decisions is switched off in the app's configuration.");
  }
  // A failed lookup stops the creation too, since it leaves open whether the key is free.
  const taken = await findModel(decisionKind, key, true);
  if (!taken.ok) throw new Error(taken.reason);
  if (taken.data) throw new Error(`${taken.data.name} already has the key ${key}. Choose another key.`);
  // The spreads and maps below build new objects, so the default model itself isn't changed.
  const table = getDefaultDecisionModel();
  const stored = await deployModel(decisionKind, decisionList, importTarget, {
    ...table,
    name,
    key,
    description,
    // The service deploys only complete tables.
    hitIndicator: "FIRST",
    inputExpressions: table.inputExpressions.map((input) => ({
      ...input,
      label: "Input",
      variableId: "input",
    })),
    outputExpressions: table.outputExpressions.map((output) => ({
      ...output,
      label: "Output",
      variableId: "output",
    })),
  });
  if (!stored.ok) throw new Error(stored.reason);
  return { id: stored.data, name, key };
}
