import type { StepContext } from "../execution/step-context.ts";
import type { Flow } from "../model/process.ts";
import type { WorkResult } from "../state/work.ts";

/** What is specific to a kind of step. The shared life cycle is in execution/stages.ts. */
export interface Behavior {
  /** Called when an execution enters the step. */
  enter(visit: StepContext): void;
  /** Called with the result of the step's external work. */
  resume?(visit: StepContext, result: WorkResult): void;
  /** Called when the step's user task has been completed. */
  completed?(visit: StepContext): void;
  /** The flows on which it goes on. Without this, all whose conditions hold. */
  choose?(visit: StepContext): Flow[];
}
