/** The 32-bit bounds stand for the absence of an upper and of a lower limit on a page. */
export const NoTopLimit = -2147483648;
export const NoBottomLimit = 2147483647;

/** The vertical range in which a row may lie. */
export interface Limits {
  upper: number;
  lower: number;
}

export const NoLimits: Limits = { upper: NoTopLimit, lower: NoBottomLimit };

export function roundHalfEven(value: number): number {
  const rounded = Math.round(value);
  return rounded - value === 0.5 && rounded % 2 !== 0 ? rounded - 1 : rounded + 0;
}

export const SecureLimits = (value: number, low: number, high: number) =>
  Math.min(Math.max(value, low), high);

export const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** 0 without values. */
export const mean = (values: readonly number[]) => (values.length ? sum(values) / values.length : 0);

/** Unlike `Math.max(...values)`, safe for lists of any length. */
export const largest = (values: readonly number[], start = NoTopLimit) =>
  values.reduce((a, b) => Math.max(a, b), start);

export const smallest = (values: readonly number[]) => values.reduce((a, b) => Math.min(a, b), NoBottomLimit);

/** An even count gives the mean of the two middle values, no values give 0. */
export function GetMedian(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return ((sorted[(sorted.length - 1) >> 1] ?? 0) + (sorted[sorted.length >> 1] ?? 0)) / 2;
}

/** 1 without values. */
export const GeometricalMeans = (values: readonly number[]) => Math.exp(mean(values.map(Math.log)));

/** -1, 0 or 1; false comes before true. */
export const compare = <T extends number | boolean>(a: T, b: T) => (a < b ? -1 : a > b ? 1 : 0);

/** The entry at an index that the caller knows to be inside the list. */
export function at<T>(list: readonly T[], index: number): T {
  const entry = list[index];
  if (entry === undefined) throw new RangeError(`No entry ${index} among ${list.length}.`);
  return entry;
}

/** The first entry with the lowest score. */
export function minBy<T>(list: readonly T[], score: (entry: T) => number): T | undefined {
  let best: T | undefined;
  let lowest = Number.POSITIVE_INFINITY;
  for (const entry of list) {
    const value = score(entry);
    if (value < lowest) [best, lowest] = [entry, value];
  }
  return best;
}

/** The only entry that matches, if any. Several are a fault of the caller's data. */
export function single<T>(list: readonly T[], matches: (entry: T) => boolean, what: string): T | undefined {
  const found = list.filter(matches);
  if (found.length > 1) throw new Error(`More than one ${what}.`);
  return found[0];
}

/** Takes the matching entries out of the list and returns them. */
export function takeOut<T>(list: T[], matches: (entry: T) => boolean): T[] {
  const taken: T[] = [];
  let kept = 0;
  for (const entry of list) {
    if (matches(entry)) taken.push(entry);
    else list[kept++] = entry;
  }
  list.length = kept;
  return taken;
}

/** Reads a number with "." before the decimals and without grouping. */
export function parseInvariant(text: string): number {
  if (!/^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i.test(text.trim()))
    throw new SyntaxError(`Not a number: ${text}`);
  return Number(text);
}

export function parseInteger(text: string): number {
  if (!/^[+-]?\d+$/.test(text)) throw new SyntaxError(`Not an integer: ${text}`);
  return Number(text);
}
