import { setTimeout as wait } from "node:timers/promises";
import type { Answer } from "./service.ts";

/** A failure or delay that a test injects into the next calls whose path begins with `path`. */
export interface Fault {
  method?: string;
  path: string;
  /** How many calls it affects; one by default. */
  times?: number;
  /** Milliseconds before the answer. */
  delay?: number;
  /** Without a status the call is only delayed. */
  status?: number;
  body?: unknown;
}

export class Faults {
  readonly #open: (Fault & { times: number })[] = [];

  add(fault: Fault): void {
    this.#open.push({ ...fault, times: fault.times ?? 1 });
  }

  clear(): void {
    this.#open.length = 0;
  }

  /** Applies the first matching fault. A returned answer replaces that of the service. */
  async apply(method: string, path: string): Promise<Answer | undefined> {
    const index = this.#open.findIndex(
      (fault) => path.startsWith(fault.path) && (fault.method ?? method).toUpperCase() === method,
    );
    const fault = this.#open[index];
    if (!fault) return undefined;
    fault.times--;
    if (fault.times < 1) this.#open.splice(index, 1);
    if (fault.delay) await wait(fault.delay);
    return fault.status === undefined ? undefined : { status: fault.status, body: fault.body };
  }
}
