import type { StoreApi } from "zustand";
import { readText } from "#base/json";
import type { Breakpoint } from "./breakpoints.ts";
import { arriveAt, type DebugActivity } from "./debug-activity.ts";
import type { PathMark } from "./move-on.ts";
import type { Output } from "./output.ts";
import type { ModelShape, ProcessGraph } from "./process-graph.ts";
import { loadModelVariables, type Variables, withVariables } from "./run-variables.ts";
import type { DebugRequests } from "./temporary-runs.ts";

export interface DebugState {
  graph: ProcessGraph;
  /** The run takes the first one that is ready. */
  current: readonly DebugActivity[];
  passed: readonly PathMark[];
  variables: Variables;
  /** Of each HTTP task's last run, by its resource id; the latest last. */
  httpResults: ReadonlyMap<string, Variables>;
  breakpoints: readonly Breakpoint[];
  /** The breakpoint that has halted the run, or -1. */
  hitIndex: number;
  /** The run goes on by itself. */
  isRunning: boolean;
  /** The key of the element whose step is under way, or "". */
  busyKey: string;
  /** The key of the user task whose dialog is open, or "". */
  openTask: string;
  message: string;
  output: Output | null;
  /** Used by HTTP tasks in place of the developer's own, unless it is "". */
  token: string;
}

export type DebugStore = StoreApi<DebugState>;

/** What a run needs from outside. */
export interface DebugHost {
  requests: DebugRequests;
  /** The keys of all temporary models begin with it. */
  keyPrefix: string;
  /** The developer. */
  userId: string;
  /** Brings an element into view. */
  reveal(element: ModelShape): void;
  pause(milliseconds: number): Promise<void>;
}

/** The state with which a run of the model begins. Breakpoints and the token outlast a restart. */
export function initialState(graph: ProcessGraph, userId: string): Omit<DebugState, "breakpoints" | "token"> {
  const starts = graph.startElements();
  const initiators = starts.flatMap(({ properties }) => readText(properties.initiator) || []);
  const initiator = { type: "string", value: userId, encryption: false, scope: "local" };
  return {
    graph,
    current: starts.flatMap((start) =>
      arriveAt(graph, start, start.stencil.id.startsWith("Start") ? { libAppStatus: "start" } : {}),
    ),
    passed: [],
    variables: withVariables(
      loadModelVariables(graph.properties),
      initiators.map((name) => ({ name, ...initiator })),
    ),
    httpResults: new Map(),
    hitIndex: -1,
    isRunning: false,
    busyKey: "",
    openTask: "",
    message: "",
    output: null,
  };
}

export const findActivity = (store: DebugStore, key: string): DebugActivity | undefined =>
  store.getState().current.find((element) => element.key === key);

export const changeActivity = (store: DebugStore, key: string, changes: Partial<DebugActivity>): void =>
  store.setState(({ current }) => ({
    current: current.map((element) => (element.key === key ? { ...element, ...changes } : element)),
  }));
