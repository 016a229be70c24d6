import type { ChartOptions, ChartPoint, ChartSeries } from "./chart-model.ts";

// Positions are CSS pixels from the top left corner. Angles are radians, clockwise from 3 o'clock.

export interface Position {
  x: number;
  y: number;
}

export interface Circle extends Position {
  radius: number;
}

export interface Rectangle extends Position {
  width: number;
  height: number;
}

export interface Bar extends Rectangle {
  value: number;
  seriesIndex: number;
  pointIndex: number;
}

export interface Slice {
  point: ChartPoint;
  start: number;
  end: number;
  /** Of the whole, from 0 to 1. */
  share: number;
}

export const fullTurn = 2 * Math.PI;

/** The fractions of an axis at which it has a grid line. */
export const ticks = [0, 1, 2, 3, 4, 5].map((step) => step / 5);

/** Lines and areas leave a tenth of their largest value free above it. */
export const lineHeadroom = 1.1;
const minBarThickness = 20;
const minCircleRadius = 10;

export const isHorizontal = ({ orientation }: ChartOptions) => orientation === "horizontal";

/** The plot area. */
export function getDimensions({ width, height, padding = 0 }: ChartOptions) {
  const margin = Math.max(40, padding);
  return {
    left: margin,
    top: margin,
    right: width - margin,
    bottom: height - margin,
    width: Math.max(0, width - 2 * margin),
    height: Math.max(0, height - 2 * margin),
  };
}

/** The circle of a pie, with room for labels around it. */
export function getCircleDimensions({ width, height }: ChartOptions): Circle {
  return { x: width / 2, y: height / 2, radius: Math.max(minCircleRadius, Math.min(width, height) / 2 - 60) };
}

export function polar({ x, y }: Position, distance: number, angle: number): Position {
  return { x: x + distance * Math.cos(angle), y: y + distance * Math.sin(angle) };
}

/** Where pies and radars begin: at 12 o'clock, or at 6 when horizontal. */
function startAngle(options: ChartOptions): number {
  return isHorizontal(options) ? Math.PI / 2 : -Math.PI / 2;
}

export const valuesOf = ({ data }: ChartSeries) => data.map(({ value = 0 }) => value);

export const labelsOf = ([first]: ChartSeries[]) => first?.data.map(({ label = "" }) => label) ?? [];

/** Never below 0. */
export function largest(series: ChartSeries[], field: "value" | "x" | "y" | "r"): number {
  return series.flatMap(({ data }) => data).reduce((max, point) => Math.max(max, point[field] ?? 0), 0);
}

/** For each series, its values added to those of the series before it. */
export function runningSums(series: ChartSeries[], categoryCount: number): number[][] {
  let sums = Array<number>(categoryCount).fill(0);
  return series.map(({ data }) => {
    sums = sums.map((sum, index) => sum + (data[index]?.value ?? 0));
    return sums;
  });
}

/** The value at the end of the axis of a bar or area chart. */
export function axisMaximum(series: ChartSeries[], { mode }: ChartOptions): number {
  if (mode !== "stacked") return Math.max(1, largest(series, "value"));
  const totals = runningSums(series, labelsOf(series).length).at(-1) ?? [];
  return totals.reduce((max, total) => Math.max(max, total), 0);
}

/** The label at a fraction of an axis: a whole number, with decimals where the steps are too small for that. */
export function tickValue(max: number, tick: number): number {
  const step = max / (ticks.length - 1);
  const decimals = step > 0 ? 1 - Math.floor(Math.log10(step)) : 0;
  return Number((max * tick).toFixed(Math.min(Math.max(decimals, 0), 20)));
}

/**
 * From the largest value down to the baseline. Each starts at the edge that has its label.
 * @param headroom The plot's extent as a multiple of the largest value's.
 */
export function gridLines(max: number, options: ChartOptions, headroom = 1) {
  const { left, top, right, bottom, width, height } = getDimensions(options);
  return ticks.toReversed().map((tick) => {
    const [x, y] = [left + (width * tick) / headroom, bottom - (height * tick) / headroom];
    const ends = isHorizontal(options)
      ? { from: { x, y: bottom }, to: { x, y: top } }
      : { from: { x: left, y }, to: { x: right, y } };
    return { ...ends, value: tickValue(max, tick) };
  });
}

/** A category's place on the baseline: the middle of its band for bars, else spread from end to end. */
export function categoryPosition(
  index: number,
  count: number,
  kind: string,
  options: ChartOptions,
): Position {
  const { left, top, bottom, width, height } = getDimensions(options);
  const along = kind === "bar" ? (index + 0.5) / count : index / Math.max(1, count - 1);
  return isHorizontal(options)
    ? { x: left, y: top + height * along }
    : { x: left + width * along, y: bottom };
}

/** The default mode has the first series only. Without a scale there are no bars. */
export function layOutBars(series: ChartSeries[], options: ChartOptions): Bar[] {
  const { mode = "default" } = options;
  const max = axisMaximum(series, options);
  if (max <= 0) return [];
  const plot = getDimensions(options);
  const [categoryExtent, valueExtent] = isHorizontal(options)
    ? [plot.height, plot.width]
    : [plot.width, plot.height];
  const labels = labelsOf(series);
  const band = categoryExtent / labels.length;
  const groupThickness = Math.max(minBarThickness, band / (mode === "grouped" ? 1.2 : 1.5));
  const thickness = mode === "grouped" ? groupThickness / series.length : groupThickness;
  return labels.flatMap((_, pointIndex) => {
    let offset = band * pointIndex + (band - groupThickness) / 2;
    let base = 0;
    return (mode === "default" ? series.slice(0, 1) : series).map(({ data }, seriesIndex) => {
      const value = data[pointIndex]?.value ?? 0;
      const length = (value * valueExtent) / max;
      const rectangle = isHorizontal(options)
        ? { x: plot.left + base, y: plot.top + offset, width: length, height: thickness }
        : { x: plot.left + offset, y: plot.bottom - base - length, width: thickness, height: length };
      if (mode === "stacked") base += length;
      else offset += thickness;
      return { ...rectangle, value, seriesIndex, pointIndex };
    });
  });
}

/** A single value has no place along the categories, and none has one without a scale. */
export function layOutLine(values: number[], max: number, options: ChartOptions) {
  if (values.length < 2 || max <= 0) return [];
  const { left, top, bottom, width, height } = getDimensions(options);
  return values.map((value, index) => {
    const along = index / (values.length - 1);
    const across = value / (lineHeadroom * max);
    return isHorizontal(options)
      ? { value, x: left + width * across, y: top + height * along }
      : { value, x: left + width * along, y: bottom - height * across };
  });
}

/** Only positive values get a slice. */
export function layOutSlices(
  points: ChartPoint[],
  options: ChartOptions,
): { slices: Slice[]; total: number } {
  const kept = points.filter(({ value = 0 }) => value > 0);
  const total = kept.reduce((sum, { value = 0 }) => sum + value, 0);
  let end = startAngle(options);
  const slices = kept.map((point) => {
    const share = (point.value ?? 0) / total;
    const start = end;
    end += share * fullTurn;
    return { point, start, end, share };
  });
  return { slices, total };
}

/** The outer ring, the angle of each spoke, and the corners of each series. */
export function layOutRadar(series: ChartSeries[], options: ChartOptions) {
  const { width, height } = getDimensions(options);
  const circle = { x: options.width / 2, y: options.height / 2, radius: Math.min(width, height) / 3 };
  const labels = labelsOf(series);
  const max = Math.max(1, largest(series, "value"));
  const angleOf = (index: number) => startAngle(options) + (fullTurn * index) / labels.length;
  return {
    circle,
    spokes: labels.map((label, index) => ({ label, angle: angleOf(index) })),
    polygons: series.map((one) =>
      valuesOf(one).map((value, index) => polar(circle, (circle.radius * value) / max, angleOf(index))),
    ),
  };
}

/** The y of a fraction of the y axis, which runs downwards in a horizontal scatter or bubble chart. */
export function axisY(fraction: number, options: ChartOptions): number {
  const { top, bottom, height } = getDimensions(options);
  return isHorizontal(options) ? top + height * fraction : bottom - height * fraction;
}

/** For each series, its points with a bubble's radius. Points without both coordinates are left out. */
export function layOutScatter(series: ChartSeries[], options: ChartOptions) {
  const { left, width, height } = getDimensions(options);
  const [maxX, maxY, maxR] = [largest(series, "x"), largest(series, "y"), largest(series, "r")];
  return series.map(({ data }) =>
    data.flatMap((point) => {
      const { x, y, r = 0 } = point;
      if (x === undefined || y === undefined) return [];
      const radius = maxR && ((r / maxR) * Math.min(width, height)) / 20;
      return [{ point, x: left + width * (x / (maxX || 1)), y: axisY(y / (maxY || 1), options), radius }];
    }),
  );
}
