import type { Flow } from "../model/process.ts";
import type { Visit } from "../moves/visit.ts";
import type { WorkResult } from "../state/work.ts";

/** What a kind of step does. Everything around it is the same for all: see moves/stages.ts. */
export interface Behavior {
  /** An execution has come to the step. */
  enter(visit: Visit): void;
  /** What it ordered has been done. */
  resume?(visit: Visit, result: WorkResult): void;
  /** The flows on which it goes on. Without this, all whose conditions hold. */
  choose?(visit: Visit): Flow[];
}
