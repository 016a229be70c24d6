import { Log } from "#diagram/core";

/** An event as listeners get it: the page's own for the pointer, a record for all else. */
export type QueuedEvent<Events, Type extends keyof Events> = {
  readonly type: Type;
  /** Listeners get the event at once, before those that wait. */
  readonly forceExecution?: boolean;
} & Events[Type];

type HeardEvent<Events> = { [Type in keyof Events]: QueuedEvent<Events, Type> }[keyof Events];

/** The second argument is whatever the event was raised with. */
type Listener<Event, Target> = (event: Event, target?: Target) => void;

/**
 * Delivers events in the order raised: one that a listener raises waits until the current one is fully delivered. A
 * listener that throws is logged, and the others still run.
 */
export class EventQueue<Events extends object, Target> {
  readonly #listeners = new Map<keyof Events, readonly Listener<never, Target>[]>();
  readonly #disabled = new Set<keyof Events>();
  readonly #waiting: (() => void)[] = [];
  #isDelivering = false;
  #heardEvent: HeardEvent<Events> | undefined;

  /** The event that listeners are hearing. */
  get heardEvent(): HeardEvent<Events> | undefined {
    return this.#heardEvent;
  }

  registerOnEvent<Type extends keyof Events>(
    type: Type,
    listener: Listener<QueuedEvent<Events, Type>, Target>,
    signal?: AbortSignal,
  ): void {
    if (signal?.aborted) return;
    this.#listeners.set(type, [...(this.#listeners.get(type) ?? []), listener]);
    signal?.addEventListener("abort", () => this.unregisterOnEvent(type, listener));
  }

  unregisterOnEvent<Type extends keyof Events>(
    type: Type,
    listener: Listener<QueuedEvent<Events, Type>, Target>,
  ): void {
    const others = this.#listeners.get(type)?.filter((other) => other !== listener) ?? [];
    this.#listeners.set(type, others);
  }

  /** Events of the type reach no listener until `enableEvent`. */
  disableEvent(type: keyof Events): void {
    this.#disabled.add(type);
  }

  enableEvent(type: keyof Events): void {
    this.#disabled.delete(type);
  }

  isEventEnabled(type: keyof Events): boolean {
    return !this.#disabled.has(type);
  }

  /** Returns false, which page listeners may pass on. */
  handleEvents<Type extends keyof Events>(event: QueuedEvent<Events, Type>, target?: Target): false {
    if (event.forceExecution) this.#deliver(event, target);
    else this.#waiting.push(() => this.#deliver(event, target));
    if (!this.#isDelivering) this.holdEvents(() => {});
    return false;
  }

  /** Events that the action raises are delivered when it is done. */
  protected holdEvents(action: () => void): void {
    this.#isDelivering = true;
    try {
      action();
      for (let deliver = this.#waiting.shift(); deliver; deliver = this.#waiting.shift()) deliver();
    } finally {
      this.#isDelivering = false;
    }
  }

  protected removeListeners(): void {
    this.#listeners.clear();
  }

  #deliver<Type extends keyof Events>(event: QueuedEvent<Events, Type>, target?: Target): void {
    if (!this.isEventEnabled(event.type)) return;
    const outer = this.#heardEvent;
    this.#heardEvent = event;
    for (const listener of this.#listeners.get(event.type) ?? []) {
      try {
        listener(event as never, target);
      } catch (error) {
        Log.error('A listener of "%0" failed: %1', event.type, error);
      }
    }
    this.#heardEvent = outer;
  }
}
