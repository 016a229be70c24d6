import type { Variable } from "../variables/index.ts";
import type { UserTask } from "./user-task.ts";
import type { Wait } from "./wait.ts";

/** A running process or case with all that it needs to go on, as plain JSON. */
export interface Instance {
  id: string;
  /** Absent for a process. */
  family?: "case";
  processDefinitionId: string;
  name: string;
  businessKey: string | null;
  startUserId: string;
  startTime: string;
  dueDate: string | null;
  /** A suspended instance doesn't advance. */
  suspended: boolean;
  /** In debug mode it stops before each activity. */
  debugMode?: true;
  /** The call activity that waits for it. */
  caller?: { instanceId: string; executionId: string };
  /** Parents stand before their children; the first is the whole process. */
  executions: Execution[];
}

/** A token at a step or flow, or the parent of tokens: a sub-process or a multi-instance step. */
export interface Execution {
  id: string;
  /** Only the whole process has none. */
  parentId: string | null;
  /** The step, or the flow between two steps. */
  elementId: string;
  stage: Stage;
  /** Own variables; those of its parents are seen as well. */
  variables: Variable[];
  /** The flow on which it came. */
  flowId?: string;
  /** Of the whole process: the step with which it was asked to begin, and the one with which it ends. */
  firstElementId?: string | undefined;
  lastElementId?: string | undefined;
  /** Id of its current activity record in the history. */
  visitId?: string;
  /** What it waits for. Without it, it moves or its children do. */
  wait?: Wait;
  /** Listeners that have run in this stage. */
  heard?: number;
  /** It only waits for a boundary or sub-process event, and doesn't keep its scope from completing. */
  watches?: true;
  task?: UserTask;
  loop?: Loop;
  /** Ids of the completed child steps that can be compensated. */
  undoable?: string[];
  planItem?: PlanItem;
  /** Ids of the on-parts of its criteria that have occurred. */
  onParts?: string[];
}

export type PlanItemState = "available" | "enabled" | "active" | "completed" | "terminated";

/** An instance of a plan item of a case. */
export interface PlanItem {
  state: PlanItemState;
  /** The state before it. */
  previousState?: PlanItemState;
  /** Which instance of a repeated item it is, from 1. */
  count: number;
  /** Its stage can't complete without it. */
  isRequired: boolean;
}

/** The stages of a step, in order. The task stages apply to user tasks only. */
export type Stage =
  | "arriving"
  | "starting"
  | "working"
  | "creating"
  | "assigning"
  | "offering"
  | "completing"
  | "ending"
  | "leaving"
  | "taking";

/** The state of a multi-instance step. Each iteration is a child execution. */
export interface Loop {
  /** What each iteration gets as its own variable. */
  items: unknown[];
  started: number;
  isSequential: boolean;
  /** Who completed a user task's iterations, and with which outcome. */
  taskAssignments?: { assignment: string | null; outcome: string }[];
}
