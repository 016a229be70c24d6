import type { ChartOptions, ChartSeries, Margins } from "../chart-model.ts";
import { isHorizontal, labelsOf, ticksOf, valueAxis, valuesOf } from "../geometry.ts";
import { type Context, widthOf } from "./canvas.ts";

/** The height of a title with the space around it. */
const titleRoom = 20;

/** Room for what stands around the plot. Partly covered, a number would read as another one. */
export function marginsOf(context: Context, series: ChartSeries[], options: ChartOptions): Margins {
  const { title, xAxis, yAxis, width } = options;
  const widest = (texts: (string | number)[], size: string) =>
    // At least a third of the picture is left for the plot.
    Math.min(
      width / 3,
      texts.reduce<number>((most, text) => Math.max(most, widthOf(context, text, size)), 0),
    );
  const beside = isHorizontal(options)
    ? widest(labelsOf(series), "11px")
    : widest(
        ticksOf(valueAxis(series, options)).map(({ value }) => value),
        "12px",
      );
  return {
    top: title ? titleRoom : 0,
    bottom: xAxis?.title ? titleRoom : 0,
    left: beside - 30 + 4 + (yAxis?.title ? titleRoom : 0),
    right: isHorizontal(options) ? widest(series.flatMap(valuesOf), "12px") - 30 : 0,
  };
}
