import { dataOr, failure, type Result } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import { scriptModel } from "#perspectives/process/debugger/run";
import { deleteVersions, findStoredModel } from "#perspectives/process/models";
import {
  deployWorkflowModel,
  type ProcessInstance,
  processFamily,
  readFailedJobs,
  startInstanceById,
} from "#perspectives/process/services";
import { notify } from "#shell/context";
import { isUnconfirmed } from "#shell/net";
import { processKind } from "./process-kind.ts";

const scriptKey = "script-test";

/** Runs a script in a temporary process and returns the instance with its variables. */
export async function runScript(
  script: string,
  variables: readonly WorkflowVariable[],
): Promise<Result<ProcessInstance>> {
  const model = scriptModel(scriptKey, "Script test", script);
  const deployed = await deployWorkflowModel(model, false);
  if (!deployed.ok) {
    const stored = isUnconfirmed(deployed) && dataOr(await findStoredModel(processKind, model), null);
    if (stored) await removeModel(stored);
    return deployed;
  }
  const { id, processDefinitionId } = deployed.data;
  const started = await startInstanceById(processDefinitionId, variables, undefined, false);
  const [job] = started.ok ? dataOr(await readFailedJobs(processFamily, started.data.id), []) : [];
  await removeModel(id);
  return job ? failure(job.exceptionMessage) : started;
}

async function removeModel(id: string): Promise<void> {
  const [problem] = (await deleteVersions(processKind, scriptKey, [id])).problems;
  if (problem) notify("warning", `The temporary model "Script test" may be left in the list.|${problem}`);
}
