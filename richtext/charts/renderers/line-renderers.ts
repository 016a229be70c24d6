import type { ChartOptions, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity, getTextColor } from "../colors.ts";
import {
  type Axis,
  axisOf,
  fractionOf,
  getDimensions,
  isHorizontal,
  labelsOf,
  layOutLine,
  lineHeadroom,
  type Position,
  runningSums,
  valueAxis,
  valuesOf,
} from "../geometry.ts";
import { type Context, drawCircle, drawLine, drawPolygon, drawText, withStops } from "./canvas.ts";
import { ChartRenderer, type LegendStyle } from "./chart-renderer.ts";

/** Always vertical. */
export class LineChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const axis = axisOf(series);
    const vertical = { ...options, orientation: "vertical" } as const;
    this.drawGrid(context, vertical, axis, labelsOf(series), "line");
    for (const [index, one] of series.entries()) {
      const points = layOutLine(valuesOf(one), axis, vertical);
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
    const axis = valueAxis(series, options);
    const labels = labelsOf(series);
    this.drawGrid(context, options, axis, labels, "area");
    const layers = series.toReversed();
    const outlines = options.mode === "stacked" ? runningSums(layers, labels.length) : layers.map(valuesOf);
    for (const [index, values] of outlines.entries()) {
      const points = layOutLine(values, axis, options);
      const color = colorOf(layers[index], layers.length - 1 - index, options);
      drawArea(context, points, axis, color, options);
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

/** Fills between the outline and 0. */
function drawArea(
  context: Context,
  outline: Position[],
  axis: Axis,
  color: string,
  options: ChartOptions,
): void {
  const { left, top, right, bottom, width, height } = getDimensions(options);
  const zero = fractionOf(0, axis) / lineHeadroom;
  const [x, y] = [left + width * zero, bottom - height * zero];
  const [corners, gradient] = isHorizontal(options)
    ? [[{ x, y: top }, ...outline, { x, y: bottom }], context.createLinearGradient(left, 0, right, 0)]
    : [[{ x: left, y }, ...outline, { x: right, y }], context.createLinearGradient(0, top, 0, bottom)];
  const fill = withStops(gradient, colorWithOpacity(color, 0.3), colorWithOpacity(color, 0.05));
  drawPolygon(context, corners, { fill });
}
