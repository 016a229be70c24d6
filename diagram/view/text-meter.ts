import type { FigureLabel, Measure } from "#diagram/core";
import { draw } from "./drawing.ts";

/**
 * Measures text without asking the page for its layout, which would cost more than all the rest of a drawing.
 * The font of each label of a stencil is looked up once, and each text is measured once.
 */
export class TextMeter {
  readonly #context = document.createElement("canvas").getContext("2d");
  readonly #widths = new Map<string, number>();
  readonly #fonts = new Map<FigureLabel, string>();
  readonly #canvas: SVGElement;

  /** @param canvas the group from which all drawings inherit their font */
  constructor(canvas: SVGElement) {
    this.#canvas = canvas;
  }

  /** For texts in the font of the label. */
  forLabel(label: FigureLabel): Measure {
    const font = this.#fontOf(label);
    return (text) => {
      const key = `${font}\n${text}`;
      const known = this.#widths.get(key);
      if (known !== undefined) return known;
      if (!this.#context) return 0;
      this.#context.font = font;
      const { width } = this.#context.measureText(text);
      this.#widths.set(key, width);
      return width;
    };
  }

  /** For when a font has loaded. */
  clear(): void {
    this.#widths.clear();
    this.#fonts.clear();
  }

  /** Attributes and style sheets both have a say, so a copy of the view is put into the page for a moment. */
  #fontOf(label: FigureLabel): string {
    const known = this.#fonts.get(label);
    if (known) return known;
    if (!this.#canvas.isConnected) return `${label.fontSize}px ${this.#canvas.getAttribute("font-family")}`;
    const { root, elements } = draw(label.root, "probe-");
    this.#canvas.append(root);
    const { fontStyle, fontWeight, fontSize, fontFamily } = getComputedStyle(elements[label.index] ?? root);
    root.remove();
    const font = `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`;
    this.#fonts.set(label, font);
    return font;
  }
}
