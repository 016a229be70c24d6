import { dataOr, failure, type Result } from "#base/result";
import { notify } from "#shell/context";
import {
  expectConfirmation,
  expectFile,
  expectJson,
  type Method,
  recordCallArray,
  request,
  serviceRequest,
} from "#shell/net";
import {
  type ProcessInstance,
  readExecution,
  readFailedJob,
  readHistoricActivity,
  readInstance,
} from "./instance.ts";
import { readAll } from "./list-answer.ts";
import { readVariable, type WorkflowVariable } from "./variable.ts";

/*
 * The requests on instances. A failure stands in the notification bar already: changes then give false.
 */

const instances = "/workflow/v1/process-instances";
const failedJobs = `${instances}/administration/failedasync-jobs`;
const breakpoints = "/workflow/v1/debugger/breakpoints";
const history = "/workflow-history/v1";

const pathOf = (id: string): string => `${instances}/${encodeURIComponent(id)}`;

const historicPathOf = (id: string): string =>
  `${history}/historic-process-instances/${encodeURIComponent(id)}`;

/** Sends a change that the user asked for. True if the service confirmed it. */
const sendChange = async (method: Method, path: string, data?: unknown): Promise<boolean> =>
  (await request(serviceRequest(method, path, { data, isAction: true }), expectConfirmation)).ok;

export interface InstanceStartRequest {
  processDefinitionKey?: string;
  processDefinitionId?: string;
  name: string;
  variables: WorkflowVariable[];
  debugMode?: true;
  /** The answer doesn't wait until the instance rests. */
  async?: true;
}

/** The started instance; null when the service refused it. Calls that it has made show in the API Drawer. */
export async function startInstance(start: InstanceStartRequest): Promise<ProcessInstance | null> {
  const answer = await request(
    serviceRequest("post", instances, { data: start, isAction: true }),
    expectJson(readInstance, 200, 201),
  );
  if (!answer.ok) return null;
  const instance = answer.data;
  notify("success", `Instance started with id: ${instance.id}`);
  for (const { name, value } of instance.variables) if (name === "call_array") recordCallArray(value);
  return instance;
}

export type InstanceAction = "suspend" | "activate" | "terminate";

export const sendInstanceAction = (id: string, action: InstanceAction, message: string): Promise<boolean> =>
  sendChange("put", pathOf(id), { action, comment: { includeUserIds: false, message, type: "comment" } });

export const addVariables = (id: string, variables: readonly WorkflowVariable[]): Promise<boolean> =>
  sendChange("post", `${pathOf(id)}/variables`, variables);

export const readInstanceVariables = (id: string, signal?: AbortSignal) =>
  readAll(`${pathOf(id)}/variables?offset=0&count=1000`, "variables", readVariable, { signal });

export const changeVariable = (id: string, variable: WorkflowVariable): Promise<boolean> =>
  sendChange("put", `${pathOf(id)}/variables/${encodeURIComponent(variable.name)}`, variable);

/** A picture that a service has drawn, or why there is none. */
export type Diagram = Result<Blob>;

/** Draws the instance, with its way and where it stands. Once it has ended, only the history can. */
export async function readDiagram(id: string, hasEnded: boolean): Promise<Diagram> {
  const instance = hasEnded ? historicPathOf(id) : pathOf(id);
  const diagram = serviceRequest("get", `${instance}/diagram`, { responseType: "blob", isAction: true });
  const answer = await request(diagram, expectFile(), { quiet: true });
  if (!answer.ok) return answer;
  return answer.data.size > 0 ? answer : failure("The service has sent no picture.");
}

/** The places where the instance stands; those around others come first. */
export const readExecutions = (id: string, signal?: AbortSignal) =>
  readAll(
    `${instances}/executions?processInstanceId=${encodeURIComponent(id)}`,
    "executions",
    readExecution,
    { isAction: true, signal },
  );

/** Wakes what waits for something from outside, such as a message. */
export const triggerExecution = (executionId: string): Promise<boolean> =>
  sendChange("post", `${instances}/executions/${encodeURIComponent(executionId)}`, { action: "trigger" });

export const readFailedJobs = (id: string) =>
  readAll(`${failedJobs}?processInstanceId=${encodeURIComponent(id)}`, "failedasync-jobs", readFailedJob, {
    isAction: true,
  });

/** Has a failed step tried again. */
export const moveFailedJob = (jobId: string): Promise<boolean> =>
  sendChange("post", `${failedJobs}/${encodeURIComponent(jobId)}`, { action: "move" });

/** The executions of an instance in debug mode that halt before a step. */
export const readBreakpoints = (id: string) =>
  readAll(`${breakpoints}?processInstanceId=${encodeURIComponent(id)}`, "breakpoints", readExecution);

export const continueBreakpoint = (id: string): Promise<boolean> =>
  sendChange("put", `${breakpoints}/${encodeURIComponent(id)}/continue`);

/** An instance with its variables, whether it runs or has ended. The caller words a failure. */
export async function readHistoricInstance(id: string): Promise<ProcessInstance | null> {
  const path = `${historicPathOf(id)}?includeProcessVariables=true`;
  return dataOr(
    await request(serviceRequest("get", path), expectJson(readInstance, 200), { quiet: true }),
    null,
  );
}

/** What an execution has come to, in order. */
export const readExecutionActivities = (executionId: string) =>
  readAll(
    `${history}/historic-activity-instances?offset=0&count=1000&includeUserIds=false&includeGroupIds=false&sort=startTime&order=asc&executionId=${encodeURIComponent(executionId)}`,
    "historic-activity-instances",
    readHistoricActivity,
  );
