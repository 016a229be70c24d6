/*
 * Turns chart data into an image element by drawing on a canvas and keeping the result as a PNG
 * data URL. The constructor makes one renderer for each chart type, and createChart picks one and
 * hands it the data as a list of series. The canvas isn't kept, so a change of data, size or
 * settings takes another call.
 */
import { createTaggedElement } from "#richtext/ui";
import { type ChartData, type ChartOptions, type ChartType, toSeries } from "./chart-model.ts";
import { ChartTypeTable } from "./chart-tables.ts";
import { BarChartRenderer } from "./renderers/bar-renderer.ts";
import type { ChartRenderer, Translator } from "./renderers/chart-renderer.ts";
import {
  DoughnutChartRenderer,
  PieChartRenderer,
  RadarChartRenderer,
} from "./renderers/circular-renderers.ts";
import { AreaChartRenderer, LineChartRenderer } from "./renderers/line-renderers.ts";
import { BubbleChartRenderer, ScatterChartRenderer } from "./renderers/scatter-renderers.ts";

/** Draws charts as PNG pictures, as sharp as the screen can show them. */
export class ChartFactory {
  readonly #renderers: ReadonlyMap<ChartType, ChartRenderer>;

  constructor(private readonly editor: Translator) {
    this.#renderers = new Map<ChartType, ChartRenderer>([
      ["bar", new BarChartRenderer(editor)],
      ["line", new LineChartRenderer(editor)],
      ["pie", new PieChartRenderer(editor)],
      ["doughnut", new DoughnutChartRenderer(editor)],
      ["area", new AreaChartRenderer(editor)],
      ["radar", new RadarChartRenderer(editor)],
      ["scatter", new ScatterChartRenderer(editor)],
      ["bubble", new BubbleChartRenderer(editor)],
    ]);
  }

  /** An unknown type gives a transparent picture. */
  createChart(type: ChartType, data: ChartData, options: ChartOptions): HTMLImageElement {
    const { width, height } = options;
    const ratio = devicePixelRatio || 1;
    // At a ratio of 2, a chart of 800 by 400 gets a canvas of 1600 by 800, while the image below
    // is still shown at 800 by 400.
    const canvas = Object.assign(createTaggedElement("canvas"), {
      width: width * ratio,
      height: height * ratio,
    });
    const context = canvas.getContext("2d");
    if (!context) throw new Error("Failed to get 2D context");
    // Lets renderers work in CSS pixels. It has to come after the canvas got its size, since
    // setting that resets the context.
    context.scale(ratio, ratio);
    Object.assign(context, { lineJoin: "round", lineCap: "round" });
    this.#renderers.get(type)?.render(context, toSeries(data), options);
    const src = canvas.toDataURL("image/png");
    const alt = type in ChartTypeTable ? this.editor.t(ChartTypeTable[type].name) : "";
    return Object.assign(createTaggedElement("img", "svg-chart"), { src, width, height, alt });
  }
}
