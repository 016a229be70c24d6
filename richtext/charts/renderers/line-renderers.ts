/*
 * Draws line and area charts by turning each series into screen points and stroking an outline
 * through them. Both draw the shared grid first with the axis that the points use, then lay out
 * all outlines before painting, because the numbers at the points are placed by comparing the
 * lines with each other.
 */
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
import { type Context, drawCircle, drawLine, drawPolygon, drawText, widthOf, withStops } from "./canvas.ts";
import { ChartRenderer } from "./chart-renderer.ts";

/** Always vertical. */
export class LineChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    const axis = axisOf(series);
    // Overriding the orientation here keeps the grid and the points in agreement whatever the
    // options say.
    const vertical = { ...options, orientation: "vertical" } as const;
    this.drawGrid(context, vertical, axis, labelsOf(series), "line");
    const lines = series.map((one) => layOutLine(valuesOf(one), axis, vertical));
    for (const [index, points] of lines.entries()) {
      const color = colorOf(series[index], index, options);
      drawLine(context, points, color);
      drawPoints(context, points, lines, color, options);
    }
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
    const lines = outlines.map((values) => layOutLine(values, axis, options));
    for (const [index, points] of lines.entries()) {
      // The layers are reversed, so the index is turned back to pick the series' own colour: of
      // three, layer 0 takes index 2.
      const color = colorOf(layers[index], layers.length - 1 - index, options);
      drawArea(context, points, axis, color, options);
      drawLine(context, points, color);
      if (hasMarkers(options)) drawPoints(context, points, lines, color, options);
    }
  }
}

/** Pixels between two points that a number needs. */
const numberRoom = 24;

/**
 * Stacked outlines hold sums and not the series' own values, and drawPoints compares heights only,
 * which suits a vertical chart.
 */
const hasMarkers = (options: ChartOptions) => options.mode !== "stacked" && !isHorizontal(options);

/** Each number stands above its point, or below it where another line is close above. Between two lines it is left out. */
function drawPoints(
  context: Context,
  points: (Position & { value: number })[],
  lines: Position[][],
  color: string,
  options: ChartOptions,
): void {
  const { left, bottom } = getDimensions(options);
  for (const [index, { x, y, value }] of points.entries()) {
    drawCircle(context, { x, y, radius: 4 }, { fill: "#fff", stroke: color });
    // Negative distances are lines above, since y grows downwards; the point's own line gives 0
    // and counts on neither side. The plot's bottom counts as a line too, and the added 1 keeps it
    // below a point that lies on it.
    const distances = [...lines.map((line) => (line[index]?.y ?? y) - y), bottom + 1 - y];
    const isBelow = distances.some((distance) => distance < 0 && distance > -numberRoom);
    // For a point at y 100, a line at 85 moves the number below; another at 115 then leaves no
    // place for it.
    if (isBelow && distances.some((distance) => distance > 0 && distance < numberRoom)) continue;
    const place = {
      // The first point lies on the axis, whose numbers stand at its left.
      x: Math.max(x, left - 8 + widthOf(context, value, "14px") / 2),
      y: isBelow ? y + 8 : y - 8,
    };
    drawText(context, value, place, { color: getTextColor(options), baseline: isBelow ? "top" : "bottom" });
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
  // The headroom has to match the one drawGrid uses for areas, or the fill wouldn't end at the
  // line for 0.
  const zero = fractionOf(0, axis) / lineHeadroom;
  const [x, y] = [left + width * zero, bottom - height * zero];
  // A corner on the zero line at each end closes the shape. The gradient spans the whole plot, so
  // opacity follows the position in the plot and not the outline's own height.
  const [corners, gradient] = isHorizontal(options)
    ? [[{ x, y: top }, ...outline, { x, y: bottom }], context.createLinearGradient(left, 0, right, 0)]
    : [[{ x: left, y }, ...outline, { x: right, y }], context.createLinearGradient(0, top, 0, bottom)];
  const fill = withStops(gradient, colorWithOpacity(color, 0.3), colorWithOpacity(color, 0.05));
  drawPolygon(context, corners, { fill });
}
