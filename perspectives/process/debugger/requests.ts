/*
 * Supplies the requests that a debug run needs as one object of functions, so the run itself knows
 * no paths. Each of them is wrapped by the same guard, which checks the tenant before anything is
 * sent. The two lookups share a helper that filters a list by one field.
 */
import { readRecord, readText } from "#base/json";
import { failure, mapResult } from "#base/result";
import { readAll } from "#content/workflow";
import type { DebugRequests } from "#perspectives/process/debugger/run";
import {
  deployWorkflowModel,
  getFailedAsyncJobs,
  getHistoricInstance,
  processFamily,
  startInstanceById,
} from "#perspectives/process/services";
import { expectStatus, request, serviceRequest } from "#shell/net";

const models = "/workflow/v1/runtime/models";

export const deleteModel = (id: string) =>
  request(serviceRequest("delete", `${models}/${encodeURIComponent(id)}`), expectStatus(), {
    quiet: true,
  });

/** The requests of a debug run. Once `isHere` is false they fail, so that none goes to another tenant. */
export function debugRequests(isHere: () => boolean): DebugRequests {
  // `isHere` is asked at each call, not once when the object is built, so a run that outlives a
  // change of tenant fails at its next request. The refusal is returned as a failure, not thrown.
  // A request already under way isn't recalled.
  const guard =
    <Values extends unknown[], Answer>(send: (...values: Values) => Promise<Answer>) =>
    async (...values: Values) =>
      isHere() ? send(...values) : failure("The debug run belongs to another tenant.");
  return {
    deployWorkflowModel: guard(deployWorkflowModel),
    startInstanceById: guard(startInstanceById),
    getHistoricInstance: guard((id: string) => getHistoricInstance(processFamily, id)),
    readFailedJobs: guard((id: string) => getFailedAsyncJobs(processFamily, id)),
    deleteModel: guard(deleteModel),
    findModel: guard((key: string) => findId(models, "models", "key", key)),
    findInstance: guard((id: string) =>
      findId(
        "/workflow-history/v1/historic-process-instances",
        "historic-process-instances",
        "processDefinitionId",
        id,
      ),
    ),
  };
}

/** The id of the row of a list whose field has the value, or null. */
async function findId(path: string, listName: string, field: string, value: string) {
  const query = `offset=0&count=10&${field}=${encodeURIComponent(value)}`;
  const found = await readAll(`${path}?${query}`, listName, readRecord, { quiet: true });
  // The rows are compared with the value once more, so a row that the filter let through by a
  // looser match doesn't count.
  return mapResult(found, (rows) => readText(rows.find((row) => row[field] === value)?.id) || null);
}
