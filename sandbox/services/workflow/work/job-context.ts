import type { Caller, Store, Tokens } from "#sandbox/kernel";
import type { Execution, Instance, Variable } from "#sandbox/models/engine";
import type { ScriptRunner } from "../scripts/script-runner.ts";

/** What jobs need of the sandbox. */
export interface JobEnvironment {
  store: Store;
  tokens: Tokens;
  /** Of the sandbox itself, whose services a step may call. */
  address: string;
  scripts: ScriptRunner;
}

/** The instance and execution that a job runs for. */
export interface JobContext extends JobEnvironment {
  instance: Instance;
  execution: Execution;
  /** All that the execution sees, the nearest first. */
  variables: Variable[];
  starter: Caller;
  /** Aborts when the job is canceled. */
  signal: AbortSignal;
}

/** A path alone means the platform itself, wherever that runs. */
export const absoluteUrl = (url: string, { address }: JobEnvironment): string =>
  url.startsWith("/") ? address + url : url;
