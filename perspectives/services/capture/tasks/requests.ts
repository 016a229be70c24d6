/** The human tasks of the capture process. */
import { isRecord, type JsonRecord, readRecord, readText } from "#base/json";
import { dataOr, failure, mapResult, type Result, success } from "#base/result";
import { readVariables, variableValue, type WorkflowVariable } from "#content/variables";
import {
  type CaptureResult,
  capturedFileId,
  captureVariables,
  pageQuery,
  readAll,
  readWorkflowPage,
  sortQuery,
} from "#content/workflow";
import {
  type CaptureOptions,
  failureIn,
  getCaptureSessionFile,
  readUimData,
  sessionQuery,
} from "#perspectives/services/clients/capture";
import type { AppConfig } from "#shell/config";
import { appContext, notify } from "#shell/context";
import { changeOnce, expectConfirmation, serviceRequest } from "#shell/net";
import { buildListFilterQuery, type ListPage, type ListQuery, nameFilter } from "#shell/widgets";

export interface CaptureTask {
  id: string;
  name: string;
  assignee: string;
  createTime: string;
  suspended: boolean;
  /** A colleague is to look at it, and then hand it back. */
  isDelegated: boolean;
  processInstanceId: string;
  instanceName: string;
  fileName: string;
  variables: WorkflowVariable[];
}

/** Where the document of a task is. Texts that its instance lacks are "". */
export interface TaskDocument {
  fileId: string;
  fileName: string;
  /** For calls on the session's files; it starts with "?". */
  query: string;
  /** The source document in the content service. */
  objectId: string;
  /** The session file with the answer of the extraction. */
  resultFileId: string;
  /** The UimData with which an earlier task of the instance was completed, if it had one. */
  corrected?: JsonRecord;
}

const processKeyIn = ({ capture }: AppConfig): string => capture.captureProcess || "captureProcess";

export const captureProcessKey = (): string => processKeyIn(appContext().config);

/** Whether only the subscription's configuration, which others can write, names the process that gets the token. */
export const isForeignProcess = (): boolean => captureProcessKey() !== processKeyIn(appContext().baseConfig);

const filterRules = { name: nameFilter("name"), assignee: nameFilter("assignee") };

export async function listTasks({
  signal,
  ...query
}: ListQuery<undefined> & { signal: AbortSignal }): Promise<Result<ListPage<CaptureTask>>> {
  const path = `/workflow/v1/tasks?processDefinitionKey=${encodeURIComponent(captureProcessKey())}`;
  const filter = buildListFilterQuery(query.filters, filterRules);
  const page = await readWorkflowPage(
    `${path}&includeProcessVariables=true&${pageQuery(query)}${sortQuery(query)}${filter}`,
    "tasks",
    readTask,
    signal,
  );
  if (!page.ok || page.data.total) return page;
  const all = await readAll(`${path}&offset=0&count=1000${filter}`, "tasks", readRecord, { signal });
  return success({ ...page.data, total: dataOr(all, undefined)?.length });
}

function readTask(row: unknown): CaptureTask {
  const task = readRecord(row);
  const variables = readVariables(task.variables);
  return {
    id: readText(task.id),
    name: readText(task.name),
    assignee: readText(task.assignee),
    createTime: readText(task.createTime),
    suspended: task.suspended === true,
    isDelegated: task.delegationState === "pending",
    processInstanceId: readText(task.processInstanceId),
    instanceName: readText(variableValue(variables, "instanceName")),
    fileName: readText(variableValue(variables, "fileName")),
    variables,
  };
}

/** Why the service wouldn't complete the task, if so. */
export function findHindrance({ suspended, isDelegated }: CaptureTask): string | undefined {
  if (suspended) return "The task is suspended.";
  return isDelegated
    ? "The task was delegated. Correct and resolve it under Process, in Process Tasks."
    : undefined;
}

export function documentOf(variables: readonly WorkflowVariable[]): TaskDocument {
  const text = (name: string) => readText(variableValue(variables, name));
  const { requestItems } = readRecord(variableValue(variables, "learningJSON"));
  const corrected = readRecord(readUimData({ resultItems: requestItems }));
  return {
    ...(corrected.nodeList ? { corrected } : {}),
    fileId: capturedFileId(variables),
    fileName: text("fileName"),
    query: sessionQuery(text("wf_session")),
    objectId: text("objectId"),
    resultFileId: text("resultFileId"),
  };
}

/** The UimData as people have corrected it, or as the process has extracted it; an empty record if it has neither. */
export async function readStoredValues(
  { resultFileId, query, corrected }: TaskDocument,
  options: CaptureOptions,
): Promise<Result<JsonRecord>> {
  if (corrected) return success(corrected);
  if (!resultFileId) return success({});
  const file = await getCaptureSessionFile(resultFileId, "json", { ...options, query });
  if (!file.ok) return file;
  const uimData = isRecord(file.data) && (readUimData(file.data) ?? {});
  return (
    failureIn(file.data) ??
    (isRecord(uimData) ? success(uimData) : failure("The task's values can't be read."))
  );
}

/** The process may call the capture service in the developer's name, so it gets the access token. */
export async function completeCaptureTask(
  { id, processInstanceId }: Pick<CaptureTask, "id" | "processInstanceId">,
  outcome: string,
  result: CaptureResult,
) {
  const inToken = {
    name: "inToken",
    type: "json",
    value: appContext().token,
    encryption: true,
    scope: "local",
  };
  const variables = captureVariables(result, "json").toSpliced(1, 0, inToken);
  const data = { action: "complete", outcome: outcome || "Approved", variables };
  const path = `/workflow/v1/tasks/${encodeURIComponent(id)}`;
  const openTasks = `/workflow/v1/tasks?offset=0&count=1000&processInstanceId=${encodeURIComponent(processInstanceId)}`;
  const { ok } = await changeOnce({
    request: serviceRequest("post", path, { data, isAction: true }),
    expected: expectConfirmation,
    key: `${path} ${data.action}`,
    isOpenToOthers: true,
    find: async () =>
      mapResult(await readAll(openTasks, "tasks", readTask, { quiet: true }), (open) =>
        open.some((task) => task.id === id) ? null : true,
      ),
  });
  if (ok) notify("success", `Acted successfully with action ${data.action} on task: ${id}`);
  return ok;
}
