/*
 * Starts the path that handles a fired event: beside the execution for a boundary event, inside it
 * for an event sub-process. Unless the event is set not to interrupt, the work it interrupts is
 * removed.
 */
import { type Element, isEventSubProcess } from "../model/process.ts";
import { isOff } from "../model/properties.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { openScope } from "./scopes.ts";

/** Fires a boundary event, or the start event of an event sub-process. */
export function react(run: Run, event: Element, at: Execution): void {
  const handler = event.holder;
  if (event.host) {
    const scope = run.parentOf(at);
    if (!scope) return;
    const path = run.add(scope, event.id);
    // The new path is a sibling, so it survives when this execution and its descendants are
    // removed.
    if (!isOff(event.properties, "cancelactivity")) run.remove(at, `Interrupted by ${label(event)}`);
    run.openVisit(path);
    run.go(path, "ending");
  } else if (handler && isEventSubProcess(handler)) {
    if (!isOff(event.properties, "isinterrupting")) {
      // This must come before the handler's scope is added, which would otherwise be removed as a
      // child too.
      for (const child of run.childrenOf(at)) run.remove(child, `Interrupted by ${label(event)}`);
      delete at.wait;
    }
    const scope = run.add(at, handler.id, { stage: "working" });
    run.openVisit(scope);
    openScope(run, scope, [event]);
  }
}

const label = ({ name, id }: Element): string => name || id;
