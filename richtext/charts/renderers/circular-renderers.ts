/*
 * Draws charts laid out around a centre: a pie, a doughnut and a radar. The geometry functions
 * turn the data into angles, polygons and label places, which the renderers then paint. The
 * doughnut reuses the pie's drawing through its hole field and paints the centre afterwards, while
 * the radar has one polygon for each series.
 */
import type { ChartOptions, ChartPoint, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity, getTextColor } from "../colors.ts";
import {
  getCircleDimensions,
  layOutRadar,
  layOutSliceLabels,
  layOutSlices,
  type Position,
  polar,
  type Slice,
  ticks,
} from "../geometry.ts";
import {
  type Context,
  drawCircle,
  drawLine,
  drawPath,
  drawPolygon,
  drawText,
  guideColor,
  withStops,
} from "./canvas.ts";
import { ChartRenderer } from "./chart-renderer.ts";

const firstPoints = ([first]: ChartSeries[]): ChartPoint[] => first?.data ?? [];

/** Draws the first series only. */
export class PieChartRenderer extends ChartRenderer {
  /** The radius of the hole, as a fraction of the outer radius. */
  protected readonly hole: number = 0;

  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const { slices } = layOutSlices(firstPoints(series), options);
    const { x, y, radius } = getCircleDimensions(options);
    const innerRadius = radius * this.hole;
    for (const [index, { point, start, end }] of slices.entries()) {
      const path = new Path2D();
      // The outer arc runs clockwise and the inner one back, with straight edges joining them. For
      // a hole of 0 the inner arc shrinks to the centre, which leaves a plain wedge.
      path.arc(x, y, radius, start, end);
      path.arc(x, y, innerRadius, end, start, true);
      path.closePath();
      const color = colorOf(point, index, options);
      // The gradient starts at the hole's edge, so the lighter colour lies there and the full
      // colour at the rim.
      const gradient = context.createRadialGradient(x, y, innerRadius, x, y, radius);
      const fill = withStops(gradient, colorWithOpacity(color, 0.8), color);
      drawPath(context, path, { fill, stroke: "#ffffff" });
    }
    // Labels wait until the slices are done, or a later slice could cover an earlier label's line.
    const places = layOutSliceLabels(slices, options);
    for (const [index, slice] of slices.entries())
      drawSliceLabel(context, slice, places[index] ?? { x, y }, options);
  }

  /**
   * Missing values count as 0, so a series of only zeros, negatives or gaps shows the message
   * instead.
   */
  protected override canDraw(series: ChartSeries[]): boolean {
    return firstPoints(series).some(({ value = 0 }) => value > 0);
  }

  /**
   * One entry for each point, because drawPlot colours by point and not by series.
   */
  protected override legendEntries(series: ChartSeries[]): Partial<ChartSeries>[] {
    return firstPoints(series);
  }
}

export class DoughnutChartRenderer extends PieChartRenderer {
  protected override readonly hole = 0.6;

  protected override drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    super.drawPlot(context, series, options);
    this.drawCenterInfo(context, layOutSlices(firstPoints(series), options).total, options);
  }

  private drawCenterInfo(context: Context, total: number, options: ChartOptions): void {
    const { x, y, radius } = getCircleDimensions(options);
    // For an outer radius of 100 the hole is 60 and the disc 58. Its outline, 2 wide, ends at 59,
    // where the slices' white outline begins.
    drawCircle(context, { x, y, radius: radius * this.hole - 2 }, { fill: "#ffffff", stroke: guideColor });
    const style = { color: getTextColor(options), size: "bold 16px", baseline: "middle" } as const;
    drawText(context, "Total", { x, y: y - 10 }, style);
    // Rounding hides the error of adding binary fractions: 0.1 and 0.2 make 0.3.
    drawText(context, Number(total.toPrecision(15)), { x, y: y + 10 }, style);
  }
}

export class RadarChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const { circle, spokes, polygons } = layOutRadar(series, options);
    // Ticks serve as fractions of the radius, and the first one gets no ring.
    for (const tick of ticks.slice(1)) {
      drawCircle(context, { ...circle, radius: circle.radius * tick }, { stroke: guideColor, lineWidth: 1 });
    }
    for (const { angle } of spokes)
      drawLine(context, [circle, polar(circle, circle.radius, angle)], guideColor, 1);
    // The low opacity lets earlier polygons show through those drawn over them.
    for (const [index, corners] of polygons.entries()) {
      const color = colorOf(series[index], index, options);
      drawPolygon(context, corners, { fill: colorWithOpacity(color, 0.2), stroke: color });
    }
    const style = { color: getTextColor(options), size: "12px", baseline: "middle" } as const;
    for (const { label, angle } of spokes)
      drawText(context, label, polar(circle, circle.radius + 20, angle), style);
  }
}

function drawSliceLabel(
  context: Context,
  { point, start, end, share }: Slice,
  anchor: Position,
  options: ChartOptions,
): void {
  const circle = getCircleDimensions(options);
  drawLine(context, [polar(circle, circle.radius, (start + end) / 2), anchor], "#9ca3af", 1);
  // A share of 0.125 reads 12.5%. On either side the text runs away from the pie. By default
  // drawText keeps only numbers inside the picture, so this string has to ask for it.
  drawText(context, `${point.label ?? ""} (${(share * 100).toFixed(1)}%)`, anchor, {
    color: getTextColor(options),
    align: anchor.x >= circle.x ? "left" : "right",
    baseline: "middle",
    isWhole: true,
  });
}
