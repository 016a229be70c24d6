import type { Sentry } from "#sandbox/models/cmmn";
import type { Run } from "../execution/run.ts";
import { endInstance } from "../execution/scopes.ts";
import { StepContext } from "../execution/step-context.ts";
import type { Execution } from "../state/instance.ts";
import {
  awaitsRepetition,
  enterPlanItem,
  mayRepeat,
  openCriteria,
  ruleHolds,
  terminatePlanItem,
} from "./plan-items.ts";

/** Acts on the satisfied criteria of a case, or else completes a stage. Returns whether anything has changed. */
export function evaluatePlan(run: Run): boolean {
  if (!run.process.root.criteria) return false;
  const items = run.executions.filter(({ planItem, parentId }) => planItem || !parentId);
  const changed = items.filter((item) => run.find(item.id) && applyCriteria(new StepContext(run, item)));
  // Inner stages first: their completion may start something in the stage around them.
  return changed.length > 0 || items.toReversed().some((item) => completeStage(new StepContext(run, item)));
}

/** An exit wins over an entry. */
function applyCriteria(visit: StepContext): boolean {
  const { run, execution } = visit;
  const { entry, exit } = openCriteria(run, execution);
  const met = exit.find((sentry) => isSatisfied(visit, sentry));
  if (met) {
    const reason = "An exit criterion was met";
    if (execution.parentId) terminatePlanItem(run, execution, reason, met.id);
    else endInstance(run, { reason, isExit: true });
    return true;
  }
  if (execution.wait?.for !== "criteria") return false;
  // A condition that stays true would repeat the item without end.
  const isRepetition = awaitsRepetition(run, execution);
  const satisfied = entry.find(
    (sentry) => (sentry.onParts.length > 0 || !isRepetition) && isSatisfied(visit, sentry),
  );
  if (satisfied) forget(execution, satisfied);
  else if (entry.length > 0) return false;
  // A repetition that its rule refuses still uses up the events.
  if (isRepetition && !mayRepeat(visit)) {
    execution.onParts = [];
    return false;
  }
  enterPlanItem(run, execution);
  return true;
}

function isSatisfied(visit: StepContext, sentry: Sentry): boolean {
  const { onParts, condition, isOnEvent } = sentry;
  const { execution } = visit;
  const occurred = execution.onParts ?? [];
  if (isOnEvent) forget(execution, sentry);
  return onParts.every(({ id }) => occurred.includes(id)) && visit.holdsYet(condition || "true");
}

function forget(execution: Execution, { onParts }: Sentry): void {
  execution.onParts = execution.onParts?.filter((id) => !onParts.some((part) => part.id === id)) ?? [];
}

/**
 * A stage can complete when none of its items is active or still required. It does so by itself if it has
 * auto-complete or only completion-neutral items are left; otherwise it can be triggered.
 */
function completeStage(stage: StepContext): boolean {
  const { run, execution, element } = stage;
  const isOpen = execution.wait?.for === "planItems" || execution.wait?.for === "trigger";
  const isContainer = element.kind === "Stage" || !execution.parentId;
  if (!isContainer || !isOpen || execution.planItem?.state === "enabled") return false;
  const left = run.childrenOf(execution).filter((item) => !awaitsRepetition(run, item));
  const canComplete = !left.some(isPending);
  const isAutomatic =
    stage.isOn("autocompleteenabled") && stage.holdsYet(stage.text("autocompletecondition") || "true");
  const isNeutral = (item: Execution) => ruleHolds(new StepContext(run, item), "completionneutral");
  const isDone = canComplete && (isAutomatic || left.every(isNeutral));
  if (isDone) run.go(execution, "ending");
  else run.wait(execution, { for: canComplete ? "trigger" : "planItems" });
  return isDone;
}

const isPending = ({ planItem, wait }: Execution): boolean =>
  planItem?.state === "active" || planItem?.isRequired === true || wait?.for === "retry";
