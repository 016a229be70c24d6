import type { Alignment } from "../columns/column-description.ts";
import { type RowCounts, StatisticsNumber } from "../columns/statistics.ts";
import type { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";

type Edge = "Left" | "Right";

/** A cell's zone with its column's alignment. */
export interface AlignedZone {
  zone: Rectangle;
  alignment: Alignment;
}

const edgesOf: Record<Alignment, Edge[]> = {
  Left: ["Left"],
  Right: ["Right"],
  Undetermined: ["Left", "Right"],
};

/** Where the cell b of a row lies, seen from its cell a. `DistHorLR` runs from a's left edge to b's right one. */
export class Vector {
  DistHorLL: StatisticsNumber;
  DistHorLR: StatisticsNumber;
  DistHorRL: StatisticsNumber;
  DistHorRR: StatisticsNumber;
  /** From top to top. */
  DistVer: StatisticsNumber;
  private inverse: Vector | undefined;

  constructor(startDeviationHor: number, startDeviationVer: number) {
    this.DistHorLL = new StatisticsNumber(startDeviationHor);
    this.DistHorLR = new StatisticsNumber(startDeviationHor);
    this.DistHorRL = new StatisticsNumber(startDeviationHor);
    this.DistHorRR = new StatisticsNumber(startDeviationHor);
    this.DistVer = new StatisticsNumber(startDeviationVer);
  }

  /** In their stored order. */
  get distances(): StatisticsNumber[] {
    return [this.DistHorLL, this.DistHorLR, this.DistHorRL, this.DistHorRR, this.DistVer];
  }

  Train(a: Rectangle, b: Rectangle): void {
    this.DistHorLL.Add(b.Left - a.Left);
    this.DistHorLR.Add(b.Right - a.Left);
    this.DistHorRL.Add(b.Left - a.Right);
    this.DistHorRR.Add(b.Right - a.Right);
    this.DistVer.Add(b.Top - a.Top);
  }

  FinishTrain(): void {
    for (const distance of this.distances) distance.Update();
    this.inverse = undefined;
  }

  /** The vector from b to a. */
  ComputeInverted(): Vector {
    this.inverse ??= Object.assign(new Vector(0, 0), {
      DistHorLL: this.DistHorLL.invert(),
      DistHorLR: this.DistHorRL.invert(),
      DistHorRL: this.DistHorLR.invert(),
      DistHorRR: this.DistHorRR.invert(),
      DistVer: this.DistVer.invert(),
    });
    return this.inverse;
  }

  /** Of a column without a known alignment, the worse edge counts. */
  ComputeModelLikelihood(a: AlignedZone, b: AlignedZone, params: TableParams): number {
    let horizontal = 1;
    for (const from of edgesOf[a.alignment]) {
      for (const to of edgesOf[b.alignment]) {
        horizontal = Math.min(
          horizontal,
          this.between(from, to).GetLikelihood(b.zone[to] - a.zone[from], params),
        );
      }
    }
    return Math.sqrt(horizontal * this.DistVer.GetLikelihood(b.zone.Top - a.zone.Top, params));
  }

  /** A column without a known alignment counts as right-aligned. */
  ComputeModelProbability(
    a: AlignedZone,
    b: AlignedZone,
    anti: Vector,
    counts: RowCounts,
    params: TableParams,
  ): number {
    const from = a.alignment === "Left" ? "Left" : "Right";
    const to = b.alignment === "Left" ? "Left" : "Right";
    const horizontal = this.between(from, to).GetProbability(
      b.zone[to] - a.zone[from],
      anti.between(from, to),
      counts,
      params,
    );
    return (
      (horizontal + this.DistVer.GetProbability(b.zone.Top - a.zone.Top, anti.DistVer, counts, params)) / 2
    );
  }

  between(from: Edge, to: Edge): StatisticsNumber {
    if (from === "Left") return to === "Left" ? this.DistHorLL : this.DistHorLR;
    return to === "Left" ? this.DistHorRL : this.DistHorRR;
  }
}
