import { type FigureLabel, lineOffset, svgNamespace, textLines } from "#diagram/core";
import type { LabelPlace } from "#diagram/shapes";
import type { TextMeter } from "./text-meter.ts";

/** How far apart the lines of a label stand, for a font size of 1. */
const lineSpacing = 1.25;

const anchors = { left: "start", center: "middle", right: "end" };

interface Place extends LabelPlace {
  /** What the lines must fit. */
  readonly width?: number | undefined;
  /** How much room there is for all lines, one below the other. Without it they take what they need. */
  readonly depth?: number | undefined;
}

/** Draws one label of a shape. */
export class LabelView {
  readonly #element: SVGElement;
  readonly #fontSize: number;
  readonly #meter: TextMeter;
  #text: string;
  #place: Place | undefined;
  #isStale = true;

  constructor(element: SVGElement, { text, fontSize }: FigureLabel, meter: TextMeter) {
    this.#element = element;
    this.#fontSize = fontSize;
    this.#meter = meter;
    this.#text = text;
  }

  set text(text: string) {
    if (text === this.#text) return;
    this.#text = text;
    this.#isStale = true;
  }

  get place(): Place | undefined {
    return this.#place;
  }

  set place(place: Place) {
    this.#place = place;
    this.#isStale = true;
  }

  draw(): void {
    if (!this.#isStale || !this.#place) return;
    this.#isStale = false;
    const { at, rotation, around, width, depth, vertical, horizontal } = this.#place;
    const element = this.#element;
    if (this.#text === "") {
      element.textContent = "";
      return;
    }
    const [x, y] = [Math.floor(at.x), Math.floor(at.y)];
    const height = { size: this.#fontSize, spacing: this.#fontSize * lineSpacing };
    const all = textLines(this.#text, width, this.#meter.at(this.#fontSize));
    const lines =
      depth === undefined ? all : firstLines(all, Math.max(1, Math.floor(depth / height.spacing)));
    const spans = lines.flatMap((line, index) => {
      if (line === "") return [];
      const span = document.createElementNS(svgNamespace, "tspan");
      span.setAttribute("x", `${x}`);
      span.setAttribute("y", `${y + Math.floor(lineOffset(index, lines.length, vertical, height))}`);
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

function firstLines(lines: readonly string[], count: number): readonly string[] {
  if (lines.length <= count) return lines;
  return [...lines.slice(0, count - 1), `${lines[count - 1]?.slice(0, -1).trimEnd()}…`];
}
