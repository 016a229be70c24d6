import type { Result } from "#base/result";
import { expectJson, request, serviceRequest } from "#shell/net";
import { type ProcessInstance, readHistoricActivity, readHistoricTask, readInstance } from "./instance.ts";
import { readAll } from "./list-answer.ts";

const history = "/workflow-history/v1";

export const historicInstances = `${history}/historic-process-instances`;

export const historicPathOf = (id: string): string => `${historicInstances}/${encodeURIComponent(id)}`;

/** An instance with its variables, whether it runs or has ended. The caller reports a failure. */
export const getHistoricInstance = (id: string, isAction = false): Promise<Result<ProcessInstance>> =>
  request(
    serviceRequest("get", `${historicPathOf(id)}?includeProcessVariables=true`, { isAction }),
    expectJson(readInstance, 200),
    { quiet: true },
  );

/** The activities of an instance, the newest first. The caller reports a failure. */
export const getHistoricActivities = (id: string, isAction = false) =>
  readAll(
    `${history}/historic-activity-instances?offset=0&count=1000&sort=startTime&order=desc&processInstanceId=${encodeURIComponent(id)}`,
    "historic-activity-instances",
    readHistoricActivity,
    { isAction, quiet: true },
  );

/** The ten newest user tasks of an instance. The caller reports a failure. */
export const getHistoricTasks = (id: string, isAction = false) =>
  readAll(
    `${history}/historic-task-instances?offset=0&count=10&sort=startTime&order=desc&processInstanceId=${encodeURIComponent(id)}&includeProcessVariables=true&includeUserIds=true&includeTaskLocalVariables=true&includeTaskAssignments=true`,
    "historic-task-instances",
    readHistoricTask,
    { isAction, quiet: true },
  );

/** The activities of one execution, the oldest first. */
export const readExecutionActivities = (executionId: string) =>
  readAll(
    `${history}/historic-activity-instances?offset=0&count=1000&includeUserIds=false&includeGroupIds=false&sort=startTime&order=asc&executionId=${encodeURIComponent(executionId)}`,
    "historic-activity-instances",
    readHistoricActivity,
  );
