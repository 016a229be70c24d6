import { readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { readAll, readRows } from "#content/workflow";
import { expectJson, request, serviceRequest } from "#shell/net";
import { historicInstancesPath, processFamily, type ServiceFamily } from "./family.ts";
import { type HistoricInstance, readHistoricInstance } from "./history.ts";
import { type ProcessInstance, readHistoricActivity, readHistoricTask, readInstance } from "./instance.ts";

const history = processFamily.history.root;

export const historicPathOf = (family: ServiceFamily, id: string): string =>
  `${historicInstancesPath(family)}/${encodeURIComponent(id)}`;

/** An instance with its variables, whether it runs or has ended. The caller reports a failure. */
export const getHistoricInstance = (
  family: ServiceFamily,
  id: string,
  isAction = false,
): Promise<Result<ProcessInstance>> =>
  requestHistoricInstance(family, id, (value) => readInstance(value, id), { isAction });

function requestHistoricInstance<Instance>(
  family: ServiceFamily,
  id: string,
  read: (value: unknown) => Instance | null,
  options: { signal?: AbortSignal; isAction?: boolean },
) {
  // The history of cases has no address for a single instance.
  const isListed = family.wfService === "case";
  const path = isListed
    ? `${historicInstancesPath(family)}?caseInstanceId=${encodeURIComponent(id)}&includeCaseVariables=true&includeCaseComments=true`
    : `${historicPathOf(family, id)}?includeProcessVariables=true`;
  return request(
    serviceRequest("get", path, { ...options, exactNumbers: true }),
    expectJson(
      (body) => (isListed ? (readRows(body, family.history.instances, read)[0] ?? null) : read(body)),
      200,
    ),
    { quiet: true },
  );
}

/** All that the history knows of an instance. The caller reports a failure. */
export async function readHistoricDetails(
  family: ServiceFamily,
  id: string,
  options: { signal?: AbortSignal; isAction?: boolean } = {},
): Promise<Result<HistoricInstance>> {
  const read = (value: unknown) => readHistoricInstance(family, value, id);
  const answer = await requestHistoricInstance(family, id, read, options);
  if (answer.ok) return success(answer.data);
  const exception = readText(readRecord(answer.data).exception);
  return failure(exception || `Could not fetch historic instance details (${answer.status})`);
}

/** The activities of an instance, the newest first. The caller reports a failure. */
export const getHistoricActivities = (id: string, isAction = false) =>
  readAll(
    `${history}/historic-activity-instances?offset=0&count=1000&sort=startTime&order=desc&processInstanceId=${encodeURIComponent(id)}`,
    "historic-activity-instances",
    readHistoricActivity,
    { isAction, quiet: true },
  );

/** The ten newest user tasks of an instance. The caller reports a failure. No screen calls it. */
export const getHistoricTasks = (id: string, isAction = false) =>
  readAll(
    `${history}/historic-task-instances?offset=0&count=10&sort=startTime&order=desc&processInstanceId=${encodeURIComponent(id)}&includeProcessVariables=true&includeUserIds=true&includeTaskLocalVariables=true&includeTaskAssignments=true`,
    "historic-task-instances",
    readHistoricTask,
    { isAction, quiet: true },
  );

/** How many user tasks of an instance have ended. */
export const countEndedTasks = async (id: string): Promise<Result<number>> =>
  mapResult(
    await readAll(
      `${history}/historic-task-instances?offset=0&count=1000&processInstanceId=${encodeURIComponent(id)}`,
      "historic-task-instances",
      readHistoricTask,
    ),
    (tasks) => tasks.filter(({ endTime }) => endTime !== "").length,
  );

/** The activities of one execution, the oldest first, or the record of one plan item. */
export function readExecutionActivities(family: ServiceFamily, executionId: string) {
  const isCase = family.wfService === "case";
  const [listName, parameter] = isCase
    ? ["historic-plan-item-instances", "planItemInstanceId"]
    : ["historic-activity-instances", "executionId"];
  return readAll(
    `${family.history.root}/${listName}?offset=0&count=1000&includeUserIds=false&includeGroupIds=false&sort=startTime&order=asc&${parameter}=${encodeURIComponent(executionId)}`,
    listName,
    readHistoricActivity,
    { isAction: isCase },
  );
}
