import type { Work } from "./work.ts";

/** What an execution waits for. */
export type Wait =
  /** Something outside the engine that is under way. */
  | { for: "work"; id: string; work: Work }
  /** Somebody who tries the failed stage again. */
  | { for: "retry"; id: string; message: string; time: string }
  | { for: "person" }
  | { for: "time"; id: string; due: string; again?: Repetition }
  | { for: "message" | "signal"; name: string }
  /** `held` while it holds, so that it has to become true anew. */
  | { for: "condition"; condition: string; held: boolean }
  /** The other flows into a gateway. */
  | { for: "flows" }
  /** The first of its children whose event occurs. */
  | { for: "event" }
  /** Somebody who triggers it by hand. */
  | { for: "trigger" }
  /** Somebody who continues at the breakpoint. */
  | { for: "debugger" };

export interface Repetition {
  /** How often it still comes after this time; null without an end. */
  times: number | null;
  duration: string;
}
