import { isBoundaryEvent, isFlowNode } from "../language/stencils.ts";
import type { Model, Shape } from "../model/model.ts";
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

/** Every process and sub-process has a start event. */
export function* findStarts({ shapes }: Model): Iterable<Finding> {
  const scopes = new Map<Shape | undefined, Shape[]>();
  for (const shape of shapes) {
    if (/SubProcess$/.test(shape.kind) && !scopes.has(shape)) scopes.set(shape, []);
    if (!isFlowNode(shape.kind)) continue;
    const scope = scopeOf(shape);
    const steps = scopes.get(scope);
    if (steps) steps.push(shape);
    else scopes.set(scope, [shape]);
  }
  if (scopes.size === 0) scopes.set(undefined, []);

  for (const [scope, steps] of scopes) {
    if (scope?.kind === "AdhocSubProcess") continue;
    const starts = steps.filter(isStart);
    const where = scope ? nameInSentence(scope) : "the process";
    const about = scope ? { shape: scope } : {};
    if (starts.length === 0) {
      yield {
        ...about,
        problem: "START_EVENT_MISSING",
        text: `Nothing starts ${where}. Add a start event and connect it to the first step.`,
      };
    }
    const [, second] = starts.filter(({ kind }) => kind === "StartNoneEvent");
    if (second) {
      yield {
        shape: second,
        problem: "START_EVENT_AMBIGUOUS",
        text: `${call(second)} is a second start event without a trigger in ${where}. Keep one, and let it lead to a gateway if there are several ways.`,
      };
    }
  }
}

/** Every flow node is reachable and has an outgoing flow. */
export function* findUnconnectedSteps({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    if (!isFlowNode(shape.kind) || scopeOf(shape)?.kind === "AdhocSubProcess") continue;
    // Event sub-processes and compensation handlers have no sequence flows.
    if (shape.kind === "EventSubProcess" || isOn(shape.properties, "isforcompensation")) continue;
    const isReached = isStart(shape) || isBoundaryEvent(shape.kind) || shape.incoming.some(isFlow);
    const leadsOn = isEnd(shape) || shape.outgoing.some(isFlow);
    const name = call(shape);
    if (shape.kind === "BoundaryCompensationEvent") {
      if (shape.outgoing.length === 0) {
        yield {
          shape,
          problem: "COMPENSATION_MISSING",
          text: `${name} leads to no activity that undoes the work. Connect it with one by an association.`,
        };
      }
    } else if (!isReached && !leadsOn) {
      yield {
        shape,
        problem: "STEP_UNCONNECTED",
        text: `${name} isn't connected. Add an incoming and an outgoing flow.`,
      };
    } else if (!isReached) {
      yield {
        shape,
        problem: "STEP_UNREACHED",
        text: `No flow leads to ${nameInSentence(shape)}. Connect it, or delete it.`,
      };
    } else if (!leadsOn) {
      yield {
        shape,
        problem: "DEAD_END",
        text: `The path stops at ${nameInSentence(shape)}. Add an outgoing flow, for example to an end event.`,
      };
    }
  }
}

/** Flows connect steps of one process, from left to right through its events. */
export function* findWrongFlows({ shapes }: Model): Iterable<Finding> {
  for (const shape of shapes) {
    const { source, target } = shape;
    // References to missing shapes are reported by the reference rules.
    if (!isFlow(shape) || (!target && shape.record.target)) continue;
    const name = call(shape);
    if (!source || !target) {
      const end = source
        ? `leads from ${nameInSentence(source)} to nothing`
        : target
          ? `comes from nothing`
          : "is loose";
      yield { shape, problem: "FLOW_LOOSE", text: `${name} ${end}. Connect both ends, or delete it.` };
    } else if (!isFlowNode(source.kind) || !isFlowNode(target.kind)) {
      const other = isFlowNode(source.kind) ? target : source;
      yield {
        shape,
        problem: "FLOW_MISPLACED",
        text: `A sequence flow can't be connected with a ${kindOf(other)}. Use an association or a message flow.`,
      };
    } else if (isStart(target)) {
      yield {
        shape: target,
        problem: "FLOW_INTO_START",
        text: `A flow leads into ${nameInSentence(target)}. A start event has no incoming flows: connect the flow to the next step.`,
      };
    } else if (isBoundaryEvent(target.kind)) {
      yield {
        shape: target,
        problem: "FLOW_INTO_BOUNDARY",
        text: `A flow leads into ${nameInSentence(target)}, which is a boundary event. Connect the flow to the activity.`,
      };
    } else if (isEnd(source)) {
      yield {
        shape: source,
        problem: "FLOW_FROM_END",
        text: `A flow leaves ${nameInSentence(source)}, where the path ends. Use an intermediate event there.`,
      };
    } else if (source.kind === "EventSubProcess" || target.kind === "EventSubProcess") {
      yield {
        shape: source.kind === "EventSubProcess" ? source : target,
        problem: "FLOW_AT_EVENT_SUB_PROCESS",
        text: "An event sub-process starts by its event and takes part in no flow. Delete its flows, or make it a sub-process.",
      };
    } else if (scopeOf(source) !== scopeOf(target)) {
      const isBetweenPools = poolOf(source) !== poolOf(target);
      yield {
        shape,
        problem: "FLOW_ACROSS_BORDER",
        text: isBetweenPools
          ? `The flow from ${nameInSentence(source)} to ${nameInSentence(target)} crosses the border of a pool. Use a message flow.`
          : `The flow from ${nameInSentence(source)} to ${nameInSentence(target)} crosses the border of a sub-process. Connect it to the sub-process itself.`,
      };
    }
  }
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
