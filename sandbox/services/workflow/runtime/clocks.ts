/** Timers can't wait longer. */
const mostDelay = 2 ** 31 - 1;

/** One alarm for each name. */
export class Clocks {
  readonly #timers = new Map<string, NodeJS.Timeout>();

  /** Sets the alarm of a name anew; without a time there is none. */
  set(name: string, time: string | undefined, ring: () => void): void {
    clearTimeout(this.#timers.get(name));
    this.#timers.delete(name);
    if (time === undefined) return;
    const delay = Math.max(0, Date.parse(time) - Date.now());
    const wake = delay > mostDelay ? () => this.set(name, time, ring) : ring;
    const timer = setTimeout(wake, Math.min(delay, mostDelay));
    timer.unref();
    this.#timers.set(name, timer);
  }

  stop(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }
}
