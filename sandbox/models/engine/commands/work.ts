/*
 * Brings the results of external work back into a run. An execution is found by the id of the work
 * it waits for, so a late or repeated answer finds nothing and changes nothing. Success and
 * failure both record their service calls first; success then stores the changed variables and
 * resumes the stage, while failure looks for an error event before it lets the execution fail. A
 * failed execution waits for a retry, which enters the same stage again.
 */
import { raiseError } from "../execution/errors.ts";
import type { Run } from "../execution/run.ts";
import { resume } from "../life-cycle/stages.ts";
import type { Failure } from "../state/event.ts";
import type { Execution } from "../state/instance.ts";
import type { ServiceCall, WorkResult } from "../state/work.ts";
import type { Command } from "./command.ts";

/** The variable that lists the service calls of an instance. */
const callList = "call_array";

/** Delivers the result of external work. Results of canceled work are ignored. */
export const finishWork =
  (workId: string, result: WorkResult): Command =>
  (run) => {
    const execution = atWork(run, workId);
    if (!execution) return;
    noteCalls(run, result.calls);
    for (const { name, value, isLocal, isDate } of result.changes ?? []) {
      // The date type is given only to a variable that doesn't exist yet; an existing one is set
      // without a type.
      const type = isDate && !run.variable(execution, name) ? "date" : undefined;
      if (isLocal) run.setLocal(execution, name, value, type);
      else run.set(execution, name, value, type);
    }
    if (execution.task && result.assignee !== undefined) execution.task.assignee = result.assignee;
    run.attempt(execution, () => resume(run, execution, result));
  };

export const failWork =
  (workId: string, failure: Failure, calls?: ServiceCall[]): Command =>
  (run) => {
    const execution = atWork(run, workId);
    if (!execution) return;
    noteCalls(run, calls);
    // The execution fails only when no event takes the error, since a caught error already has a
    // path to go on with.
    if (!raiseError(run, execution, failure)) run.fail(execution, failure.message);
  };

/** Tries a failed stage again. */
export const retry =
  (jobId: string): Command =>
  (run) => {
    const failed = run.executions.find(({ wait }) => wait?.for === "retry" && wait.id === jobId);
    if (failed) run.go(failed, failed.stage);
  };

const atWork = (run: Run, workId: string): Execution | undefined =>
  run.executions.find(({ wait }) => wait?.for === "work" && wait.id === workId);

function noteCalls(run: Run, calls: ServiceCall[] = []): void {
  const { root } = run;
  if (!root || calls.length === 0) return;
  // The list grows with each delivery. If the variable is missing or holds something other than an
  // array, the list starts afresh.
  const known = run.variable(root, callList)?.value;
  const added = withoutEncrypted(run, calls);
  run.setLocal(root, callList, [...(Array.isArray(known) ? known : []), ...added], "json");
}

/** Everybody who may see the instance can read its calls, but not what it keeps encrypted. */
function withoutEncrypted(run: Run, calls: ServiceCall[]): ServiceCall[] {
  // Empty strings are left out, because replacing an empty text would put "***" between all
  // characters.
  const secrets = run.executions
    .flatMap(({ variables }) => variables)
    .flatMap(({ encryption, value }) => (encryption && typeof value === "string" && value ? [value] : []));
  // Works on a copy made through JSON, so the given calls stay as they are. A secret is also
  // replaced inside a longer text: with the secret "abc", "key=abc" becomes "key=***".
  return JSON.parse(JSON.stringify(calls), (_, value) =>
    typeof value === "string"
      ? secrets.reduce((text, secret) => text.replaceAll(secret, "***"), value)
      : value,
  );
}
