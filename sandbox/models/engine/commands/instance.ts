/*
 * Holds commands that change an instance as a whole or the variables of one execution. Those that
 * name an execution do nothing if it isn't found.
 */
import { endInstance } from "../execution/scopes.ts";
import type { Variable } from "../variables/index.ts";
import type { Command } from "./command.ts";

/** Suspends the instance. Results that arrive meanwhile are kept. */
export const suspend: Command = ({ instance }) => {
  instance.suspended = true;
};

export const activate: Command = (run) => {
  run.instance.suspended = false;
  for (const execution of run.executions) {
    // A parent whose children do the work must not enter its stage again, or its step would begin
    // twice. Children that watch or are plan items don't count as such work.
    const isAtWork = run.childrenOf(execution).some(({ watches, planItem }) => !watches && !planItem);
    if (!execution.wait && !isAtWork) run.go(execution, execution.stage);
  }
};

export const terminateInstance =
  (reason: string): Command =>
  (run) =>
    endInstance(run, { reason });

/** Sets variables as seen from an execution; only its own if they are local. */
export const setVariables =
  (executionId: string, variables: Variable[], isLocal: boolean): Command =>
  (run) => {
    const execution = run.find(executionId);
    if (!execution) return;
    for (const variable of variables) run.assign(execution, variable, isLocal);
  };

export const deleteVariable =
  (executionId: string, name: string): Command =>
  (run) => {
    const execution = run.find(executionId);
    // Only the execution's own variable goes. One of the same name on a parent stays.
    if (execution) execution.variables = execution.variables.filter((variable) => variable.name !== name);
  };
