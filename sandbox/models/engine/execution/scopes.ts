import { Problem } from "#sandbox/models/expressions";
import { type Element, isEventSubProcess, isStart, triggerOf } from "../model/process.ts";
import { isOff } from "../model/properties.ts";
import type { Ending } from "../state/event.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { StepContext } from "./step-context.ts";
import { subscribeEventSubProcesses } from "./subscriptions.ts";

/** Starts the steps that a sub-process or the process itself holds. */
export function openScope(run: Run, scope: Execution, starts = startsIn(run.elementOf(scope))): void {
  subscribeEventSubProcesses(run, scope);
  for (const { id } of starts) run.go(run.add(scope, id), "arriving");
}

/** The plain start event, else another one, else all steps that no flow leads to. */
export function startsIn({ inner }: Element): Element[] {
  const starts = inner.filter(isStart);
  const start = starts.find((event) => triggerOf(event) === "None") ?? starts[0];
  const first = start ? [start] : inner.filter(isFree);
  if (first.length === 0) throw new Problem("There is no step to start with");
  return first;
}

const isFree = (step: Element): boolean =>
  step.incoming.length === 0 &&
  !step.host &&
  !isEventSubProcess(step) &&
  step.properties.isforcompensation !== true;

/** Ends an execution. When the last one of a scope ends, the scope completes. */
export function endPath(run: Run, execution: Execution): void {
  const scope = run.parentOf(execution);
  if (!scope) return;
  const isEnough = isCompleted(new StepContext(run, scope));
  run.remove(execution);
  if (isEnough) for (const child of run.childrenOf(scope)) run.remove(child, "The other steps were enough");
  closeScope(run, scope, execution.elementId);
}

/** Whether the completion condition of an ad-hoc sub-process holds. */
function isCompleted(scope: StepContext): boolean {
  const condition = scope.element.kind === "AdhocSubProcess" ? scope.text("completioncondition") : "";
  return (
    condition !== "" && !isOff(scope.element.properties, "cancelremaininginstances") && scope.holds(condition)
  );
}

export function closeScope(run: Run, scope: Execution, lastElementId?: string): void {
  if (run.childrenOf(scope).some(({ watches }) => !watches)) return;
  if (!scope.parentId) scope.lastElementId = lastElementId;
  run.go(scope, "ending");
}

export function endInstance(run: Run, how: Ending = {}): void {
  const { root } = run;
  if (!root) return;
  run.remove(root, how.reason);
  run.events.push({ type: "ended", variables: root.variables, ...how });
}
