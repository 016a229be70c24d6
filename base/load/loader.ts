import { failure, messageOf, type Result } from "#base/result";

/** A rejection counts as a failure with the error's message. */
export type Load<Data> = (signal: AbortSignal) => Promise<Result<Data>>;

/** While loading again and after a failure, `data` is what was loaded last. */
export type LoadState<Data> =
  | { readonly status: "loading"; readonly data?: Data }
  | { readonly status: "failed"; readonly reason: string; readonly data?: Data }
  | { readonly status: "ready"; readonly data: Data };

/** Loads data and tracks the state. Only the latest attempt counts: an aborted one changes nothing. */
export class Loader<Data> {
  readonly #load: Load<Data>;
  readonly #listeners = new Set<() => void>();
  #state: LoadState<Data> = { status: "loading" };
  #attempt: AbortController | undefined;

  constructor(load: Load<Data>) {
    this.#load = load;
  }

  get state(): LoadState<Data> {
    return this.#state;
  }

  /** @returns unsubscribes */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** Starts an attempt and aborts the previous one. Call it again to retry. */
  readonly start = async (): Promise<void> => {
    this.abort();
    this.#attempt = new AbortController();
    const { signal } = this.#attempt;
    const { status, data } = this.#state;
    if (status !== "loading") this.#setState({ status: "loading", data });
    let result: Result<Data>;
    try {
      result = await this.#load(signal);
    } catch (error) {
      result = failure(messageOf(error));
    }
    if (signal.aborted) return;
    this.#setState(
      result.ok ? { status: "ready", data: result.data } : { status: "failed", reason: result.reason, data },
    );
  };

  /** Replaces the data, for example with the response to a change. A running attempt is aborted. */
  readonly set = (data: Data): void => {
    this.abort();
    this.#setState({ status: "ready", data });
  };

  abort(): void {
    this.#attempt?.abort();
  }

  #setState(state: LoadState<Data>): void {
    this.#state = state;
    for (const listener of this.#listeners) listener();
  }
}
