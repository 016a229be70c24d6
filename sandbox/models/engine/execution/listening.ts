import { Problem } from "#sandbox/models/expressions";
import type { Listener } from "../model/listeners.ts";
import type { Execution, Stage } from "../state/instance.ts";
import { mailOf } from "./mail.ts";
import type { Run } from "./run.ts";
import { StepContext } from "./step-context.ts";

/** Runs the listeners of a stage one after the other, then goes on with the next stage. */
export function listen(run: Run, execution: Execution, listeners: Listener[], next: Stage): void {
  const listener = listeners[execution.heard ?? 0];
  if (!listener) {
    run.go(execution, next);
    return;
  }
  const visit = new StepContext(run, execution);
  switch (listener.does) {
    case "run":
      visit.order({ type: "script", script: listener.script });
      return;
    case "mail":
      visit.order({ type: "mail", mail: mailOf(visit, listener.mail) });
      return;
    case "fail":
      throw new Problem(listener.message);
    case "evaluate":
      visit.value("expression", listener);
      runListener(run, execution);
  }
}

/** Goes on with the next listener. */
export function runListener(run: Run, execution: Execution): void {
  execution.heard = (execution.heard ?? 0) + 1;
  run.go(execution, execution.stage);
}
