import type { ChartOptions, ChartPoint, ChartSeries, Margins } from "./chart-model.ts";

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

/** The values at the ends of an axis. It begins at 0, or at the smallest value if that is below. */
export interface Axis {
  min: number;
  max: number;
}

/** The fractions of an axis at which it has a grid line. */
export const ticks = [0, 1, 2, 3, 4, 5].map((step) => step / 5);

/** Lines and areas leave a tenth of their largest value free above it. */
export const lineHeadroom = 1.1;
const minBarThickness = 20;
const minCircleRadius = 10;
/** The height of a line of labels, and the middle of the first one below the title. */
const labelLine = 16;
const titleBottom = 44;

export const isHorizontal = ({ orientation }: ChartOptions) => orientation === "horizontal";

/** The plot area. */
export function getDimensions({ width, height, padding = 0, margins }: ChartOptions) {
  const marginAt = (side: keyof Margins) => Math.max(40, padding) + Math.max(0, margins?.[side] ?? 0);
  const [left, top] = [marginAt("left"), marginAt("top")];
  const [right, bottom] = [width - marginAt("right"), height - marginAt("bottom")];
  return { left, top, right, bottom, width: Math.max(0, right - left), height: Math.max(0, bottom - top) };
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
function largest(series: ChartSeries[], field: "value" | "x" | "y" | "r"): number {
  return series.flatMap(({ data }) => data).reduce((max, point) => Math.max(max, point[field] ?? 0), 0);
}

export function axisOf(series: ChartSeries[], field: "value" | "x" | "y" = "value"): Axis {
  const min = series.flatMap(({ data }) => data).reduce((low, point) => Math.min(low, point[field] ?? 0), 0);
  return { min, max: largest(series, field) };
}

/** Where a value lies on its axis, from 0 to 1. An axis without extent counts as one long. */
export function fractionOf(value: number, { min, max }: Axis): number {
  return (value - min) / (max - min || 1);
}

/** For each series, its values added to those of the series before it. */
export function runningSums(series: ChartSeries[], categoryCount: number): number[][] {
  let sums = Array<number>(categoryCount).fill(0);
  return series.map(({ data }) => {
    sums = sums.map((sum, index) => sum + (data[index]?.value ?? 0));
    return sums;
  });
}

/** The axis of a bar or area chart. Stacked values add up on their own side of 0. */
export function valueAxis(series: ChartSeries[], { mode }: ChartOptions): Axis {
  if (mode !== "stacked") {
    const { min, max } = axisOf(series);
    return { min, max: min < 0 ? max : Math.max(1, max) };
  }
  const sumsOf = (limit: (value: number) => number) =>
    labelsOf(series).map((_, index) =>
      series.reduce((sum, { data }) => sum + limit(data[index]?.value ?? 0), 0),
    );
  const [below, above] = [sumsOf((value) => Math.min(value, 0)), sumsOf((value) => Math.max(value, 0))];
  return {
    min: below.reduce((low, sum) => Math.min(low, sum), 0),
    max: above.reduce((high, sum) => Math.max(high, sum), 0),
  };
}

/**
 * The grid lines of an axis with their labels: whole numbers, with decimals where the steps are too small for that.
 * Where the axis crosses 0, the nearest line between its ends moves there.
 */
export function ticksOf(axis: Axis): { tick: number; value: number }[] {
  const { min, max } = axis;
  const step = (max - min) / (ticks.length - 1);
  const decimals = step > 0 ? 1 - Math.floor(Math.log10(step)) : 0;
  const zero = fractionOf(0, axis);
  const isCrossing = min < 0 && max > 0;
  const nearest = Math.min(Math.max(Math.round(zero * (ticks.length - 1)), 1), ticks.length - 2);
  return ticks.map((tick, index) =>
    isCrossing && index === nearest
      ? { tick: zero, value: 0 }
      : { tick, value: Number((min + (max - min) * tick).toFixed(Math.min(Math.max(decimals, 0), 20))) },
  );
}

/**
 * From the largest value down. Each starts at the edge that has its label.
 * @param headroom The plot's extent as a multiple of the axis.
 */
export function gridLines(axis: Axis, options: ChartOptions, headroom = 1) {
  const { left, top, right, bottom, width, height } = getDimensions(options);
  return ticksOf(axis)
    .toReversed()
    .map(({ tick, value }) => {
      const [x, y] = [left + (width * tick) / headroom, bottom - (height * tick) / headroom];
      const ends = isHorizontal(options)
        ? { from: { x, y: bottom }, to: { x, y: top } }
        : { from: { x: left, y }, to: { x: right, y } };
      return { ...ends, value };
    });
}

/** A category's place at the edge of the plot: the middle of its band for bars, else spread from end to end. */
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
  const axis = valueAxis(series, options);
  if (axis.max === axis.min) return [];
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
    /** Where the stacks have grown to, below and above 0. */
    const ends = { below: 0, above: 0 };
    return (mode === "default" ? series.slice(0, 1) : series).map(({ data }, seriesIndex) => {
      const value = data[pointIndex]?.value ?? 0;
      const side = value < 0 ? "below" : "above";
      const from = valueExtent * fractionOf(ends[side], axis);
      const to = valueExtent * fractionOf(ends[side] + value, axis);
      const [start, length] = [Math.min(from, to), Math.abs(to - from)];
      const rectangle = isHorizontal(options)
        ? { x: plot.left + start, y: plot.top + offset, width: length, height: thickness }
        : { x: plot.left + offset, y: plot.bottom - start - length, width: thickness, height: length };
      if (mode === "stacked") ends[side] += value;
      else offset += thickness;
      return { ...rectangle, value, seriesIndex, pointIndex };
    });
  });
}

/** A single value has no place along the categories, and none has one without a scale. */
export function layOutLine(values: number[], axis: Axis, options: ChartOptions) {
  if (values.length < 2 || axis.max === axis.min) return [];
  const { left, top, bottom, width, height } = getDimensions(options);
  return values.map((value, index) => {
    const along = index / (values.length - 1);
    const across = fractionOf(value, axis) / lineHeadroom;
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

/**
 * Where the labels of a pie's slices stand: beside their slices, but each a line below the one above it on its side, since
 * small slices often follow each other.
 */
export function layOutSliceLabels(slices: Slice[], options: ChartOptions): Position[] {
  const { x, y, radius } = getCircleDimensions(options);
  const circle = { x, y, radius: 1.2 * radius };
  const places = slices.map(({ start, end }) => polar(circle, circle.radius, (start + end) / 2));
  for (const side of [-1, 1]) {
    const column = places.filter((place) => (place.x >= x ? 1 : -1) === side).sort((a, b) => a.y - b.y);
    // Below the title; where the lines don't fit, the last ones move up again.
    let least = titleBottom;
    for (const place of column) {
      place.y = Math.max(place.y, least);
      least = place.y + labelLine;
    }
    let most = options.height - labelLine / 2;
    for (const place of column.toReversed()) {
      place.y = Math.min(place.y, most);
      most = place.y - labelLine;
      place.x = x + side * Math.sqrt(Math.max(0, circle.radius ** 2 - (place.y - y) ** 2));
    }
  }
  return places;
}

/** The outer ring, the angle of each spoke, and the corners of each series. */
export function layOutRadar(series: ChartSeries[], options: ChartOptions) {
  const { width, height } = getDimensions(options);
  const circle = { x: options.width / 2, y: options.height / 2, radius: Math.min(width, height) / 3 };
  const labels = labelsOf(series);
  const axis = valueAxis(series, { ...options, mode: "default" });
  const angleOf = (index: number) => startAngle(options) + (fullTurn * index) / labels.length;
  return {
    circle,
    spokes: labels.map((label, index) => ({ label, angle: angleOf(index) })),
    polygons: series.map((one) =>
      valuesOf(one).map((value, index) =>
        polar(circle, circle.radius * fractionOf(value, axis), angleOf(index)),
      ),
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
  const [xAxis, yAxis, maxR] = [axisOf(series, "x"), axisOf(series, "y"), largest(series, "r")];
  return series.map(({ data }) =>
    data.flatMap((point) => {
      const { x, y, r = 0 } = point;
      if (x === undefined || y === undefined) return [];
      const radius = maxR && ((r / maxR) * Math.min(width, height)) / 20;
      return [
        { point, x: left + width * fractionOf(x, xAxis), y: axisY(fractionOf(y, yAxis), options), radius },
      ];
    }),
  );
}
