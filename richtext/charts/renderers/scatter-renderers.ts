import type { ChartOptions, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity } from "../colors.ts";
import { axisY, getDimensions, isHorizontal, largest, layOutScatter, ticks, tickValue } from "../geometry.ts";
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
    const maxY = largest(series, "y");
    if (isHorizontal(options)) drawHorizontalGrid(context, options);
    else this.drawGrid(context, options, maxY);
    drawAxes(context, largest(series, "x"), maxY, options);
    this.drawPoints(context, series, options);
  }

  protected abstract drawPoints(context: Context, series: ChartSeries[], options: ChartOptions): void;
}

export class ScatterChartRenderer extends CoordinateChartRenderer {
  protected override canDraw(series: ChartSeries[]): boolean {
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
    const bubbles = layOutScatter(series, options).flatMap((points) =>
      points.toSorted((one, other) => (other.point.value ?? 0) - (one.point.value ?? 0)),
    );
    for (const { point, x, y, radius } of bubbles) {
      if (radius <= 0) continue;
      const color = colorOf(point, 0, options);
      const gradient = context.createRadialGradient(x - radius / 3, y - radius / 3, 0, x, y, radius);
      const fill = withStops(gradient, colorWithOpacity(color, 0.6), colorWithOpacity(color, 0.2));
      drawCircle(context, { x, y, radius }, { fill, stroke: color });
    }
  }
}

function drawAxes(context: Context, maxX: number, maxY: number, options: ChartOptions): void {
  const { left, bottom, width } = getDimensions(options);
  const style = { color: secondaryTextColor, size: "12px" };
  for (const tick of ticks) {
    drawText(context, tickValue(maxX, tick), { x: left + width * tick, y: bottom + 20 }, style);
    const at = { x: left - 10, y: axisY(tick, options) + 4 };
    drawText(context, tickValue(maxY, tick), at, { ...style, align: "right" });
  }
}

/** Drawn whatever the grid's options say. */
function drawHorizontalGrid(context: Context, options: ChartOptions): void {
  const { left, top, right, bottom, width, height } = getDimensions(options);
  for (const tick of ticks) {
    const column = [top, bottom].map((y) => ({ x: left + width * tick, y }));
    const row = [left, right].map((x) => ({ x, y: top + height * tick }));
    for (const ends of [column, row]) drawLine(context, ends, guideColor, 1);
  }
}
