/*
 * Describes what a chart is made of and tells the two forms of its data apart. Data is either a
 * plain list of points or a list of series that each hold points, and toSeries brings both to the
 * second form, so drawing code has one form to handle. validateChartData takes a value of unknown
 * shape and checks it point by point in either form.
 */
import { isRecord, readRecord } from "#base/json";

export type ChartType = "bar" | "line" | "pie" | "doughnut" | "area" | "radar" | "scatter" | "bubble";
export type ChartMode = "default" | "stacked" | "grouped";
export type ChartOrientation = "vertical" | "horizontal";

export interface ChartPoint {
  label?: string;
  value?: number;
  x?: number;
  y?: number;
  /** A bubble's size, relative to the largest. */
  r?: number;
  color?: string;
}

export interface ChartSeries {
  name: string;
  color?: string;
  data: ChartPoint[];
}

export type ChartData = ChartPoint[] | ChartSeries[];

/** What a side needs beyond the padding. */
export type Margins = Record<"top" | "right" | "bottom" | "left", number>;

/** All lengths are CSS pixels. */
export interface ChartOptions {
  width: number;
  height: number;
  /** Around the plot area; at least 40. */
  padding?: number;
  margins?: Margins;
  title?: string;
  xAxis?: { title?: string };
  yAxis?: { title?: string };
  legend?: { show?: boolean };
  grid?: {
    show?: boolean;
    color?: string;
    width?: number;
    style?: "solid" | "dashed" | "dotted";
    opacity?: number;
  };
  mode?: ChartMode;
  orientation?: ChartOrientation;
  /** Replaces the palette, also the theme's. */
  colors?: string[];
  theme?: { colors?: { primary?: string[]; text?: string; background?: string; grid?: string } };
}

/** A point list becomes one series of the given name. */
export function toSeries(data: ChartData, name = "Series 1"): ChartSeries[] {
  if (isSeriesList(data)) return data;
  // An empty list gives no series at all, not one series without points.
  return data.length > 0 ? [{ name, data }] : [];
}

export function isSeriesList(data: ChartData): data is ChartSeries[] {
  // The first element decides for the whole list, so points and series must not be mixed.
  return "data" in readRecord(data[0]);
}

/** Logs the first fault as a warning. */
export function validateChartData(data: unknown): boolean {
  if (!isFilledList(data)) return reject("Invalid chart data: Data must be a non-empty array");
  if (!Array.isArray(readRecord(data[0]).data)) return data.every(validateChartPoint);
  return data.every((series) => {
    const points = readRecord(series).data;
    return isFilledList(points)
      ? points.every(validateChartPoint)
      : reject("Invalid series data: Each series must have a non-empty data array");
  });
}

function validateChartPoint(point: unknown): boolean {
  if (!isRecord(point)) return reject("Invalid point: Must be an object");
  if (!point.label || typeof point.label !== "string")
    return reject("Invalid point: Missing or invalid label");
  // One coordinate is enough to make this an XY point: with a label, a value and x but no y, it is
  // refused for the missing y.
  if (!("x" in point || "y" in point))
    return isNumber(point.value) || reject("Invalid point: Missing or invalid value");
  if (!isNumber(point.x) || !isNumber(point.y))
    return reject("Invalid point: XY charts require valid x and y values");
  if ("r" in point && !isNumber(point.r))
    return reject("Invalid point: Bubble charts require valid radius (r) value");
  return true;
}

const isFilledList = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > 0;
/**
 * NaN has the type number too, so it needs its own check.
 */
const isNumber = (value: unknown) => typeof value === "number" && !Number.isNaN(value);

/**
 * Returns false, so that a check can warn and fail in one expression.
 */
function reject(warning: string): false {
  console.warn(warning);
  return false;
}
