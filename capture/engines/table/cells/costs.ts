/** The scores of cells and rows. Lower is better, and a comparison is negative when its receiver is better. */
import { at, compare, sum } from "../arithmetic.ts";
import type { TableParams } from "../params.ts";

/** Position and the white space at the sides say most about which words form a cell. */
const componentWeights = {
  BoxHeightCosts: 0.2,
  BoxWidthCosts: 0.2,
  KeyCosts: 0.1,
  Key2Costs: 0.05,
  NumCharsCosts: 0.2,
  NumGeowordsCosts: 0.3,
  NumLinesCosts: 0.1,
  NumShortlinesCosts: 1,
  SyntaxCosts: 0.3,
  SyntaxSimpleCosts: 1,
  PositionCosts: 3,
  WhiteLeftCosts: 3,
  WhiteAboveCosts: 0.1,
  WhiteRightCosts: 3,
  WhiteBelowCosts: 0.1,
};

/** Each is the inverse of a likelihood, so 1 or more. */
export type CostComponents = Record<keyof typeof componentWeights, number>;

const componentNames = Object.keys(componentWeights) as (keyof CostComponents)[];
const weights = Object.values(componentWeights);
const totalWeight = sum(weights);

export class TableCellCosts {
  /** The weighted geometric mean of the components. */
  Costs: number;

  constructor(
    readonly IsCut: boolean,
    readonly IsNormalizable: boolean | undefined,
    readonly components: CostComponents,
  ) {
    const logarithms = componentNames.map((name, index) => at(weights, index) * Math.log(components[name]));
    this.Costs = Math.exp(sum(logarithms) / totalWeight);
  }

  get IsNormalizableBool(): boolean {
    return this.IsNormalizable === true;
  }

  /** Equal totals are decided by a vote of the components. */
  CompareTo(other: TableCellCosts, normalizableFirst: boolean): number {
    return (
      (normalizableFirst && compare(other.IsNormalizableBool, this.IsNormalizableBool)) ||
      compare(this.Costs, other.Costs) ||
      sum(componentNames.map((name) => compare(this.components[name], other.components[name])))
    );
  }

  /** 0 unless one side wins even with the penalty for being cut. */
  CompareToSecure(other: TableCellCosts, { CellCutFactor }: TableParams): number {
    const order = compare(other.IsNormalizableBool, this.IsNormalizableBool);
    if (order !== 0 && order === compare(this.Costs, other.Costs)) return order;
    const penalized = ({ IsCut, Costs }: TableCellCosts) => {
      if (!IsCut) return Costs;
      return CellCutFactor === Number.MAX_VALUE ? CellCutFactor : Costs * CellCutFactor;
    };
    if (penalized(this) < other.Costs && order <= 0) return -1;
    return penalized(other) < this.Costs && order >= 0 ? 1 : 0;
  }
}

/** Costs of different kinds say nothing about each other, and compare as equal. */
export interface ITableLineCosts {
  CompareTo(other: ITableLineCosts): number;
  CompareSecureTo(other: ITableLineCosts): number;
}

export type FeatureName = "Box" | "Syntax" | "Whitespace" | "Vector" | "Completeness";

/** An aspect by which a model scores rows, and what it counts beside the others. */
export interface WeightedFeature {
  name: FeatureName;
  weight: number;
}

/** One row is securely better than another when its total is lower by this factor. */
const secureMargin = 1.05;

export class TableLineCosts implements ITableLineCosts {
  CostsTotal = 0;
  ProbabilityAgainstAntimodel = 1;

  constructor(
    private readonly features: readonly WeightedFeature[],
    public FeatureCosts = features.map(() => 0),
    /** The last tie-break. */
    readonly id = "",
  ) {
    this.ComputeCostsTotal();
  }

  /** The weighted mean of the square roots of the feature costs. */
  ComputeCostsTotal(): void {
    const terms = this.features.map(({ weight }, index) => weight * Math.sqrt(at(this.FeatureCosts, index)));
    this.CostsTotal = sum(terms) / sum(this.features.map(({ weight }) => weight));
  }

  GetComponent(name: FeatureName): number {
    const costs = this.FeatureCosts[this.features.findIndex((feature) => feature.name === name)];
    if (costs === undefined) throw new RangeError(`Feature ${name} not found`);
    return costs;
  }

  Add(other: TableLineCosts): void {
    this.FeatureCosts = this.FeatureCosts.map((costs, index) => costs + at(other.FeatureCosts, index));
  }

  Divide(count: number): void {
    this.FeatureCosts = this.FeatureCosts.map((costs) => costs / count);
  }

  /** A model that has seen few rows knows little of their variety, and allows more. */
  TooHigh(params: TableParams, numTrainedRows: number): boolean {
    const limit = params.MaxLineCosts * (1 + 1 / Math.max(1, numTrainedRows));
    return this.GetComponent("Completeness") > 1 || this.CostsTotal > limit;
  }

  CompareTo(other: ITableLineCosts): number {
    if (!(other instanceof TableLineCosts)) return 0;
    const total = compare(this.CostsTotal, other.CostsTotal);
    const votes = sum(this.FeatureCosts.map((costs, index) => compare(costs, at(other.FeatureCosts, index))));
    return votes + total || total || this.id.localeCompare(other.id);
  }

  CompareSecureTo(other: ITableLineCosts): number {
    if (!(other instanceof TableLineCosts)) return 0;
    if (this.CostsTotal * secureMargin < other.CostsTotal) return -1;
    return other.CostsTotal * secureMargin < this.CostsTotal ? 1 : 0;
  }
}

/** A row whose cells took fewer cuts of the page is the better one. */
export class TableLineCostsTopDown implements ITableLineCosts {
  constructor(readonly DepthSum: number) {}

  CompareTo(other: ITableLineCosts): number {
    return other instanceof TableLineCostsTopDown ? compare(this.DepthSum, other.DepthSum) : 0;
  }

  CompareSecureTo(other: ITableLineCosts): number {
    return this.CompareTo(other);
  }
}
