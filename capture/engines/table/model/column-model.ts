import { compare } from "../arithmetic.ts";
import { type Quantity, quantities, type TableCell } from "../cells/cell.ts";
import type { ColumnDescription } from "../columns/column-description.ts";
import { GetLikelihood, Keyword, StatisticsNumber } from "../columns/statistics.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import type { TableParams } from "../params.ts";

/** A cell's value of each quantity. */
export function measureCell(
  { Zone, Value }: TableCell,
  page: GeowordStore | undefined,
): Record<Quantity, number> {
  let [digits, letters, blanks, tabs, lineFeeds] = [0, 0, 0, 0, 0];
  for (const character of Value) {
    if (character === " ") blanks++;
    else if (character === "\t") tabs++;
    else if (character === "\n") lineFeeds++;
    else if (character >= "0" && character <= "9") digits++;
    else if ((character >= "a" && character <= "z") || /\p{L}/u.test(character)) letters++;
  }
  return {
    Width: Zone.Width,
    Height: Zone.Height,
    DigitPercentage: (100 * digits) / Math.max(1, digits + letters),
    NumChars: Value.length - blanks - tabs - lineFeeds,
    NumGeowords: blanks + tabs + lineFeeds + 1,
    NumShortlines: tabs + lineFeeds + 1,
    NumLines: lineFeeds + 1,
    WhiteLeft: page?.GetWhiteLeft(Zone) ?? 0,
    WhiteAbove: page?.GetWhiteAbove(Zone) ?? 0,
    WhiteRight: page?.GetWhiteRight(Zone) ?? 0,
    WhiteBelow: page?.GetWhiteBelow(Zone) ?? 0,
  };
}

/** Everything that a half model has learned about the cells of one column. */
export class ColumnModel {
  readonly Width: StatisticsNumber;
  readonly Height: StatisticsNumber;
  /** Of the letters and digits. */
  readonly DigitPercentage: StatisticsNumber;
  readonly NumChars: StatisticsNumber;
  readonly NumGeowords: StatisticsNumber;
  readonly NumShortlines: StatisticsNumber;
  readonly NumLines: StatisticsNumber;
  readonly WhiteLeft: StatisticsNumber;
  readonly WhiteAbove: StatisticsNumber;
  readonly WhiteRight: StatisticsNumber;
  readonly WhiteBelow: StatisticsNumber;
  readonly syntax: Keyword;
  readonly leftKey: Keyword;
  readonly leftKey2: Keyword;

  constructor(
    readonly Description: ColumnDescription,
    params: TableParams,
  ) {
    this.Width = new StatisticsNumber(params.StartDeviationWidth);
    this.Height = new StatisticsNumber(params.StartDeviationHeight);
    this.DigitPercentage = new StatisticsNumber(params.StartDeviationSyntax);
    this.NumChars = new StatisticsNumber(params.StartDeviationNumChars);
    this.NumGeowords = new StatisticsNumber(params.StartDeviationNumGeowords, true);
    this.NumShortlines = new StatisticsNumber(params.StartDeviationNumShortlines, true);
    this.NumLines = new StatisticsNumber(params.StartDeviationNumLines, true);
    this.WhiteLeft = new StatisticsNumber(params.StartDeviationWhitespaceLR);
    this.WhiteRight = new StatisticsNumber(params.StartDeviationWhitespaceLR);
    this.WhiteAbove = new StatisticsNumber(params.StartDeviationWhitespaceTB);
    this.WhiteBelow = new StatisticsNumber(params.StartDeviationWhitespaceTB);
    this.WhiteAbove.NoCostsForLargerValue = this.WhiteBelow.NoCostsForLargerValue = true;
    this.syntax = new Keyword(params);
    this.leftKey = new Keyword(params);
    this.leftKey2 = new Keyword(params);
  }

  /** How much the cells' box varies. */
  get Variability(): number {
    return this.Width.StdDev + this.Height.StdDev;
  }

  get Size(): number {
    return this.Width.Average * this.Height.Average;
  }

  get numTrainedCells(): number {
    return this.syntax.sum;
  }

  /** The cells hold words, which may go on in further lines. */
  get isText(): boolean {
    const maxDigits = this.Description.Type === "Description" ? 60 : 25;
    return this.NumLines.Average > 1 || this.DigitPercentage.Average < maxDigits;
  }

  Train(cell: TableCell, page: GeowordStore | undefined): void {
    const measures = measureCell(cell, page);
    for (const quantity of quantities)
      if (page || !quantity.startsWith("White")) this[quantity].Add(measures[quantity]);
    this.syntax.Train(cell.Value);
    this.leftKey.Train(cell.LeftKey);
    this.leftKey2.Train(cell.LeftKey2);
  }

  FinishTrain(): void {
    for (const quantity of quantities) this[quantity].Update();
  }

  /** A word stands so unusually close on that side that the cell seems torn from a longer text. */
  isTorn(side: "WhiteLeft" | "WhiteRight", measures: Record<Quantity, number>, params: TableParams): boolean {
    return measures[side] < 0.8 * Math.min(this[side].Average, params.ShortlineGap);
  }

  /**
   * All gaps from `ShortlineGap` on count as equal, since they depend on the neighbor's length. A word that
   * stands closer than usual probably belongs to the cell; a missing neighbor says less.
   */
  sideLikelihood(side: "WhiteLeft" | "WhiteRight", white: number, params: TableParams): number {
    const gap = params.ShortlineGap;
    const [usual, seen] = [Math.min(this[side].Average, gap), Math.min(white, gap)];
    return GetLikelihood(seen, usual, seen < usual ? gap / 8 : gap / 2, params);
  }
}

/** The steadiest, most numeric and smallest column is searched first. */
export function ColumnModelComparerBySearchOrder(params: TableParams) {
  const { ColumnModelComparerDPWeight: digitWeight, ColumnModelComparerSizeWeight: sizeWeight } = params;
  /** The share of the first value, less one half. */
  const lead = (own: number, other: number) => (own + other === 0 ? 0 : own / (own + other) - 0.5);
  return (a: ColumnModel, b: ColumnModel) =>
    compare(a.Description.OnFollowingPage, b.Description.OnFollowingPage) ||
    compare(a.Description.Type === "Description", b.Description.Type === "Description") ||
    lead(a.Variability, b.Variability) +
      digitWeight * lead(b.DigitPercentage.Average, a.DigitPercentage.Average) +
      sizeWeight * lead(a.Size, b.Size) ||
    a.Description.Name.localeCompare(b.Description.Name);
}
