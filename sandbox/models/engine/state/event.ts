import type { Variable } from "../variables/index.ts";
import type { PlanItemState } from "./instance.ts";
import type { UserTask } from "./user-task.ts";

/** What happened to an instance, for its history and for others that it concerns. */
export type EngineEvent =
  | { type: "arrived"; visitId: string; executionId: string; element: Place }
  | { type: "left"; visitId: string; reason?: string }
  | { type: "taken"; visitId: string; executionId: string; flow: Place }
  | { type: "task"; task: TaskRecord }
  | { type: "taskEnded"; task: TaskRecord; reason?: string }
  | { type: "planItem"; executionId: string; element: Place; state: PlanItemState; reason?: string }
  | ({ type: "ended"; variables: Variable[] } & Ending)
  /** Broadcast to all subscribers; only within this instance if `inside` is set. */
  | { type: "signal"; name: string; inside: boolean }
  /** To one receiver. */
  | { type: "message"; name: string };

export interface Ending {
  lastElementId?: string | undefined;
  /** Why it ended before its time. */
  reason?: string;
  /** A case has ended by an exit criterion, which is no failure for its caller. */
  isExit?: true;
  error?: Failure;
}

/** A task with its place and its own variables. */
export interface TaskRecord extends UserTask {
  executionId: string;
  activityId: string;
  visitId: string;
  variables: Variable[];
}

export interface Place {
  id: string;
  kind: string;
  name: string;
}

/** Why a step failed. Boundary events catch it by its code. */
export interface Failure {
  code: string;
  message: string;
}
