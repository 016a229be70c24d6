/** The requests and answers of the task service, and the status records of batches on the server. */
import { isRecord, type JsonRecord, readList, readRecord } from "#base/json";
import { ZRConfig } from "../base/config.ts";
import { copyToJson, enumOf, type JsonTarget, withoutNulls } from "../base/json.ts";
import { entity, readDate, texts } from "../wire/entity.ts";
import { Env } from "../wire/names.ts";
import { fromNameValues, RequestItem, ServiceRequest } from "../wire/service-request.ts";
import type { TaskInfo } from "./batch-records.ts";
import type { CaptureBatch } from "./capture-batch.ts";

/**
 * The chosen name goes out as the request's Command property.
 */
export const TaskCommand = enumOf(
  "GetUserDepartments",
  "GetBatchesWithTasks",
  "RequestTask",
  "CancelTask",
  "FinishTask",
  "HasAccessToTask",
  "ReassignTask",
  "SendNotificationToAdmins",
);
export type TaskCommand = keyof typeof TaskCommand;

/**
 * The step that a cancelled task was at; each part may be missing.
 */
export interface TaskStep {
  taskNodeId?: number;
  stepId?: string | number;
  stepName?: string;
  taskLevel?: number;
}

/** Always has exactly one item. */
export class TaskCommandRequest extends ServiceRequest {
  /**
   * The departments go out as a property of the request, and its one item stays without values.
   * `forGetTask` puts them into the item instead.
   */
  static forGetTaskList(env?: Env, departments = "", userDepartments = false): TaskCommandRequest {
    const command = userDepartments ? TaskCommand.GetUserDepartments : TaskCommand.GetBatchesWithTasks;
    const request = new TaskCommandRequest(command, env);
    request.addProp("Departments", departments);
    return request;
  }

  static forGetTask(
    batchId: string | number,
    workflowSessionId: string,
    env?: Env,
    departments = "",
    timeout = 0,
  ): TaskCommandRequest {
    return new TaskCommandRequest(TaskCommand.RequestTask, env, {
      BatchID: batchId,
      WorkflowSessionId: workflowSessionId,
      Departments: departments,
      Timeout: timeout,
    });
  }

  /** The workflow's ids default to those of the open batch. */
  static forCancelTask(
    batchId: string | number,
    env?: Env,
    workflowExecutionId?: string,
    workflowSessionId?: string,
    { taskNodeId, stepId, stepName, taskLevel }: TaskStep = {},
  ): TaskCommandRequest {
    // An empty id counts as missing, and without an open batch the ids are empty text. `batchId`
    // is not compared with the open batch, so to cancel a task of another batch the caller must
    // pass both workflow ids.
    const batch = ZRConfig.model?.activeSession.batch;
    return new TaskCommandRequest(TaskCommand.CancelTask, env, {
      BatchID: batchId,
      WorkflowSessionId: workflowSessionId || (batch?.workflowSessionId ?? ""),
      WorkflowExecutionId: workflowExecutionId || (batch?.workflowExecutionId ?? ""),
      ...copyToJson({ TaskNodeId: taskNodeId, StepId: stepId, StepName: stepName, TaskLevel: taskLevel }, {}),
    });
  }

  static forSubmitTask(batch: CaptureBatch, env?: Env): TaskCommandRequest {
    // The task record is built here and not when the request is sent, so edits must be in the
    // batch before this call.
    return new TaskCommandRequest(TaskCommand.FinishTask, env, { TaskInfo: batch.toTaskJson() });
  }

  static hasAccessToTask(batch: CaptureBatch, env?: Env): TaskCommandRequest {
    // Sends the same task record as a submit; only the command differs.
    return new TaskCommandRequest(TaskCommand.HasAccessToTask, env, { TaskInfo: batch.toTaskJson() });
  }

  static forReassignTask(
    sendNotification: boolean,
    reassignmentInfo: unknown,
    env?: Env,
  ): TaskCommandRequest {
    return new TaskCommandRequest(TaskCommand.ReassignTask, env, {
      SendNotification: sendNotification,
      ReassignmentInfo: reassignmentInfo,
    });
  }

  static notificationToAdmins(): TaskCommandRequest {
    // Takes no environment, so it goes out with the constructor's default, Prod.
    return new TaskCommandRequest(TaskCommand.SendNotificationToAdmins);
  }

  /**
   * The factories pass on an `env` that may be undefined, which selects the default. Command and
   * Env are properties of the request, while `values` go into its item.
   */
  constructor(command: TaskCommand, env: Env = Env.Prod, values?: object) {
    super();
    this.addProps({ Command: command, Env: env });
    const item = new RequestItem();
    item.addValues(values);
    // The item is added even when there are no values for it.
    this.addItem(item);
  }
}

/**
 * The fields have other names than the service's keys, so `toJson` and `fromJson` each hold the
 * mapping, and a new field must be added to both.
 */
export class TaskListResult extends entity(() => ({
  ...texts("errorCode", "errorMessage"),
  batches: [] as JsonRecord[],
  deptsWithTasks: [] as JsonRecord[],
  totalBatches: 0,
})) {
  override toJson(target?: JsonTarget): JsonRecord {
    // The base class writes the fields under their own names first. The error texts are not passed
    // on.
    const { batches, deptsWithTasks, totalBatches } = super.toJson(target);
    return { TaskBatchInfo: batches, TaskCountPerDepartment: deptsWithTasks, TotalBatches: totalBatches };
  }

  override fromJson(json: unknown, target?: JsonTarget): this {
    const { errorCode, errorMessage, TaskBatchInfo, TaskCountPerDepartment, TotalBatches } =
      withoutNulls(json);
    const lists = { batches: TaskBatchInfo, deptsWithTasks: TaskCountPerDepartment };
    // The base class reads by field name, so the keys are renamed first: a TotalBatches of 3
    // arrives as totalBatches 3. The two error keys are the same on both sides.
    return super.fromJson({ errorCode, errorMessage, ...lists, totalBatches: TotalBatches }, target);
  }
}

export class TaskResult extends entity(() => ({
  ...texts("errorCode", "errorMessage"),
  /** What `CaptureBatch.loadFromTask` takes. */
  taskInfo: undefined as TaskInfo | undefined,
})) {
  /**
   * Returns the task record itself, not a copy, and leaves out the error texts.
   */
  override toJson(_target?: JsonTarget): JsonRecord {
    return { TaskInfo: this.taskInfo };
  }

  /** Keeps the answer's own task record, and completes it in place. */
  override fromJson(json: unknown, target?: JsonTarget): this {
    const { errorCode, errorMessage, TaskInfo: task } = withoutNulls(json);
    // `readTask` loops over the nodes and values, and the step values are looked up by name, so
    // all three get that shape here. Step values that are a record already stay as they are, which
    // makes a second reading of the same answer harmless.
    if (isRecord(task)) {
      task.nodes = readList(task.nodes);
      task.values = readList(task.values);
      if (!isRecord(task.stepValues)) task.stepValues = fromNameValues(task.stepValues);
    }
    return super.fromJson({ errorCode, errorMessage, taskInfo: task }, target);
  }
}

export class ExportStatus extends entity(() => texts("status", "errorMessage")) {}

/**
 * The texts are spread in several groups because the order of the properties follows the order
 * here.
 */
export class BatchInfo extends entity(() => ({
  ...texts("id", "batchName"),
  status: undefined as string | undefined,
  ...texts("serverBatchId", "captureFlow"),
  batchRootLevel: 0,
  batchPriority: 50,
  lastUpdate: new Date(),
  ...texts("lastError", "localExportFileId"),
  exportStatus: new ExportStatus(),
  exportedDocsCount: 0,
  totalDocsForExport: 0,
})) {
  override fromJson(json: unknown, target?: JsonTarget): this {
    super.fromJson(json, target);
    // Has to follow the base call, so that the date read here is the one that stays.
    this.lastUpdate = readDate(readRecord(json).lastUpdate);
    return this;
  }
}

export class WorkflowBatchInfo extends BatchInfo {
  workflowId = "";

  /**
   * The JSON is not handed to `super`, because the initializer of `workflowId` runs after `super`
   * returns and would reset what had been read.
   */
  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  override toJson(target?: JsonTarget): JsonRecord {
    // Changes only the order of the keys: these three move behind all the others.
    const { exportStatus, exportedDocsCount, totalDocsForExport, ...first } = super.toJson(target);
    return { ...first, exportStatus, exportedDocsCount, totalDocsForExport };
  }
}
