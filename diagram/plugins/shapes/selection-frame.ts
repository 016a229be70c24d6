/*
 * Calculates the box around shapes and draws the frame that marks it. Callers pass the result of
 * boundsOf, in canvas units, to show, which adds the padding itself.
 */
import { Bounds, CONFIG, svgNamespace } from "#diagram/core";
import { Edge, type Shape } from "#diagram/shapes";

export const boundsOf = (shapes: readonly Shape[]): Bounds =>
  Bounds.around(
    shapes.flatMap((shape) => {
      // An edge is measured by its points, so its bends count too.
      if (shape instanceof Edge) return shape.points;
      const { upperLeft, lowerRight } = shape.absoluteBounds;
      return [upperLeft, lowerRight];
    }),
  );

/** A dashed rectangle around shapes. */
export class SelectedRect {
  readonly element = document.createElementNS(svgNamespace, "rect");

  constructor(marks: SVGGElement) {
    this.element.setAttribute("class", "selection-frame");
    this.element.setAttribute("rx", "6");
    marks.append(this.element);
    // Stays hidden until the first call of show, as it has no size yet.
    this.hide();
  }

  show(bounds: Bounds): void {
    const { left, top, width, height } = bounds.widen(CONFIG.SELECTED_AREA_PADDING);
    for (const [name, value] of Object.entries({ x: left, y: top, width, height })) {
      this.element.setAttribute(name, `${value}`);
    }
    this.element.removeAttribute("display");
  }

  hide(): void {
    this.element.setAttribute("display", "none");
  }
}
