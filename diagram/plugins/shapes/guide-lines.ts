import { type Bounds, svgNamespace } from "#diagram/core";
import type { Guides } from "./alignment.ts";

/** Dashed lines across the canvas that show what is in line. */
export class GuideLines {
  readonly #path = document.createElementNS(svgNamespace, "path");

  constructor(marks: SVGGElement) {
    this.#path.setAttribute("class", "guides");
    marks.append(this.#path);
  }

  show({ x, y }: Guides, { width, height }: Bounds): void {
    const upright = x === undefined ? "" : `M${x} 0V${height}`;
    const level = y === undefined ? "" : `M0 ${y}H${width}`;
    this.#path.setAttribute("d", upright + level);
  }

  remove(): void {
    this.#path.remove();
  }
}
