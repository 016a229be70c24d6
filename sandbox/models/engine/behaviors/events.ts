/*
 * Carries out the steps that throw or await events. A thrown message or signal is only added to
 * the run's events, and the path goes on. Escalations, errors and termination act on the
 * surrounding scopes instead and may remove the execution that caused them.
 */
import { Problem } from "#sandbox/models/expressions";
import { escalate, raiseError } from "../execution/errors.ts";
import { closeScope, endInstance, openScope } from "../execution/scopes.ts";
import type { StepContext } from "../execution/step-context.ts";
import { awaitEvent, messageOf, signalOf } from "../execution/triggers.ts";
import type { Element } from "../model/process.ts";
import type { Behavior } from "./behavior.ts";

/** Nothing to do. */
export const pass: Behavior = { enter: (visit) => visit.done() };

/** Waits until its event occurs. */
export const catchEvent: Behavior = { enter: awaitEvent };

export const throwMessage: Behavior = {
  enter(visit) {
    visit.run.events.push({ type: "message", name: messageOf(visit) });
    visit.done();
  },
};

export const throwSignal: Behavior = {
  enter(visit) {
    visit.run.events.push({ type: "signal", ...signalOf(visit) });
    visit.done();
  },
};

export const throwEscalation: Behavior = {
  enter(visit) {
    escalate(visit.run, visit.execution, visit.text("escalationref"));
    // A catcher may have removed this execution, and calling done then would continue a cancelled
    // path.
    const isInterrupted = !visit.run.find(visit.execution.id);
    if (!isInterrupted) visit.done();
  },
};

/** Compensates one step with what was done inside it, or all completed steps in reverse order. */
export const throwCompensation: Behavior = {
  enter(visit) {
    const { run, execution } = visit;
    const scope = run.parentOf(execution);
    const only = visit.text("activityref");
    const done = (scope?.undoable ?? []).filter(
      (id) => !only || isWithin(run.process.elements.get(id), only),
    );
    // Taking the ids off the scope before the handlers run keeps a later compensation from undoing
    // the same steps again. Steps outside activityref stay on it.
    if (scope) scope.undoable = (scope.undoable ?? []).filter((id) => !done.includes(id));
    // With [a, b, c] undoable, the handlers of c come first, then those of b and a. A step without
    // an undo adds none.
    const handlers = done.reverse().flatMap((id) => run.process.elements.get(id)?.undo ?? []);
    if (handlers.length > 0) openScope(run, execution, handlers);
    else visit.done();
  },
};

/**
 * Climbs through the holders, so naming a sub-process also matches the steps nested in it at any
 * depth.
 */
const isWithin = (step: Element | undefined, id: string): boolean =>
  step !== undefined && (step.id === id || isWithin(step.holder, id));

export const endWithError: Behavior = { enter: (visit) => throwError(visit, visit.text("errorref")) };

/**
 * Looks for a catcher inside the instance first. Only if there is none does the instance end with
 * the error, and that needs a caller to receive it.
 */
export function throwError({ run, execution }: StepContext, code: string): void {
  const error = { code, message: `The process raised the error ${code || "without a code"}` };
  if (raiseError(run, execution, error)) return;
  // An uncaught error propagates to the calling process.
  if (!run.instance.caller) throw new Problem(`Nothing catches the error ${code || "without a code"}`);
  endInstance(run, { error, reason: error.message, lastElementId: execution.elementId });
}

/** Stops all other paths of the process or sub-process. */
export const terminate: Behavior = {
  enter({ run, execution }) {
    const scope = run.parentOf(execution);
    if (!scope) return;
    // The execution itself goes first and without a reason, so that the loop below marks only the
    // other paths as terminated.
    run.remove(execution);
    for (const child of run.childrenOf(scope)) run.remove(child, "Terminated by an end event");
    closeScope(run, scope, execution.elementId);
  },
};
