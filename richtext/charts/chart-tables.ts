/*
 * Holds the fixed facts about chart types, and the sample charts that the dialog offers as
 * templates. The type table gives the name, the icon and the form of data of each type; the dialog
 * uses it to choose a data editor and the factory to describe a picture. Because it is a Record
 * over ChartType, a type added to that union doesn't compile until it has an entry here.
 */
import barIcon from "@phosphor-icons/core/regular/chart-bar.svg?raw";
import doughnutIcon from "@phosphor-icons/core/regular/chart-donut.svg?raw";
import lineIcon from "@phosphor-icons/core/regular/chart-line-up.svg?raw";
import pieIcon from "@phosphor-icons/core/regular/chart-pie-slice.svg?raw";
import radarIcon from "@phosphor-icons/core/regular/chart-polar.svg?raw";
import scatterIcon from "@phosphor-icons/core/regular/chart-scatter.svg?raw";
import bubbleIcon from "@phosphor-icons/core/regular/circles-three.svg?raw";
import type { ChartPoint, ChartType } from "./chart-model.ts";

/**
 * Takes the colour of the text around it through currentColor.
 */
const areaIcon = `<svg viewBox="0 0 256 256" fill="currentColor">
  <path d="M24 216V152l72-72 56 56 80-80v160z" fill-opacity=".4"/>
  <polyline points="28,148 96,80 152,136 228,60" fill="none" stroke="currentColor" stroke-width="16"
    stroke-linecap="round" stroke-linejoin="round"/></svg>`;

interface ChartTypeInfo {
  /** A translation key. */
  name: string;
  /** The data is a list of series rather than of points. */
  supportsMultipleSeries: boolean;
  /**
   * Points are placed by x and y instead of by label and value.
   */
  requiresXY: boolean;
  icon: string;
}

/**
 * These three sets of flags are spread into the entries below, so types with the same form of data
 * can't drift apart.
 */
const points = { supportsMultipleSeries: false, requiresXY: false };
const series = { supportsMultipleSeries: true, requiresXY: false };
const coordinates = { supportsMultipleSeries: true, requiresXY: true };

export const ChartTypeTable: Record<ChartType, ChartTypeInfo> = {
  bar: { name: "Bar Chart", icon: barIcon, ...points },
  line: { name: "Line Chart", icon: lineIcon, ...series },
  pie: { name: "Pie Chart", icon: pieIcon, ...points },
  doughnut: { name: "Doughnut Chart", icon: doughnutIcon, ...points },
  area: { name: "Area Chart", icon: areaIcon, ...series },
  radar: { name: "Radar Chart", icon: radarIcon, ...series },
  scatter: { name: "Scatter Plot", icon: scatterIcon, ...coordinates },
  bubble: { name: "Bubble Chart", icon: bubbleIcon, ...coordinates },
};

/**
 * Keeps the order of the table, which is thus the order of the options in the dialog.
 */
export const chartTypeKeys = Object.keys(ChartTypeTable) as ChartType[];

interface ChartTemplate {
  /**
   * The value of the option in the select. It must be unique, since the first match is used.
   */
  key: string;
  /** Shown untranslated. */
  name: string;
  type: ChartType;
  /**
   * A plain list of points even where the type takes series, as in the line template.
   */
  data: ChartPoint[];
}

/**
 * Turns { Jan: 120 } into a point with the label Jan and the value 120. The order is kept as
 * written, but labels that are whole numbers, such as 2027, would move to the front.
 */
const pointsOf = (values: Record<string, number>) =>
  Object.entries(values).map(([label, value]) => ({ label, value }));

export const ChartTemplateTable: readonly ChartTemplate[] = [
  {
    key: "bar-sales",
    name: "Bar: Sales",
    type: "bar",
    data: pointsOf({ Jan: 120, Feb: 90, Mar: 150, Apr: 80, May: 200 }),
  },
  {
    key: "pie-expenses",
    name: "Pie: Expenses",
    type: "pie",
    data: pointsOf({ Rent: 40, Salary: 30, Marketing: 15, Other: 15 }),
  },
  {
    key: "line-visitors",
    name: "Line: Visitors",
    type: "line",
    data: pointsOf({ Mon: 100, Tue: 120, Wed: 90, Thu: 140, Fri: 180, Sat: 220, Sun: 160 }),
  },
  {
    key: "doughnut-browsers",
    name: "Doughnut: Browsers",
    type: "doughnut",
    data: pointsOf({ Chrome: 65, Firefox: 15, Safari: 10, Edge: 7, Other: 3 }),
  },
];
