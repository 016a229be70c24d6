import { saveFile } from "#base/file";
import { readList, readRecord, readText } from "#base/json";
import type { ChartData, ChartMode, ChartOrientation, ChartPoint, ChartType } from "./chart-model.ts";
import { chartTypeKeys } from "./chart-tables.ts";

/** The options that a user can set. */
export interface ChartSettings {
  width: number;
  height: number;
  title: string;
  xAxis: { title: string };
  yAxis: { title: string };
  legend: { show: boolean };
  grid: { show: boolean };
  mode: ChartMode;
  orientation: ChartOrientation;
}

/** What a chart's container keeps beside the picture, so that it can be drawn again. */
export interface StoredChart {
  type: ChartType;
  data: ChartData;
  settings: ChartSettings;
}

/** Pixels. A stored size beyond this is taken as missing, since no canvas could hold it. */
const maxSize = 8000;

export const defaultSettings = (): ChartSettings => readSettings({}, "", "");

export function writeChart(container: HTMLElement, { type, data, settings }: StoredChart): void {
  const { width, height, ...options } = settings;
  // Text typed beside the picture would be lost when the chart is drawn again.
  container.contentEditable = "false";
  Object.assign(container.style, { width: `${width}px`, height: `${height}px` });
  Object.assign(container.dataset, {
    chartType: type,
    chartData: toJson(data),
    chartOptions: toJson(options),
  });
}

/** Nothing for a container without a type or readable data. */
export function readChart({ dataset, style }: HTMLElement): StoredChart | undefined {
  const type = chartTypeKeys.find((key) => key === dataset.chartType);
  if (!type || !dataset.chartData) return undefined;
  try {
    const settings = readSettings(JSON.parse(dataset.chartOptions ?? "{}"), style.width, style.height);
    return { type, data: readData(JSON.parse(dataset.chartData)), settings };
  } catch (error) {
    console.error("Failed to parse chart data:", error);
    return undefined;
  }
}

/** Offers the picture in the element as a download. One from a foreign address isn't a chart of ours. */
export function exportPicture(holder: HTMLElement): void {
  const source = holder.querySelector<HTMLImageElement>("img.svg-chart")?.src ?? "";
  const encoded = /^data:image\/png;base64,(.+)/.exec(source)?.[1];
  if (!encoded) return;
  const bytes = Uint8Array.from(atob(encoded), (character) => character.charCodeAt(0));
  saveFile("chart.png", bytes, "image/png");
}

/** The sanitizer drops attributes whose values look like markup. */
function toJson(value: unknown): string {
  return JSON.stringify(value).replaceAll("<", "\\u003c").replaceAll(">", "\\u003e");
}

function readSettings(stored: unknown, width: string, height: string): ChartSettings {
  const { title, xAxis, yAxis, legend, grid, mode, orientation } = readRecord(stored);
  return {
    width: readSize(width) ?? 800,
    height: readSize(height) ?? 400,
    title: readText(title),
    xAxis: { title: readText(readRecord(xAxis).title) },
    yAxis: { title: readText(readRecord(yAxis).title) },
    legend: { show: readRecord(legend).show !== false },
    grid: { show: readRecord(grid).show !== false },
    mode: mode === "stacked" || mode === "grouped" ? mode : "default",
    orientation: orientation === "horizontal" ? orientation : "vertical",
  };
}

function readSize(length: string): number | undefined {
  const size = Math.round(Number.parseFloat(length));
  return length.endsWith("px") && size > 0 && size <= maxSize ? size : undefined;
}

function readData(stored: unknown): ChartData {
  const items = readList(stored).map(readRecord);
  if (!items[0]?.data) return items.map(readPoint);
  return items.map(({ name, color, data }) => ({
    name: readText(name),
    color: readColor(color),
    data: readList(data).map(readPoint),
  }));
}

function readPoint(stored: unknown): ChartPoint {
  const fields = readRecord(stored);
  const point: ChartPoint = { label: readText(fields.label), color: readColor(fields.color) };
  for (const name of ["value", "x", "y", "r"] as const) {
    if (Number.isFinite(fields[name])) point[name] = Number(fields[name]);
  }
  return point;
}

function readColor(stored: unknown): string | undefined {
  return /^#[\da-f]{6}$/i.exec(readText(stored))?.[0];
}
