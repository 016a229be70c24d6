import type { Variable } from "../variables/index.ts";
import type { UserTask } from "./user-task.ts";

/** What happened to an instance, for its history and for others that it concerns. */
export type EngineEvent =
  | { type: "arrived"; visitId: string; executionId: string; element: Place }
  | { type: "left"; visitId: string; reason?: string }
  | { type: "taken"; visitId: string; executionId: string; flow: Place }
  | { type: "task"; task: TaskRecord }
  | { type: "taskEnded"; task: TaskRecord; reason?: string }
  | { type: "ended"; variables: Variable[]; reason?: string; error?: Failure; lastElementId?: string }
  /** Broadcast to all subscribers; only within this instance if `inside` is set. */
  | { type: "signal"; name: string; inside: boolean }
  /** To one receiver. */
  | { type: "message"; name: string };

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
