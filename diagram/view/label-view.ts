import { type FigureLabel, lineOffset, svgNamespace, textLines, wrapMargin } from "#diagram/core";
import type { LabelPlace } from "#diagram/shapes";
import type { TextMeter } from "./text-meter.ts";

const anchors = { left: "start", center: "middle", right: "end" };

export interface LabelLayout extends LabelPlace {
  /** What the lines must fit; without it they don't wrap. */
  readonly width?: number | undefined;
  /** With it, text that is too high for the frame is drawn smaller. */
  readonly height?: number | undefined;
  /** Takes its place while a word is wider than `width`. */
  readonly fallback?: LabelLayout | undefined;
}

/** The sizes at which text is tried, down to one that is still readable when zoomed in. */
const scales = [1, 0.9, 0.8, 0.7, 0.6, 0.5];

/** Draws one label of a shape. */
export class LabelView {
  readonly #element: SVGElement;
  readonly #meter: TextMeter;
  #text: string;
  #layout: LabelLayout | undefined;
  #isStale = true;

  constructor(
    readonly label: FigureLabel,
    element: SVGElement,
    meter: TextMeter,
  ) {
    this.#element = element;
    this.#meter = meter;
    this.#text = label.text;
  }

  set text(text: string) {
    if (text === this.#text) return;
    this.#text = text;
    this.#isStale = true;
  }

  /** The layout in use for the present text. */
  get layout(): LabelLayout | undefined {
    const { fallback, width = 0 } = this.#layout ?? {};
    return fallback && widestWord(this.label, this.#text, this.#meter) > width ? fallback : this.#layout;
  }

  set layout(layout: LabelLayout) {
    this.#layout = layout;
    this.#isStale = true;
  }

  /** Wraps the text anew at the next `draw`. */
  invalidate(): void {
    this.#isStale = true;
  }

  draw(): void {
    const layout = this.#isStale && this.layout;
    if (!layout) return;
    this.#isStale = false;
    const { at, rotation, around, verticalAlign, horizontalAlign } = layout;
    const element = this.#element;
    if (this.#text === "") {
      element.textContent = "";
      return;
    }
    const [x, y] = [Math.floor(at.x), Math.floor(at.y)];
    const { lines, scale } = this.#fit(layout);
    const spans = lines.flatMap((line, index) => {
      if (line === "") return [];
      const span = document.createElementNS(svgNamespace, "tspan");
      span.setAttribute("x", `${x}`);
      span.setAttribute("y", `${y}`);
      span.setAttribute(
        "dy",
        `${Math.floor(lineOffset(index, lines.length, verticalAlign, this.label.fontSize))}`,
      );
      // A Hebrew or Arabic line keeps the order of its words.
      span.setAttribute("unicode-bidi", "plaintext");
      span.textContent = line;
      return [span];
    });
    element.replaceChildren(...spans);
    element.setAttribute("text-anchor", anchors[horizontalAlign]);
    const transform = [
      rotation % 360 !== 0 && `rotate(${rotation} ${Math.floor(around.x)} ${Math.floor(around.y)})`,
      scale !== 1 && `translate(${x} ${y}) scale(${scale}) translate(${-x} ${-y})`,
    ].filter(Boolean);
    if (transform.length === 0) element.removeAttribute("transform");
    else element.setAttribute("transform", transform.join(" "));
  }

  /** The lines at the largest scale at which they fit the height, or at the smallest. */
  #fit({ width, height = Number.POSITIVE_INFINITY }: LabelLayout): { lines: string[]; scale: number } {
    let fit = { lines: [""], scale: 1 };
    for (const scale of scales) {
      fit = { lines: labelLines(this.label, this.#text, width && width / scale, this.#meter), scale };
      if (fit.lines.length * this.label.fontSize * scale <= height) break;
    }
    return fit;
  }
}

/** The lines in which a label draws a text. Beside an edge there is no frame to stay in, so words stay whole. */
export function labelLines(
  label: FigureLabel,
  text: string,
  width: number | undefined,
  meter: TextMeter,
): string[] {
  if (width === undefined) return textLines(text, width, () => 0);
  const minimum = label.isLevel ? widestWord(label, text, meter) + wrapMargin : 0;
  return textLines(text, Math.max(width, minimum), meter.forLabel(label));
}

function widestWord(label: FigureLabel, text: string, meter: TextMeter): number {
  const measure = meter.forLabel(label);
  return Math.max(...text.split(/\s+/).map((word) => measure(word)));
}
