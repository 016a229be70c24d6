/*
 * Draws bar charts on a canvas. The grid comes first, so that the bars lie over its lines, then
 * the rectangles from `layOutBars` are filled in order. The default mode shows the first series
 * with a color for each point, a shadow, a gradient and numbers; the other modes use one plain
 * color per series.
 */
import type { ChartOptions, ChartSeries } from "../chart-model.ts";
import { colorOf, colorWithOpacity, getTextColor } from "../colors.ts";
import { type Bar, isHorizontal, labelsOf, layOutBars, type Rectangle, valueAxis } from "../geometry.ts";
import { type Context, drawPath, drawText, withStops } from "./canvas.ts";
import { ChartRenderer } from "./chart-renderer.ts";

const cornerRadius = 4;

export class BarChartRenderer extends ChartRenderer {
  protected drawPlot(context: Context, series: ChartSeries[], options: ChartOptions): void {
    // `layOutBars` works out its scale with the same `valueAxis` call, which keeps bars and grid
    // lines aligned.
    this.drawGrid(context, options, valueAxis(series, options), labelsOf(series), "bar");
    const { mode = "default" } = options;
    const bars = layOutBars(series, options);
    for (const bar of bars) {
      const { seriesIndex, pointIndex } = bar;
      const owner = series[seriesIndex];
      if (mode === "default")
        drawSingleBar(context, bar, colorOf(owner?.data[pointIndex], pointIndex, options), options);
      else drawPath(context, roundRect(bar), { fill: colorOf(owner, seriesIndex, options) });
    }
    // At last, since the next bar would cover the end of a long number.
    if (mode === "default") for (const bar of bars) drawValue(context, bar, options);
  }
}

/** With a shadow and a gradient. */
function drawSingleBar(context: Context, bar: Bar, color: string, options: ChartOptions): void {
  const { x, y, width, height } = bar;
  // Painted before the bar, which then leaves just a strip of 2 pixels visible at the right and
  // bottom.
  context.fillStyle = "rgba(0,0,0,0.1)";
  context.fillRect(x + 2, y + 2, width, height);
  const gradient = isHorizontal(options)
    ? context.createLinearGradient(x, y, x + width, y)
    : context.createLinearGradient(x, y, x, y + height);
  // A color that can't be converted, such as "red", comes back unchanged, so both stops are equal.
  drawPath(context, roundRect(bar), { fill: withStops(gradient, color, colorWithOpacity(color, 0.7)) });
}

function drawValue(context: Context, { x, y, width, height, value }: Bar, options: ChartOptions): void {
  const style = { color: getTextColor(options), size: "12px" };
  // The number stands 8 pixels beyond the bar: right of it when horizontal, else above its upper
  // edge.
  if (isHorizontal(options))
    drawText(context, value, { x: x + width + 8, y: y + height / 2 }, { ...style, align: "left" });
  else drawText(context, value, { x: x + width / 2, y: y - 8 }, style);
}

/** Only the two corners at `y` are round. */
function roundRect({ x, y, width, height }: Rectangle): Path2D {
  const path = new Path2D();
  path.roundRect(x, y, width, height, [cornerRadius, cornerRadius, 0, 0]);
  return path;
}
