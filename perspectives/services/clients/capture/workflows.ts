/** Capture workflows: processes of the capture environment that work on session files. */
import { type JsonRecord, readCount, readRecord, readText } from "#base/json";
import type { Result } from "#base/result";
import { readVariables, variableValue } from "#content/variables";
import { expectRows } from "#content/workflow";
import { createAtService, getCaptureToken, removeAtService } from "#perspectives/services/clients/tokens";
import { expectJson, expectStatus, type Lookup, loadList, readPages } from "#shell/net";
import {
  type CaptureOptions,
  callCapture,
  captureEnvironment,
  environmentQuery,
  expectRecords,
  type FileReference,
  nameValues,
  requestItem,
  sessionPath,
} from "./envelope.ts";

export interface WorkflowSettings {
  name: string;
  profile: string;
  lifetime?: number;
  connection: string;
}

export const runVariables = [
  "processOwner",
  "wf_session",
  "resultFileId",
  "workflowName",
  "captureFlow",
  "Status",
] as const;

export const runListName = "historic-process-instances";

/** The latest 100 runs of capture workflows, with their `runVariables`. */
export const runsPath = (): string =>
  `/workflow-history/v1/${runListName}?offset=0&count=100&sort=startTime&order=desc&${environmentQuery("processDefinitionCategory")}&includeProcessVariablesByName=${runVariables.join(",")}`;

/** Gives the id of the workflow session. When the answer is lost, the run is looked up instead of started again. */
export function startCaptureWorkflow(
  files: readonly FileReference[],
  { name, profile, lifetime, connection }: WorkflowSettings,
  { isAction = false, signal }: CaptureOptions = {},
): Promise<Result<string>> {
  const workflowProps = nameValues({
    Env: captureEnvironment(),
    Name: name,
    BatchNameSchema: "Lumetry_CaptureWorkflow_{NextId}",
    Profile: profile,
    Lifetime: lifetime ?? null,
    CleanUpWorkflowData: "LifetimeElapsed",
    Connection: connection,
  });
  const data = { workflowProps, requestItems: [requestItem(files)] };
  const call = {
    method: "post",
    url: `${sessionPath}/workflow`,
    data,
    isAction,
    signal,
  } as const;
  return createAtService(getCaptureToken, call, {
    expected: expectJson(({ content }) => readText(readRecord(content).workflowSessionId) || null),
    lookup: lookUpRun(name),
    // Another attempt may have uploaded the same files under new ids.
    values: [workflowProps, files.map((file) => file.name)],
    quiet: true,
  });
}

/** Gives the session of a run that the developer has just started; `workflow` is its name or its key. */
function lookUpRun(workflow: string): Lookup<string> {
  const loadRuns = loadList(runsPath(), expectRows(runListName));
  const textOf = (run: JsonRecord, name: string) =>
    readText(variableValue(readVariables(run.variables), name));
  return {
    async load() {
      const runs = await loadRuns();
      if (!runs.ok) return runs;
      return { ...runs, data: runs.data.map((run) => ({ ...run, owner: textOf(run, "processOwner") })) };
    },
    madeAt: "startTime",
    madeBy: "owner",
    // A run doesn't tell its files.
    sent: {},
    read: (run) =>
      [textOf(run, "workflowName"), textOf(run, "captureFlow")].includes(workflow)
        ? textOf(run, "wf_session") || null
        : null,
  };
}

/** The runs in the session. No screen lists them: the history has them with their variables. */
export const listCaptureWorkflows = (options?: CaptureOptions) =>
  callCapture(
    { method: "get", url: `${sessionPath}/workflow?${environmentQuery("env")}` },
    expectRecords("content", "response"),
    options,
  );

/** The caller reports a failure. */
export function deleteCaptureWorkflow(workflowSessionId: string) {
  const id = encodeURIComponent(workflowSessionId);
  const url = `${sessionPath}/workflow/${id}${sessionQuery(workflowSessionId)}`;
  return removeAtService(
    getCaptureToken,
    { method: "delete", url, isAction: true },
    { expected: expectStatus(200), quiet: true },
  );
}

const modelsPerPage = 1000;

export const listCaptureWorkflowModels = (options?: CaptureOptions) =>
  readPages(async (_page, offset) => {
    const query = `latestVersion=true&offset=${offset}&count=${modelsPerPage}&${environmentQuery("category")}`;
    const call = { method: "get", url: `/workflow/v1/runtime/models?${query}` } as const;
    const expected = expectJson((body) => {
      const { models } = readRecord(body._embedded);
      const total = readCount(readRecord(body.page).totalElements);
      return Array.isArray(models) ? { rows: models.map(readRecord), total } : null;
    });
    return callCapture(call, expected, options);
  });

/** The query with which calls reach the files of a workflow session; "" without a session. */
export const sessionQuery = (workflowSessionId: string): string =>
  workflowSessionId && `?wf-session=${encodeURIComponent(workflowSessionId)}&${environmentQuery("env")}`;
