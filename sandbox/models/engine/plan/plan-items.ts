import { type Criteria, isListener, isOccurrence, type Transition } from "#sandbox/models/cmmn";
import { isIteration } from "../execution/loops.ts";
import type { Run } from "../execution/run.ts";
import { StepContext } from "../execution/step-context.ts";
import { nextTime } from "../execution/triggers.ts";
import { type Listener, lifecycleListeners } from "../model/listeners.ts";
import type { Execution, PlanItemState } from "../state/instance.ts";

/*
 * The life cycle of a plan item: available, enabled if it starts by hand, active, then completed or terminated.
 * While it is active, its execution passes the stages of any other step.
 */

/** Makes a plan item available in its stage. @param count which instance of a repeated item it is, from 1 */
export function createPlanItem(run: Run, stage: Execution, elementId: string, count = 1): Execution {
  const execution = run.add(stage, elementId, { wait: { for: "criteria" } });
  const visit = new StepContext(run, execution);
  if (visit.isOn("repetitionenabled")) setCounter(visit, count);
  execution.planItem = { state: "available", count, isRequired: count === 1 && ruleHolds(visit, "required") };
  run.notePlanItem(execution);
  return execution;
}

/** Goes on with an available item whose entry criterion is satisfied, or which has none. */
export function enterPlanItem(run: Run, execution: Execution): void {
  const visit = new StepContext(run, execution);
  const next = repeatsOnEntry(visit) && visit.isOn("repetitionenabled") && createNext(run, execution);
  // What the other entry criteria have heard so far counts for the next instance.
  if (next) next.onParts = execution.onParts?.filter((id) => isEntryPart(visit, id)) ?? [];
  if (isOccurrence(visit.element.kind)) {
    run.go(execution, "arriving");
  } else if (ruleHolds(visit, "manualactivation")) {
    setState(run, execution, "enabled");
    run.wait(execution, { for: "trigger" });
  } else {
    start(run, execution);
  }
}

/** Starts an enabled item, or ends one that waits for a trigger or its time. A cycle leaves a new timer behind. */
export function triggerPlanItem(run: Run, execution: Execution): void {
  const { wait, planItem } = execution;
  if (planItem?.state === "enabled") {
    start(run, execution);
    return;
  }
  const next = wait?.for === "time" && wait.again && createNext(run, execution);
  if (next && wait.again) {
    next.stage = "working";
    run.wait(next, { for: "time", id: run.newId(), ...nextTime(wait.again, run.now) });
  }
  run.go(execution, "ending");
}

export function completePlanItem(run: Run, execution: Execution): void {
  const visit = new StepContext(run, execution);
  if (!repeatsOnEntry(visit) && ruleHolds(visit, "repetition")) createNext(run, execution);
  terminateChildren(run, execution);
  setState(run, execution, "completed");
  run.remove(execution);
  announce(run, execution, "complete");
}

/** @param criterionId the exit criterion that was satisfied; none if the item ends with its stage */
export function terminatePlanItem(
  run: Run,
  execution: Execution,
  reason: string,
  criterionId?: string,
): void {
  terminateChildren(run, execution, reason);
  run.remove(execution, reason);
  announce(run, execution, "exit", criterionId);
}

export function terminateChildren(run: Run, stage: Execution, reason = "Its stage has completed"): void {
  for (const child of run.childrenOf(stage)) if (child.planItem) terminatePlanItem(run, child, reason);
}

/** The lifecycle listeners that run before or after an item's work. Each iteration of a multi-instance task runs them. */
export function listenersOf(run: Run, execution: Execution, event: string): Listener[] {
  const { planItem } = isIteration(run, execution) ? (run.parentOf(execution) ?? execution) : execution;
  if (!planItem) return [];
  const { state, previousState = "" } = planItem;
  const { properties } = run.elementOf(execution);
  return event === "start"
    ? lifecycleListeners(properties, previousState, state)
    : lifecycleListeners(properties, state, "completed");
}

/** The criteria that an item listens to now: those for entry only while it is available. */
export function openCriteria(run: Run, execution: Execution): Criteria {
  const { entry = [], exit = [] } = run.elementOf(execution).criteria ?? {};
  return {
    entry: execution.wait?.for === "criteria" ? entry : [],
    exit: awaitsRepetition(run, execution) ? [] : exit,
  };
}

/** A rule that is switched on holds, unless its condition says otherwise. */
export function ruleHolds(
  visit: StepContext,
  rule: "required" | "repetition" | "manualactivation" | "completionneutral",
): boolean {
  return visit.isOn(`${rule}enabled`) && visit.holdsYet(visit.text(`${rule}rulecondition`) || "true");
}

/**
 * Whether an available item only stands ready for a further instance. The standard creates that instance when its
 * entry criterion is satisfied, so until then it neither exits nor keeps its stage open.
 */
export const awaitsRepetition = (run: Run, execution: Execution): boolean =>
  execution.wait?.for === "criteria" &&
  (execution.planItem?.count ?? 1) > 1 &&
  repeatsOnEntry(new StepContext(run, execution));

/** Whether such an item starts now. As on completion, its rule sees the counter of the instance before. */
export function mayRepeat(visit: StepContext): boolean {
  const count = visit.execution.planItem?.count ?? 1;
  setCounter(visit, count - 1);
  const holds = ruleHolds(visit, "repetition");
  setCounter(visit, count);
  return holds;
}

function setCounter(visit: StepContext, count: number): void {
  const name = visit.text("repetitioncountervariablename") || "repetitionCounter";
  visit.run.setLocal(visit.execution, name, count);
}

function start(run: Run, execution: Execution): void {
  setState(run, execution, "active");
  run.go(execution, "arriving");
  announce(run, execution, "start");
}

function setState(run: Run, execution: Execution, state: PlanItemState): void {
  const { planItem } = execution;
  if (planItem) execution.planItem = { ...planItem, state, previousState: planItem.state };
  run.notePlanItem(execution);
}

/** An item that waits for other items repeats whenever they trigger it. Any other repeats when it has completed. */
const repeatsOnEntry = ({ element }: StepContext): boolean =>
  !isListener(element.kind) && (element.criteria?.entry.some(({ onParts }) => onParts.length > 0) ?? false);

const isEntryPart = ({ element }: StepContext, id: string): boolean =>
  element.criteria?.entry.some(({ onParts }) => onParts.some((part) => part.id === id)) ?? false;

function createNext(run: Run, execution: Execution): Execution | undefined {
  const stage = run.parentOf(execution);
  return stage && createPlanItem(run, stage, execution.elementId, (execution.planItem?.count ?? 0) + 1);
}

/** Notes a transition at the on-parts that wait for it. */
function announce(run: Run, source: Execution, transition: Transition, criterionId?: string): void {
  for (const execution of run.executions) {
    const { criteria } = run.elementOf(execution);
    if (!criteria?.entry.length && !criteria?.exit.length) continue;
    const { entry, exit } = openCriteria(run, execution);
    const occurred = [...entry, ...exit]
      .flatMap(({ onParts }) => onParts)
      .filter((part) => part.sourceId === source.elementId && part.transition === transition)
      .filter((part) => !part.criterionId || part.criterionId === criterionId)
      .map(({ id }) => id);
    if (occurred.length > 0) execution.onParts = [...new Set([...(execution.onParts ?? []), ...occurred])];
  }
}
