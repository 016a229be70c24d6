/** The page globals that one element publishes. Those that another element has overwritten are never removed. */
export class PageGlobals {
  readonly #values = new Map<string, unknown>();
  readonly #page = globalThis as unknown as Record<string, unknown>;

  set(name: string, value: unknown): void {
    this.#values.set(name, value);
    this.#page[name] = value;
  }

  /** Publishes the values again, except where another element has set its own. */
  restore(): void {
    for (const [name, value] of this.#values) this.#page[name] ??= value;
  }

  withdraw(): void {
    for (const [name, value] of this.#values) if (this.#page[name] === value) delete this.#page[name];
  }
}
