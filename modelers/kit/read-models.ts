/**
 * Knows the models that a host has read from an element, when it hands them back. Vue and Svelte do that in a Proxy, which
 * has the model's properties, but is another object.
 */
export class ReadModels {
  readonly #mark = Symbol("read");

  add(model: object): void {
    try {
      Object.defineProperty(model, this.#mark, { value: true });
    } catch {
      // The host has made it itself: it is frozen, or already in a Proxy of Svelte.
    }
  }

  has(model: object): boolean {
    return this.#mark in model;
  }
}
