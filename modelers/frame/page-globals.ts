/** Those of the elements that are in the page. */
const published = new Set<PageGlobals>();

/** The page globals that one element publishes. Those that another element has overwritten are never removed. */
export class PageGlobals {
  readonly #values = new Map<string, unknown>();
  readonly #page = globalThis as unknown as Record<string, unknown>;
  /** The names that stay in the page when the element leaves it. */
  readonly lasting = new Set<string>();

  /** The element's own value, whatever another modeler in the page has published since. */
  get(name: string): unknown {
    return this.#values.get(name);
  }

  set(name: string, value: unknown): void {
    this.#values.set(name, value);
    this.#page[name] = value;
  }

  /** Publishes the values again, except where another element has set its own. */
  restore(): void {
    published.add(this);
    for (const [name, value] of this.#values) this.#page[name] ??= value;
  }

  /** The elements that remain in the page get their globals back. */
  withdraw(): void {
    published.delete(this);
    for (const [name, value] of this.#values) {
      if (this.#page[name] === value && !this.lasting.has(name)) delete this.#page[name];
    }
    for (const other of published) other.restore();
  }
}
