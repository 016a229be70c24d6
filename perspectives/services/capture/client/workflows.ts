/** Capture workflows: processes of the capture environment that work on session files. */
import { readRecord, readText } from "#base/json";
import { expectJson, expectStatus } from "#shell/net";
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

/**
 * The values stay as strings because form fields edit them directly; startCaptureWorkflow converts
 * what the request needs in another type.
 */
export interface WorkflowSettings {
  name: string;
  profile: string;
  /** A whole number, as typed. */
  lifetime: string;
  connection: string;
}

/** Gives the id of the workflow session. */
export function startCaptureWorkflow(
  files: readonly FileReference[],
  { name, profile, lifetime, connection }: WorkflowSettings,
  options?: CaptureOptions,
) {
  // Leading digits decide: "30" and "30 days" both give 30, and "7.5" gives 7. Text without
  // leading digits, such as a blank field, gives NaN, which goes out as null below.
  const number = Number.parseInt(lifetime, 10);
  const workflowProps = nameValues({
    Env: captureEnvironment(),
    Name: name,
    BatchNameSchema: "Lumetry_CaptureWorkflow_{NextId}",
    Profile: profile,
    Lifetime: Number.isNaN(number) ? null : number,
    CleanUpWorkflowData: "LifetimeElapsed",
    Connection: connection,
  });
  // All files share one request item, so one call starts one session for the whole set. An answer
  // without a session id gives null rather than an empty string.
  return callCapture(
    {
      method: "post",
      url: `${sessionPath}/workflow`,
      data: { workflowProps, requestItems: [requestItem(files)] },
    },
    expectJson(({ content }) => readText(readRecord(content).workflowSessionId) || null),
    options,
  );
}

export const listCaptureWorkflows = (options?: CaptureOptions) =>
  callCapture(
    { method: "get", url: `${sessionPath}/workflow?${environmentQuery("env")}` },
    expectRecords("content", "response"),
    options,
  );

export function deleteCaptureWorkflow(workflowSessionId: string, options?: CaptureOptions) {
  // This encoded form is for the path. sessionQuery must get the raw id because it encodes by
  // itself; encoding twice would turn each "%" into "%25".
  const id = encodeURIComponent(workflowSessionId);
  return callCapture(
    { method: "delete", url: `${sessionPath}/workflow/${id}${sessionQuery(workflowSessionId)}` },
    expectStatus(200),
    options,
  );
}

/**
 * Asks for one page from offset 0 with a count of 1000 and requests no further page.
 */
export const listCaptureWorkflowModels = (options?: CaptureOptions) =>
  callCapture(
    {
      method: "get",
      url: `/workflow/v1/runtime/models?latestVersion=true&offset=0&count=1000&${environmentQuery("category")}`,
    },
    expectRecords("_embedded", "models"),
    options,
  );

/** The query with which calls reach the files of a workflow session; "" without a session. */
export const sessionQuery = (workflowSessionId: string): string =>
  workflowSessionId && `?wf-session=${encodeURIComponent(workflowSessionId)}&${environmentQuery("env")}`;
