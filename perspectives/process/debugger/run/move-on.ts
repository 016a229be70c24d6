import { readText } from "#base/json";
import { activityName, arriveAt, type DebugActivity, toActivity } from "./debug-activity.ts";
import {
  isBoundaryEvent,
  isFlow,
  isSubProcess,
  type ModelShape,
  type ProcessGraph,
} from "./process-graph.ts";

/** The current elements after a step. */
export interface Move {
  current: DebugActivity[];
  /** The elements and flows that the step has passed. */
  passed: ModelShape[];
  /** Where the step differs from a normal run. */
  note?: string;
}

/** Flows by their resource id; one is followed if its value is true. */
export type FlowResults = readonly { name: string; value: unknown }[];

/** An element or a flow that the run has passed. */
export interface PathMark {
  resourceId: string;
  type: "activity" | "line";
  /** How often, from the second time on. */
  multipleInstance?: number;
}

/** They do work in a normal run, but the debugger doesn't hand them to the engine. */
const skippedKinds = new Set([
  ...["ServiceTask", "DecisionTask", "CaseTask", "SendTask", "SendEventTask"],
  ...["Message", "Signal", "Escalation", "Compensation"].flatMap((trigger) => [
    `Throw${trigger}Event`,
    `End${trigger}Event`,
  ]),
]);

/** Leaves a current element. Without `flowResults`, all its flows are followed. */
export function moveOn(
  graph: ProcessGraph,
  current: readonly DebugActivity[],
  element: DebugActivity,
  flowResults?: FlowResults,
): Move {
  const move = entersSubProcess(graph, element)
    ? enter(graph, current, element)
    : leave(graph, current, element, flowResults);
  return { ...move, current: settle(graph, move.current) };
}

/** A join that waits for a path which can no longer come. */
export const findStuckJoin = (
  graph: ProcessGraph,
  current: readonly DebugActivity[],
): DebugActivity | undefined =>
  current.find((entry) => entry.libAppStatus === "wait" && !isReachable(graph, current, entry));

export const entersSubProcess = (graph: ProcessGraph, element: DebugActivity): boolean =>
  isSubProcess(element) && element.libAppStatus === "skip" && graph.startElements(element).length > 0;

/** The flows that are followed out of an element, and the entries for their targets. */
function computeSuccessors(graph: ProcessGraph, element: ModelShape, flowResults: FlowResults | undefined) {
  const isFollowed = ({ resourceId }: ModelShape) =>
    flowResults?.some(({ name, value }) => name === resourceId && value === true) ?? true;
  const flows = graph.outgoingFlows(element).filter(isFollowed);
  const entries = flows.flatMap((flow) => {
    const target = graph.find(flow.target?.resourceId);
    // The developer chooses which of the events occurs.
    const status = isEventGateway(element) && { libAppStatus: "event" as const };
    return target ? arriveAt(graph, target, { curLink: flow.resourceId, ...status }) : [];
  });
  return { flows, entries };
}

/** Lets joins go on for which all paths have arrived, and completes the sub-processes that are empty. */
export function settle(graph: ProcessGraph, current: readonly DebugActivity[]): DebugActivity[] {
  return current.map((entry) => {
    if (entry.libAppStatus === "wait" && canJoin(graph, current, entry))
      return { ...entry, libAppStatus: "skip", inputs: null };
    const isEntered = entry.libAppStatus === "running" && isSubProcess(entry);
    const isCompleted = isEntered && !current.some((other) => graph.isInside(other, entry));
    return isCompleted ? { ...entry, libAppStatus: "success" } : entry;
  });
}

export const isJoin = (graph: ProcessGraph, shape: ModelShape): boolean =>
  /^(Parallel|Inclusive)Gateway$/.test(shape.stencil.id) && graph.incomingFlows(shape).length > 1;

/** The boundary error events that an error of the element can reach, the nearest first. */
export const errorHandlersOf = (graph: ProcessGraph, element: ModelShape): ModelShape[] =>
  [element, ...graph.scopesOf(element)].flatMap((shape) => graph.boundaryEvents(shape, "BoundaryErrorEvent"));

/** Adds shapes to the passed path, and counts those that are on it already. */
export function markPassed(path: readonly PathMark[], shapes: readonly ModelShape[]): PathMark[] {
  const marks = new Map(path.map((mark) => [mark.resourceId, mark]));
  for (const shape of shapes) {
    const { resourceId } = shape;
    const known = marks.get(resourceId);
    const count = known && { multipleInstance: (known.multipleInstance ?? 1) + 1 };
    marks.set(resourceId, { resourceId, type: isFlow(shape) ? "line" : "activity", ...count });
  }
  return [...marks.values()];
}

/** What the developer has to know inside a sub-process that an instance would repeat. */
export function noteOnRepetition(scope: ModelShape): string | undefined {
  const { multiinstance_type: type, multiinstance_variable: variable } = scope.properties;
  if (!/^(Parallel|Sequential)$/.test(readText(type))) return undefined;
  const once = `The debugger steps through ${activityName(scope)} only once.`;
  return variable ? `${once} Set the variable ${readText(variable)} to one of the entries.` : once;
}

function enter(graph: ProcessGraph, current: readonly DebugActivity[], scope: DebugActivity): Move {
  return {
    current: [
      ...current.map((entry) =>
        entry.key === scope.key ? { ...entry, libAppStatus: "running" as const } : entry,
      ),
      ...graph.startElements(scope).flatMap((start) => arriveAt(graph, start)),
    ],
    passed: [],
    note: noteOnRepetition(scope),
  };
}

function leave(
  graph: ProcessGraph,
  current: readonly DebugActivity[],
  element: DebugActivity,
  flowResults: FlowResults | undefined,
): Move {
  const kind = element.stencil.id;
  let rest = without(graph, current, element);
  const handler = kind === "EndErrorEvent" ? catcherOf(graph, element) : graph.find(element.outPath ?? "");
  if (handler) {
    const { current: others, passed } = interrupt(graph, rest, handler);
    return {
      current: [...others, toActivity(handler, { libAppStatus: "skip" })],
      passed: [element, ...passed],
    };
  }
  if (kind === "EndErrorEvent") {
    const skipped = skippedHandlerOf(graph, element);
    const note = skipped
      ? `The debugger doesn't run event sub-processes, such as ${activityName(skipped)}.`
      : `No boundary event catches ${activityName(element)}.`;
    return { current: [], passed: [element], note };
  }
  if (kind === "EndTerminateEvent") {
    const [scope] = graph.scopesOf(element);
    return { current: rest.filter((entry) => scope && !graph.isInside(entry, scope)), passed: [element] };
  }

  const passed: ModelShape[] = [element];
  if (kind === "BoundaryTimerEvent" && String(element.properties.cancelactivity) !== "false") {
    const interrupted = interrupt(graph, rest, element);
    rest = interrupted.current;
    passed.push(...interrupted.passed);
  }
  const [link, source] = [graph.find(element.curLink), graph.sourceOf(element.curLink)];
  if (link && source && isEventGateway(source)) {
    rest = rest.filter(({ curLink }) => graph.sourceOf(curLink) !== source);
    passed.push(link);
  }
  const { flows, entries } = computeSuccessors(graph, element, flowResults);
  return {
    current: entries.reduce((all, entry) => addArrival(graph, all, entry), rest),
    passed: isEventGateway(element) ? passed : [...passed, ...flows],
    ...(skippedKinds.has(kind) && {
      note: `The debugger has passed ${activityName(element)} without running it.`,
    }),
  };
}

const isEventGateway = ({ stencil }: ModelShape): boolean => stencil.id === "EventBasedGateway";

const catcherOf = (graph: ProcessGraph, end: ModelShape): ModelShape | undefined =>
  errorHandlersOf(graph, end).find((event) => catches(event, end));

const catches = ({ properties: { errorref } }: ModelShape, end: ModelShape): boolean =>
  !errorref || errorref === end.properties.errorref;

/** The event sub-process that an error would start in a normal run. */
const skippedHandlerOf = (graph: ProcessGraph, end: ModelShape): ModelShape | undefined =>
  graph.flowNodes
    .filter((event) => event.stencil.id === "StartErrorEvent" && catches(event, end))
    .map((event) => graph.scopesOf(event))
    .find(([, outer]) => !outer || graph.isInside(end, outer))?.[0];

/** Ends the activity on which a boundary event sits, if that is still current. */
function interrupt(graph: ProcessGraph, current: DebugActivity[], event: ModelShape): Move {
  const hostId = graph.sourceOf(event.resourceId)?.resourceId;
  const host = current.find(({ resourceId }) => resourceId === hostId);
  return host ? { current: without(graph, current, host), passed: [host] } : { current, passed: [] };
}

/**
 * Removes an element with all that is inside it, and its boundary timers unless another path still stands there. A
 * boundary event that has occurred goes on.
 */
function without(
  graph: ProcessGraph,
  current: readonly DebugActivity[],
  element: DebugActivity,
): DebugActivity[] {
  const rest = current.filter((entry) => entry.key !== element.key && !graph.isInside(entry, element));
  if (rest.some(({ resourceId }) => resourceId === element.resourceId)) return rest;
  return rest.filter(
    (entry) =>
      entry.libAppStatus ||
      !isBoundaryEvent(entry) ||
      graph.sourceOf(entry.resourceId)?.resourceId !== element.resourceId,
  );
}

/** A path that reaches a join merges with those that wait there, unless one of them came by the same flow. */
function addArrival(graph: ProcessGraph, current: DebugActivity[], entry: DebugActivity): DebugActivity[] {
  if (!isJoin(graph, entry)) return [...current, entry];
  const waiting = current.find(
    ({ resourceId, inputs }) =>
      resourceId === entry.resourceId &&
      inputs?.some((input) => input.resourceId === entry.curLink && !input.status),
  );
  const before = waiting?.inputs ?? graph.incomingFlows(entry).map(({ resourceId }) => ({ resourceId }));
  const inputs = before.map((input) =>
    input.resourceId === entry.curLink ? { ...input, status: "done" as const } : input,
  );
  const join: DebugActivity = { ...(waiting ?? entry), libAppStatus: "wait", inputs };
  // The oldest stays the first, so that paths which arrived twice don't fill several joins by halves.
  return waiting ? current.map((other) => (other === waiting ? join : other)) : [...current, join];
}

/** A parallel join needs a path on each flow; an inclusive one waits as long as another path can reach it. */
function canJoin(graph: ProcessGraph, current: readonly DebugActivity[], join: DebugActivity): boolean {
  if (join.stencil.id === "ParallelGateway") {
    const hasArrived = (flow: ModelShape) =>
      join.inputs?.some(({ resourceId, status }) => resourceId === flow.resourceId && status);
    return graph.incomingFlows(join).every(hasArrived);
  }
  return !isReachable(graph, current, join);
}

/** Whether another current element leads to a join. */
const isReachable = (graph: ProcessGraph, current: readonly DebugActivity[], join: DebugActivity): boolean =>
  current.some(
    (other) =>
      other.resourceId !== join.resourceId && !graph.isInside(join, other) && graph.leadsTo(other, join),
  );
