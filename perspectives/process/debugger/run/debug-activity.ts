import { newId } from "#base/id";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { TaskOverride } from "#perspectives/process/tasks";
import { kindName } from "./kind-name.ts";
import type { ModelShape, ProcessGraph } from "./process-graph.ts";

export type ActivityStatus =
  | "pending"
  | "skip"
  | "event"
  | "wait"
  | "done"
  | "success"
  | "error"
  | "taken"
  | "start"
  | "end"
  | "task"
  | "running";

/** An element at which the run stands. */
export interface DebugActivity extends ModelShape {
  /** Tells apart two paths that stand at the same element. */
  key: string;
  /** A boundary timer has none: it fires only when the developer says so. */
  libAppStatus?: ActivityStatus;
  /** The flow through which it became current. */
  curLink?: string;
  /** The incoming flows of a join that waits. */
  inputs?: { resourceId: string; status?: "done" }[] | null;
  /** The model no longer has the element. */
  isOrphan?: boolean;
  /** The boundary error event through which it left. */
  outPath?: string | null;
  /**
   * What "Check again" repeats after an error: the completion check, finishing the user task, or choosing the flows.
   * Without it, the element has failed for good and must run anew.
   */
  failedPhase?: "history" | "task" | "flows";
  taskOverride?: TaskOverride[];
}

const engineKinds = new Set([
  "CallActivity",
  "ScriptTask",
  "UserTask",
  "HttpTask",
  "MailTask",
  "CMSContentTask",
  "TesselCaptureTask",
  "SignatureTask",
  "agentTask",
]);

/** They do nothing but wait, which the debugger doesn't. */
export const waitingKinds = new Set(["ReceiveTask", "ManualTask", "CatchTimerEvent"]);

export const listenersOf = ({ properties }: ModelShape): JsonRecord[] =>
  readList(readRecord(properties.executionlisteners).executionListeners).map(readRecord);

export const needsEngine = (shape: ModelShape): boolean =>
  engineKinds.has(shape.stencil.id) ||
  (waitingKinds.has(shape.stencil.id) && listenersOf(shape).some(({ event }) => event === "end"));

/** The status with which an element becomes current. */
function initialStatus(shape: ModelShape): ActivityStatus {
  const kind = shape.stencil.id;
  if (kind === "ManualTask" || kind === "ReceiveTask") return "event";
  return needsEngine(shape) ? "pending" : "skip";
}

/** Removes a leading prefix in brackets from the name. */
export function cleanShape(shape: ModelShape): ModelShape {
  const { name } = shape.properties;
  if (typeof name !== "string") return shape;
  return { ...shape, properties: { ...shape.properties, name: name.replace(/^\[.*\]/s, "") } };
}

export const toActivity = (shape: ModelShape, state: Partial<DebugActivity> = {}): DebugActivity => ({
  ...cleanShape(shape),
  key: newId(),
  ...state,
});

/** The entries for an element that the run reaches: the element, then its boundary timers. */
export const arriveAt = (
  graph: ProcessGraph,
  shape: ModelShape,
  state: Partial<DebugActivity> = {},
): DebugActivity[] => [
  toActivity(shape, { libAppStatus: initialStatus(shape), ...state }),
  ...graph.boundaryEvents(shape, "BoundaryTimerEvent").map((timer) => toActivity(timer)),
];

/** Takes over the edits of the model. */
export const refreshCurrentActivities = (
  graph: ProcessGraph,
  current: readonly DebugActivity[],
): DebugActivity[] =>
  current.map((activity) => {
    const shape = graph.find(activity.resourceId);
    if (!shape) return { ...activity, isOrphan: true };
    // An edit may have changed the kind of element, or its listeners.
    const isUntouched = activity.libAppStatus === initialStatus(activity);
    const status = isUntouched && { libAppStatus: initialStatus(shape) };
    return { ...activity, ...cleanShape(shape), ...status, isOrphan: false };
  });

/** The name of an element, or that of its kind. */
export const activityName = (shape: ModelShape): string =>
  readText(cleanShape(shape).properties.name).trim() || kindName(shape.stencil.id);

/** What can be done with a current element. */
export type StepKind = "run" | "next" | "check" | "task";

export function stepKindOf(activity: DebugActivity): StepKind | undefined {
  const { libAppStatus: status, failedPhase, isOrphan } = activity;
  // A join goes on by itself once its paths have arrived.
  if (isOrphan || status === "wait") return undefined;
  if (failedPhase) return "check";
  if (status === "task") return "task";
  // A sub-process is running as long as there are current elements inside it.
  if (status === "running") return needsEngine(activity) ? "check" : undefined;
  return status !== "success" && needsEngine(activity) ? "run" : "next";
}

/** Whether the run goes on with an element by itself. */
export const isReady = ({ libAppStatus: status, isOrphan }: DebugActivity): boolean =>
  !isOrphan && ["pending", "skip", "start", "success"].includes(status ?? "");
