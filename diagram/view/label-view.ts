import { type FigureLabel, lineOffset, svgNamespace, textLines, wrapMargin } from "#diagram/core";
import type { LabelPlace } from "#diagram/shapes";
import type { TextMeter } from "./text-meter.ts";

const anchors = { left: "start", center: "middle", right: "end" };

export interface LabelLayout extends LabelPlace {
  /** What the lines must fit; without it they don't wrap. */
  readonly width?: number | undefined;
}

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

  get layout(): LabelLayout | undefined {
    return this.#layout;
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
    if (!this.#isStale || !this.#layout) return;
    this.#isStale = false;
    const { at, rotation, around, width, vertical, horizontal } = this.#layout;
    const element = this.#element;
    if (this.#text === "") {
      element.textContent = "";
      return;
    }
    const [x, y] = [Math.floor(at.x), Math.floor(at.y)];
    const lines = labelLines(this.label, this.#text, width, this.#meter);
    const spans = lines.flatMap((line, index) => {
      if (line === "") return [];
      const span = document.createElementNS(svgNamespace, "tspan");
      span.setAttribute("x", `${x}`);
      span.setAttribute("y", `${y}`);
      span.setAttribute(
        "dy",
        `${Math.floor(lineOffset(index, lines.length, vertical, this.label.fontSize))}`,
      );
      span.textContent = line;
      return [span];
    });
    element.replaceChildren(...spans);
    element.setAttribute("text-anchor", anchors[horizontal]);
    if (rotation % 360 === 0) element.removeAttribute("transform");
    else
      element.setAttribute(
        "transform",
        `rotate(${rotation} ${Math.floor(around.x)} ${Math.floor(around.y)})`,
      );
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
  const measure = meter.forLabel(label);
  const words = label.isLevel ? text.split(/\s+/) : [];
  return textLines(text, Math.max(width, ...words.map((word) => measure(word) + wrapMargin)), measure);
}
