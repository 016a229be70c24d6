const comparisons = {
  atLeast: { words: "at least", holds: (value, limit) => value >= limit },
  atMost: { words: "at most", holds: (value, limit) => value <= limit },
  below: { words: "below", holds: (value, limit) => value < limit },
};

const format = (value) =>
  Number(value).toLocaleString("en-US", { maximumFractionDigits: Math.abs(value) < 10 ? 2 : 1 });

/**
 * Prints one figure. A figure that misses its goal, or isn't a number, makes the process exit with 1.
 *
 * @param {string} name What was measured.
 * @param {number} value
 * @param {string} unit Such as "ms" or "of the throughput of curl".
 * @param {{ atLeast?: number, atMost?: number, below?: number }} [goal] Without one the figure only informs.
 */
export function report(name, value, unit, goal = {}) {
  const limits = Object.entries(goal).map(([kind, limit]) => {
    if (!comparisons[kind]) throw new Error(`A goal is atLeast, atMost or below, not ${kind}.`);
    return { ...comparisons[kind], limit };
  });
  const isMet = Number.isFinite(value) && limits.every(({ holds, limit }) => holds(value, limit));
  const wanted = limits.map(({ words, limit }) => `${words} ${format(limit)}`).join(", ");
  const mark = isMet ? (wanted ? "✓" : " ") : "✗ MISSED";
  console.log(`${mark} ${name}: ${format(value)} ${unit}${wanted && ` (goal: ${wanted})`}`);
  if (!isMet) process.exitCode = 1;
}
