import type { FigureLabel, Measure } from "#diagram/core";
import { draw } from "./drawing.ts";

/** What decides the width of a label's text, as CSS values. */
interface TextStyle {
  readonly font: string;
  readonly letterSpacing: string;
  readonly textTransform: string;
}

/**
 * Measures text without asking the page for its layout, which would cost more than all the rest of a drawing.
 * The font of each label of a stencil is looked up once, and each text is measured once.
 */
export class TextMeter {
  readonly #context = document.createElement("canvas").getContext("2d");
  readonly #widths = new Map<string, number>();
  readonly #styles = new Map<FigureLabel, TextStyle>();
  readonly #canvas: SVGElement;

  /** @param canvas the group from which all drawings inherit their font */
  constructor(canvas: SVGElement) {
    this.#canvas = canvas;
  }

  /** For texts in the font of the label. */
  forLabel(label: FigureLabel): Measure {
    const { font, letterSpacing, textTransform } = this.#styleOf(label);
    return (written) => {
      const text = textTransform === "uppercase" ? written.toUpperCase() : written;
      const key = `${font} ${letterSpacing}\n${text}`;
      const known = this.#widths.get(key);
      if (known !== undefined) return known;
      if (!this.#context) return 0;
      this.#context.font = font;
      this.#context.letterSpacing = letterSpacing;
      const { width } = this.#context.measureText(text);
      this.#widths.set(key, width);
      return width;
    };
  }

  /** For when a font has loaded. */
  clear(): void {
    this.#widths.clear();
    this.#styles.clear();
  }

  /** Attributes and style sheets both have a say, so a copy of the view is put into the page for a moment. */
  #styleOf(label: FigureLabel): TextStyle {
    const known = this.#styles.get(label);
    if (known) return known;
    if (!this.#canvas.isConnected) {
      const font = `${label.fontSize}px ${this.#canvas.getAttribute("font-family")}`;
      return { font, letterSpacing: "0px", textTransform: "none" };
    }
    const { root, elements } = draw(label.root, "probe-");
    this.#canvas.append(root);
    const { fontStyle, fontWeight, fontSize, fontFamily, letterSpacing, textTransform } = getComputedStyle(
      elements[label.index] ?? root,
    );
    root.remove();
    const style = {
      font: `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`,
      letterSpacing: letterSpacing === "normal" ? "0px" : letterSpacing,
      textTransform,
    };
    this.#styles.set(label, style);
    return style;
  }
}
