import { type JsonRecord, readRecord, readText } from "#base/json";
import { request, serviceRequest } from "#shell/net";
import { type ProcessInstance, readInstance } from "./instance.ts";
import { type Outcome, problemOf } from "./outcome.ts";
import { toRuntimeModelJson } from "./runtime-model.ts";
import type { WorkflowVariable } from "./variable.ts";

/*
 * Models that are deployed for one run alone, to see what a part of a process does. Whoever deploys one deletes it.
 */

export interface DeployedModel {
  id: string;
  processDefinitionId: string;
  key: string;
}

export async function deployWorkflowModel(model: JsonRecord): Promise<Outcome<DeployedModel>> {
  const data = { modelType: "json", modelContent: toRuntimeModelJson(model) };
  const deploy = serviceRequest("post", "/workflow/v1/runtime/models", { data, isAction: true });
  const answer = await request(deploy, { quiet: true });
  if (answer.status !== 201) return problemOf(answer);
  const { id, processDefinitionId, key } = readRecord(answer.data);
  return {
    value: { id: readText(id), processDefinitionId: readText(processDefinitionId), key: readText(key) },
  };
}

/** Starts an instance of one deployed model, whatever others have its key. */
export async function startInstanceById(
  processDefinitionId: string,
  variables: readonly WorkflowVariable[],
): Promise<Outcome<ProcessInstance>> {
  const plain = variables.map((variable) => ({ ...variable, encryption: false }));
  const data = { processDefinitionId, name: "temp", variables: plain };
  const start = serviceRequest("post", "/workflow/v1/process-instances", { data, isAction: true });
  const answer = await request(start, { quiet: true });
  const instance = answer.status === 201 ? readInstance(answer.data) : null;
  return instance ? { value: instance } : problemOf(answer);
}
