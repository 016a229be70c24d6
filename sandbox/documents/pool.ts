/** Lends at most `size` workers, which start when they are needed. Waiting work is served in order. */
export class Pool<Worker> {
  readonly #start: () => Promise<Worker>;
  readonly #idle: Worker[] = [];
  readonly #waiting: (() => void)[] = [];
  #freeSlots: number;

  constructor(size: number, start: () => Promise<Worker>) {
    this.#freeSlots = size;
    this.#start = start;
  }

  /** A worker whose `work` rejects is not lent again; `work` must stop it. */
  async use<T>(work: (worker: Worker) => Promise<T>): Promise<T> {
    if (this.#freeSlots) this.#freeSlots--;
    else await new Promise<void>((resume) => this.#waiting.push(resume));
    try {
      const worker = this.#idle.pop() ?? (await this.#start());
      const result = await work(worker);
      this.#idle.push(worker);
      return result;
    } finally {
      const resume = this.#waiting.shift();
      if (resume) resume();
      else this.#freeSlots++;
    }
  }
}
