import { failure, type Result, success } from "#base/result";
import type { WorkflowVariable } from "#content/variables";
import { type CaptureResult, captureVariables, unchangedResult } from "#content/workflow";
import { addTypedComment, findFailure, linkToInstance } from "#perspectives/process/instances";
import {
  getInstance,
  readInstanceVariables,
  readOpenTasks,
  type ServiceFamily,
  sendTaskAction,
  type Task,
  writeVariable,
} from "#perspectives/process/services";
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

/** An approval writes an outcome with the word that the process has for it, such as "Approve:Yes". */
export const outcomeLabel = (outcome: string): string => outcome.split(":")[1]?.trim() || outcome;

/** Tells who has completed a task if its instance doesn't go on. */
export async function reportFailure(family: ServiceFamily, { instanceId }: Task): Promise<void> {
  const failure = await findFailure(family, instanceId);
  if (!failure) return;
  const instance = await getInstance(family, instanceId);
  const link = instance.ok ? linkToInstance(family, instance.data) : undefined;
  notify("error", `The task is completed, but its instance ${failure}`, link);
}

/**
 * Completes a task, after adding the comment that is still being typed. A capture task without a result keeps what
 * its instance has.
 */
export async function complete(
  { family, task, variables }: OpenTask,
  outcome: string,
  capture?: CaptureResult,
): Promise<boolean> {
  if (!(await addTypedComment(family, task.instanceId))) return false;
  const result = capture ?? unchangedResult(variables);
  const isDone = await sendTaskAction(family, task, {
    action: "complete",
    ...(outcome !== "" && { outcome }),
    ...(isCaptureTask(variables) && { variables: captureVariables(result, "string") }),
  });
  if (isDone) {
    notify("success", `Completed successfully the task with outcome ${outcomeLabel(outcome)}`);
    void reportFailure(family, task);
  }
  return isDone;
}

/** Hands a delegated task back to its owner, whose task shows what was corrected on the document. */
export async function resolve({ family, task }: OpenTask, capture?: CaptureResult): Promise<boolean> {
  if (!(await addTypedComment(family, task.instanceId))) return false;
  const corrections = capture?.learningJson;
  if (corrections && !(await storeCorrections(family, task.instanceId, corrections))) return false;
  const isDone = await sendTaskAction(family, task, { action: "resolve", assignee: appContext().userId });
  if (isDone) notify("success", "Resolved successfully the task");
  return isDone;
}

async function storeCorrections(family: ServiceFamily, instanceId: string, value: object): Promise<boolean> {
  const name = "learningJSON";
  const stored = await readInstanceVariables(family, instanceId);
  if (!stored.ok) return false;
  const existing = stored.data.find((variable) => variable.name === name);
  return writeVariable(family, instanceId, { name, type: "json", value }, existing);
}

/** Whether the signed-in developer is the assignee. */
export function isOwnTask({ assignee }: Pick<Task, "assignee">): boolean {
  const { userId, email } = appContext();
  return assignee !== "" && (assignee === userId || assignee === email);
}

/** Administrators may complete every task. */
export const isAdministrator = (): boolean => appContext().tenantAdmin || appContext().applicationAdmin;

/** Whether a task is left to another person. */
export const isLeftToOther = (task: Pick<Task, "assignee">): boolean =>
  task.assignee !== "" && !isOwnTask(task) && !isAdministrator();

export const assignedTo = ({ assignee }: Pick<Task, "assignee">): string =>
  `The task is assigned to ${assignee}.`;

/** The task as it is now; null once it has ended. */
export async function readTaskAgain({
  family,
  task,
}: Omit<OpenTask, "variables">): Promise<Result<Task | null>> {
  const open = await readOpenTasks(family, task.instanceId);
  return open.ok ? success(open.data.find(({ id }) => id === task.id) ?? null) : open;
}

/**
 * Succeeds if a task can still be ended in the way that was offered when it was opened.
 * @param now the task as others have left it
 */
export function checkEnding(opened: Task, now: Task | null, mayEndForOthers: boolean): Result<true> {
  if (!now) return failure("The task has already ended. Nothing was saved.");
  if (now.suspended) return failure("The instance is suspended. Nothing was saved.");
  // The history would name whoever has got it meanwhile.
  const isTaken = ![opened.assignee, ""].includes(now.assignee) && !isOwnTask(now);
  if (isTaken || (isLeftToOther(now) && !mayEndForOthers))
    return failure(`${assignedTo(now)} Nothing was saved.`);
  const isPending = ({ delegationState }: Task) => delegationState === "pending";
  return isPending(now) === isPending(opened)
    ? success(true)
    : failure("The task was delegated or handed back meanwhile. Nothing was saved. Open it again.");
}
