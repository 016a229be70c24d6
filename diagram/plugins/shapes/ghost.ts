import { type Point, svgNamespace } from "#diagram/core";
import type { Edge, Node } from "#diagram/shapes";
import type { CanvasView } from "#diagram/view";

/** With more shapes on their way the frame around them has to do. */
const maxShapes = 100;

/** Pictures of shapes that follow the pointer. The shapes themselves stay where they are until they are let go. */
export class Ghost {
  readonly #element = document.createElementNS(svgNamespace, "g");

  constructor(view: CanvasView, shapes: readonly (Node | Edge)[]) {
    this.#element.setAttribute("class", "ghost");
    if (shapes.length <= maxShapes) {
      this.#element.append(...shapes.flatMap((shape) => view.cloneDrawing(shape) ?? []));
    }
    view.marks.append(this.#element);
  }

  moveTo({ x, y }: Point): void {
    this.#element.setAttribute("transform", `translate(${x}, ${y})`);
  }

  remove(): void {
    this.#element.remove();
  }
}
