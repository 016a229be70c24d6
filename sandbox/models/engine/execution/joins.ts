import type { Element } from "../model/process.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import type { StepContext } from "./step-context.ts";

/** Parallel join: waits until an execution has arrived on each incoming flow. */
export function joinParallel({ run, execution, element }: StepContext): void {
  run.wait(execution, { for: "flows" });
  const arrived = waitingWith(run, execution);
  if (element.incoming.every(({ id }) => arrived.some(({ flowId }) => flowId === id))) merge(run, arrived);
}

/** Inclusive join: waits until no other execution can arrive. `openJoins` checks that once all are idle. */
export function joinInclusive({ run, execution }: StepContext): void {
  run.wait(execution, { for: "flows" });
}

/** Fires an inclusive join that no further execution can reach. Returns whether one fired. */
export function openJoins(run: Run): boolean {
  for (const execution of run.executions) {
    const gateway = run.elementOf(execution);
    if (execution.wait?.for !== "flows" || gateway.kind !== "InclusiveGateway") continue;
    const others = run.executions.filter(
      ({ id, parentId, elementId, watches }) =>
        id !== execution.id && parentId === execution.parentId && elementId !== gateway.id && !watches,
    );
    if (others.some((other) => leadsTo(stepOf(run, other), gateway))) continue;
    merge(run, waitingWith(run, execution));
    return true;
  }
  return false;
}

const waitingWith = (run: Run, { parentId, elementId }: Execution): Execution[] =>
  run.executions.filter(
    (other) => other.parentId === parentId && other.elementId === elementId && other.wait?.for === "flows",
  );

/** Merges one execution from each incoming flow into one. */
function merge(run: Run, arrived: Execution[]): void {
  const byFlow = new Map(arrived.toReversed().map((execution) => [execution.flowId, execution]));
  const [first, ...others] = [...byFlow.values()].reverse();
  for (const other of others) run.remove(other);
  if (first) run.go(first, "ending");
}

/** An execution on a flow counts as being at the flow's target. */
function stepOf(run: Run, { elementId }: Execution): Element | undefined {
  return run.process.elements.get(elementId) ?? run.process.flows.get(elementId)?.target;
}

/** Whether a path leads from a step to a gateway, without passing it before. */
function leadsTo(step: Element | undefined, gateway: Element): boolean {
  const seen = new Set<Element>();
  const open = step ? [step] : [];
  for (let at = open.pop(); at; at = open.pop()) {
    if (at === gateway) return true;
    if (seen.has(at)) continue;
    seen.add(at);
    open.push(...at.outgoing.map(({ target }) => target), ...at.boundaryEvents);
  }
  return false;
}
