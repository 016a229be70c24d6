import { behaviorOf } from "../behaviors/index.ts";
import { openFlows } from "../execution/flows.ts";
import { listen, runListener } from "../execution/listening.ts";
import { endIteration, isIteration, isLoop, openLoop } from "../execution/loops.ts";
import type { Run } from "../execution/run.ts";
import { endInstance, endPath } from "../execution/scopes.ts";
import { StepContext } from "../execution/step-context.ts";
import { subscribeBoundaryEvents, unsubscribe } from "../execution/subscriptions.ts";
import { flowListeners, stepListeners, taskListeners } from "../model/listeners.ts";
import { isActivity } from "../model/process.ts";
import { completePlanItem, listenersOf, terminateChildren } from "../plan/plan-items.ts";
import type { Execution, Stage } from "../state/instance.ts";
import type { WorkResult } from "../state/work.ts";

/** The life cycle of a step, and of the whole process. Only "working" and "leaving" depend on the kind of step. */
export const stages: Record<Stage, (run: Run, execution: Execution) => void> = {
  arriving(run, execution) {
    execution.elementId = run.process.flows.get(execution.elementId)?.target.id ?? execution.elementId;
    if (isLoop(run, execution)) {
      openLoop(run, execution);
      return;
    }
    run.openVisit(execution);
    const visit = new StepContext(run, execution);
    const isSkipped = visit.text("skipexpression") !== "" && visit.holds(visit.text("skipexpression"));
    if (isSkipped) run.go(execution, "leaving");
    else if (run.instance.debugMode && isActivity(visit.element)) run.wait(execution, { for: "debugger" });
    else run.go(execution, "starting");
  },

  starting: (run, execution) => runStepListeners(run, execution, "start", "working"),

  working(run, execution) {
    if (!isIteration(run, execution)) subscribeBoundaryEvents(run, execution);
    behaviorOf(run.elementOf(execution)).enter(new StepContext(run, execution));
  },

  creating: (run, execution) => runTaskListeners(run, execution, "create", "assigning"),

  assigning(run, execution) {
    if (execution.task?.assignee) runTaskListeners(run, execution, "assignment", "offering");
    else run.go(execution, "offering");
  },

  offering(run, execution) {
    run.wait(execution, { for: "person" });
    run.offerTask(execution);
  },

  completing: (run, execution) => runTaskListeners(run, execution, "complete", "ending"),

  ending(run, execution) {
    unsubscribe(run, execution);
    if (execution.task) behaviorOf(run.elementOf(execution)).completed?.(new StepContext(run, execution));
    run.closeTask(execution);
    runStepListeners(run, execution, "end", "leaving");
  },

  leaving(run, execution) {
    if (!execution.parentId) {
      terminateChildren(run, execution, "The case has completed");
      endInstance(run, { lastElementId: execution.lastElementId });
      return;
    }
    if (execution.planItem) {
      completePlanItem(run, execution);
      return;
    }
    if (isIteration(run, execution)) {
      recordForCompensation(run, execution);
      endIteration(run, execution);
      return;
    }
    const visit = new StepContext(run, execution);
    const flows = behaviorOf(visit.element).choose?.(visit) ?? openFlows(visit);
    recordForCompensation(run, execution);
    if (flows.length === 0) {
      endPath(run, execution);
      return;
    }
    run.closeVisit(execution);
    const scope = run.parentOf(execution);
    for (const [index, flow] of flows.entries()) {
      // The execution itself takes one flow, so that its history stays continuous.
      const path = index === 0 || !scope ? execution : run.add(scope, flow.id);
      run.take(path, flow);
      run.go(path, "taking");
    }
  },

  taking: (run, execution) =>
    listen(run, execution, flowListeners(run.flowOf(execution).properties), "arriving"),
};

/** Continues an execution with the result of its external work. */
export function resume(run: Run, execution: Execution, result: WorkResult): void {
  if (execution.stage !== "working") runListener(run, execution);
  else behaviorOf(run.elementOf(execution)).resume?.(new StepContext(run, execution), result);
}

function runStepListeners(run: Run, execution: Execution, event: string, next: Stage): void {
  const { properties, criteria } = run.elementOf(execution);
  listen(
    run,
    execution,
    criteria ? listenersOf(run, execution, event) : stepListeners(properties, event),
    next,
  );
}

function runTaskListeners(run: Run, execution: Execution, event: string, next: Stage): void {
  listen(run, execution, taskListeners(run.elementOf(execution).properties, event), next);
}

/** What was done inside a step that has no handler of its own can be undone from outside. */
function recordForCompensation(run: Run, execution: Execution): void {
  const scope = run.parentOf(execution);
  const done = run.elementOf(execution).undo ? [execution.elementId] : execution.undoable;
  if (done && scope) scope.undoable = [...(scope.undoable ?? []), ...done];
  delete execution.undoable;
}
