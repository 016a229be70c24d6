import type { FailedJob, HistoricActivity } from "#perspectives/process/services";
import { arriveAt, type DebugActivity } from "./debug-activity.ts";
import { isJoin, markPassed, noteOnRepetition, type PathMark, settle } from "./move-on.ts";
import {
  isBoundaryEvent,
  isFlow,
  isSubProcess,
  type ModelShape,
  type ProcessGraph,
} from "./process-graph.ts";
import type { Variables } from "./run-variables.ts";

/** A copy of the state of a running instance, from which a debug run goes on. */
export interface DebugInstanceRecord {
  id: string;
  variables: Variables;
  curActivities: (ModelShape & { asyncMessage?: string })[];
  /** An element is here once for each flow through which it left. */
  pastActivities: { resourceId: string; outgoing?: { resourceId: string } }[];
  modelDetails: { version: number; latestVersion: number };
}

type Activities = Pick<DebugInstanceRecord, "curActivities" | "pastActivities">;

/** Finds the activities of an instance's history in its model. */
export function readActivities(
  graph: ProcessGraph,
  history: readonly Pick<HistoricActivity, "activityId" | "endTime">[],
  failedJobs: readonly Pick<FailedJob, "elementId" | "exceptionMessage">[],
): Activities {
  // The instances of a multi-instance activity are one current element.
  const current = new Map<string, Activities["curActivities"][number]>();
  const pastActivities: Activities["pastActivities"] = [];
  for (const { activityId, endTime } of history) {
    const shape = graph.findByActivityId(activityId);
    if (!shape) continue;
    const { resourceId } = shape;
    const source = graph.sourceOf(resourceId);
    if (!endTime) current.set(resourceId, shape);
    else if (!isFlow(shape)) pastActivities.push({ resourceId });
    else if (source) pastActivities.push({ resourceId: source.resourceId, outgoing: { resourceId } });
  }
  for (const { elementId, exceptionMessage: asyncMessage } of failedJobs) {
    const shape = graph.findByActivityId(elementId);
    if (shape && !isFlow(shape)) current.set(shape.resourceId, { ...shape, asyncMessage });
  }
  return { curActivities: [...current.values()], pastActivities };
}

/** Where a run stands that goes on from a running instance. */
export function restoreRun(graph: ProcessGraph, record: Activities) {
  const { curActivities, pastActivities } = record;
  const passed: PathMark[] = markPassed(
    [],
    pastActivities.flatMap(
      ({ resourceId, outgoing }) => graph.find(outgoing?.resourceId ?? resourceId) ?? [],
    ),
  );
  const entries = curActivities.flatMap((shape) => restoreActivity(graph, shape, record));
  const failures = curActivities.flatMap(({ asyncMessage }) => asyncMessage ?? []);
  const notes = curActivities.flatMap((shape) => (isSubProcess(shape) && noteOnRepetition(shape)) || []);
  return { current: settle(graph, entries), passed, message: [...notes, ...failures].join("\n") };
}

function restoreActivity(
  graph: ProcessGraph,
  { asyncMessage, ...shape }: Activities["curActivities"][number],
  { curActivities, pastActivities }: Activities,
): DebugActivity[] {
  const incoming = graph.incomingFlows(shape);
  const state: Partial<DebugActivity> = { curLink: incoming[0]?.resourceId };
  if (isJoin(graph, shape)) {
    // In a loop, earlier rounds have used up as many arrivals as the join has let through.
    const [out] = graph.outgoingFlows(shape);
    const timesTaken = (flow: ModelShape | undefined) =>
      pastActivities.filter(({ outgoing }) => outgoing && outgoing.resourceId === flow?.resourceId).length;
    state.libAppStatus = "wait";
    state.inputs = incoming.map((flow) => ({
      resourceId: flow.resourceId,
      ...(timesTaken(flow) > timesTaken(out) && { status: "done" }),
    }));
  }
  if (isSubProcess(shape)) state.libAppStatus = "running";
  // A timer that the instance waits for mustn't fire by itself.
  if (isBoundaryEvent(shape)) state.libAppStatus = undefined;
  if (asyncMessage) state.libAppStatus = "error";
  const isListed = (timer: ModelShape) =>
    curActivities.some(({ resourceId }) => resourceId === timer.resourceId);
  return arriveAt(graph, shape, state).filter((entry, index) => index === 0 || !isListed(entry));
}
