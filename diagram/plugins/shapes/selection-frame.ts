import { Bounds, svgNamespace } from "#diagram/core";
import { Edge, type Shape } from "#diagram/shapes";

/** How far the frame stands off. */
const padding = 4;

export const boundsOf = (shapes: readonly Shape[]): Bounds =>
  Bounds.around(
    shapes.flatMap((shape) => {
      if (shape instanceof Edge) return shape.points;
      const { upperLeft, lowerRight } = shape.absoluteBounds;
      return [upperLeft, lowerRight];
    }),
  );

/** The dashed rectangle around what is selected; it alone follows the pointer while shapes are dragged. */
export class SelectionFrame {
  readonly #rectangle = document.createElementNS(svgNamespace, "rect");

  constructor(marks: SVGGElement) {
    const attributes = {
      fill: "none",
      stroke: "var(--lum-palette-here, #2550C4)",
      "stroke-dasharray": "2 2",
      "pointer-events": "none",
      "vector-effect": "non-scaling-stroke",
    };
    for (const [name, value] of Object.entries(attributes)) this.#rectangle.setAttribute(name, value);
    marks.append(this.#rectangle);
    this.hide();
  }

  show(bounds: Bounds): void {
    const { left, top, width, height } = bounds.widen(padding);
    for (const [name, value] of Object.entries({ x: left, y: top, width, height })) {
      this.#rectangle.setAttribute(name, `${value}`);
    }
    this.#rectangle.removeAttribute("display");
  }

  hide(): void {
    this.#rectangle.setAttribute("display", "none");
  }
}
