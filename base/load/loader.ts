/** A value, or a message for the user that says why there is none. */
export type Outcome<Value> =
  { readonly ok: true; readonly value: Value } | { readonly ok: false; readonly message: string };

export const success = <Value>(value: Value): Outcome<Value> => ({ ok: true, value });
export const failure = (message: string): Outcome<never> => ({ ok: false, message });

/** A rejection counts as a failure with the error's message. */
export type Load<Value> = (signal: AbortSignal) => Promise<Outcome<Value>>;

export type LoadState<Value> =
  | { readonly status: "loading" }
  | { readonly status: "failed"; readonly message: string }
  | { readonly status: "ready"; readonly value: Value };

/** Loads data for an embeddable element. Only the latest attempt counts: an aborted one changes nothing. */
export class Loader<Value> {
  readonly #load: Load<Value>;
  readonly #listeners = new Set<() => void>();
  #state: LoadState<Value> = { status: "loading" };
  #attempt: AbortController | undefined;

  constructor(load: Load<Value>) {
    this.#load = load;
  }

  get state(): LoadState<Value> {
    return this.#state;
  }

  /** @returns unsubscribes */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Starts an attempt and aborts the previous one. Call it again to retry. */
  async start(): Promise<void> {
    this.abort();
    this.#attempt = new AbortController();
    const { signal } = this.#attempt;
    if (this.#state.status !== "loading") this.#setState({ status: "loading" });
    let outcome: Outcome<Value>;
    try {
      outcome = await this.#load(signal);
    } catch (error) {
      outcome = failure(error instanceof Error ? error.message : String(error));
    }
    if (signal.aborted) return;
    this.#setState(
      outcome.ok ? { status: "ready", value: outcome.value } : { status: "failed", message: outcome.message },
    );
  }

  abort(): void {
    this.#attempt?.abort();
  }

  #setState(state: LoadState<Value>): void {
    this.#state = state;
    for (const listener of this.#listeners) listener();
  }
}
