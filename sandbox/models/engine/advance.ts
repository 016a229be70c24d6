import { randomUUID } from "node:crypto";
import { Problem } from "#sandbox/models/expressions";
import type { Command } from "./commands/command.ts";
import type { Process } from "./model/process.ts";
import { openJoins } from "./moves/joins.ts";
import { occur } from "./moves/occurrences.ts";
import { Run } from "./moves/run.ts";
import { stages } from "./moves/stages.ts";
import { Visit } from "./moves/visit.ts";
import type { EngineEvent } from "./state/event.ts";
import type { Instance } from "./state/instance.ts";

export interface Outcome {
  /** Without executions once it has ended. */
  instance: Instance;
  events: EngineEvent[];
}

/** A model can go in circles without ever waiting. */
const mostSteps = 5000;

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
  let steps = 0;
  do {
    for (let execution = run.next(); execution; execution = run.next()) {
      if (++steps > mostSteps)
        run.fail(execution, `The process goes in circles: ${mostSteps} steps without a pause`);
      else run.attempt(execution, () => stages[execution.stage](run, execution));
    }
  } while (openJoins(run) || testConditions(run));
}

/** Transient variables last as long as the instance is at work. */
function dropTransient(run: Run): void {
  if (run.executions.some(({ wait }) => wait?.for === "work")) return;
  for (const execution of run.executions) {
    execution.variables = execution.variables.filter(({ transient }) => !transient);
  }
}

/** Lets a conditional event occur whose condition has become true. Whether there was one. */
function testConditions(run: Run): boolean {
  for (const execution of run.executions) {
    const { wait } = execution;
    if (wait?.for !== "condition") continue;
    const held = wait.held;
    wait.held = holds(new Visit(run, execution), wait.condition);
    if (!wait.held || held) continue;
    occur(run, execution);
    return true;
  }
  return false;
}

/** The variables that it asks for may come later. */
function holds(visit: Visit, condition: string): boolean {
  try {
    return visit.holds(condition);
  } catch (error) {
    if (!(error instanceof Problem)) throw error;
    return false;
  }
}
