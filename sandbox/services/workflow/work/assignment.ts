import type { Caller, Store, Tokens } from "#sandbox/kernel";
import type { Execution, Instance, Variable } from "#sandbox/models/engine";
import type { ScriptRunner } from "../scripts/script-runner.ts";

/** The sandbox around whoever does a work. */
export interface Surroundings {
  store: Store;
  tokens: Tokens;
  /** Of the sandbox itself, whose services a step may call. */
  address: string;
  scripts: ScriptRunner;
}

/** For whom a work is done. */
export interface Assignment extends Surroundings {
  instance: Instance;
  execution: Execution;
  /** All that the execution sees, the nearest first. */
  variables: Variable[];
  starter: Caller;
  /** Ends when nobody waits for the work any longer. */
  signal: AbortSignal;
}
