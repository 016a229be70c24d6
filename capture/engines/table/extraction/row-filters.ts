/** Filters that judge a model's rows as a group: by their horizontal offset and by their spacing. */
import { at, compare, GetMedian, largest, minBy, roundHalfEven, smallest, takeOut } from "../arithmetic.ts";
import { TableLineCosts } from "../cells/costs.ts";
import { type TableLine, TableLineComparerByVerPos } from "../cells/line.ts";
import { StatisticsNumber } from "../columns/statistics.ts";
import { features } from "../model/features.ts";
import type { TableModel } from "../model/table-model.ts";
import type { TableParams } from "../params.ts";
import { GetLineDistances } from "../training/train-model.ts";
import { RemoveOverlappingLines } from "./overlaps.ts";

/** Rows with about the same horizontal offset. */
class TableLineCluster {
  readonly Lines: TableLine[];
  readonly AvrgCosts = new TableLineCosts(features);
  readonly NumNormalizable: number;

  /** Takes its rows out of the list: the densest group, and all confirmed rows. */
  constructor(lines: TableLine[], { LineClusterTolerance: tolerance }: TableParams) {
    const offsets = lines.map((line) => line.HorizontalOffset);
    const [first, last] = [smallest(offsets) + tolerance, largest(offsets) - tolerance];
    // The size grows only where a row enters the range, so only those centers are tried.
    const centers = [
      ...new Set([
        first,
        ...offsets.map((offset) => offset - tolerance).filter((n) => n > first && n <= last),
      ]),
    ];
    const EstimateClusterSize = (center: number) =>
      offsets.filter((offset) => Math.abs(offset - center) <= tolerance).length;
    const center =
      minBy(
        centers.sort((a, b) => a - b),
        (n) => -EstimateClusterSize(n),
      ) ?? first;
    this.Lines = takeOut(
      lines,
      (line) => line.Confirmed || Math.abs(line.HorizontalOffset - center) <= tolerance,
    );

    for (const { Confirmed, Costs } of this.Lines)
      if (!Confirmed && Costs instanceof TableLineCosts) this.AvrgCosts.Add(Costs);
    this.AvrgCosts.Divide(this.Lines.length);
    this.AvrgCosts.ComputeCostsTotal();
    const count = (answer: boolean) => this.Lines.filter((line) => line.IsNormalizable === answer).length;
    this.NumNormalizable = count(true) - count(false);
  }

  get hasConfirmedLine(): boolean {
    return this.Lines.some((line) => line.Confirmed);
  }
}

const TableLineClusterComparer = (a: TableLineCluster, b: TableLineCluster) =>
  compare(b.hasConfirmedLine, a.hasConfirmedLine) ||
  b.NumNormalizable - a.NumNormalizable ||
  b.Lines.length - a.Lines.length ||
  a.AvrgCosts.CompareTo(b.AvrgCosts);

/** The rows' `HorizontalOffset` must be set. */
export function SelectBestCluster(lines: readonly TableLine[], params: TableParams): TableLine[] {
  const remaining = [...lines];
  const clusters: TableLineCluster[] = [];
  while (remaining.length) clusters.push(new TableLineCluster(remaining, params));
  const best = clusters.sort(TableLineClusterComparer)[0];
  if (best) params.trace?.(`Selected best cluster, now ${best.Lines.length} rows`, 6);
  return best?.Lines ?? [];
}

/** Drops unconfirmed rows from both ends of a page's rows while they lie too far from their neighbor. */
export function RemoveLineOutliers(
  { LineDistance }: TableModel,
  lines: readonly TableLine[],
  params: TableParams,
): TableLine[] {
  if (!LineDistance.Any) return [...lines];
  const threshold = roundHalfEven(LineDistance.Average + params.OutlierFactorTAC * LineDistance.StdDev);
  const isOutlier = (outer: number, inner: number) =>
    !at(lines, outer).Confirmed && Math.abs(at(lines, outer).Top - at(lines, inner).Top) > threshold;
  let [first, last] = [0, lines.length - 1];
  while (first < last && isOutlier(first, first + 1)) first++;
  while (first < last && isOutlier(last, last - 1)) last--;
  return lines.slice(first, last + 1);
}

/** Adds doubtful rows where they split a large gap into two of the usual size. Consumes the rows that it examines. */
export function TryToFillInSomeDubiousLines(
  model: TableModel,
  lines: readonly TableLine[],
  doubtful: TableLine[],
  params: TableParams,
): TableLine[] {
  const distances = new StatisticsNumber();
  distances.Add(GetMedian([...GetLineDistances(lines)]));
  /** Keeps the distances if the spacing stays regular with them. */
  const tryDistances = (...values: number[]) => {
    const trial = distances.Clone();
    for (const value of values) trial.Add(value);
    trial.Update();
    const isRegular = trial.GetMaxDeviation() < params.MaxLineDistDeviation;
    if (isRegular) for (const value of values) distances.Add(value);
    return { isRegular, average: trial.Average };
  };

  const filled = [...lines];
  for (let gap = 0; gap + 1 < lines.length && doubtful.length; gap++) {
    const [upper, lower] = [at(lines, gap), at(lines, gap + 1)];
    const { isRegular, average } = tryDistances(lower.Top - upper.Top);
    if (isRegular || lower.Top - upper.Top <= average) continue;
    const line = GetClosest(model, doubtful, upper.Bottom, lower.Top, (upper.Top + lower.Top) >> 1, params);
    if (line && tryDistances(line.Top - upper.Top, lower.Top - line.Top).isRegular) filled.push(line);
  }
  return filled.sort(TableLineComparerByVerPos);
}

function GetClosest(
  model: TableModel,
  doubtful: TableLine[],
  top: number,
  bottom: number,
  middle: number,
  params: TableParams,
): TableLine | undefined {
  if (!(top < middle && middle < bottom)) return undefined;
  const between = takeOut(doubtful, (line) => line.Top >= top && line.Bottom <= bottom);
  return minBy(RemoveOverlappingLines(between, [model], params), (line) => Math.abs(line.Top - middle));
}
