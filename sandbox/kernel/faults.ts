import { setTimeout as wait } from "node:timers/promises";
import type { Answer } from "./service.ts";

/** A failure or delay of the next answers to calls whose path begins with `path`. */
export interface Fault {
  method?: string;
  path: string;
  /** How many calls it affects; one by default. */
  times?: number;
  /** The least and the most milliseconds by which an answer comes late. Those between overtake each other. */
  delay?: [least: number, most: number];
  /** Without a status the call is only delayed. */
  status?: number;
  body?: unknown;
}

export class Faults {
  readonly #open: (Fault & { times: number })[] = [];
  /** Delays are the same at every start, so that what they break breaks again. */
  #seed = 1;

  /** It comes before those that are there already. */
  add(fault: Fault): void {
    this.#open.unshift({ ...fault, times: fault.times ?? 1 });
  }

  clear(): void {
    this.#open.length = 0;
  }

  /** Answers as the first matching fault says, otherwise as the service does. */
  async answer(method: string, path: string, serve: () => Promise<Answer>): Promise<Answer> {
    const fault = this.#take(method, path);
    try {
      return fault?.status === undefined ? await serve() : { status: fault.status, body: fault.body };
    } finally {
      if (fault?.delay) await wait(this.#between(...fault.delay));
    }
  }

  #take(method: string, path: string): Fault | undefined {
    const index = this.#open.findIndex(
      (fault) => path.startsWith(fault.path) && (fault.method ?? method).toUpperCase() === method,
    );
    const fault = this.#open[index];
    if (fault && --fault.times < 1) this.#open.splice(index, 1);
    return fault;
  }

  #between(least: number, most: number): number {
    this.#seed = (this.#seed * 48271) % 2147483647;
    return least + (most - least) * (this.#seed / 2147483647);
  }
}
