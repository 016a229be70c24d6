/*
 * Draws at most one vertical and one horizontal guide as a single path, which stays among the
 * marks until it is removed.
 */
import { type Bounds, CONFIG, svgNamespace } from "#diagram/core";
import type { Guides } from "./snapping.ts";

/** Dashed alignment guides across the canvas. */
export class GuideLines {
  readonly #path = document.createElementNS(svgNamespace, "path");

  constructor(marks: SVGGElement) {
    this.#path.setAttribute("class", "guides");
    marks.append(this.#path);
  }

  /**
   * Replaces both lines, so an undefined coordinate clears its old one: x 50 alone, at height 600,
   * gives "M50 0V600".
   */
  show({ x, y }: Guides, { width, height }: Bounds): void {
    if (!CONFIG.SHOW_GRIDLINE) return;
    const vertical = x === undefined ? "" : `M${x} 0V${height}`;
    const horizontal = y === undefined ? "" : `M0 ${y}H${width}`;
    this.#path.setAttribute("d", vertical + horizontal);
  }

  remove(): void {
    this.#path.remove();
  }
}
