/** The requests of workflow steps: the models to choose from, the start of an instance, and the wait for its end. */
import { type JsonRecord, readRecord, readText, textOrJson } from "#base/json";
import { type Failure, failure, mapResult, type Result, success } from "#base/result";
import { contentChanged } from "#content/objects";
import { readVariables } from "#content/variables";
import { expectRows, readAll } from "#content/workflow";
import { appContext } from "#shell/context";
import {
  createOnce,
  expectJson,
  isPassing,
  isUnconfirmed,
  loadList,
  recordCallArray,
  request,
  serviceRequest,
} from "#shell/net";
import { encrypted } from "./conversion.ts";
import { failedBecause, type StepFailure, type StepOutcome, type StepRun, stepRequest } from "./step-run.ts";
import { modelIdOf, processKeyOf, type ResolvedInput } from "./steps.ts";

const modelsPath = "/workflow/v1/runtime/models";
const instancesPath = "/workflow/v1/process-instances";
const historyPath = "/workflow-history/v1/historic-process-instances";

const expectInstance = expectJson((body) => (readText(body.id) ? body : null), 200, 201);

export interface WorkflowChoice {
  /** A step's `componentName`. */
  val: string;
  label: string;
}

/** The latest versions of the deployed models. The caller reports a failure. */
export async function loadWorkflowChoices(signal: AbortSignal): Promise<Result<WorkflowChoice[]>> {
  const path = `${modelsPath}?latestVersion=true&offset=0&count=1000&sort=name&order=asc`;
  return mapResult(await readAll(path, "models", readRecord, { signal, quiet: true }), (models) =>
    models.map(({ id, key, name }) => ({
      val: `${readText(key)}|${readText(id)}`,
      label: readText(name) || readText(key),
    })),
  );
}

/** The content of the model that a step names; null if there is none. */
export async function readWorkflowModel(componentName: string): Promise<JsonRecord | null> {
  const path = `${modelsPath}/${encodeURIComponent(modelIdOf(componentName))}?modelType=json`;
  const model = await request(
    serviceRequest("get", path),
    expectJson(({ modelContent }) => readRecord(modelContent)),
  );
  return model.ok && Object.keys(model.data).length > 0 ? model.data : null;
}

function withTokenHidden(variable: ResolvedInput): ResolvedInput {
  const { token } = appContext();
  return token !== "" && textOrJson(variable.value).includes(token) ? encrypted(variable) : variable;
}

/** Starts the step's workflow and, in wait mode, waits for its end. */
export async function startWorkflowInstance(run: StepRun, variables: ResolvedInput[]): Promise<StepOutcome> {
  const { componentName, componentAsync, componentWait, componentWaitTime, variableMappings } = run.step;
  const processDefinitionKey = processKeyOf(componentName);
  if (!processDefinitionKey) return failure("The step has no workflow.");
  const place = `${run.automationName ?? "unsaved"} - step${run.position}`;
  // Holds the time to the millisecond, so that an instance whose start wasn't confirmed is known by it.
  const name = `automation (${Date.now().toString(36)}) - ${place}`;
  const data = {
    processDefinitionKey,
    name,
    variables: variables.map(withTokenHidden),
    ...(componentAsync && { async: true }),
  };
  const started = await createOnce({
    request: serviceRequest("post", instancesPath, {
      data,
      exactNumbers: true,
      isAction: true,
      signal: run.signal,
    }),
    expected: expectInstance,
    lookup: {
      load: loadList(
        `${historyPath}?offset=0&count=100&sort=startTime&order=desc&includeProcessVariables=true`,
        expectRows("historic-process-instances"),
      ),
      madeAt: "startTime",
      madeBy: "startUserId",
      sent: { name },
      read: (instance) => (instance.name === name ? instance : null),
    },
    // Equal when the step runs again on the same object. It looks for this instance first then.
    values: [place, run.object?.id, componentName, variableMappings],
    quiet: true,
  });
  if (!started.ok) return failedRequest("Could not start the process instance", started);
  const seconds = Number(componentWaitTime);
  const findFailure = failureFinder(readText(started.data.id), run);
  const outcome =
    componentWait && seconds > 0
      ? await pollWorkflowInstance(run, started.data, seconds, findFailure)
      : // What starts at once has run up to its first task by now, or has failed on the way there.
        (!componentAsync && (await findFailure(started.data))) || finish(started.data);
  // The instance can have changed the object whose row the user returns to.
  contentChanged();
  return outcome;
}

/** Asks the history every `seconds` until the instance has ended or failed, a poll fails or the run is stopped. */
async function pollWorkflowInstance(
  run: StepRun,
  started: JsonRecord,
  seconds: number,
  findFailure: FailureFinder,
): Promise<StepOutcome> {
  const id = readText(started.id);
  const path = `${historyPath}/${encodeURIComponent(id)}?includeProcessVariables=true`;
  const show = (instance: JsonRecord, timerRun: number) => {
    const watched = variableOf(instance, run.step.refreshVar);
    run.update({ timerRun, result: instance, ...(watched && { refreshValue: textOrJson(watched.value) }) });
  };
  show(started, 0);
  for (let polls = 1; await hasWaited(seconds, run.signal); polls++) {
    const instance = await stepRequest(run, "get", path, expectInstance);
    // The instance goes on meanwhile, and a new run of the step would start another.
    if (!instance.ok && (isPassing(instance) || isUnconfirmed(instance))) continue;
    if (!instance.ok) return failedRequest(`Could not get the instance details. ID: ${id}`, instance);
    show(instance.data, polls);
    if (instance.data.endTime) return finish(instance.data);
    const failed = await findFailure(instance.data);
    if (failed) return failed;
  }
  return failure("canceled");
}

type FailureFinder = (instance: JsonRecord) => Promise<StepFailure | undefined>;

/**
 * An instance with a failed job doesn't end until someone retries the job, nor does one that waits for a called process
 * with such a job. The list of failed jobs is for administrators: once the service has refused it, it isn't asked for
 * again.
 */
function failureFinder(id: string, { signal, update }: StepRun): FailureFinder {
  const firstPage = (instanceId: string) =>
    `processInstanceId=${encodeURIComponent(instanceId)}&offset=0&count=1000`;
  const failedJobs = (instanceId: string) => {
    const path = `${instancesPath}/administration/failedasync-jobs?${firstPage(instanceId)}`;
    const call = serviceRequest("get", path, { signal });
    return request(call, expectRows("failedasync-jobs"), { quiet: true });
  };
  let isRefused = false;
  return async (instance) => {
    const instanceIds = [id];
    for (const instanceId of instanceIds) {
      if (isRefused || signal.aborted) return undefined;
      const jobs = await failedJobs(instanceId);
      if (jobs.ok && jobs.data[0]) {
        recordCalls(instance);
        const { elementName, elementId, exceptionMessage } = jobs.data[0];
        const reason = `The instance has failed at "${readText(elementName) || readText(elementId)}".`;
        // The job can be retried only in its own instance, which may be that of a called process.
        return failedInstance(reason, exceptionMessage, instance, instanceId);
      }
      isRefused = jobs.status === 403 || jobs.status === 404;
      if (isRefused) update({ hidesFailure: true });
      else instanceIds.push(...(await calledInstances(instanceId)));
    }
    return undefined;
  };

  async function calledInstances(instanceId: string): Promise<string[]> {
    const name = "historic-activity-instances";
    const path = `/workflow-history/v1/${name}?${firstPage(instanceId)}`;
    const activities = await readAll(path, name, readRecord, { signal, quiet: true });
    const open = activities.ok ? activities.data.filter(({ endTime }) => !endTime) : [];
    return open.map(({ calledProcessInstanceId }) => readText(calledProcessInstanceId)).filter(Boolean);
  }
}

/** Milliseconds. A timer with a longer delay runs out at once. */
const maxDelay = 2 ** 31 - 1;

/** False as soon as the signal aborts. */
function hasWaited(seconds: number, signal: AbortSignal): Promise<boolean> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener("abort", end);
      resolve(!signal.aborted);
    };
    const timer = setTimeout(end, signal.aborted ? 0 : Math.min(seconds * 1000, maxDelay));
    signal.addEventListener("abort", end);
  });
}

function finish(instance: JsonRecord): StepOutcome {
  const hasCalls = recordCalls(instance);
  const detail = readText(instance.terminateReason) || readText(instance.deleteReason);
  if (detail) return failedInstance("The instance was terminated.", detail, instance);
  return success({ execution: hasCalls ? "successwait" : "success", result: instance, fileName: "workflow" });
}

/** Hands the calls that an instance has made to the API Drawer. False if it reports none. */
function recordCalls(instance: JsonRecord): boolean {
  const calls = variableOf(instance, "call_array");
  if (calls) recordCallArray(calls.value);
  return calls !== undefined;
}

const failedInstance = (
  reason: string,
  detail: unknown,
  instance: JsonRecord,
  id = instance.id,
): StepFailure => ({
  ...failure(`${reason} ID: ${id}`),
  details: { detail, data: instance },
});

const variableOf = ({ variables }: JsonRecord, name: string) =>
  readVariables(variables).find((variable) => variable.name === name);

const failedRequest = (reason: string, answer: Failure): StepFailure =>
  failedBecause(reason, answer, { data: answer });
