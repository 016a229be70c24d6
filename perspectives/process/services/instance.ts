import { readList, readNumber, readRecord, readText } from "#base/json";
import { readVariable, type WorkflowVariable } from "./variable.ts";

/*
 * What the workflow and history services tell of instances. Names are the services' own, since columns and filters use
 * them; texts that a record lacks are "".
 */

export interface ProcessInstance {
  id: string;
  name: string;
  suspended: boolean;
  processDefinitionId: string;
  processDefinitionKey: string;
  processDefinitionName: string;
  startTime: string;
  startUserId: string;
  dueDate: string;
  /** "" while it runs; only the history tells. */
  endTime: string;
  /** None unless they were asked for. */
  variables: WorkflowVariable[];
}

const readVariables = (value: unknown): WorkflowVariable[] =>
  readList(value)
    .map(readVariable)
    .filter((variable) => variable !== null);

export function readInstance(value: unknown): ProcessInstance | null {
  const instance = readRecord(value);
  const id = readText(instance.id);
  if (id === "") return null;
  return {
    id,
    name: readText(instance.name),
    suspended: instance.suspended === true,
    processDefinitionId: readText(instance.processDefinitionId),
    processDefinitionKey: readText(instance.processDefinitionKey),
    processDefinitionName: readText(instance.processDefinitionName),
    startTime: readText(instance.startTime),
    startUserId: readText(instance.startUserId),
    dueDate: readText(instance.dueDate),
    endTime: readText(instance.endTime),
    variables: readVariables(instance.variables),
  };
}

/** A place where an instance stands. */
export interface Execution {
  id: string;
  /** "" for the instance as a whole. */
  parentId: string;
  activityId: string;
  activityName: string;
  /** It waits for something from outside that anybody can stand in for. */
  triggerable: boolean;
}

export function readExecution(value: unknown): Execution | null {
  const execution = readRecord(value);
  const id = readText(execution.id);
  if (id === "") return null;
  return {
    id,
    parentId: readText(execution.parentId),
    activityId: readText(execution.activityId),
    activityName: readText(execution.activityName),
    // A service that doesn't say refuses in time.
    triggerable: execution.triggerable !== false,
  };
}

/** A step that has used up its tries. */
export interface FailedJob {
  id: string;
  elementId: string;
  elementName: string;
  exceptionMessage: string;
  createTime: string;
}

export function readFailedJob(value: unknown): FailedJob | null {
  const job = readRecord(value);
  const id = readText(job.id);
  if (id === "") return null;
  return {
    id,
    elementId: readText(job.elementId),
    elementName: readText(job.elementName),
    exceptionMessage: readText(job.exceptionMessage),
    createTime: readText(job.createTime),
  };
}

/** A step that an instance has come to. */
export interface HistoricActivity {
  id: string;
  activityId: string;
  activityName: string;
  activityType: string;
  executionId: string;
  assignee: string;
  startTime: string;
  endTime: string;
  durationInMillis: number | null;
}

export function readHistoricActivity(value: unknown): HistoricActivity | null {
  const activity = readRecord(value);
  const id = readText(activity.id);
  if (id === "") return null;
  return {
    id,
    activityId: readText(activity.activityId),
    activityName: readText(activity.activityName),
    activityType: readText(activity.activityType),
    executionId: readText(activity.executionId),
    assignee: readText(activity.assignee),
    startTime: readText(activity.startTime),
    endTime: readText(activity.endTime),
    durationInMillis: readNumber(activity.durationInMillis),
  };
}

/** A user task of an instance, open or completed. */
export interface HistoricTask {
  id: string;
  name: string;
  taskDefinitionKey: string;
  assignee: string;
  startTime: string;
  endTime: string;
  variables: WorkflowVariable[];
}

export function readHistoricTask(value: unknown): HistoricTask | null {
  const task = readRecord(value);
  const id = readText(task.id);
  if (id === "") return null;
  return {
    id,
    name: readText(task.name),
    taskDefinitionKey: readText(task.taskDefinitionKey),
    assignee: readText(task.assignee),
    startTime: readText(task.startTime),
    endTime: readText(task.endTime),
    variables: readVariables(task.variables),
  };
}
