import { type Element, isEventSubProcess, isStart, triggerOf } from "../model/process.ts";
import { textOf } from "../model/properties.ts";
import type { Failure } from "../state/event.ts";
import type { Execution } from "../state/instance.ts";
import { isRound } from "./loops.ts";
import { react } from "./occurrences.ts";
import type { Run } from "./run.ts";

/** Looks outwards for an event that catches an error. Whether there was one. */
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
    // What goes wrong in an event sub-process is for those further out.
    const inside = below && !isEventSubProcess(below) ? startsInside(element).find(catches) : undefined;
    // The rounds of a step have their events in common.
    const event = inside ?? (isRound(run, at) ? undefined : element.borders.find(catches));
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
