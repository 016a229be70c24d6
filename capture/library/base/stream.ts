export interface Subscribable<Value> {
  /** Listens until the returned function is called or `signal` aborts. */
  subscribe(listener: (value: Value) => void, signal?: AbortSignal): () => void;
}

/** Hands each value to its listeners synchronously, in the order in which they subscribed. */
export class Stream<Value = void> implements Subscribable<Value> {
  /** Records, so that one function can subscribe twice. */
  readonly #subscriptions = new Set<{ listener(value: Value): void }>();

  subscribe(listener: (value: Value) => void, signal?: AbortSignal): () => void {
    const subscription = { listener };
    const unsubscribe = () => {
      this.#subscriptions.delete(subscription);
      signal?.removeEventListener("abort", unsubscribe);
    };
    if (!signal?.aborted) {
      this.#subscriptions.add(subscription);
      signal?.addEventListener("abort", unsubscribe);
    }
    return unsubscribe;
  }

  /** A listener that is added or removed meanwhile doesn't get this value. */
  next(value: Value): void {
    for (const subscription of [...this.#subscriptions])
      if (this.#subscriptions.has(subscription)) subscription.listener(value);
  }
}

/** Also hands its latest value to each new listener. */
export class ReplayStream<Value> extends Stream<Value> {
  #latest: [] | [Value];

  constructor(...initial: [] | [Value]) {
    super();
    this.#latest = initial;
  }

  override subscribe(listener: (value: Value) => void, signal?: AbortSignal): () => void {
    const unsubscribe = super.subscribe(listener, signal);
    if (!signal?.aborted) for (const value of this.#latest) listener(value);
    return unsubscribe;
  }

  override next(value: Value): void {
    this.#latest = [value];
    super.next(value);
  }
}
