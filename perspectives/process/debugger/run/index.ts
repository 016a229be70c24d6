export {
  type Breakpoint,
  BreakpointOperators,
  granularities,
  isDateType,
} from "./breakpoints.ts";
export {
  type ActivityStatus,
  activityName,
  type DebugActivity,
  isReady,
  type StepKind,
  stepKindOf,
} from "./debug-activity.ts";
export { DebugRun } from "./debug-run.ts";
export type { DebugState } from "./debug-state.ts";
export { type DebugInstanceRecord, readActivities } from "./instance-record.ts";
export { findStuckJoin, type PathMark } from "./move-on.ts";
export { isBoundaryEvent, type ModelShape, ProcessGraph } from "./process-graph.ts";
export { dataPropertyValue, variableTypes } from "./run-variables.ts";
export { scriptModel } from "./temporary-model.ts";
export type { DebugRequests } from "./temporary-runs.ts";
