/*
 * Enters the steps that hold other steps by opening a scope on their execution. For a whole
 * process, event listeners on the model are refused first, so no scope opens then.
 */
import { Problem } from "#sandbox/models/expressions";
import { openScope } from "../execution/scopes.ts";
import type { Element } from "../model/process.ts";
import { rowsOf, textOf } from "../model/properties.ts";
import type { Behavior } from "./behavior.ts";

export const wholeProcess: Behavior = {
  enter({ run, execution, element }) {
    refuseEventListeners(element);
    // Without a known start element, openScope gets undefined, just as for a sub-process, which
    // names no start.
    const first = run.process.elements.get(execution.firstElementId ?? "");
    openScope(run, execution, first && [first]);
  },
};

/** Its steps run inside it. When the last path has ended, it goes on. */
export const subProcess: Behavior = {
  enter: ({ run, execution }) => openScope(run, execution),
};

export function refuseEventListeners({ properties }: Element): void {
  const [listener] = rowsOf(properties, "eventlisteners", "eventListeners");
  if (listener)
    throw new Problem(
      `The sandbox doesn't run event listeners, such as the one for "${textOf(listener, "event")}"`,
    );
}
