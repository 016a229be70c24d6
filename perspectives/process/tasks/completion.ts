import type { WorkflowVariable } from "#content/variables";
import { type CaptureResult, capturedFileId, captureVariables } from "#content/workflow";
import { type ServiceFamily, sendTaskAction, type Task } from "#perspectives/process/services";
import { appContext, notify } from "#shell/context";
import { readTaskConfig, storedTaskConfig } from "./task-config.ts";

/** A task with the variables of its instance. */
export interface OpenTask {
  family: ServiceFamily;
  task: Task;
  variables: readonly WorkflowVariable[];
}

export const isCaptureTask = (variables: readonly WorkflowVariable[]): boolean =>
  readTaskConfig(storedTaskConfig(variables)).type === "capture_file";

/** Completes a task. A capture task without a result keeps the document that its instance has. */
export async function complete(
  { family, task, variables }: OpenTask,
  outcome: string,
  capture?: CaptureResult,
): Promise<boolean> {
  const result = capture ?? { id: capturedFileId(variables), newFileId: "" };
  const isDone = await sendTaskAction(family, task, {
    action: "complete",
    ...(outcome !== "" && { outcome }),
    ...(isCaptureTask(variables) && { variables: captureVariables(result, "string") }),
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
