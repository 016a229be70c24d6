import type { Run } from "../execution/run.ts";
import { occur } from "../life-cycle/occurrences.ts";
import type { Execution } from "../state/instance.ts";
import type { Wait } from "../state/wait.ts";
import type { Variable } from "../variables/index.ts";
import type { Command } from "./command.ts";

/** Fires all timers that are due. */
export const reachTime: Command = (run) => {
  const now = run.now.toISOString();
  occurAt(run, (wait) => wait.for === "time" && wait.due <= now);
};

export const receiveSignal =
  (name: string): Command =>
  (run) =>
    occurAt(run, (wait) => wait.for === "signal" && wait.name === name);

/** Only the first that waits gets it. */
export const receiveMessage =
  (name: string): Command =>
  (run) => {
    const receiver = run.executions.find(({ wait }) => wait?.for === "message" && wait.name === name);
    if (receiver) occur(run, receiver);
  };

function occurAt(run: Run, fits: (wait: Wait) => boolean): void {
  for (const execution of run.executions) {
    // One event can cancel the subscription to another.
    const isThere = run.find(execution.id) === execution;
    if (isThere && execution.wait && fits(execution.wait)) occur(run, execution);
  }
}

/** Whether an execution goes on when somebody triggers it by hand. */
export const isTriggerable = ({ wait }: Execution): boolean =>
  ["trigger", "message", "signal", "time", "condition"].includes(wait?.for ?? "");

export const trigger =
  (executionId: string, variables: Variable[] = []): Command =>
  (run) => {
    const execution = run.find(executionId);
    if (!execution || !isTriggerable(execution)) return;
    for (const variable of variables) run.assign(execution, variable);
    occur(run, execution);
  };

/** Goes on from the breakpoint before an activity. */
export const continueRun =
  (executionId: string): Command =>
  (run) => {
    const execution = run.find(executionId);
    if (execution?.wait?.for === "debugger") run.go(execution, "starting");
  };
