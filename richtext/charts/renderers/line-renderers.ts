import type { ChartOptions, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity, getTextColor } from "../colors.ts";
import {
  axisMaximum,
  getDimensions,
  isHorizontal,
  labelsOf,
  largest,
  layOutLine,
  type Position,
  runningSums,
  valuesOf,
} from "../geometry.ts";
import { type Context, drawCircle, drawLine, drawPolygon, drawText, withStops } from "./canvas.ts";
import { ChartRenderer, type LegendStyle } from "./chart-renderer.ts";

/** Always vertical. */
export class LineChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const max = largest(series, "value");
    const vertical = { ...options, orientation: "vertical" } as const;
    this.drawGrid(context, vertical, max, labelsOf(series), "line");
    for (const [index, one] of series.entries()) {
      const points = layOutLine(valuesOf(one), max, vertical);
      const color = colorOf(one, index, options);
      drawLine(context, points, color);
      drawPoints(context, points, color, options);
    }
  }

  protected override legendStyle(): LegendStyle {
    return { baseline: "bottom" };
  }
}

/** The last series is drawn first. */
export class AreaChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const max = axisMaximum(series, options);
    const labels = labelsOf(series);
    this.drawGrid(context, options, max, labels, "area");
    const layers = series.toReversed();
    const outlines = options.mode === "stacked" ? runningSums(layers, labels.length) : layers.map(valuesOf);
    for (const [index, values] of outlines.entries()) {
      const points = layOutLine(values, max, options);
      const color = colorOf(layers[index], layers.length - 1 - index, options);
      drawArea(context, points, color, options);
      drawLine(context, points, color);
      if (hasMarkers(options)) drawPoints(context, points, color, options);
    }
  }

  protected override legendStyle(options: ChartOptions): LegendStyle {
    return hasMarkers(options) ? { baseline: "bottom" } : {};
  }
}

const hasMarkers = (options: ChartOptions) => options.mode !== "stacked" && !isHorizontal(options);

function drawPoints(
  context: Context,
  points: (Position & { value: number })[],
  color: string,
  options: ChartOptions,
): void {
  for (const { x, y, value } of points) {
    drawCircle(context, { x, y, radius: 4 }, { fill: "#fff", stroke: color });
    drawText(context, value, { x, y: y - 8 }, { color: getTextColor(options), baseline: "bottom" });
  }
}

/** Fills between the outline and the axis of the categories. */
function drawArea(context: Context, outline: Position[], color: string, options: ChartOptions): void {
  const { left, top, right, bottom } = getDimensions(options);
  const origin = { x: left, y: bottom };
  const [corners, gradient] = isHorizontal(options)
    ? [[{ x: left, y: top }, ...outline, origin], context.createLinearGradient(left, 0, right, 0)]
    : [[origin, ...outline, { x: right, y: bottom }], context.createLinearGradient(0, top, 0, bottom)];
  const fill = withStops(gradient, colorWithOpacity(color, 0.3), colorWithOpacity(color, 0.05));
  drawPolygon(context, corners, { fill });
}
