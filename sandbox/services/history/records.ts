import type { Collection, Store } from "#sandbox/kernel";
import type { PlanItemState, UserTask, Variable } from "#sandbox/models/engine";
import type { Owner } from "#sandbox/services/workflow-records";

/** The history record of an instance, updated while it runs. */
export interface HistoricInstance extends Owner {
  id: string;
  /** Absent for a process. */
  family?: "case";
  name: string;
  businessKey: string | null;
  /** "<key>:<version>:<number>" */
  processDefinitionId: string;
  processDefinitionName: string;
  processDefinitionDescription: string;
  processDefinitionCategory: string;
  startTime: string;
  /** Absent while it runs. */
  endTime?: string;
  durationInMillis?: number;
  startActivityId: string | null;
  endActivityId: string | null;
  startUserId: string;
  deleteReason: string | null;
  superProcessInstanceId: string | null;
  dueDate: string | null;
  suspended: boolean;
  variables: Variable[];
  comments: Comment[];
  /** Ids of the people involved. */
  involved: string[];
  modelId: string;
  /** Failed steps that wait for a retry. */
  failedActivityIds: string[];
}

export interface Comment {
  id: string;
  message: string;
  time: string;
  /** Id of a person. */
  author: string;
}

/** A step that was reached, or a flow that was taken. */
export interface HistoricActivity {
  id: string;
  processInstanceId: string;
  processDefinitionId: string;
  executionId: string;
  activityId: string;
  activityName: string;
  /** As BPMN calls it. */
  activityType: string;
  taskId: string | null;
  /** The latest process or case that a call activity has started. */
  calledProcessInstanceId?: string;
  assignee: string | null;
  startTime: string;
  endTime?: string;
  durationInMillis?: number;
  terminateReason: string | null;
}

/** An instance of a plan item of a case. It has the id of its execution. */
export interface HistoricPlanItem {
  id: string;
  processInstanceId: string;
  processDefinitionId: string;
  elementId: string;
  name: string;
  /** The id of its stencil, in small letters. */
  planItemDefinitionType: string;
  state: PlanItemState;
  /** When it became active or occurred; until then, when it reached its state. */
  startTime: string;
  endTime?: string;
  durationInMillis?: number;
  terminateReason: string | null;
}

export interface HistoricTask extends UserTask {
  processInstanceId: string;
  processDefinitionId: string;
  executionId: string;
  activityId: string;
  startTime: string;
  endTime?: string;
  durationInMillis?: number;
  /** Measured from the claim. */
  workTimeInMillis?: number;
  deleteReason: string | null;
  variables: Variable[];
}

export interface HistoryRecords {
  instances: Collection<HistoricInstance>;
  activities: Collection<HistoricActivity>;
  planItems: Collection<HistoricPlanItem>;
  tasks: Collection<HistoricTask>;
}

export const historyIn = (store: Store): HistoryRecords => ({
  instances: store.collection("history/process-instances"),
  activities: store.collection("history/process-activities"),
  planItems: store.collection("history/plan-items"),
  tasks: store.collection("history/process-tasks"),
});
