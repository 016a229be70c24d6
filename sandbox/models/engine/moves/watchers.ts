import { type Element, isEventSubProcess, isStart, triggerOf } from "../model/process.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { awaitEvent } from "./triggers.ts";
import { Visit } from "./visit.ts";

/** Errors and the like are looked for when they are raised. */
const awaited = ["Timer", "Message", "Signal", "Conditional"];

/** Waits for the events on the border of an activity, as long as it is at work. */
export const watchBorders = (run: Run, execution: Execution): void =>
  watch(run, execution, run.elementOf(execution).borders);

/** Waits for what starts the event sub-processes of a scope. */
export const watchInside = (run: Run, scope: Execution): void =>
  watch(run, scope, run.elementOf(scope).inner.filter(isEventSubProcess).flatMap(startsOf));

const startsOf = ({ inner }: Element): Element[] => inner.filter(isStart);

function watch(run: Run, execution: Execution, events: Element[]): void {
  const present = new Set(run.childrenOf(execution).map(({ elementId }) => elementId));
  for (const event of events) {
    if (present.has(event.id) || !awaited.includes(triggerOf(event) ?? "")) continue;
    const watcher = run.add(execution, event.id, { stage: "working", watches: true });
    awaitEvent(new Visit(run, watcher));
  }
}

export function stopWatching(run: Run, execution: Execution): void {
  for (const child of run.childrenOf(execution)) if (child.watches) run.remove(child);
}
