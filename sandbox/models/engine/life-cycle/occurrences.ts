import { react } from "../execution/reactions.ts";
import type { Run } from "../execution/run.ts";
import { nextTime } from "../execution/triggers.ts";
import { triggerPlanItem } from "../plan/plan-items.ts";
import type { Execution } from "../state/instance.ts";

/** Continues an execution whose timer, message, signal or condition has fired. */
export function occur(run: Run, execution: Execution): void {
  const parent = run.parentOf(execution);
  if (execution.planItem) {
    triggerPlanItem(run, execution);
  } else if (execution.watches && parent) {
    react(run, run.elementOf(execution), parent);
    resubscribe(run, execution);
  } else if (parent?.wait?.for === "event") {
    chooseEvent(run, parent, execution);
  } else {
    run.go(execution, "ending");
  }
}

/** Subscribes again to a non-interrupting event; to a timer only if it repeats. */
function resubscribe(run: Run, watcher: Execution): void {
  const { wait } = watcher;
  if (!run.find(watcher.id) || wait?.for !== "time") return;
  if (wait.again) run.wait(watcher, { for: "time", id: wait.id, ...nextTime(wait.again, run.now) });
  else run.remove(watcher);
}

/** The first event that fires selects the flow after an event-based gateway. */
function chooseEvent(run: Run, gateway: Execution, event: Execution): void {
  const scope = run.parentOf(gateway);
  if (!scope) return;
  const path = run.add(scope, event.elementId);
  run.take(path, run.flowOf(event));
  path.elementId = event.elementId;
  run.remove(gateway);
  run.openVisit(path);
  run.go(path, "ending");
}
