/*
 * Draws points by their x and y values, as equal circles or as bubbles sized by the radius from
 * the layout. The shared base derives both axes from the series, then draws grid, axis numbers and
 * points in that order, so the points lie on top. Subclasses decide how the points look.
 */
import type { ChartOptions, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity } from "../colors.ts";
import {
  type Axis,
  axisOf,
  axisY,
  getDimensions,
  isHorizontal,
  layOutScatter,
  ticksOf,
} from "../geometry.ts";
import {
  type Context,
  drawCircle,
  drawLine,
  drawText,
  guideColor,
  secondaryTextColor,
  withStops,
} from "./canvas.ts";
import { ChartRenderer } from "./chart-renderer.ts";

/** A chart of points with x and y coordinates. */
abstract class CoordinateChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const [xAxis, yAxis] = [axisOf(series, "x"), axisOf(series, "y")];
    // The orientation picks only the grid here; the two axes aren't swapped. Without labels,
    // drawGrid draws just the value lines and their numbers.
    if (isHorizontal(options)) drawHorizontalGrid(context, xAxis, yAxis, options);
    else this.drawGrid(context, options, yAxis);
    // These numbers are drawn even when the grid is hidden.
    drawAxes(context, xAxis, yAxis, options);
    this.drawPoints(context, series, options);
  }

  protected abstract drawPoints(context: Context, series: ChartSeries[], options: ChartOptions): void;
}

export class ScatterChartRenderer extends CoordinateChartRenderer {
  protected override canDraw(series: ChartSeries[]): boolean {
    // One series is enough, even one without points: the axes are drawn then instead of the
    // message.
    return series.length > 0;
  }

  protected drawPoints(context: Context, series: ChartSeries[], options: ChartOptions): void {
    for (const [index, points] of layOutScatter(series, options).entries()) {
      const color = colorOf(series[index], index, options);
      const paint = { fill: colorWithOpacity(color, 0.2), stroke: color };
      for (const { x, y } of points) drawCircle(context, { x, y, radius: 6 }, paint);
    }
  }
}

export class BubbleChartRenderer extends CoordinateChartRenderer {
  /** Within a series, smaller values lie on top. */
  protected drawPoints(context: Context, series: ChartSeries[], options: ChartOptions): void {
    // Values 5, 20 and 10 are drawn as 20, 10, 5, and a missing value counts as 0. flatMap keeps
    // the order of the series, so a later series lies over an earlier one.
    const bubbles = layOutScatter(series, options).flatMap((points) =>
      points.toSorted((one, other) => (other.point.value ?? 0) - (one.point.value ?? 0)),
    );
    for (const { point, x, y, radius } of bubbles) {
      // The canvas throws an error for a negative radius.
      if (radius <= 0) continue;
      const color = colorOf(point, 0, options);
      // The inner centre sits a third of the radius up and to the left, 10 pixels each way for a
      // radius of 30, so the denser colour looks like a highlight.
      const gradient = context.createRadialGradient(x - radius / 3, y - radius / 3, 0, x, y, radius);
      const fill = withStops(gradient, colorWithOpacity(color, 0.6), colorWithOpacity(color, 0.2));
      drawCircle(context, { x, y, radius }, { fill, stroke: color });
    }
  }
}

function drawAxes(context: Context, xAxis: Axis, yAxis: Axis, options: ChartOptions): void {
  const { left, bottom, width } = getDimensions(options);
  const style = { color: secondaryTextColor, size: "12px" };
  for (const { tick, value } of ticksOf(xAxis))
    drawText(context, value, { x: left + width * tick, y: bottom + 20 }, style);
  // The 4 pixels lower the baseline so that 12px digits are about centred on the tick.
  for (const { tick, value } of ticksOf(yAxis))
    drawText(context, value, { x: left - 10, y: axisY(tick, options) + 4 }, { ...style, align: "right" });
}

/** Drawn whatever the grid's options say. */
function drawHorizontalGrid(context: Context, xAxis: Axis, yAxis: Axis, options: ChartOptions): void {
  const { left, top, right, bottom, width, height } = getDimensions(options);
  // A tick is a fraction of the plot: with a width of 400, 0.25 gives a column 100 from the left.
  const columns = ticksOf(xAxis).map(({ tick }) => [top, bottom].map((y) => ({ x: left + width * tick, y })));
  const rows = ticksOf(yAxis).map(({ tick }) => [left, right].map((x) => ({ x, y: top + height * tick })));
  for (const ends of [...columns, ...rows]) drawLine(context, ends, guideColor, 1);
}
