/*
 * Moves an execution through a step, one stage at a time: each stage does its share, then names
 * the next stage, waits, or ends the path. The common way is arriving, starting, working, ending,
 * leaving and taking, which leads back to arriving at the flow's target; creating to completing
 * are a detour for tasks that a person does. Stages with listeners give the next stage to
 * `listen`, and `resume` picks up when ordered work is done.
 */
import { behaviorOf } from "../behaviors/index.ts";
import { executionListeners, taskListeners } from "../model/listeners.ts";
import { isActivity } from "../model/process.ts";
import type { Execution, Stage } from "../state/instance.ts";
import type { WorkResult } from "../state/work.ts";
import { openFlows } from "./flows.ts";
import { hear, listen } from "./listening.ts";
import { closeRound, isLoop, isRound, openLoop } from "./loops.ts";
import type { Run } from "./run.ts";
import { endPath } from "./scopes.ts";
import { Visit } from "./visit.ts";
import { stopWatching, watchBorders } from "./watchers.ts";

/** What every execution goes through at every step. Only "working" and "leaving" depend on the kind of step. */
export const stages: Record<Stage, (run: Run, execution: Execution) => void> = {
  arriving(run, execution) {
    // After "taking", the id is that of a flow and is replaced by its target's. An id that belongs
    // to no flow stays as it is.
    execution.elementId = run.process.flows.get(execution.elementId)?.target.id ?? execution.elementId;
    if (isLoop(run, execution)) {
      openLoop(run, execution);
      return;
    }
    run.openVisit(execution);
    const visit = new Visit(run, execution);
    // A skipped step goes straight to "leaving": no listeners run, no borders are watched and no
    // behavior is entered. The visit is opened before this, since "leaving" closes it.
    const isSkipped = visit.text("skipexpression") !== "" && visit.holds(visit.text("skipexpression"));
    if (isSkipped) run.go(execution, "leaving");
    else if (run.instance.debugMode && isActivity(visit.element)) run.wait(execution, { for: "debugger" });
    else run.go(execution, "starting");
  },

  starting: (run, execution) => hearStep(run, execution, "start", "working"),

  working(run, execution) {
    // If each round set watchers, one border event would be awaited as often as there are rounds.
    if (!isRound(run, execution)) watchBorders(run, execution);
    behaviorOf(run.elementOf(execution)).enter(new Visit(run, execution));
  },

  creating: (run, execution) => hearTask(run, execution, "create", "assigning"),

  assigning(run, execution) {
    // Read only after the "create" listeners, so an assignee that they set counts too.
    if (execution.task?.assignee) hearTask(run, execution, "assignment", "offering");
    else run.go(execution, "offering");
  },

  offering(run, execution) {
    run.wait(execution, { for: "person" });
    run.offerTask(execution);
  },

  completing: (run, execution) => hearTask(run, execution, "complete", "ending"),

  ending(run, execution) {
    // Watchers go first, or a border event could still fire while the "end" listeners run.
    stopWatching(run, execution);
    run.closeTask(execution);
    hearStep(run, execution, "end", "leaving");
  },

  leaving(run, execution) {
    if (isRound(run, execution)) {
      closeRound(run, execution);
      return;
    }
    const visit = new Visit(run, execution);
    const flows = behaviorOf(visit.element).choose?.(visit) ?? openFlows(visit);
    // Must come before the check for flows, or a step at the end of a path would never be noted.
    noteUndoable(run, visit);
    if (flows.length === 0) {
      endPath(run, execution);
      return;
    }
    run.closeVisit(execution);
    const scope = run.parentOf(execution);
    // With three flows, the execution takes the first and two new ones under the same scope take
    // the others.
    for (const [index, flow] of flows.entries()) {
      // One goes on as itself, so that its history tells of its whole way.
      const path = index === 0 || !scope ? execution : run.add(scope, flow.id);
      run.take(path, flow);
      run.go(path, "taking");
    }
  },

  taking: (run, execution) =>
    listen(run, execution, executionListeners(run.flowOf(execution).properties, "take"), "arriving"),
};

/** Goes on after what an execution ordered has been done. */
export function resume(run: Run, execution: Execution, result: WorkResult): void {
  // Outside "working", the result belongs to a listener, so the next one is heard.
  if (execution.stage !== "working") hear(run, execution);
  else behaviorOf(run.elementOf(execution)).resume?.(new Visit(run, execution), result);
}

function hearStep(run: Run, execution: Execution, event: string, next: Stage): void {
  listen(run, execution, executionListeners(run.elementOf(execution).properties, event), next);
}

function hearTask(run: Run, execution: Execution, event: string, next: Stage): void {
  listen(run, execution, taskListeners(run.elementOf(execution).properties, event), next);
}

/**
 * Appends in the order in which steps are left; a step left twice is listed twice.
 */
function noteUndoable(run: Run, { element, execution }: Visit): void {
  const scope = run.parentOf(execution);
  if (element.undo && scope) scope.undoable = [...(scope.undoable ?? []), element.id];
}
