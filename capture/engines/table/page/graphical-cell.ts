import {
  at,
  compare,
  type Limits,
  largest,
  mean,
  NoBottomLimit,
  NoTopLimit,
  roundHalfEven,
  smallest,
  sum,
} from "../arithmetic.ts";
import { Rectangle } from "./rectangle.ts";
import { SeparatorLine } from "./separator-line.ts";

/** One piece of a page that was cut along its white space. */
export class GraphicalCell {
  readonly IntersectingGeowords: readonly Rectangle[];
  readonly Depth: number;
  readonly DepthSum: number;
  /** How many candidates there were for the cell; 0 once it is fixed. */
  NumAlternatives = 0;
  TempHasExpectedNumericalSize = false;
  TempVertOverlap = 0;
  TempOnExpectedHorPos = 0;
  private readonly innerZone: Rectangle;

  /** Each depth is the level of the cut that forms that side. */
  constructor(
    readonly Zone: Rectangle,
    parentWords: readonly Rectangle[],
    readonly DepthLeft = 0,
    readonly DepthRight = 0,
    readonly DepthTop = 0,
    readonly DepthBottom = 0,
  ) {
    this.IntersectingGeowords = parentWords.filter((word) => word.IntersectsWith(Zone));
    this.Depth = Math.max(DepthLeft, DepthRight, DepthTop, DepthBottom);
    this.DepthSum = DepthLeft + DepthRight + DepthTop + DepthBottom;
    this.innerZone = Rectangle.Intersect(Rectangle.UnionAll(this.IntersectingGeowords), Zone);
  }

  /** The part of the zone that holds text. */
  GetInnerZone(): Rectangle {
    return this.innerZone;
  }

  GetBorders(): SeparatorLine[] {
    const { Left, Top, Right, Bottom } = this.Zone;
    return [
      ...[Left, Right].map((x) => new SeparatorLine(true, x, Top, Bottom, this.Depth)),
      ...[Top, Bottom].map((y) => new SeparatorLine(false, y, Left, Right, this.Depth)),
    ];
  }

  /** The same piece with fresh working fields. */
  clone(): GraphicalCell {
    const { Zone, IntersectingGeowords, DepthLeft, DepthRight, DepthTop, DepthBottom } = this;
    return new GraphicalCell(Zone, IntersectingGeowords, DepthLeft, DepthRight, DepthTop, DepthBottom);
  }
}

/** One row of pieces, with a slot for each column. */
export class GraphicalLine {
  /** The range to which further cells of the row are restricted. */
  readonly range: Limits = { upper: NoTopLimit, lower: NoBottomLimit };

  constructor(
    readonly Cells: (GraphicalCell | undefined)[],
    readonly Confirmed: boolean,
  ) {}

  get NumCells(): number {
    return this.Cells.length;
  }

  get presentCells(): GraphicalCell[] {
    return this.Cells.filter((cell) => cell !== undefined);
  }

  get IsComplete(): boolean {
    return !this.Cells.includes(undefined);
  }

  /** Of the row's text. */
  get Top(): number {
    return smallest(this.presentCells.map((cell) => cell.GetInnerZone().Top));
  }

  get Bottom(): number {
    return largest(this.presentCells.map((cell) => cell.GetInnerZone().Bottom));
  }

  get TempHasExpectedNumericalSize(): boolean {
    return this.presentCells.every((cell) => cell.TempHasExpectedNumericalSize);
  }

  get TempDepthSum(): number {
    return sum(this.presentCells.map((cell) => cell.DepthSum));
  }

  get TempVertOverlap(): number {
    return mean(this.presentCells.map((cell) => cell.TempVertOverlap));
  }

  get TempOnExpectedHorPos(): number {
    return mean(this.presentCells.map((cell) => cell.TempOnExpectedHorPos));
  }

  RestrictTop(y: number): void {
    this.range.upper = Math.max(this.range.upper, y);
  }

  RestrictBottom(y: number): void {
    this.range.lower = Math.min(this.range.lower, y);
  }

  /** Both rows must be complete. */
  AvrgHorOverlap(other: GraphicalLine): number {
    const others = other.presentCells;
    const overlapOf = (a: GraphicalCell, b: GraphicalCell) =>
      Math.max(a.Zone.HorizontalOverlap(b.Zone), a.GetInnerZone().HorizontalOverlap(b.GetInnerZone()));
    return mean(this.presentCells.map((cell, index) => overlapOf(cell, at(others, index))));
  }

  /** The mean margin between the cells' text and their inner borders. */
  GetAvrgHorDist(): number {
    const cells = this.presentCells;
    const left = cells.slice(1).map((cell) => cell.GetInnerZone().Left - cell.Zone.Left);
    const right = cells.slice(0, -1).map((cell) => cell.Zone.Right - cell.GetInnerZone().Right);
    return roundHalfEven(mean([...left, ...right]));
  }

  equals(other: GraphicalLine): boolean {
    const isSame = (a?: GraphicalCell, b?: GraphicalCell) => (a && b ? a.Zone.equals(b.Zone) : a === b);
    return (
      this.NumCells === other.NumCells && this.Cells.every((cell, index) => isSame(cell, other.Cells[index]))
    );
  }
}

export const GraphicalCellComparerByQuality = (a: GraphicalCell, b: GraphicalCell) =>
  compare(b.TempHasExpectedNumericalSize, a.TempHasExpectedNumericalSize) ||
  a.DepthSum - b.DepthSum ||
  b.TempVertOverlap - a.TempVertOverlap ||
  b.TempOnExpectedHorPos - a.TempOnExpectedHorPos ||
  a.Zone.Left - b.Zone.Left ||
  a.Zone.Top - b.Zone.Top ||
  a.Zone.Width - b.Zone.Width;

/** The order of rows, the best first. */
export const GraphicalLineComparerByQuality = (a: GraphicalLine, b: GraphicalLine) =>
  compare(b.TempHasExpectedNumericalSize, a.TempHasExpectedNumericalSize) ||
  a.TempDepthSum - b.TempDepthSum ||
  b.TempVertOverlap - a.TempVertOverlap ||
  b.TempOnExpectedHorPos - a.TempOnExpectedHorPos ||
  a.Top - b.Top ||
  a.Bottom - b.Bottom ||
  a.NumCells - b.NumCells;

/** The order of the candidates for the cell below `cellAbove`. */
export function GraphicalCellComparerGeo(cellAbove: GraphicalCell, { upper, lower }: Limits) {
  const isBounded = upper > NoTopLimit && lower < NoBottomLimit;
  const overlap = (cell: GraphicalCell) => cell.Zone.HorizontalOverlap(cellAbove.Zone);
  const heightDifference = (cell: GraphicalCell) =>
    Math.abs(cell.GetInnerZone().Height - cellAbove.GetInnerZone().Height);
  return (a: GraphicalCell, b: GraphicalCell) =>
    overlap(b) - overlap(a) ||
    (isBounded ? a.Depth - b.Depth : 0) ||
    heightDifference(a) - heightDifference(b) ||
    a.Zone.Height - b.Zone.Height ||
    a.Zone.Top - b.Zone.Top;
}
