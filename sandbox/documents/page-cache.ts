import type { Source } from "./model.ts";

/** Keeps the latest results for the pages of files. Failures, and results for bytes, are not kept. */
export class PageCache<T> {
  readonly #results = new Map<string, Promise<T>>();
  readonly #capacity: number;

  constructor(capacity: number) {
    this.#capacity = capacity;
  }

  get(source: Source, index: number, compute: () => Promise<T>): Promise<T> {
    if (typeof source !== "string") return compute();
    const key = `${index} ${source}`;
    const known = this.#results.get(key);
    if (known) return known;
    const result = compute();
    result.catch(() => this.#results.delete(key));
    this.#results.set(key, result);
    const [oldest = ""] = this.#results.keys();
    if (this.#results.size > this.#capacity) this.#results.delete(oldest);
    return result;
  }
}
