import { dataOr, failure, type Result } from "#base/result";
import { deleteVersions } from "#perspectives/process/models";
import {
  deployWorkflowModel,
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
): Promise<Result<ProcessInstance>> {
  const deployed = await deployWorkflowModel(scriptModel("script-test", "Script test", script));
  if (!deployed.ok) return deployed;
  const { id, processDefinitionId } = deployed.data;
  const started = await startInstanceById(processDefinitionId, variables);
  const [job] = started.ok ? dataOr(await readFailedJobs(started.data.id), []) : [];
  await deleteVersions(processKind, [id]);
  return job ? failure(job.exceptionMessage) : started;
}
