import { readNumber, readRecord, readText } from "#base/json";
import { inWords } from "#base/names";
import { readVariables, type WorkflowVariable } from "#content/variables";

/*
 * The records of the workflow and history services. Names are the services' own where processes and cases
 * share them, since columns and filters use them; texts that a record lacks are "".
 */

/** An instance of a process or a case. */
export interface ProcessInstance {
  id: string;
  name: string;
  suspended: boolean;
  /** Only cases tell it. */
  state: string;
  definitionId: string;
  definitionKey: string;
  definitionName: string;
  startTime: string;
  startUserId: string;
  dueDate: string;
  /** "" while it runs. Only history records have it. */
  endTime: string;
  /** "" unless it ended before its time. */
  deleteReason: string;
  /** None unless they were asked for. */
  variables: WorkflowVariable[];
}

/** @param knownId the id in the address that was read, whose answer needn't repeat it */
export function readInstance(value: unknown, knownId = ""): ProcessInstance | null {
  const instance = readRecord(value);
  const id = readText(instance.id) || knownId;
  if (id === "") return null;
  return {
    id,
    name: readText(instance.name),
    suspended: instance.suspended === true || instance.state === "suspended",
    state: readText(instance.state),
    definitionId: readText(instance.processDefinitionId ?? instance.caseDefinitionId),
    definitionKey: readText(instance.processDefinitionKey ?? instance.caseDefinitionKey),
    definitionName: readText(instance.processDefinitionName ?? instance.caseDefinitionName),
    startTime: readText(instance.startTime),
    startUserId: readText(instance.startUserId),
    dueDate: readText(instance.dueDate),
    endTime: readText(instance.endTime),
    deleteReason: readText(instance.deleteReason),
    variables: readVariables(instance.variables),
  };
}

/** One path of execution of a process, or one plan item of a case. */
export interface Execution {
  id: string;
  /** "" for the root execution. */
  parentId: string;
  activityId: string;
  activityName: string;
  /** Only plan items have one. */
  state: string;
  /** It waits for an external event and can be triggered instead. */
  triggerable: boolean;
}

export function readExecution(value: unknown): Execution | null {
  const execution = readRecord(value);
  const id = readText(execution.id);
  if (id === "") return null;
  return {
    id,
    parentId: readText(execution.parentId),
    activityId: readText(execution.activityId ?? execution.elementId),
    activityName: readText(execution.activityName ?? execution.name),
    state: readText(execution.state),
    // Without this flag, the service decides when the trigger arrives.
    triggerable: execution.triggerable !== false,
  };
}

/** An asynchronous job that has no retries left. */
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

/** An activity that a process has entered, or a plan item of a case. */
export interface HistoricActivity {
  activityId: string;
  /** That of its kind if the model doesn't name it. */
  activityName: string;
  activityType: string;
  executionId: string;
  assignee: string;
  startTime: string;
  endTime: string;
  durationInMillis: number | null;
}

export function readHistoricActivity(value: unknown): HistoricActivity {
  const activity = readRecord(value);
  const activityType = readText(activity.activityType ?? activity.planItemDefinitionType);
  return {
    activityId: readText(activity.activityId ?? activity.elementId),
    activityName: readText(activity.activityName ?? activity.name) || inWords(activityType),
    activityType,
    executionId: readText(activity.executionId),
    assignee: readText(activity.assignee),
    startTime: readText(activity.startTime),
    endTime: readText(activity.endTime),
    durationInMillis: readNumber(activity.durationInMillis),
  };
}

/** A user task of an instance, open or completed. */
export interface HistoricTask {
  name: string;
  taskDefinitionKey: string;
  assignee: string;
  startTime: string;
  endTime: string;
  variables: WorkflowVariable[];
}

export function readHistoricTask(value: unknown): HistoricTask {
  const task = readRecord(value);
  return {
    name: readText(task.name),
    taskDefinitionKey: readText(task.taskDefinitionKey),
    assignee: readText(task.assignee),
    startTime: readText(task.startTime),
    endTime: readText(task.endTime),
    variables: readVariables(task.variables),
  };
}
