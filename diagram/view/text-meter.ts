import type { Measure } from "#diagram/core";

/**
 * Measures text without asking the page for its layout, which would cost more than all the rest of a drawing.
 * Each text is measured once.
 */
export class TextMeter {
  readonly #context = document.createElement("canvas").getContext("2d");
  readonly #widths = new Map<string, number>();
  readonly #family: string;

  constructor(family: string) {
    this.#family = family;
  }

  /** For texts of this font size. */
  at(size: number): Measure {
    return (text) => {
      const key = `${size} ${text}`;
      const known = this.#widths.get(key);
      if (known !== undefined) return known;
      if (!this.#context) return 0;
      this.#context.font = `${size}px ${this.#family}`;
      const { width } = this.#context.measureText(text);
      this.#widths.set(key, width);
      return width;
    };
  }

  /** For when a font has arrived. */
  forget(): void {
    this.#widths.clear();
  }
}
