/*
 * Creates an instance and sets it going. The order of the steps matters: declarations and given
 * values are checked before an execution exists, variables are on the root before the due date is
 * worked out in its context, and the root enters its first stage last, when everything is in
 * place.
 */
import { dueDateOf } from "../execution/due-date.ts";
import { startsIn } from "../execution/scopes.ts";
import { StepContext } from "../execution/step-context.ts";
import { checkWrite, dataObjects, requireReadable } from "../model/declared-variables.ts";
import type { Process } from "../model/process.ts";
import { textOf } from "../model/properties.ts";
import type { Instance } from "../state/instance.ts";
import type { Variable } from "../variables/index.ts";
import type { Command } from "./command.ts";

export type NewInstance = Omit<Instance, "executions" | "suspended" | "dueDate" | "startTime">;

/** An instance that hasn't begun. */
export const newInstance = (about: NewInstance, now: Date): Instance => ({
  ...about,
  startTime: now.toISOString(),
  dueDate: null,
  suspended: false,
  executions: [],
});

/** Begins at a start event, or at the usual one. Given variables win over those that the model sets. */
export const start =
  (variables: Variable[], eventId?: string): Command =>
  (run) => {
    const { process, instance } = run;
    requireReadable(process.declarations);
    for (const { name, value } of variables) checkWrite(process.declarations, name, value);
    // The chosen event travels on the root execution, where wholeProcess reads it as the element
    // to begin at.
    const root = run.add(null, "", { firstElementId: eventId });
    const given = new Set(variables.map(({ name }) => name));
    // Keeps names unique on the root: with data objects a and b and a given b, the model's a and
    // the given b remain.
    const own = dataObjects(process.root.properties).filter(({ name }) => !given.has(name));
    root.variables = [...own, ...variables];
    if (instance.debugMode) run.setLocal(root, "debugMode", true, "boolean");
    instance.dueDate = dueDateOf(new StepContext(run, root), "duedatedefinition");

    for (const name of initiatorVariables(process, eventId)) {
      if (name) run.setLocal(root, name, instance.startUserId);
    }
    run.go(root, "starting");
  };

/** The variables that get the id of whoever starts an instance. */
function initiatorVariables({ root, elements }: Process, eventId = ""): string[] {
  if (root.kind === "CasePlanModel") return [textOf(root.properties, "case_initiatorvariablename")];
  // Without a matching event, the names come from whatever startsIn finds at the root. An element
  // that names no initiator gives an empty text, which the caller skips.
  const event = elements.get(eventId);
  return (event ? [event] : startsIn(root)).map(({ properties }) => textOf(properties, "initiator"));
}
