import { ZRConfig } from "./config.ts";

/** Times in milliseconds. */
export class PerfStatEntry {
  avg = 0;
  std = 0;
  count = 0;
  total = 0;
  low = Number.MAX_VALUE;
  high = 0;
  last = 0;

  add(elapsed: number): void {
    this.last = elapsed;
    this.total += elapsed;
    this.low = Math.min(this.low, elapsed);
    this.high = Math.max(this.high, elapsed);
    this.count += 1;
    this.avg = this.total / this.count;
    if (this.count > 1)
      this.std = Math.sqrt((this.std ** 2 * (this.count - 1) + (elapsed - this.avg) ** 2) / this.count);
  }
}

/** The timings of the whole page, by name. */
export const perfStats = new Map<string, PerfStatEntry>();

/**
 * A method decorator that times each call, until its promise settles if it returns one. A call that throws
 * isn't counted. Without decorator syntax: `perfStat("load")(method)`.
 */
export function perfStat(name = "UnknownStatName") {
  return <This, Args extends unknown[], Result>(method: (this: This, ...args: Args) => Result) => {
    function timed(this: This, ...args: Args): Result {
      const start = performance.now();
      ZRConfig.log?.perf?.(`START(${name})`, method.name);
      const end = () => {
        ZRConfig.log?.perf?.(`END(${name})`, method.name);
        const entry = perfStats.get(name) ?? new PerfStatEntry();
        entry.add(performance.now() - start);
        perfStats.set(name, entry);
      };
      const result = method.apply(this, args);
      if (result instanceof Promise) result.then(end, end);
      else end();
      return result;
    }
    return Object.defineProperty(timed, "name", { value: method.name });
  };
}
