import { deleteVersions } from "#perspectives/process/models";
import {
  deployWorkflowModel,
  type Outcome,
  type ProcessInstance,
  readFailedJobs,
  startInstanceById,
  type WorkflowVariable,
} from "#perspectives/process/services";
import { processKind } from "./process-kind.ts";
import { scriptModel } from "./script-model.ts";

/** Runs a script in a process of its own, and gives the instance with the variables that it leaves. */
export async function runScript(
  script: string,
  variables: readonly WorkflowVariable[],
): Promise<Outcome<ProcessInstance>> {
  const deployed = await deployWorkflowModel(scriptModel("script-test", "Script test", script));
  if (deployed.problem !== undefined) return deployed;
  const { id, processDefinitionId } = deployed.value;
  const started = await startInstanceById(processDefinitionId, variables);
  const failed = started.problem === undefined ? await readFailedJobs(started.value.id) : [];
  await deleteVersions(processKind, [id]);
  const [job] = failed ?? [];
  return job ? { problem: job.exceptionMessage } : started;
}
