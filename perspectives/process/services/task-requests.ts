import { mapResult } from "#base/result";
import { unencrypted, type WorkflowVariable } from "#content/variables";
import { readAll } from "#content/workflow";
import { appContext } from "#shell/context";
import {
  type ApiFailure,
  changeOnce,
  expectConfirmation,
  expectStatus,
  request,
  serviceRequest,
} from "#shell/net";
import { sendChange } from "./changes.ts";
import type { ServiceFamily } from "./family.ts";
import { readTask, type Task } from "./task.ts";

/*
 * Requests on tasks. Failures are shown in the notification bar; changes then return false.
 */

const pathOf = ({ tasks }: ServiceFamily, taskId: string): string =>
  `${tasks.path}/${encodeURIComponent(taskId)}`;

const variablePathOf = (family: ServiceFamily, taskId: string, name: string): string =>
  `${pathOf(family, taskId)}/variables/${encodeURIComponent(name)}`;

/** The open tasks of one instance. The caller reports a failure. */
export const readOpenTasks = (family: ServiceFamily, instanceId: string, signal?: AbortSignal) =>
  readAll(
    `${family.tasks.path}?offset=0&count=1000&${family.instanceId}=${encodeURIComponent(instanceId)}`,
    family.tasks.listName,
    (value) => readTask(family, value),
    { signal, quiet: true },
  );

export type TaskAction =
  | { action: "claim" | "unclaim" | "delegate" | "resolve"; assignee: string }
  | { action: "complete"; outcome?: string; variables?: WorkflowVariable[] };

/** Whether an action was carried out, judged by the task afterwards; `task` is undefined once it has ended. */
function isCarriedOut(action: TaskAction, task: Task | undefined): boolean {
  if (action.action === "complete") return task === undefined;
  if (action.action === "resolve") return task?.delegationState === "resolved";
  return task?.assignee === (action.action === "unclaim" ? "" : action.assignee);
}

/** Acts on a task. If the answer is lost, the task's state tells whether the action arrived. */
export async function sendTaskAction(family: ServiceFamily, task: Task, data: TaskAction): Promise<boolean> {
  const path = pathOf(family, task.id);
  const answer = await changeOnce({
    request: serviceRequest("post", path, { data, isAction: true }),
    expected: expectConfirmation,
    key: `${path} ${data.action}`,
    isOpenToOthers: data.action === "complete",
    find: async () =>
      mapResult(await readOpenTasks(family, task.instanceId), (open) => {
        const current = open.find(({ id }) => id === task.id);
        return isCarriedOut(data, current) || null;
      }),
  });
  return answer.ok;
}

/**
 * Runs what writes a task's data and completes it. A task that nobody has is claimed for that time: the history names its
 * assignee, and of several people who complete it at once, only one writes. Who may complete it need not be allowed to claim
 * it, so a refusal isn't shown, but handed over.
 */
export async function whileClaimed(
  family: ServiceFamily,
  { id, instanceId, assignee }: Task,
  run: (refusal?: ApiFailure) => Promise<boolean>,
): Promise<boolean> {
  const assign = (action: "claim" | "unclaim") => {
    const data = { action, assignee: appContext().userId };
    const call = serviceRequest("post", pathOf(family, id), { data, isAction: true });
    return request(call, expectConfirmation, { quiet: true });
  };
  const claim = assignee === "" ? await assign("claim") : undefined;
  const isDone = await run(claim?.status === 403 && !claim.ok ? claim : undefined);
  if (!claim?.ok || isDone) return isDone;
  // Whoever it was delegated to meanwhile has it for the owner, and keeps it.
  const open = await readOpenTasks(family, instanceId);
  const isLent = open.ok && open.data.some((now) => now.id === id && now.delegationState === "pending");
  if (!isLent) await assign("unclaim");
  return false;
}

/** Makes a person the assignee of a task, whoever has it now. */
export const assignTask = (family: ServiceFamily, taskId: string, user: string): Promise<boolean> =>
  sendChange("put", `${pathOf(family, taskId)}/assignments`, {
    assignments: [{ user, type: "assignee" }],
    includeGroupIds: false,
    includeUserIds: false,
  });

/** Completes a task of which only the id is known. No screen calls this or the three below. */
export async function completeTask(
  family: ServiceFamily,
  taskId: string,
  outcome = "",
  isAction = false,
): Promise<boolean> {
  const data = { action: "complete", outcome };
  return (await request(serviceRequest("post", pathOf(family, taskId), { data, isAction }), expectStatus()))
    .ok;
}

/** Adds variables that belong to the task alone. */
export const addTaskVariables = (
  family: ServiceFamily,
  taskId: string,
  variables: readonly WorkflowVariable[],
): Promise<boolean> => sendChange("post", `${pathOf(family, taskId)}/variables`, variables.map(unencrypted));

export const putTaskVariable = (
  family: ServiceFamily,
  taskId: string,
  variable: WorkflowVariable,
): Promise<boolean> =>
  sendChange("put", variablePathOf(family, taskId, variable.name), unencrypted(variable));

export const deleteTaskVariable = (family: ServiceFamily, taskId: string, name: string): Promise<boolean> =>
  sendChange("delete", variablePathOf(family, taskId, name));
