import { type Element, isEventSubProcess, isStart, triggerOf } from "../model/process.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { StepContext } from "./step-context.ts";
import { awaitEvent } from "./triggers.ts";

/** Other events need no subscription: their handler is looked up when they are thrown. */
const awaited = ["Timer", "Message", "Signal", "Conditional", "EventRegistry"];

/** Subscribes to an activity's boundary events while it is active. */
export const subscribeBoundaryEvents = (run: Run, execution: Execution): void =>
  watch(run, execution, run.elementOf(execution).boundaryEvents);

/** Subscribes to the start events of a scope's event sub-processes. */
export const subscribeEventSubProcesses = (run: Run, scope: Execution): void =>
  watch(run, scope, run.elementOf(scope).inner.filter(isEventSubProcess).flatMap(startsOf));

const startsOf = ({ inner }: Element): Element[] => inner.filter(isStart);

function watch(run: Run, execution: Execution, events: Element[]): void {
  const present = new Set(run.childrenOf(execution).map(({ elementId }) => elementId));
  for (const event of events) {
    if (present.has(event.id) || !awaited.includes(triggerOf(event) ?? "")) continue;
    const watcher = run.add(execution, event.id, { stage: "working", watches: true });
    try {
      awaitEvent(new StepContext(run, watcher));
    } catch (error) {
      // A retry would take it for a subscription.
      run.remove(watcher);
      throw error;
    }
  }
}

export function unsubscribe(run: Run, execution: Execution): void {
  for (const child of run.childrenOf(execution)) if (child.watches) run.remove(child);
}
