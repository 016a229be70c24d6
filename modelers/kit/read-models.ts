/**
 * Knows the models that a host has read from an element, when it hands them back. Vue and Svelte do that in a Proxy, which
 * has the model's properties, but is another object.
 */
export class ReadModels {
  readonly #mark = Symbol("read");

  add(model: object): void {
    // False for a frozen one, which the host has made itself.
    Reflect.defineProperty(model, this.#mark, { value: true });
  }

  has(model: object): boolean {
    return this.#mark in model;
  }
}
