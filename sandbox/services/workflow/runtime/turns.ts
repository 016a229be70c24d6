const mostAtOnce = 200;

/** What follows from other things, one after the other. A long row lets requests through in between. */
export class Turns {
  readonly #waiting: (() => void)[] = [];
  readonly #onPause: () => void;
  #isStopped = false;

  constructor(onPause: () => void) {
    this.#onPause = onPause;
  }

  get areLeft(): boolean {
    return this.#waiting.length > 0;
  }

  add(turn: () => void): void {
    this.#waiting.push(turn);
  }

  take(): void {
    for (let count = 0; count < mostAtOnce && !this.#isStopped; count++) {
      const turn = this.#waiting.shift();
      if (!turn) break;
      try {
        turn();
      } catch (error) {
        // Nobody has asked for it who could be told.
        console.error(error);
      }
    }
    if (this.areLeft && !this.#isStopped) setImmediate(() => this.take());
    this.#onPause();
  }

  stop(): void {
    this.#isStopped = true;
  }
}
