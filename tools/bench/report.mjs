const comparisons = {
  atLeast: { words: "at least", holds: (value, limit) => value >= limit },
  atMost: { words: "at most", holds: (value, limit) => value <= limit },
  below: { words: "below", holds: (value, limit) => value < limit },
};

/** Milliseconds of `fixedWork` on the machine for which the goals were set. */
const usualTime = 3.5;

/** Objects, texts, sorting and looking up, which the pages' own work consists of. */
function fixedWork() {
  const rows = Array.from({ length: 6000 }, (_, index) => ({ id: `row ${(index * 7919) % 6000}`, index }));
  const byId = new Map(rows.map((row) => [row.id, row]));
  rows.sort((a, b) => (a.id < b.id ? -1 : 1));
  return JSON.stringify(rows.map(({ id }) => byId.get(id)));
}

/** How many times as long as on that machine work takes here and now. */
function slowness() {
  const times = Array.from({ length: 40 }, () => {
    const start = performance.now();
    fixedWork();
    return performance.now() - start;
  });
  return Math.min(...times) / usualTime;
}

const format = (value) =>
  Number(value).toLocaleString("en-US", { maximumFractionDigits: Math.abs(value) < 10 ? 2 : 1 });

/**
 * Prints one figure. A figure that misses its goal, or isn't a number, makes the process exit with 1. A goal in
 * milliseconds grows with the time that this machine takes for a fixed piece of work.
 *
 * @param {string} name What was measured.
 * @param {number} value
 * @param {string} unit Such as "ms" or "of the throughput of curl".
 * @param {{ atLeast?: number, atMost?: number, below?: number }} [goal] Without one the figure only informs.
 */
export function report(name, value, unit, goal = {}) {
  const scale = unit.startsWith("ms") && Object.keys(goal).length > 0 ? slowness() : 1;
  const limits = Object.entries(goal).map(([kind, limit]) => {
    if (!comparisons[kind]) throw new Error(`A goal is atLeast, atMost or below, not ${kind}.`);
    return { ...comparisons[kind], limit: limit * scale };
  });
  const isMet = Number.isFinite(value) && limits.every(({ holds, limit }) => holds(value, limit));
  const wanted = limits.map(({ words, limit }) => `${words} ${format(limit)}`).join(", ");
  const mark = isMet ? (wanted ? "✓" : " ") : "✗ MISSED";
  console.log(`${mark} ${name}: ${format(value)} ${unit}${wanted && ` (goal: ${wanted})`}`);
  if (!isMet) process.exitCode = 1;
}
