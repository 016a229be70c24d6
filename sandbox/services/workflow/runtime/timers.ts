/** The longest delay that `setTimeout` accepts. */
const maxDelay = 2 ** 31 - 1;

/** One timer for each name. */
export class Timers {
  readonly #timers = new Map<string, NodeJS.Timeout>();

  /** Replaces the timer of a name; without a time, clears it. */
  set(name: string, time: string | undefined, onDue: () => void): void {
    clearTimeout(this.#timers.get(name));
    this.#timers.delete(name);
    if (time === undefined) return;
    const delay = Math.max(0, Date.parse(time) - Date.now());
    const wake = delay > maxDelay ? () => this.set(name, time, onDue) : onDue;
    const timer = setTimeout(wake, Math.min(delay, maxDelay));
    timer.unref();
    this.#timers.set(name, timer);
  }

  stop(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }
}
