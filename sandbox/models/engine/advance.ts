import { randomUUID } from "node:crypto";
import type { Command } from "./commands/command.ts";
import { openJoins } from "./execution/joins.ts";
import { Run } from "./execution/run.ts";
import { StepContext } from "./execution/step-context.ts";
import { occur } from "./life-cycle/occurrences.ts";
import { stages } from "./life-cycle/stages.ts";
import type { Process } from "./model/process.ts";
import { evaluatePlan } from "./plan/evaluate-plan.ts";
import type { EngineEvent } from "./state/event.ts";
import type { Instance } from "./state/instance.ts";

export interface Outcome {
  /** Without executions once it has ended. */
  instance: Instance;
  events: EngineEvent[];
}

/** Limits a model that loops without ever waiting. A large one may also start all its elements at once. */
const maxStepsOf = ({ elements }: Process): number => 5000 + 10 * elements.size;

/** Applies a command to an instance, and lets it run on until all its paths wait. */
export function advance(
  process: Process,
  instance: Instance,
  now: Date,
  command: Command,
  newId: () => string = randomUUID,
): Outcome {
  const run = new Run(process, structuredClone(instance), now, newId);
  command(run);
  settle(run);
  dropTransient(run);
  return { instance: run.result(), events: run.events };
}

function settle(run: Run): void {
  if (run.instance.suspended) return;
  const maxSteps = maxStepsOf(run.process);
  let steps = 0;
  do {
    for (let execution = run.next(); execution; execution = run.next()) {
      if (++steps > maxSteps)
        run.fail(execution, `The process goes in circles: ${maxSteps} steps without a pause`);
      else run.attempt(execution, () => stages[execution.stage](run, execution));
    }
    // Plan items that start each other would go on even though each of them fails.
  } while (openJoins(run) || testConditions(run) || (steps <= maxSteps && evaluatePlan(run)));
}

/** Transient variables are dropped once the instance waits. */
function dropTransient(run: Run): void {
  if (run.executions.some(({ wait }) => wait?.for === "work")) return;
  for (const execution of run.executions) {
    execution.variables = execution.variables.filter(({ transient }) => !transient);
  }
}

/** Fires a conditional event whose condition has become true. Returns whether one fired. */
function testConditions(run: Run): boolean {
  for (const execution of run.executions) {
    const { wait } = execution;
    if (wait?.for !== "condition") continue;
    const held = wait.held;
    wait.held = new StepContext(run, execution).holdsYet(wait.condition);
    if (!wait.held || held) continue;
    occur(run, execution);
    return true;
  }
  return false;
}
