/** What a model remembers of one quantity, one decision and one kind of word. */
import { GetMedian, largest, SecureLimits, sum } from "../arithmetic.ts";
import type { TableParams } from "../params.ts";

/** The number of values that a history keeps. */
export const HistorySize = 50;

/** The smallest deviation that a likelihood assumes, since equal samples have none. */
const minDeviation = 0.25;

const LimitLikelihood = (likelihood: number, params: TableParams) =>
  SecureLimits(likelihood, params.MinLikelihood, 1);

/** 1 at the mean. It falls slowly, because two or three samples say little about the tails. */
export function GetLikelihood(value: number, mean: number, deviation: number, params: TableParams): number {
  const distance = (value - mean) / Math.max(deviation, minDeviation);
  return LimitLikelihood(1 / (1 + (distance * distance) / 2), params);
}

/** The probability that a value is the model's rather than the anti-model's; 0.5 when nothing is known. */
export function probabilityOf(positive: number, negative: number, counts: RowCounts): number {
  const weighted = positive * counts.positive;
  return weighted / (weighted + negative * counts.negative) || 0.5;
}

/** The numbers of rows that the two half models have learned. */
export interface RowCounts {
  positive: number;
  negative: number;
}

/** The last values of a quantity, with their median and spread. */
export class StatisticsNumber {
  /** Single precision, oldest first. */
  history: number[] = [];
  /** The median. */
  Average = 0;
  StdDev = 0;
  NoCostsForLargerValue = false;
  /** A mirrored view, which serves for predictions only. */
  inverted = false;
  private distinctValues: number[] = [];

  constructor(
    /** The spread assumed before anything is known. */
    readonly StartDeviation = 0,
    /** The start deviation is a share of the first value. */
    private readonly proportional = false,
  ) {}

  get Count(): number {
    return this.history.length;
  }

  get Any(): boolean {
    return this.Count > 0;
  }

  /** The last values without the companions of the first one. */
  get samples(): number[] {
    return this.StartDeviation > 0 && this.Count < HistorySize ? this.history.toSpliced(1, 2) : this.history;
  }

  /** The first value enters with two companions at the start deviation. Call `Update` when all are added. */
  Add(value: number): void {
    if (this.inverted) throw new Error("No add allowed on inverted statistics number.");
    if (this.history.push(Math.fround(value)) > HistorySize) this.history.shift();
    if (this.Count > 1 || this.StartDeviation <= 0) return;
    const deviation = this.StartDeviation * (this.proportional ? value : 1);
    this.Add(value + deviation);
    this.Add(value - deviation);
  }

  RemoveLast(): void {
    this.history.pop();
  }

  Update(): void {
    const sorted = this.history.toSorted((a, b) => a - b);
    this.distinctValues = sorted.filter((value, index) => value !== sorted[index - 1]);
    if (this.Any) this.Average = GetMedian(sorted);
    const squares = sum(this.history.map((value) => (value - this.Average) ** 2));
    this.StdDev = this.Count > 1 ? Math.sqrt(squares / (this.Count - 1)) : 0;
  }

  GetLikelihood(value: number, params: TableParams): number {
    if (this.inverted) throw new Error("GetLikelihood not allowed for inverted statistics number.");
    if (!this.Any) return 0;
    if (this.NoCostsForLargerValue && value > this.Average) return 1;
    const likelihood = GetLikelihood(value, this.Average, this.StdDev, params);
    return this.distinctValues.includes(value)
      ? LimitLikelihood(likelihood * params.InDistinctValuesFactor, params)
      : likelihood;
  }

  GetProbability(value: number, anti: StatisticsNumber, counts: RowCounts, params: TableParams): number {
    return probabilityOf(this.GetLikelihood(value, params), anti.GetLikelihood(value, params), counts);
  }

  /** The largest distance of a value from the average, as a share of the average. */
  GetMaxDeviation(): number {
    return largest(
      this.history.map((value) => Math.abs(value / this.Average - 1) || 0),
      0,
    );
  }

  IncreaseVariance(): void {
    const steps = 5 + Math.floor(this.Count / 10);
    for (let step = 0; step < steps; step++) {
      this.Add(this.Average + step * this.StartDeviation);
      this.Add(this.Average - step * this.StartDeviation);
    }
    this.Update();
  }

  Clone(): StatisticsNumber {
    return Object.assign(new StatisticsNumber(), this, { history: [...this.history] });
  }

  /** The statistics of the negated values. */
  invert(): StatisticsNumber {
    return Object.assign(new StatisticsNumber(), {
      Average: -this.Average,
      StdDev: this.StdDev,
      inverted: true,
    });
  }
}

/** The last answers to a question: yes, no, or null for neutral. */
export class BooleanModelParam {
  cntTrue = 0;
  cntFalse = 0;
  cntNeutral = 0;

  constructor(readonly history: (boolean | null)[] = []) {
    this.Update();
  }

  get Decide(): boolean {
    return this.cntTrue > this.cntFalse;
  }

  Add(answer: boolean | null): void {
    if (this.history.push(answer) > HistorySize) this.history.shift();
  }

  Update(): void {
    const count = (wanted: boolean | null) => this.history.filter((answer) => answer === wanted).length;
    [this.cntTrue, this.cntFalse, this.cntNeutral] = [count(true), count(false), count(null)];
  }

  Clone(): BooleanModelParam {
    return new BooleanModelParam([...this.history]);
  }
}

/** A histogram of word shapes. Class 0 counts the words that can't be keys. */
export class Keyword {
  textClassCounts: number[];
  sum = 0;

  constructor(params: TableParams) {
    this.textClassCounts = new Array<number>(params.NumKeywordClasses).fill(0);
  }

  /** The first and last three characters in upper case, with 0 for every digit. */
  static FormatGeoword(word: string): string {
    let shape = "";
    for (const character of word.length > 6 ? word.slice(0, 3) + word.slice(-3) : word) {
      shape += character >= "0" && character <= "9" ? "0" : character.toUpperCase().charAt(0);
    }
    return shape;
  }

  static IsPossibleKey(word: string | undefined): word is string {
    return word !== undefined && /[\p{L}\d]/u.test(word);
  }

  get numClasses(): number {
    return this.textClassCounts.length;
  }

  /** A checksum of the shape's UTF-16 bytes, low byte first. */
  GetHashcode(word: string | undefined): number {
    if (!Keyword.IsPossibleKey(word)) return 0;
    const shape = Keyword.FormatGeoword(word);
    let checksum = 0;
    for (let index = 0; index < shape.length; index++) {
      const code = shape.charCodeAt(index);
      checksum += (code & 0xff) * (2 * index + 1) + (code >> 8) * (2 * index + 2);
    }
    return 1 + (checksum % (this.numClasses - 1));
  }

  Train(word: string | undefined): void {
    const wordClass = this.GetHashcode(word);
    this.textClassCounts[wordClass] = (this.textClassCounts[wordClass] ?? 0) + 1;
    this.sum++;
  }

  RecomputeSum(): void {
    this.sum = sum(this.textClassCounts);
  }

  /** 1 for the class of all words so far, and still a third for a new one. */
  GetLikelihood(word: string | undefined): number {
    const share = (this.textClassCounts[this.GetHashcode(word)] ?? 0) / Math.max(1, this.sum);
    return (1 + 2 * share) / 3;
  }
}
