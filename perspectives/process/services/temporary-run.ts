import { type JsonRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { type ApiResult, expectJson, request, serviceRequest } from "#shell/net";
import { type ProcessInstance, readInstance } from "./instance.ts";
import { toRuntimeModelJson } from "./runtime-model.ts";
import type { WorkflowVariable } from "./variable.ts";

/*
 * Models that are deployed for a single test run. The caller deletes them afterwards.
 */

export interface DeployedModel {
  id: string;
  processDefinitionId: string;
  key: string;
}

export function deployWorkflowModel(model: JsonRecord): Promise<ApiResult<DeployedModel>> {
  const data = { modelType: "json", modelContent: toRuntimeModelJson(model) };
  const deploy = serviceRequest("post", "/workflow/v1/runtime/models", { data, isAction: true });
  return request(deploy, expectJson(readDeployedModel, 201), { quiet: true });
}

function readDeployedModel({ id, processDefinitionId, key }: JsonRecord): DeployedModel | null {
  if (readText(id) === "") return null;
  return { id: readText(id), processDefinitionId: readText(processDefinitionId), key: readText(key) };
}

/** Starts an instance of one deployed version, even if its key has newer ones. */
export function startInstanceById(
  processDefinitionId: string,
  variables: readonly WorkflowVariable[],
): Promise<Result<ProcessInstance>> {
  const plain = variables.map((variable) => ({ ...variable, encryption: false }));
  const data = { processDefinitionId, name: "temp", variables: plain };
  const start = serviceRequest("post", "/workflow/v1/process-instances", { data, isAction: true });
  return request(start, expectJson(readInstance, 201), { quiet: true });
}
