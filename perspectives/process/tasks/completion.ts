import { type JsonRecord, readText } from "#base/json";
import {
  type ServiceFamily,
  sendTaskAction,
  type Task,
  type WorkflowVariable,
} from "#perspectives/process/services";
import { appContext, notify } from "#shell/context";
import { readTaskConfig, storedTaskConfig } from "./task-config.ts";

/** A task with the variables of its instance. */
export interface OpenTask {
  family: ServiceFamily;
  task: Task;
  variables: readonly WorkflowVariable[];
}

/** What the validation of a captured document has produced. */
export interface CaptureResult {
  /** Id of the captured document. */
  id: string;
  /** Id of the file that replaces it; "" if none does. */
  newFileId: string;
  learningJson?: JsonRecord;
}

/** Completes a task. A capture task without a result keeps the document that its instance has. */
export async function complete(
  { family, task, variables }: OpenTask,
  outcome: string,
  capture?: CaptureResult,
): Promise<boolean> {
  const isCapture = readTaskConfig(storedTaskConfig(variables)).type === "capture_file";
  const id = readText(variables.find(({ name }) => name === "upFileId")?.value);
  const isDone = await sendTaskAction(family, task, {
    action: "complete",
    ...(outcome !== "" && { outcome }),
    ...(isCapture && { variables: captureVariables(capture ?? { id, newFileId: "" }) }),
  });
  if (isDone) notify("success", `Completed successfully the task with outcome ${outcome}`);
  return isDone;
}

/** Hands a delegated task back to its owner. */
export async function resolve({ family, task }: OpenTask): Promise<boolean> {
  const isDone = await sendTaskAction(family, task, { action: "resolve", assignee: appContext().userId });
  if (isDone) notify("success", "Resolved successfully the task");
  return isDone;
}

/** Whether the signed-in developer is the assignee. */
export function isOwnTask({ assignee }: Pick<Task, "assignee">): boolean {
  const { userId, email } = appContext();
  return assignee !== "" && (assignee === userId || assignee === email);
}

const captureVariables = ({ id, newFileId, learningJson = {} }: CaptureResult): WorkflowVariable[] =>
  [
    { name: "learningJSON", type: "json", value: learningJson },
    { name: "newFileId", type: "string", value: newFileId },
    { name: "upFileId", type: "string", value: newFileId || id },
  ].map((variable) => ({ ...variable, encryption: false, scope: "local" }));
