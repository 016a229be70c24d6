import { readList, readNumber, readRecord, readText } from "#base/json";
import { readVariables, type WorkflowVariable } from "#content/variables";
import type { ServiceFamily } from "./family.ts";

/** An open user task of a process or a case. Texts that it lacks are "". */
export interface Task {
  id: string;
  name: string;
  description: string;
  assignee: string;
  /** Who delegated it. */
  owner: string;
  candidateGroups: string[];
  createTime: string;
  dueDate: string;
  claimTime: string;
  priority: number | null;
  suspended: boolean;
  /** "pending" or "resolved" once it was delegated. */
  delegationState: string;
  /** Id of its process or case instance. */
  instanceId: string;
  /** The model version that its instance runs; "" if the service doesn't tell. */
  definitionId: string;
  /** Id of its shape in the model. */
  activityId: string;
  /** None unless they were asked for. */
  variables: WorkflowVariable[];
}

export function readTask(family: ServiceFamily, value: unknown): Task | null {
  const task = readRecord(value);
  const id = readText(task.id);
  if (id === "") return null;
  return {
    id,
    name: readText(task.name),
    description: readText(task.description),
    assignee: readText(task.assignee),
    owner: readText(task.owner),
    candidateGroups: readList(task.candidateGroups).map(readText).filter(Boolean),
    createTime: readText(task.createTime),
    dueDate: readText(task.dueDate),
    claimTime: readText(task.claimTime),
    priority: readNumber(task.priority),
    suspended: task.suspended === true,
    delegationState: readText(task.delegationState),
    instanceId: readText(task[family.instanceId]),
    definitionId: readText(task[family.definitionId]),
    activityId: readText(task.activityId) || readText(task.taskDefinitionKey),
    variables: readVariables(task.variables),
  };
}
