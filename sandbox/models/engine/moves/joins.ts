import type { Element } from "../model/process.ts";
import type { Execution } from "../state/instance.ts";
import type { Run } from "./run.ts";
import type { Visit } from "./visit.ts";

/** Holds an execution at a gateway until one has come on each flow. */
export function joinAll({ run, execution, element }: Visit): void {
  run.wait(execution, { for: "flows" });
  const arrived = waitingWith(run, execution);
  if (element.incoming.every(({ id }) => arrived.some(({ flowId }) => flowId === id))) merge(run, arrived);
}

/** Holds an execution at a gateway until no other can still come. That shows when all have moved. */
export function joinThoseThatCome({ run, execution }: Visit): void {
  run.wait(execution, { for: "flows" });
}

/** Opens the gateways that wait in vain for more. Whether it opened one. */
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

/** One goes on for all, one from each flow. */
function merge(run: Run, arrived: Execution[]): void {
  const byFlow = new Map(arrived.toReversed().map((execution) => [execution.flowId, execution]));
  const [first, ...others] = [...byFlow.values()].reverse();
  for (const other of others) run.remove(other);
  if (first) run.go(first, "ending");
}

/** An execution on a flow is as good as at its end. */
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
    open.push(...at.outgoing.map(({ target }) => target), ...at.borders);
  }
  return false;
}
