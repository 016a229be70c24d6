import { log } from "#diagram/core";

type Listener<Event> = (event: Event) => void;

/**
 * Delivers events in the order raised: one that a listener raises waits until the current one is fully delivered. A
 * listener that throws is logged, and the others still run.
 */
export class EventQueue<Events extends object> {
  readonly #listeners = new Map<keyof Events, readonly Listener<never>[]>();
  readonly #waiting: (() => void)[] = [];
  #isDelivering = false;

  registerOnEvent<Type extends keyof Events>(
    type: Type,
    listener: Listener<Events[Type]>,
    signal?: AbortSignal,
  ): void {
    if (signal?.aborted) return;
    this.#listeners.set(type, [...(this.#listeners.get(type) ?? []), listener]);
    signal?.addEventListener("abort", () => {
      const others = (this.#listeners.get(type) ?? []).filter((other) => other !== listener);
      this.#listeners.set(type, others);
    });
  }

  raiseEvent<Type extends keyof Events>(type: Type, event: Events[Type]): void {
    this.#waiting.push(() => {
      for (const listener of this.#listeners.get(type) ?? []) {
        try {
          (listener as Listener<Events[Type]>)(event);
        } catch (error) {
          log("error", `A listener of "${String(type)}" failed.`, error);
        }
      }
    });
    if (this.#isDelivering) return;
    this.#isDelivering = true;
    for (let deliver = this.#waiting.shift(); deliver; deliver = this.#waiting.shift()) deliver();
    this.#isDelivering = false;
  }

  clear(): void {
    this.#listeners.clear();
  }
}
