import { type Element, isEventSubProcess, isStart, triggerOf } from "../model/process.ts";
import { textOf } from "../model/properties.ts";
import type { Failure } from "../state/event.ts";
import type { Execution } from "../state/instance.ts";
import { isIteration } from "./loops.ts";
import { react } from "./reactions.ts";
import type { Run } from "./run.ts";

/** Throws an error to the nearest enclosing handler. Returns whether one caught it. */
export const raiseError = (run: Run, from: Execution, { code }: Failure): boolean =>
  raise(run, from, "Error", "errorref", code);

/** The same for an escalation, which needn't be caught. */
export const escalate = (run: Run, from: Execution, code: string): boolean =>
  raise(run, from, "Escalation", "escalationref", code);

function raise(run: Run, from: Execution, trigger: string, key: string, code: string): boolean {
  const catches = (event: Element) => {
    const caught = textOf(event.properties, key);
    return triggerOf(event) === trigger && (!caught || caught === code);
  };
  let below: Element | undefined;
  for (let at: Execution | undefined = from; at; at = run.parentOf(at)) {
    const element = run.elementOf(at);
    // An error in an event sub-process propagates past the scope that contains it.
    const inside = below && !isEventSubProcess(below) ? startsInside(element).find(catches) : undefined;
    // The iterations of a multi-instance step share its boundary events.
    const event = inside ?? (isIteration(run, at) ? undefined : element.boundaryEvents.find(catches));
    if (event) {
      react(run, event, at);
      return true;
    }
    below = element;
  }
  return false;
}

const startsInside = ({ inner }: Element): Element[] =>
  inner.filter(isEventSubProcess).flatMap((handler) => handler.inner.filter(isStart));
