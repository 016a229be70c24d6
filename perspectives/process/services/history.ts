import { readList, readNumber, readRecord, readText } from "#base/json";
import { readVariables, type WorkflowVariable } from "#content/variables";
import { type Comment, readComment } from "./comments.ts";
import type { ServiceFamily } from "./family.ts";

/*
 * The rows of the history's lists, for processes and cases alike. Texts that a record lacks are "".
 */

interface HistoryRecord {
  id: string;
  name: string;
  /** For a process, "<key>:<version>:…". */
  definitionId: string;
  startTime: string;
  /** "" while it is active. */
  endTime: string;
  durationInMillis: number | null;
  /** Why it was ended before its time. */
  deleteReason: string;
  dueDate: string;
  /** None unless they were asked for. */
  variables: WorkflowVariable[];
}

export interface HistoricInstance extends HistoryRecord {
  businessKey: string;
  definitionName: string;
  definitionDescription: string;
  startUserId: string;
  startActivityId: string;
  endActivityId: string;
  /** The instance that called it. */
  superProcessInstanceId: string;
  suspended: boolean;
  comments: Comment[];
}

/** A task, an activity or a plan item. */
export interface AuditRecord extends HistoryRecord {
  instanceId: string;
  /** Id of its shape in the model. */
  elementId: string;
  activityType: string;
  /** Only plan items have one. */
  state: string;
  assignee: string;
  owner: string;
  claimTime: string;
  workTimeInMillis: number | null;
}

function readHistoryRecord(family: ServiceFamily, value: unknown, knownId: string): HistoryRecord {
  const record = readRecord(value);
  return {
    id: readText(record.id) || knownId,
    name: readText(record.name) || readText(record.activityName),
    definitionId: readText(record[family.definitionId]),
    startTime: readText(record.startTime),
    endTime: readText(record.endTime),
    durationInMillis: readNumber(record.durationInMillis),
    deleteReason: readText(record.deleteReason) || readText(record.terminateReason),
    dueDate: readText(record.dueDate),
    variables: readVariables(record.variables),
  };
}

/** @param knownId see `readInstance` */
export function readHistoricInstance(
  family: ServiceFamily,
  value: unknown,
  knownId = "",
): HistoricInstance | null {
  const common = readHistoryRecord(family, value, knownId);
  const instance = readRecord(value);
  return common.id === ""
    ? null
    : {
        ...common,
        businessKey: readText(instance.businessKey),
        definitionName: readText(instance[`${family.wfService}DefinitionName`]),
        definitionDescription: readText(instance[`${family.wfService}DefinitionDescription`]),
        startUserId: readText(instance.startUserId),
        startActivityId: readText(instance.startActivityId),
        endActivityId: readText(instance.endActivityId),
        superProcessInstanceId: readText(instance.superProcessInstanceId),
        suspended: instance.suspended === true || instance.state === "suspended",
        comments: readList(instance.comments)
          .map(readComment)
          .filter((comment) => comment !== null),
      };
}

export function readAuditRecord(family: ServiceFamily, value: unknown): AuditRecord {
  const record = readRecord(value);
  return {
    // A list has to tell its rows apart, also if the service doesn't name them.
    ...readHistoryRecord(family, value, JSON.stringify(value)),
    instanceId: readText(record[family.instanceId]),
    elementId: readText(record.activityId ?? record.elementId ?? record.taskDefinitionKey),
    activityType: readText(record.activityType),
    state: readText(record.state),
    assignee: readText(record.assignee),
    owner: readText(record.owner),
    claimTime: readText(record.claimTime),
    workTimeInMillis: readNumber(record.workTimeInMillis),
  };
}
