const batchSize = 200;

/** Runs follow-up tasks in order, and yields to the event loop during a long series. */
export class TaskQueue {
  readonly #waiting: (() => void)[] = [];
  readonly #onPause: () => void;
  #isStopped = false;

  constructor(onPause: () => void) {
    this.#onPause = onPause;
  }

  get hasPending(): boolean {
    return this.#waiting.length > 0;
  }

  add(task: () => void): void {
    this.#waiting.push(task);
  }

  take(): void {
    for (let count = 0; count < batchSize && !this.#isStopped; count++) {
      const task = this.#waiting.shift();
      if (!task) break;
      try {
        task();
      } catch (error) {
        // There is no caller to report the error to.
        console.error(error);
      }
    }
    if (this.hasPending && !this.#isStopped) setImmediate(() => this.take());
    this.#onPause();
  }

  stop(): void {
    this.#isStopped = true;
  }
}
