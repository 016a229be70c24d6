import type { Work } from "./work.ts";

/** What an execution waits for. */
export type Wait =
  /** External work in progress. */
  | { for: "work"; id: string; work: Work }
  /** A retry of the failed stage. */
  | { for: "retry"; id: string; message: string; time: string }
  | { for: "person" }
  | { for: "time"; id: string; due: string; again?: Repetition }
  | { for: "message" | "signal"; name: string }
  /** `held` is set while the condition is true, so that it fires only on a change. */
  | { for: "condition"; condition: string; held: boolean }
  /** The other flows into a gateway. */
  | { for: "flows" }
  /** The first of its children whose event occurs. */
  | { for: "event" }
  /** An entry criterion of a plan item. */
  | { for: "criteria" }
  /** The plan items of a stage. */
  | { for: "planItems" }
  /** A manual trigger. */
  | { for: "trigger" }
  /** The debugger's continue command. */
  | { for: "debugger" };

export interface Repetition {
  /** Remaining repetitions; null if unlimited. */
  times: number | null;
  duration: string;
  /** From when the repetitions count, and how many have been due since. Timers of earlier versions lack both. */
  start?: string;
  passed?: number;
}
