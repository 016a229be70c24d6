/** Values that an element lends to the page, under fixed names. It takes back only what is still its own. */
export class PageGlobals {
  readonly #values = new Map<string, unknown>();
  readonly #page = globalThis as unknown as Record<string, unknown>;

  set(name: string, value: unknown): void {
    this.#values.set(name, value);
    this.#page[name] = value;
  }

  /** For an element that comes back to the page: what others have set meanwhile stays. */
  restore(): void {
    for (const [name, value] of this.#values) this.#page[name] ??= value;
  }

  withdraw(): void {
    for (const [name, value] of this.#values) if (this.#page[name] === value) delete this.#page[name];
  }
}
