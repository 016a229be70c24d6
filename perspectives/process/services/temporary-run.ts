import { type JsonRecord, readRecord, readText } from "#base/json";
import { type Result, success } from "#base/result";
import { unencrypted, type WorkflowVariable } from "#content/variables";
import { readAll } from "#content/workflow";
import { type ApiResult, expectJson, request, serviceRequest } from "#shell/net";
import { type ProcessInstance, readInstance } from "./instance.ts";
import { toRuntimeModelJson } from "./runtime-model.ts";

/*
 * Models that are deployed for a single test run. The caller deletes them afterwards.
 */

export interface DeployedModel {
  id: string;
  processDefinitionId: string;
  key: string;
}

export function deployWorkflowModel(model: JsonRecord, isAction = true): Promise<ApiResult<DeployedModel>> {
  const data = { modelType: "json", modelContent: toRuntimeModelJson(model) };
  const deploy = serviceRequest("post", "/workflow/v1/runtime/models", { data, isAction });
  return request(deploy, expectJson(readDeployedModel, 201), { quiet: true });
}

function readDeployedModel({ id, processDefinitionId, key }: JsonRecord): DeployedModel | null {
  if (readText(id) === "") return null;
  return { id: readText(id), processDefinitionId: readText(processDefinitionId), key: readText(key) };
}

/**
 * Starts an instance of one deployed version, even if its key has newer ones.
 *
 * @param token starts it in the name of somebody else
 */
export function startInstanceById(
  processDefinitionId: string,
  variables: readonly WorkflowVariable[],
  token?: string,
  isAction = true,
): Promise<Result<ProcessInstance>> {
  const data = { processDefinitionId, name: "temp", variables: variables.map(unencrypted) };
  const headers = token ? { Authorization: `Bearer ${token}` } : undefined;
  const start = serviceRequest("post", "/workflow/v1/process-instances", {
    data,
    headers,
    isAction,
    exactNumbers: true,
  });
  return request(start, expectJson(readInstance, 201), { quiet: true });
}

/** Runs `operation` on each model whose key starts with `prefix`, one after the other, and counts them. The caller reports a failure. */
export async function sweepModelsByKeyPrefix(
  prefix: string,
  operation: (modelId: string) => Promise<unknown>,
): Promise<Result<number>> {
  const path = `/workflow/v1/runtime/models?latestVersion=false&offset=0&count=100&keyLike=${encodeURIComponent(prefix)}%25`;
  const ids = await readAll(path, "models", (model) => readText(readRecord(model).id) || null, {
    quiet: true,
  });
  if (!ids.ok) return ids;
  for (const id of ids.data) await operation(id);
  return success(ids.data.length);
}
