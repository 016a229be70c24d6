import { type Element, isEventSubProcess } from "../model/process.ts";
import { isOff } from "../model/properties.ts";
import { triggerPlanItem } from "../plan/plan-items.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { openScope } from "./scopes.ts";
import { nextTime } from "./triggers.ts";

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

/** Fires a boundary event, or the start event of an event sub-process. */
export function react(run: Run, event: Element, at: Execution): void {
  const handler = event.holder;
  if (event.host) {
    const scope = run.parentOf(at);
    if (!scope) return;
    const path = run.add(scope, event.id);
    if (!isOff(event.properties, "cancelactivity")) run.remove(at, `Interrupted by ${label(event)}`);
    run.openVisit(path);
    run.go(path, "ending");
  } else if (handler && isEventSubProcess(handler)) {
    if (!isOff(event.properties, "isinterrupting")) {
      for (const child of run.childrenOf(at)) run.remove(child, `Interrupted by ${label(event)}`);
      delete at.wait;
    }
    const scope = run.add(at, handler.id, { stage: "working" });
    run.openVisit(scope);
    openScope(run, scope, [event]);
  }
}

const label = ({ name, id }: Element): string => name || id;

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
