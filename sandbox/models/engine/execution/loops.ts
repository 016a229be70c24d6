import { Problem } from "#sandbox/models/expressions";
import type { Element } from "../model/process.ts";
import { isRecord, parsed, rowsOf, textOf } from "../model/properties.ts";
import type { Execution, Loop } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { StepContext } from "./step-context.ts";
import { subscribeBoundaryEvents } from "./subscriptions.ts";

const maxIterations = 1000;

/** Whether an execution is the parent of a multi-instance step's iterations. */
export const isLoop = (run: Run, execution: Execution): boolean =>
  /^(Parallel|Sequential)$/.test(textOf(run.elementOf(execution).properties, "multiinstance_type")) &&
  !isIteration(run, execution);

/** Whether an execution is one iteration. */
export function isIteration(run: Run, execution: Execution): boolean {
  const parent = run.parentOf(execution);
  return parent?.loop !== undefined && parent.elementId === execution.elementId;
}

export function openLoop(run: Run, body: Execution): void {
  const [aggregation] = rowsOf(run.elementOf(body).properties, "variableaggregations", "aggregations");
  if (aggregation) {
    throw new Problem(
      `The sandbox has no class ${textOf(aggregation, "delegateExpression")} to aggregate variables`,
    );
  }
  const items = itemsOf(new StepContext(run, body));
  if (items.length > maxIterations) throw new Problem(`The step can't be done ${items.length} times`);
  if (items.length === 0) {
    run.go(body, "leaving");
    return;
  }
  const isSequential = textOf(run.elementOf(body).properties, "multiinstance_type") === "Sequential";
  const loop: Loop = { items, started: 0, isSequential };
  body.loop = loop;
  subscribeBoundaryEvents(run, body);
  do startIteration(run, body, loop);
  while (!isSequential && loop.started < items.length);
}

function startIteration(run: Run, body: Execution, loop: Loop): void {
  const iteration = run.add(body, body.elementId);
  const item = loop.items[loop.started];
  run.setLocal(iteration, "loopCounter", loop.started);
  const name = textOf(run.elementOf(body).properties, "multiinstance_variable");
  if (name && item !== undefined) run.setLocal(iteration, name, item);
  loop.started++;
  count(run, body, loop, 0);
  run.go(iteration, "arriving");
}

/** Ends an iteration. The step completes with the last one, or when its completion condition holds. */
export function endIteration(run: Run, iteration: Execution): void {
  const body = run.parentOf(iteration);
  const loop = body?.loop;
  if (!loop) return;
  count(run, body, loop, 1);
  const condition = textOf(run.elementOf(body).properties, "multiinstance_condition");
  const isConditionMet = condition !== "" && new StepContext(run, iteration).holds(condition);
  run.remove(iteration);
  const isLast = loop.started === loop.items.length && iterationsOf(run, body).length === 0;
  if (!isLast && !isConditionMet) {
    if (loop.isSequential) startIteration(run, body, loop);
    return;
  }
  for (const child of run.childrenOf(body)) run.remove(child, "The completion condition was met");
  delete body.loop;
  run.go(body, "leaving");
}

const iterationsOf = (run: Run, body: Execution): Execution[] =>
  run.childrenOf(body).filter(({ watches }) => !watches);

/** Updates the counter variables that completion conditions use. */
function count(run: Run, body: Execution, { items, started }: Loop, closing: number): void {
  const active = iterationsOf(run, body).length - closing;
  run.setLocal(body, "nrOfInstances", items.length);
  run.setLocal(body, "nrOfActiveInstances", active);
  run.setLocal(body, "nrOfCompletedInstances", started - active);
}

/** One item for each iteration: the collection's entries, or placeholders for a plain count. */
function itemsOf(visit: StepContext): unknown[] {
  const count = visit.filled("multiinstance_cardinality");
  if (count) {
    if (!/^\d+$/.test(count)) throw new Problem(`"${count}" is no number of times`);
    return Array.from({ length: Math.min(Number(count), maxIterations + 1) }, () => undefined);
  }
  const list = listOf(visit);
  if (!Array.isArray(list))
    throw new Problem(`The collection "${visit.text("multiinstance_collection")}" is not a list`);
  return visit.element.kind === "UserTask" ? list.map((item) => toAssignment(item, visit.element)) : list;
}

/** A list comes as JSON text, as an expression, or as the name of a variable. */
function listOf(visit: StepContext): unknown {
  const written = parsed(visit.element.properties.multiinstance_collection);
  if (Array.isArray(written)) return withExpressionsResolved(visit, written);
  const value = visit.value("multiinstance_collection");
  if (typeof value !== "string") return value;
  return parsed(visit.run.variable(visit.execution, value)?.value ?? value);
}

/** Resolves each text on its own, so that a variable's content can't change the structure around it. */
function withExpressionsResolved(visit: StepContext, value: unknown): unknown {
  if (typeof value === "string") return visit.resolve(value);
  const resolve = (member: unknown) => withExpressionsResolved(visit, member);
  if (Array.isArray(value)) return value.map(resolve);
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, resolve(member)]));
}

/** User tasks read the fields of an entry. One that is only a name is the assignee's. */
const toAssignment = (item: unknown, { properties }: Element): unknown =>
  textOf(properties, "multiinstance_variable") === "assignment" && !isRecord(item)
    ? { assignee: String(item ?? ""), candidateUsers: "", candidateGroups: "" }
    : item;
