import { parseInvariant, roundHalfEven, SecureLimits } from "./arithmetic.ts";

export const AlgorithmEnum = {
  Traditional: 0,
  Nested: 1,
  TopDown: 2,
  /** The traditional extraction, then the top-down one, then a vote. */
  Both: 3,
  Global: 4,
} as const;

/** Levels: 1 errors while reading models, 2 ignored models, 3 skipped rows, 6 details. */
export type Trace = (text: string, level: 1 | 2 | 3 | 6) => void;

type NumericMember = {
  [Name in keyof TableParams]-?: TableParams[Name] extends number ? Name : never;
}[keyof TableParams];

/** The members in page units. */
const lengths = [
  "CellTolerance",
  "LineClusterTolerance",
  "GeowordPossiblyMultilineLimit",
  "ShortlineGap",
  "WhitespaceMax",
  "PageZoneMargin",
  "GridSize",
  "DefaultHorOffset",
  "StartDeviationVectorHor",
  "StartDeviationVectorVer",
  "StartDeviationWhitespaceTB",
  "StartDeviationWhitespaceLR",
  "StartDeviationWidth",
  "StartDeviationHeight",
  "TopDownMinGap",
] as const;

const integers = new Set<string>([
  "Algorithm",
  "CellTolerance",
  "LineClusterTolerance",
  "NumTrainedRowsMaxSize",
  "NumKeywordClasses",
  "WhitespaceMax",
  "PageZoneMargin",
  "GridSize",
  "TopDownMaxRecursions",
  "KeepNBest",
]);

/** The settings of the engine. The default lengths suit 10-point text scanned at 300 dpi. */
export class TableParams {
  Algorithm: number = AlgorithmEnum.Traditional;
  /** Name of an extra column for the whole text of each row; also switches on the columns found by pattern. */
  CreateItemText: string | undefined = undefined;
  UseExternalCells = false;
  trace: Trace | undefined = undefined;

  /** The height of a typical word for which the lengths are stated. */
  TextHeight = 32;
  /** Slack for containment, overlap and row limits. */
  CellTolerance = 10;
  /** Two words of a line that lie farther apart belong to different short lines. */
  ShortlineGap = 36;
  /** From this height on, a confirmed cell's value is read again from the page. */
  GeowordPossiblyMultilineLimit = 60;
  WhitespaceMax = 120;
  PageZoneMargin = 30;
  GridSize = 128;

  /** A cut cell must be this many times cheaper than the whole one; `Number.MAX_VALUE` makes it always lose. */
  CellCutFactor = 2;
  /** Factor on a row's cell-wise costs for each cut cell. */
  CellCutFactor2 = 1.2;
  /** Largest growth of an expanded cell, as a factor of its width and height. */
  MaxExpansion = 20;
  /** Widening of a predicted description cell, in standard deviations. */
  DescriptionExpandFactor = 0.1;
  /** A word starts a row when an edge lies within this offset, plus so many deviations, of the learned one. */
  DefaultHorOffset = 45;
  MaxHorOffsetStddeviations = 1;
  /** Probability against the anti-model below which a row is rejected. */
  TotalRejectThreshold = 0.2;
  /** Total costs above which a row of a well-trained model is doubtful. */
  MaxLineCosts = 1.2;
  InDistinctValuesFactor = 1.2;
  MinLikelihood = 0.002;

  /** Half the width of a cluster of horizontal offsets. */
  LineClusterTolerance = 120;
  /** Rows farther apart than the learned distance plus this many deviations are outliers. */
  OutlierFactorTAC = 6;
  /** Largest deviation of row distances, as a share of their median, when doubtful rows are filled in. */
  MaxLineDistDeviation = 0.2;
  /** Above this number of trained rows the models age. */
  NumTrainedRowsMaxSize = 1000;
  NumKeywordClasses = 32;
  ColumnModelComparerDPWeight = 1.5;
  ColumnModelComparerSizeWeight = 1.5;

  StartDeviationVectorHor = 30;
  StartDeviationVectorVer = 10;
  StartDeviationWhitespaceTB = 30;
  StartDeviationWhitespaceLR = 20;
  StartDeviationWidth = 80;
  StartDeviationHeight = 12;
  /** In percent of digits. */
  StartDeviationSyntax = 25;
  StartDeviationNumChars = 4;
  /** These three are shares of the first value. */
  StartDeviationNumGeowords = 0.8;
  StartDeviationNumLines = 0.8;
  StartDeviationNumShortlines = 0.5;

  /** A closing row whose cell margins differ from the mean by more than this ratio is a footer. */
  TopDownFooterTolerance = 2;
  TopDownMinHorOverlap = 0.5;
  TopDownMinVerOverlap = 0.3;
  /** A zone not larger than this in either direction isn't searched for gaps. */
  TopDownMinGap = 16;
  TopDownMaxRecursions = 8;
  /** Number of gaps used in one step of the subdivision. */
  KeepNBest = 12;

  /** The defaults, changed by lines of four tab-separated fields: member, value, minimum, maximum. */
  static FromText(text: string): TableParams {
    const params = new TableParams();
    for (const line of text ? text.replace(/\r?\n$/, "").split(/\r?\n/) : []) {
      const [name = "", ...fields] = line.split("\t");
      if (fields.length !== 3) throw new RangeError(`A parameter line needs four fields: ${line}`);
      const type = Object.hasOwn(params, name) && typeof params[name as keyof TableParams];
      if (type !== "number" && type !== "boolean") throw new RangeError(`Unknown parameter: ${name}`);
      const [given = 0, low = 0, high = 0] = fields.map(parseInvariant);
      const value = SecureLimits(given, low, high);
      if (name === "UseExternalCells") params.UseExternalCells = value !== 0;
      else params[name as NumericMember] = integers.has(name) ? roundHalfEven(value) : value;
    }
    return params;
  }

  clone(): TableParams {
    return Object.assign(new TableParams(), this);
  }

  /** A copy whose lengths suit words of another height, so that a page's resolution doesn't matter. */
  ScaledTo(textHeight: number): TableParams {
    const scaled = this.clone();
    if (!(textHeight > 0 && this.TextHeight > 0)) return scaled;
    scaled.TextHeight = textHeight;
    for (const name of lengths) scaled[name] = Math.ceil((this[name] * textHeight) / this.TextHeight);
    return scaled;
  }

  /** A single column has no neighbors to confirm a row, so its position and spacing must fit more closely. */
  OneColumnMode(): TableParams {
    const params = this.clone();
    params.MaxHorOffsetStddeviations /= 2;
    params.OutlierFactorTAC /= 2;
    return params;
  }
}
