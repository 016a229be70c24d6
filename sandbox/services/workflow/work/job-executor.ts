/*
 * Runs the external work of instances and turns each outcome into a command for the report
 * callback. The map of running jobs ties it together: take compares it with the jobs an instance
 * waits for, and #execute enters a job there and reports only if the entry is still present at the
 * end. The jobs share one ScriptRunner, so their scripts wait for one another.
 */
import { type Command, type Execution, failWork, finishWork } from "#sandbox/models/engine";
import type { RunningInstance } from "#sandbox/services/workflow-records";
import { WorkFailure } from "../failure.ts";
import { ScriptRunner } from "../scripts/script-runner.ts";
import type { JobEnvironment } from "./job-context.ts";
import { type OwnWork, perform } from "./perform.ts";
import { visibleVariables } from "./variables.ts";

export interface Job {
  id: string;
  work: OwnWork;
  execution: Execution;
}

interface RunningJob {
  instanceId: string;
  stop: AbortController;
}

/** Executes the external work of all instances, and reports the results. */
export class JobExecutor {
  readonly #environment: JobEnvironment;
  readonly #scripts = new ScriptRunner();
  readonly #running = new Map<string, RunningJob>();
  readonly #report: (instanceId: string, command: Command) => void;

  constructor(
    environment: Omit<JobEnvironment, "scripts">,
    report: (instanceId: string, command: Command) => void,
  ) {
    // Field initializers run before this body, so the script runner exists by now.
    this.#environment = { ...environment, scripts: this.#scripts };
    this.#report = report;
  }

  isBusyFor(id: string): boolean {
    return [...this.#running.values()].some(({ instanceId }) => instanceId === id);
  }

  /** Starts an instance's new jobs, and aborts those that it no longer waits for. */
  take(record: RunningInstance, jobs: Job[]): void {
    const { id } = record.instance;
    const wanted = new Set(jobs.map((job) => job.id));
    // Deleting entries of a Map while looping over it is allowed, and the loop goes on with the
    // rest.
    for (const [jobId, { instanceId, stop }] of this.#running) {
      if (instanceId !== id || wanted.has(jobId)) continue;
      // Without its entry, the job can't report the failure that the abort may cause.
      this.#running.delete(jobId);
      stop.abort();
    }
    // A suspended instance starts nothing new, but its running jobs that are still wanted go on.
    if (record.instance.suspended) return;
    // #execute enters the job in the map before its first await, so an id that comes twice in the
    // list starts only once.
    for (const job of jobs) if (!this.#running.has(job.id)) void this.#execute(record, job);
  }

  stop(): void {
    for (const { stop } of this.#running.values()) stop.abort();
    this.#running.clear();
    this.#scripts.stop();
  }

  async #execute({ instance, starter }: RunningInstance, { id, work, execution }: Job): Promise<void> {
    const stop = new AbortController();
    this.#running.set(id, { instanceId: instance.id, stop });
    const variables = visibleVariables(instance, execution);
    const context = {
      ...this.#environment,
      instance,
      execution,
      variables,
      starter,
      signal: stop.signal,
    };
    // Success and failure both become a command here, so that a rejected work still gets reported.
    const command = await perform(work, context).then(
      (result) => finishWork(id, result),
      (error: unknown) => failure(id, error),
    );
    // delete tells whether the entry was still there; if take or stop has removed it meanwhile,
    // the result is dropped.
    if (this.#running.delete(id)) this.#report(instance.id, command);
  }
}

function failure(id: string, error: unknown): Command {
  // Only a WorkFailure passes its code, message and calls on to the instance. Other errors go to
  // the log in full, and the instance gets an empty code and a fixed message.
  if (error instanceof WorkFailure) return failWork(id, error, error.calls);
  console.error(error);
  return failWork(id, { code: "", message: "The sandbox failed; its log says why" });
}
