import { Problem } from "#sandbox/models/expressions";
import type { Element } from "../model/process.ts";
import { isRecord, rowsOf, textOf } from "../model/properties.ts";
import type { Execution, Loop } from "../state/instance.ts";
import type { Run } from "./run.ts";
import { StepContext } from "./step-context.ts";
import { subscribeBoundaryEvents } from "./subscriptions.ts";

const maxRounds = 1000;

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
  if (items.length > maxRounds) throw new Problem(`The step can't be done ${items.length} times`);
  if (items.length === 0) {
    run.go(body, "leaving");
    return;
  }
  const inTurn = textOf(run.elementOf(body).properties, "multiinstance_type") === "Sequential";
  const loop: Loop = { items, started: 0, inTurn };
  body.loop = loop;
  subscribeBoundaryEvents(run, body);
  do startIteration(run, body, loop);
  while (!inTurn && loop.started < items.length);
}

function startIteration(run: Run, body: Execution, loop: Loop): void {
  const round = run.add(body, body.elementId);
  const item = loop.items[loop.started];
  run.setLocal(round, "loopCounter", loop.started);
  const name = textOf(run.elementOf(body).properties, "multiinstance_variable");
  if (name && item !== undefined) run.setLocal(round, name, item);
  loop.started++;
  count(run, body, loop, 0);
  run.go(round, "arriving");
}

/** Ends an iteration. The step completes with the last one, or when its completion condition holds. */
export function endIteration(run: Run, round: Execution): void {
  const body = run.parentOf(round);
  const loop = body?.loop;
  if (!loop) return;
  count(run, body, loop, 1);
  const condition = textOf(run.elementOf(body).properties, "multiinstance_condition");
  const isEnough = condition !== "" && new StepContext(run, round).holds(condition);
  run.remove(round);
  const isLast = loop.started === loop.items.length && roundsOf(run, body).length === 0;
  if (!isLast && !isEnough) {
    if (loop.inTurn) startIteration(run, body, loop);
    return;
  }
  for (const child of run.childrenOf(body)) run.remove(child, "The other rounds were enough");
  delete body.loop;
  run.go(body, "leaving");
}

const roundsOf = (run: Run, body: Execution): Execution[] =>
  run.childrenOf(body).filter(({ watches }) => !watches);

/** Updates the counter variables that completion conditions use. */
function count(run: Run, body: Execution, { items, started }: Loop, closing: number): void {
  const active = roundsOf(run, body).length - closing;
  run.setLocal(body, "nrOfInstances", items.length);
  run.setLocal(body, "nrOfActiveInstances", active);
  run.setLocal(body, "nrOfCompletedInstances", started - active);
}

/** One item for each iteration: the collection's entries, or placeholders for a plain count. */
function itemsOf(visit: StepContext): unknown[] {
  const count = visit.filled("multiinstance_cardinality");
  if (count) {
    if (!/^\d+$/.test(count)) throw new Problem(`"${count}" is no number of times`);
    return Array.from({ length: Math.min(Number(count), maxRounds + 1) }, () => undefined);
  }
  const list = listOf(visit);
  if (!Array.isArray(list))
    throw new Problem(`The collection "${visit.text("multiinstance_collection")}" is not a list`);
  return visit.element.kind === "UserTask" ? list.map((item) => toAssignment(item, visit.element)) : list;
}

/** A list comes as an expression, as JSON text, or as the name of a variable. */
function listOf(visit: StepContext): unknown {
  const value = visit.value("multiinstance_collection");
  if (typeof value !== "string") return value;
  const named = visit.run.variable(visit.execution, value)?.value;
  if (named !== undefined) return named;
  try {
    return JSON.parse(value);
  } catch {
    return undefined;
  }
}

/** User tasks read the fields of an entry. One that is only a name is the assignee's. */
const toAssignment = (item: unknown, { properties }: Element): unknown =>
  textOf(properties, "multiinstance_variable") === "assignment" && !isRecord(item)
    ? { assignee: String(item), candidateUsers: "", candidateGroups: "" }
    : item;
