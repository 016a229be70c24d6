import { isoTime } from "#base/date";
import { hasSameMembers } from "#base/json";
import { dataOr, failure, mapResult, type Result, success } from "#base/result";
import { readVariable, unencrypted, type WorkflowVariable } from "#content/variables";
import { expectRows, type ReadAllOptions, readAll } from "#content/workflow";
import {
  createOnce,
  expectFile,
  expectJson,
  expectStatus,
  type Lookup,
  loadList,
  type Method,
  recordCallArray,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { sendChange, sendChangeOnce } from "./changes.ts";
import { historicInstancesPath, instancePath, processFamily, type ServiceFamily } from "./family.ts";
import { getHistoricActivities, historicPathOf, readHistoricDetails } from "./history-requests.ts";
import {
  type Execution,
  type ProcessInstance,
  readExecution,
  readFailedJob,
  readInstance,
} from "./instance.ts";

/*
 * Requests on instances. Failures are shown in the notification bar; changes then return false.
 */

const breakpoints = "/workflow/v1/debugger/breakpoints";

const failedJobsPath = ({ instances }: ServiceFamily): string =>
  `${instances.path}/administration/failedasync-jobs`;

const variablePathOf = (family: ServiceFamily, id: string, name: string): string =>
  `${instancePath(family, id)}/variables/${encodeURIComponent(name)}`;

/** What is started: the latest version of a key, or the version with a definition id. */
export interface Definition {
  key: string;
  id?: string;
}

export interface InstanceStartRequest {
  name: string;
  variables: (Omit<WorkflowVariable, "type"> & { type?: string })[];
  debugMode?: true;
  /** The answer doesn't wait for the instance to reach a wait state. */
  async?: true;
}

/** The started instance; null when the service refused it. Calls that it has made show in the API Drawer. */
export async function startInstance(
  family: ServiceFamily,
  definition: Definition,
  start: InstanceStartRequest,
): Promise<ProcessInstance | null> {
  const { key, id } = definition;
  const data = { ...(id ? { [family.definitionId]: id } : { [family.definitionKey]: key }), ...start };
  const answer = await createOnce({
    request: serviceRequest("post", family.instances.path, { data, isAction: true, exactNumbers: true }),
    expected: expectJson(readInstance, 200, 201),
    lookup: lookUpStarted(family, definition, start),
  });
  if (!answer.ok) return null;
  const instance = answer.data;
  for (const { name, value } of instance.variables) if (name === "call_array") recordCallArray(value);
  return instance;
}

/** Looks in the history, because the instance may have ended at once. */
const lookUpStarted = (
  family: ServiceFamily,
  { key, id }: Definition,
  { name, variables }: InstanceStartRequest,
): Lookup<ProcessInstance> => ({
  load: loadList(
    `${historicInstancesPath(family)}?offset=0&count=100&sort=startTime&order=desc&${family.instances.includeVariables}=true`,
    expectRows(family.history.instances),
  ),
  madeAt: "startTime",
  madeBy: "startUserId",
  sent: {
    name,
    variables: variables
      .filter(({ encryption }) => !encryption)
      .map((variable) => ({ name: variable.name, value: variable.value })),
  },
  read(row) {
    const instance = readInstance(row);
    const definitionId = instance?.definitionId ?? "";
    const isOfModel = id ? definitionId === id : definitionId.startsWith(`${key}:`);
    return isOfModel && instance?.name === name ? instance : null;
  },
});

export type InstanceAction = "suspend" | "activate" | "terminate";

export async function sendInstanceAction(
  family: ServiceFamily,
  id: string,
  action: InstanceAction,
  message: string,
): Promise<boolean> {
  const method = family.instances.actionMethod;
  const data = { action, comment: { includeUserIds: false, message, type: "comment" } };
  if (action !== "terminate") return sendChange(method, instancePath(family, id), data);
  // After a lost answer, a second attempt would only be told that there is no such instance.
  return sendChangeOnce(method, instancePath(family, id), data, async () => {
    const instance = await readHistoricDetails(family, id);
    return instance.ok ? success(instance.data.endTime !== "") : instance;
  });
}

export const addVariables = (
  family: ServiceFamily,
  id: string,
  variables: readonly WorkflowVariable[],
): Promise<boolean> =>
  sendChangeOnce("post", `${instancePath(family, id)}/variables`, variables, () =>
    hasVariables(family, id, variables),
  );

/** Whether an instance has these variables with these values. */
async function hasVariables(
  family: ServiceFamily,
  id: string,
  variables: readonly WorkflowVariable[],
): Promise<Result<boolean>> {
  // A service may write a time in another way.
  const read = ({ name, type, value }: WorkflowVariable) => [
    name,
    /^date/.test(type) ? isoTime(String(value)) || value : value,
  ];
  return mapResult(await readInstanceVariables(family, id, { quiet: true }), (stored) =>
    variables.every((variable) => stored.some((other) => hasSameMembers(read(other), read(variable)))),
  );
}

/** Reads a running instance. The caller reports a failure. */
export const getInstance = (family: ServiceFamily, id: string, signal?: AbortSignal) =>
  request(
    serviceRequest("get", instancePath(family, id), { signal }),
    expectJson((body) => readInstance(body, id)),
    { quiet: true },
  );

/**
 * How many instances run on a model, or on one version of it. Those of which the service doesn't tell the version count
 * along. The caller reports a failure.
 */
export async function countInstances(
  family: ServiceFamily,
  key: string,
  definitionId: string | undefined,
  signal: AbortSignal,
): Promise<Result<number>> {
  const { path, listName } = family.instances;
  const query = `${family.definitionKey}=${encodeURIComponent(key)}&offset=0&count=1000`;
  const running = await readAll(`${path}?${query}`, listName, readInstance, { signal, quiet: true });
  const isMeant = (instance: ProcessInstance) =>
    !definitionId || ["", definitionId].includes(instance.definitionId);
  return mapResult(running, (instances) => instances.filter(isMeant).length);
}

export const readInstanceVariables = (family: ServiceFamily, id: string, options?: ReadAllOptions) =>
  readAll(`${instancePath(family, id)}/variables?offset=0&count=1000`, "variables", readVariable, {
    ...options,
    exactNumbers: true,
  });

export const changeVariable = (
  family: ServiceFamily,
  id: string,
  variable: WorkflowVariable,
): Promise<boolean> =>
  sendChangeOnce("put", variablePathOf(family, id, variable.name), variable, () =>
    hasVariables(family, id, [variable]),
  );

/** Creates a variable, or changes the `existing` one. */
export function writeVariable(
  family: ServiceFamily,
  id: string,
  written: Pick<WorkflowVariable, "name" | "type" | "value">,
  existing?: WorkflowVariable,
): Promise<boolean> {
  const variable = { encryption: false, ...existing, ...written, scope: "local" };
  return existing ? changeVariable(family, id, variable) : addVariables(family, id, [variable]);
}

/** Changes a variable in the background. The caller reports a failure. No screen calls it. */
export async function putInstanceVariable(
  family: ServiceFamily,
  id: string,
  variable: WorkflowVariable,
): Promise<boolean> {
  const put = serviceRequest("put", variablePathOf(family, id, variable.name), {
    data: unencrypted(variable),
  });
  return (await request(put, expectStatus(), { quiet: true })).ok;
}

export async function deleteVariable(family: ServiceFamily, id: string, name: string): Promise<boolean> {
  const { ok } = await removeOnce({
    request: serviceRequest("delete", variablePathOf(family, id, name), { isAction: true }),
    isGone: async () =>
      mapResult(await readInstanceVariables(family, id, { quiet: true }), (stored) =>
        stored.every((variable) => variable.name !== name),
      ),
  });
  return ok;
}

/** The service's diagram, or why there is none. */
export type Diagram = Result<Blob>;

/** The diagram with the instance's path and current activities. Only the history has that of an ended instance. */
export async function readDiagram(family: ServiceFamily, id: string, hasEnded: boolean): Promise<Diagram> {
  const instance = hasEnded ? historicPathOf(family, id) : instancePath(family, id);
  const diagram = serviceRequest("get", `${instance}/diagram`, { responseType: "blob", isAction: true });
  const answer = await request(diagram, expectFile(), { quiet: true });
  if (!answer.ok) return answer;
  return answer.data.size > 0 ? answer : failure("The service sent no image.");
}

/** An instance's executions or plan items, parents first. */
export const readExecutions = ({ executions, instanceId }: ServiceFamily, id: string, signal?: AbortSignal) =>
  readAll(`${executions.path}?${instanceId}=${encodeURIComponent(id)}`, executions.listName, readExecution, {
    isAction: true,
    signal,
  });

/** The same, with the kinds of steps that the model doesn't name. Only the history of processes tells them. */
export async function readNamedExecutions(
  family: ServiceFamily,
  id: string,
  signal?: AbortSignal,
): Promise<Result<Execution[]>> {
  const executions = await readExecutions(family, id, signal);
  const isUnnamed = ({ activityId, activityName }: Execution) => activityId !== "" && activityName === "";
  if (!executions.ok || family.wfService === "case" || !executions.data.some(isUnnamed)) return executions;
  const activities = dataOr(await getHistoricActivities(id), []);
  const names = new Map(activities.map(({ activityId, activityName }) => [activityId, activityName]));
  return success(
    executions.data.map((execution) => ({
      ...execution,
      activityName: execution.activityName || (names.get(execution.activityId) ?? ""),
    })),
  );
}

/** Triggers an execution that waits for an external event, such as a message, or a plan item. */
export const triggerExecution = (
  family: ServiceFamily,
  instanceId: string,
  execution: Execution,
): Promise<boolean> =>
  advance(
    family,
    instanceId,
    execution,
    "post",
    `${family.executions.path}/${encodeURIComponent(execution.id)}`,
    {
      action: "trigger",
    },
  );

export const readFailedJobs = (
  family: ServiceFamily,
  id: string,
  options: ReadAllOptions = { isAction: true },
) =>
  readAll(
    `${failedJobsPath(family)}?${family.instanceId}=${encodeURIComponent(id)}`,
    family.instances.failedJobs,
    readFailedJob,
    options,
  );

/** The same in the background. The caller reports a failure. */
export const getFailedAsyncJobs = (family: ServiceFamily, id: string, signal?: AbortSignal) =>
  readFailedJobs(family, id, { signal, quiet: true });

/** Queues a failed job again. */
export const moveFailedJob = (family: ServiceFamily, instanceId: string, jobId: string): Promise<boolean> =>
  sendChangeOnce(
    "post",
    `${failedJobsPath(family)}/${encodeURIComponent(jobId)}`,
    { action: "move" },
    async () => {
      const jobs = await readFailedJobs(family, instanceId);
      return jobs.ok ? success(jobs.data.every(({ id }) => id !== jobId)) : jobs;
    },
  );

/** The executions that are paused at a breakpoint. The caller deals with a failure. */
export const readBreakpoints = (id: string) =>
  readAll(`${breakpoints}?processInstanceId=${encodeURIComponent(id)}`, "breakpoints", readExecution, {
    quiet: true,
  });

export const continueBreakpoint = (instanceId: string, execution: Execution): Promise<boolean> =>
  advance(
    processFamily,
    instanceId,
    execution,
    "put",
    `${breakpoints}/${encodeURIComponent(execution.id)}/continue`,
  );

/** Moves an execution on by one step. It keeps its id, so a repeated request would skip the next step too. */
const advance = (
  family: ServiceFamily,
  instanceId: string,
  from: Execution,
  method: Method,
  path: string,
  data?: unknown,
) =>
  sendChangeOnce(
    method,
    path,
    data,
    async () => {
      const executions = await readExecutions(family, instanceId);
      if (!executions.ok) return executions;
      return success(
        !executions.data.some(
          ({ id, activityId, state }) =>
            id === from.id && activityId === from.activityId && state === from.state,
        ),
      );
    },
    `${path} ${from.activityId} ${from.state}`,
  );
