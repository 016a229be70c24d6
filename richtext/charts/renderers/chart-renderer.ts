/*
 * Runs the fixed sequence for drawing a chart: a check of the data, margins, background, title,
 * plot, axis titles and legend. Subclasses supply the plot through drawPlot and may replace the
 * check and the legend's entries; drawGrid is there for those that need value lines and category
 * labels. The margins are measured first and put into a copy of the options, so the later steps
 * work with the same plot area.
 */
import { type ChartOptions, type ChartSeries, validateChartData } from "../chart-model.ts";
import { colorOf, colorWithOpacity, getBackgroundColor, getGridColor, getTextColor } from "../colors.ts";
import {
  type Axis,
  categoryPosition,
  getDimensions,
  gridLines,
  isHorizontal,
  lineHeadroom,
  type Position,
} from "../geometry.ts";
import {
  type Context,
  drawCircle,
  drawLine,
  drawText,
  secondaryTextColor,
  type TextStyle,
} from "./canvas.ts";
import { marginsOf } from "./margins.ts";

export interface Translator {
  t(key: string): string;
}

const dashPatterns = { solid: [], dashed: [5, 5], dotted: [2, 2] };

/** `dx` and `dy` lead from the plot's edge to the text's anchor. */
type LabelPlacement = Omit<TextStyle, "color"> & { dx: number; dy: number };
type GridLabels = Record<"value" | "category", LabelPlacement>;

/** Pixels between two labels in a line. */
const labelGap = 8;

/**
 * With no align given, a category label is centred on its anchor and turns 30 degrees
 * anticlockwise about it.
 */
const verticalLabels: GridLabels = {
  value: { dx: -10, dy: 0, align: "right", baseline: "middle" },
  category: { dx: 0, dy: 8, baseline: "top", rotation: -Math.PI / 6 },
};

const horizontalLabels: GridLabels = {
  value: { dx: 0, dy: 8, baseline: "top" },
  category: { dx: -6, dy: 0, align: "right", baseline: "middle" },
};

/** Draws what all charts share around the plot, which each kind of chart draws itself. */
export abstract class ChartRenderer {
  constructor(private readonly editor: Translator) {}

  render(context: Context, series: ChartSeries[], given: ChartOptions): void {
    // Without drawable data, the message is the whole output: neither background nor title is
    // drawn.
    if (!this.canDraw(series)) {
      this.drawNoDataMessage(context, given);
      return;
    }
    const options = { ...given, margins: marginsOf(context, series, given) };
    // The background fills the whole picture, so it has to come before everything else.
    this.drawBackground(context, options);
    this.drawTitle(context, options);
    this.drawPlot(context, series, options);
    this.drawAxisLabels(context, options);
    this.drawLegend(context, this.legendEntries(series), options);
  }

  protected abstract drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void;

  protected canDraw(series: ChartSeries[]): boolean {
    return validateChartData(series);
  }

  /**
   * An entry's index picks its colour in drawLegend, so it has to agree with the index that
   * drawPlot passes to colorOf.
   */
  protected legendEntries(series: ChartSeries[]): Partial<ChartSeries>[] {
    return series;
  }

  /** The value lines, the baseline and the categories' labels. */
  protected drawGrid(context: Context, options: ChartOptions, axis: Axis, labels: string[] = [], kind = "") {
    const { grid = {} } = options;
    // Hiding the grid hides its numbers and category labels too.
    if (grid.show === false) return;
    const lines = gridLines(axis, options, kind === "line" || kind === "area" ? lineHeadroom : 1);
    const placement = isHorizontal(options) ? horizontalLabels : verticalLabels;
    const drawLabel = (
      text: string | number,
      { x, y }: Position,
      { dx, dy, ...style }: LabelPlacement & TextStyle,
    ) => drawText(context, text, { x: x + dx, y: y + dy }, style);
    context.save();
    // An opacity of 0 counts as missing and gives 0.3. The setting holds until restore, so the
    // labels take it as well.
    context.globalAlpha = grid.opacity || 0.3;
    context.setLineDash(dashPatterns[grid.style ?? "solid"]);
    // The baseline is drawn twice, which makes it stand out.
    const baseline = lines.findLast(({ value }) => value === 0) ?? lines.at(-1);
    // At opacity 0.3, two passes cover 1 - 0.7 × 0.7 = 0.51 of what lies below. Without a line at
    // 0, the last line serves as the baseline.
    for (const { from, to } of baseline ? [...lines, baseline] : lines) {
      drawLine(context, [from, to], grid.color || getGridColor(options), grid.width || 1);
    }
    for (const { from, value } of lines) {
      drawLabel(value, from, { ...placement.value, color: secondaryTextColor, size: "12px" });
    }
    // The end of a turned label lies under its bar.
    const room = isHorizontal(options) ? 0 : getDimensions(options).width / labels.length - labelGap;
    // With a plot 600 wide and 10 labels, room is 60 - 8 = 52, so only labels wider than 52 are
    // turned. The horizontal placement has no rotation, so its room of 0 turns nothing.
    for (const [index, label] of labels.entries()) {
      const at = categoryPosition(index, labels.length, kind, options);
      drawLabel(label, at, { ...placement.category, color: getTextColor(options), size: "11px", room });
    }
    context.restore();
  }

  private drawNoDataMessage(context: Context, { width, height }: ChartOptions): void {
    const message = this.editor.t("No valid data points to display");
    drawText(
      context,
      message,
      { x: width / 2, y: height / 2 },
      { color: secondaryTextColor, baseline: "middle" },
    );
  }

  private drawBackground(context: Context, options: ChartOptions): void {
    context.fillStyle = getBackgroundColor(options);
    context.fillRect(0, 0, options.width, options.height);
  }

  private drawTitle(context: Context, options: ChartOptions): void {
    const style = { color: getTextColor(options), size: "bold 16px", baseline: "top" } as const;
    drawText(context, options.title ?? "", { x: options.width / 2, y: 20 }, style);
  }

  private drawAxisLabels(context: Context, options: ChartOptions): void {
    const { xAxis, yAxis, width, height } = options;
    const style = { color: getTextColor(options), size: "12px" };
    drawText(context, xAxis?.title ?? "", { x: width / 2, y: height - 6 }, { ...style, baseline: "bottom" });
    // A quarter turn anticlockwise makes the text read from bottom to top. As no room is given, a
    // title of any width is turned.
    const upwards = { ...style, baseline: "middle", rotation: -Math.PI / 2 } as const;
    drawText(context, yAxis?.title ?? "", { x: 10, y: height / 2 }, upwards);
  }

  private drawLegend(context: Context, entries: Partial<ChartSeries>[], options: ChartOptions): void {
    if (options.legend?.show === false) return;
    const style = { color: getTextColor(options), size: "12px", align: "left", baseline: "middle" } as const;
    // Above the title.
    const y = 10;
    let x = 40;
    for (const [index, entry] of entries.entries()) {
      const color = colorOf(entry, index, options);
      drawCircle(context, { x, y, radius: 6 }, { fill: colorWithOpacity(color, 0.3), stroke: color });
      const name = entry.name || `${this.editor.t("Series")} ${index + 1}`;
      // The returned width places the next entry: a name 50 wide after a circle at 40 puts the
      // next circle at 130.
      x += drawText(context, name, { x: x + 15, y }, style) + 40;
    }
  }
}
