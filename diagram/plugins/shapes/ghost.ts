import { type Point, svgNamespace } from "#diagram/core";
import type { Edge, Node } from "#diagram/shapes";
import type { CanvasView } from "#diagram/view";

/** With more dragged shapes, only their frame is shown. */
const maxShapes = 100;

/** Translucent copies of shapes that follow the pointer. The shapes themselves move on drop. */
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
