import MatchWorker from "./match-worker.ts?worker&inline";
import type { Match } from "./matches.ts";

/** Milliseconds for one page. */
const timeLimit = 2000;

/** Applies a regular expression of the user beside the page's own thread, since some would take years. */
export class Matcher {
  readonly #worker = new MatchWorker();

  constructor(private readonly expression: RegExp) {}

  /** Rejects with `reason` when it takes too long. */
  find(text: string, reason: string): Promise<Match[]> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => reject(new Error(reason)), timeLimit);
      this.#worker.onmessage = ({ data }: MessageEvent<Match[]>) => {
        clearTimeout(timer);
        resolve(data);
      };
      this.#worker.postMessage({ expression: this.expression, text });
    });
  }

  end(): void {
    this.#worker.terminate();
  }
}
