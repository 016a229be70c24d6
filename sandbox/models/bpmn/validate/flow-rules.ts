import type { Model, Shape } from "../model/model.ts";
import { isBoundaryEvent, isFlowNode } from "../model/stencils.ts";
import { call, type Finding, kindOf, nameInSentence } from "./finding.ts";
import { isOn } from "./property.ts";

export const isFlow = ({ kind }: Shape): boolean => kind === "SequenceFlow";
const isStart = ({ kind }: Shape): boolean => kind.startsWith("Start");
const isEnd = ({ kind }: Shape): boolean => kind.startsWith("End");

/** What steps belong to: a sub-process, a pool, or the process itself. */
function scopeOf({ parent }: Shape): Shape | undefined {
  return parent?.kind === "Lane" ? scopeOf(parent) : parent;
}

const poolOf = (shape: Shape | undefined): Shape | undefined =>
  !shape || shape.kind === "Pool" ? shape : poolOf(shape.parent);

/** The steps of the process, of each sub-process and of each pool with steps. The process is `undefined`. */
function stepsByScope({ shapes }: Model): Map<Shape | undefined, Shape[]> {
  const scopes = new Map<Shape | undefined, Shape[]>();
  const stepsOf = (scope: Shape | undefined): Shape[] => {
    const steps = scopes.get(scope) ?? [];
    scopes.set(scope, steps);
    return steps;
  };
  for (const shape of shapes) {
    if (/SubProcess$/.test(shape.kind)) stepsOf(shape);
    if (isFlowNode(shape.kind)) stepsOf(scopeOf(shape)).push(shape);
  }
  if (scopes.size === 0) stepsOf(undefined);
  return scopes;
}

/** Every process and sub-process has a start event. Of several pools, only one begins by itself. */
export function* findStarts(model: Model): Iterable<Finding> {
  let begin: Shape | undefined;
  for (const [scope, steps] of stepsByScope(model)) {
    if (scope?.kind === "AdhocSubProcess") continue;
    const where = scope ? nameInSentence(scope) : "the process";
    if (!steps.some(isStart)) {
      yield {
        ...(scope && { shape: scope }),
        problem: "START_EVENT_MISSING",
        text: `Nothing starts ${where}. Add a start event and connect it to the first step.`,
      };
    }
    const [first, second] = steps.filter(({ kind }) => kind === "StartNoneEvent");
    const isPool = !scope || scope.kind === "Pool";
    if (isPool && begin && first) {
      yield {
        shape: first,
        problem: "START_EVENT_AMBIGUOUS",
        text: `An instance begins at ${nameInSentence(begin)}, so ${nameInSentence(first)} never starts. Let a message start it.`,
      };
    }
    if (isPool) begin ??= first;
    if (second) {
      yield {
        shape: second,
        problem: "START_EVENT_AMBIGUOUS",
        text: `${call(second)} is a second start event without a trigger in ${where}. Keep one, and let it lead to a gateway if there are several ways.`,
      };
    }
  }
}

/** Event sub-processes, compensation handlers and the steps of ad-hoc sub-processes have no sequence flows. */
const needsFlows = (shape: Shape): boolean =>
  isFlowNode(shape.kind) &&
  shape.kind !== "EventSubProcess" &&
  !isOn(shape.properties, "isforcompensation") &&
  scopeOf(shape)?.kind !== "AdhocSubProcess";

/** Every flow node is reachable and has an outgoing flow. */
export function* findUnconnectedSteps({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes.filter(needsFlows)) {
    const gap =
      shape.kind === "BoundaryCompensationEvent" ? findMissingHandler(shape) : findMissingFlow(shape);
    if (gap) yield { shape, ...gap };
  }
}

type Fault = Omit<Finding, "shape">;

function findMissingHandler(event: Shape): Fault | undefined {
  if (event.outgoing.length > 0) return undefined;
  return {
    problem: "COMPENSATION_MISSING",
    text: `${call(event)} leads to no activity that undoes the work. Connect it with one by an association.`,
  };
}

function findMissingFlow(step: Shape): Fault | undefined {
  const isReached = isStart(step) || isBoundaryEvent(step.kind) || step.incoming.some(isFlow);
  const leadsOn = isEnd(step) || step.outgoing.some(isFlow);
  if (isReached && leadsOn) return undefined;
  if (isReached)
    return {
      problem: "DEAD_END",
      text: `The path stops at ${nameInSentence(step)}. Add an outgoing flow, for example to an end event.`,
    };
  if (leadsOn)
    return {
      problem: "STEP_UNREACHED",
      text: `No flow leads to ${nameInSentence(step)}. Connect it, or delete it.`,
    };
  const isHandler = step.incoming.some(({ source }) => source?.kind === "BoundaryCompensationEvent");
  if (isHandler)
    return {
      problem: "STEP_UNCONNECTED",
      text: `${call(step)} undoes another step. Switch on For compensation under Advanced.`,
    };
  return {
    problem: "STEP_UNCONNECTED",
    text: `${call(step)} isn't connected. Add an incoming and an outgoing flow.`,
  };
}

/** Flows connect steps of one process, from left to right through its events. */
export function* findWrongFlows({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes.filter(isFlow)) {
    const { source, target } = shape;
    // References to missing shapes are reported by the reference rules.
    if (!target && shape.record.target) continue;
    const finding = source && target ? findWrongEnd(shape, source, target) : describeLooseEnd(shape);
    if (finding) yield finding;
  }
}

function describeLooseEnd(flow: Shape): Finding {
  const { source, target } = flow;
  const end = target ? "comes from nothing" : "is loose";
  const ends = source ? `leads from ${nameInSentence(source)} to nothing` : end;
  return {
    shape: flow,
    problem: "FLOW_LOOSE",
    text: `${call(flow)} ${ends}. Connect both ends, or delete it.`,
  };
}

/** The first rule that a flow between two shapes breaks. */
function findWrongEnd(flow: Shape, source: Shape, target: Shape): Finding | undefined {
  const other = [source, target].find(({ kind }) => !isFlowNode(kind));
  if (other)
    return {
      shape: flow,
      problem: "FLOW_MISPLACED",
      text: `A sequence flow can't be connected with a ${kindOf(other)}. Use an association or a message flow.`,
    };
  if (isStart(target))
    return {
      shape: target,
      problem: "FLOW_INTO_START",
      text: `A flow leads into ${nameInSentence(target)}. A start event has no incoming flows: connect the flow to the next step.`,
    };
  if (isBoundaryEvent(target.kind))
    return {
      shape: target,
      problem: "FLOW_INTO_BOUNDARY",
      text: `A flow leads into ${nameInSentence(target)}, which is a boundary event. Connect the flow to the activity.`,
    };
  if (isEnd(source))
    return {
      shape: source,
      problem: "FLOW_FROM_END",
      text: `A flow leaves ${nameInSentence(source)}, where the path ends. Use an intermediate event there.`,
    };
  const eventSubProcess = [source, target].find(({ kind }) => kind === "EventSubProcess");
  if (eventSubProcess)
    return {
      shape: eventSubProcess,
      problem: "FLOW_AT_EVENT_SUB_PROCESS",
      text: "An event sub-process starts by its event and takes part in no flow. Delete its flows, or make it a sub-process.",
    };
  return scopeOf(source) === scopeOf(target) ? undefined : describeCrossing(flow, source, target);
}

function describeCrossing(flow: Shape, source: Shape, target: Shape): Finding {
  const way = `The flow from ${nameInSentence(source)} to ${nameInSentence(target)}`;
  return {
    shape: flow,
    problem: "FLOW_ACROSS_BORDER",
    text:
      poolOf(source) === poolOf(target)
        ? `${way} crosses the border of a sub-process. Connect it to the sub-process itself.`
        : `${way} crosses the border of a pool. Use a message flow.`,
  };
}

/** Messages go from one pool to another. */
export function* findWrongMessages({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    const { source, target } = shape;
    if (shape.kind !== "MessageFlow") continue;
    if (!source || !target) {
      yield {
        shape,
        problem: "MESSAGE_LOOSE",
        text: `${call(shape)} has a loose end. Connect both ends, or delete it.`,
      };
    } else if (poolOf(source) === poolOf(target)) {
      yield {
        shape,
        problem: "MESSAGE_WITHIN_POOL",
        text: `A message flow leads from ${nameInSentence(source)} to ${nameInSentence(target)} in the same pool. Use a sequence flow.`,
      };
    }
  }
}
