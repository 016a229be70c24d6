import { once } from "node:events";
import { createRequire } from "node:module";
import { Worker } from "node:worker_threads";
import { writeJson } from "#sandbox/kernel";
import type { UserTask, Variable, WorkResult } from "#sandbox/models/engine";
import { WorkFailure } from "../failure.ts";
import prelude from "./prelude.js?raw";
import workerCode from "./worker.cjs?raw";

export interface ScriptInput {
  variables: Variable[];
  instanceId: string;
  executionId: string;
  activityId: string;
  task: UserTask | undefined;
}

interface Answer {
  /** JSON of the result and the changes. */
  told?: string;
  thrown?: unknown;
  isLate?: boolean;
}

interface Limits {
  /** Milliseconds. */
  timeLimit: number;
  memoryLimit: number;
  stackLimit: number;
}

const usualLimits: Limits = { timeLimit: 1000, memoryLimit: 32 * 2 ** 20, stackLimit: 2 ** 18 };

/** Milliseconds beyond the time limit before the worker is terminated. */
const grace = 5000;

/** Runs scripts one after the other in a thread of their own, so that none can hold up the sandbox. */
export class ScriptRunner {
  readonly #limits: Limits;
  #worker: Promise<Worker> | undefined;
  #last: Promise<unknown> = Promise.resolve();

  constructor(limits: Partial<Limits> = {}) {
    this.#limits = { ...usualLimits, ...limits };
  }

  async run(script: string, input: ScriptInput): Promise<WorkResult> {
    const task = this.#last.then(() => this.#ask({ script, input }));
    this.#last = task.catch(() => {});
    const answer = await task;
    if (answer.told === undefined) throw this.#failure(answer);
    return JSON.parse(answer.told);
  }

  stop(): void {
    void this.#worker?.then(
      (worker) => worker.terminate(),
      () => {},
    );
    this.#worker = undefined;
  }

  async #ask(question: { script: string; input: ScriptInput }): Promise<Answer> {
    this.#worker ??= start({ ...this.#limits, prelude });
    const worker = await this.#worker;
    const signal = AbortSignal.timeout(this.#limits.timeLimit + grace);
    worker.postMessage({ script: question.script, input: writeJson(question.input) });
    try {
      const [answer] = await once(worker, "message", { signal });
      return answer;
    } catch {
      // Some built-in functions of the script engine can't be interrupted.
      this.stop();
      return { isLate: true };
    }
  }

  #failure({ thrown, isLate }: Answer): WorkFailure {
    if (isLate) return new WorkFailure(`The script took longer than ${this.#limits.timeLimit} ms`);
    // A script that throws a text raises an error of that code.
    if (typeof thrown === "string") return new WorkFailure(`The script failed: ${thrown}`, thrown);
    const { name = "Error", message = "", stack = "" } = Object(thrown);
    const line = /script:(\d+)/.exec(stack)?.[1];
    return new WorkFailure(`The script failed${line ? ` in line ${line}` : ""}: ${name}: ${message}`);
  }
}

async function start(workerData: object): Promise<Worker> {
  const engine = createRequire(import.meta.url).resolve("quickjs-emscripten");
  const worker = new Worker(workerCode, { eval: true, workerData: { ...workerData, engine } });
  worker.unref();
  await once(worker, "message");
  return worker;
}
