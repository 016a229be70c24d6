import { BoundedRegExp } from "#base/pattern";
import { largest, smallest } from "../arithmetic.ts";
import type { Rectangle } from "../page/rectangle.ts";
import { isPlainNumber } from "../page/whole-numbers.ts";
import { TableParams } from "../params.ts";
import { BooleanModelParam, StatisticsNumber } from "./statistics.ts";

export type Alignment = "Left" | "Right" | "Undetermined";

/** A `Description` is free text: it is searched last and never cut. */
export type TableItemType = "Generic" | "Description" | "Amount" | "Number" | "Date";

/** Tells how many characters at the ends of a text aren't part of its value. */
export interface Cutter {
  Work(text: string): { start: number; end: number };
}

/** A column's identity, its configuration and its learned place on the page. */
export class ColumnDescription {
  Cut: Cutter | undefined;
  /** The column takes part in the current pass of an extraction. */
  Active = true;
  Alignment: Alignment = "Undetermined";
  /** The column is for short texts, though it may be searched as a description. */
  IsOneLine: boolean;
  /** How far words beside the cells reach, such as units, which displace a number by their length. */
  UnitWidth = 0;
  /** All cells are plain numbers, without units or currencies. */
  HoldsNumbers = false;
  /** 0 for the column that is searched first. */
  SearchOrder = 0;
  /** The page positions of the cells' left and right edges. */
  HorOffsetL: StatisticsNumber;
  HorOffsetR: StatisticsNumber;
  /** Whether cells may grow in each direction. Only the first and the last are learned. */
  ExpandBottom = new BooleanModelParam();
  ExpandLeft = new BooleanModelParam();
  ExpandTop = new BooleanModelParam();
  ExpandRight = new BooleanModelParam();
  /** Set for a column that is found in the row's text, not by its place. */
  Regex: RegExp | undefined;
  RegExpReplacement: string | undefined;

  constructor(
    readonly Name: string,
    public Type: TableItemType = "Generic",
    /** The column's cells lie on the page after their row's. */
    public OnFollowingPage = false,
    /** Several rows share each cell of the column. */
    public Shared = false,
    private readonly params = new TableParams(),
  ) {
    this.IsOneLine = Type === "Generic";
    this.HorOffsetL = new StatisticsNumber(params.StartDeviationVectorHor);
    this.HorOffsetR = new StatisticsNumber(params.StartDeviationVectorHor);
  }

  get IsNumeric(): boolean {
    return this.Type === "Amount" || this.Type === "Number";
  }

  get IsNormalizable(): boolean {
    return this.IsNumeric || this.Type === "Date";
  }

  get IsSearchableByRegExp(): boolean {
    return this.Regex !== undefined;
  }

  SearchByRegExp(pattern: string): void {
    this.Regex = new BoundedRegExp(pattern);
  }

  Equals(other: ColumnDescription): boolean {
    return this.Name === other.Name && this.OnFollowingPage === other.OnFollowingPage;
  }

  /** An active copy without search order and cut rule. */
  Clone(params = this.params): ColumnDescription {
    const clone = new ColumnDescription(this.Name, this.Type, this.OnFollowingPage, this.Shared, params);
    // Empty statistics take their start deviation from the new parameters.
    for (const edge of ["HorOffsetL", "HorOffsetR"] as const)
      if (this[edge].Any) clone[edge] = this[edge].Clone();
    for (const side of expansions) clone[side] = this[side].Clone();
    clone.Alignment = this.Alignment;
    clone.UnitWidth = this.UnitWidth;
    clone.HoldsNumbers = this.HoldsNumbers;
    clone.IsOneLine = this.IsOneLine;
    clone.Regex = this.Regex;
    clone.RegExpReplacement = this.RegExpReplacement;
    return clone;
  }

  /** Learns the place of a true cell. Its entry on the page may be longer than its value. */
  Train(zone: Rectangle, value: string, entryWidth = zone.Width): void {
    const isNumber = isPlainNumber(value);
    this.HoldsNumbers = isNumber && (this.HoldsNumbers || !this.HorOffsetL.Any);
    if (isNumber) this.UnitWidth = Math.max(this.UnitWidth, entryWidth - zone.Width);
    this.HorOffsetL.Add(zone.Left);
    this.HorOffsetR.Add(zone.Right);
    this.#spread = undefined;
  }

  /** How far cells stray to either side in a column that has neither a steady edge nor a steady center. */
  get raggedness(): number {
    return Math.max(this.UnitWidth, this.spread);
  }

  /** Kept until the next training, since every candidate asks for it. */
  #spread: number | undefined;

  private get spread(): number {
    this.#spread ??= this.measureSpread();
    return this.#spread;
  }

  private measureSpread(): number {
    const [lefts, rights] = [this.HorOffsetL.samples, this.HorOffsetR.samples];
    const centers = lefts.map((left, index) => (left + (rights[index] ?? left)) / 2);
    return Math.min(...[lefts, rights, centers].map((places) => largest(places) - smallest(places)));
  }

  /** How far a zone lies to the right of the column, by the edge or center that agrees best. */
  offsetOf(zone: Rectangle): number {
    const left = zone.Left - this.HorOffsetL.Average;
    const right = zone.Right - this.HorOffsetR.Average;
    const nearer = Math.abs(left) < Math.abs(right) ? left : right;
    const center = (left + right) / 2;
    const offset = Math.abs(center) < Math.abs(nearer) ? center : nearer;
    return Math.sign(offset) * Math.max(0, Math.abs(offset) - this.raggedness);
  }
}

/** In their stored order. */
export const expansions = ["ExpandBottom", "ExpandLeft", "ExpandTop", "ExpandRight"] as const;
