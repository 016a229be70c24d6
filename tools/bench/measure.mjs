import { runnerImport } from "vite";

/** Imports a TypeScript module of the project by its path from the root. */
export async function importSource(path) {
  return (await runnerImport(`./${path}`)).module;
}

/** Milliseconds that `work` takes. */
export async function time(work) {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export const median = (values) => values.toSorted((a, b) => a - b)[values.length >> 1];

/**
 * Runs the given functions in turn, `rounds` times, and returns the shortest time of each in milliseconds.
 * Alternating and taking the minimum keeps other load on the machine out of their ratio.
 */
export async function fastest(rounds, ...works) {
  const times = works.map(() => Number.POSITIVE_INFINITY);
  for (let round = 0; round < rounds; round++) {
    for (const [index, work] of works.entries()) times[index] = Math.min(times[index], await time(work));
  }
  return times;
}
