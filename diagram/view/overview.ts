import { svgNamespace } from "#diagram/core";
import { type Canvas, Edge } from "#diagram/shapes";
import { group } from "./shape-view.ts";

/**
 * A whole diagram from afar: boxes and lines in two elements. It stands in for the drawings of the shapes when so
 * many are in view that nobody could read them.
 */
export class Overview {
  readonly element = group("overview");
  readonly #lines = path({ fill: "none", stroke: "var(--lum-palette-figure-flow, #55636F)" });
  readonly #boxes = path({
    fill: "var(--lum-palette-figure-task, #FFFFFF)",
    stroke: "var(--lum-palette-figure-taskLine, #74828F)",
  });
  #isStale = true;

  constructor() {
    this.element.append(this.#boxes, this.#lines);
    this.hide();
  }

  get isShown(): boolean {
    return !this.element.hasAttribute("display");
  }

  /** For when the diagram has changed. */
  forget(): void {
    this.#isStale = true;
  }

  hide(): void {
    this.element.setAttribute("display", "none");
  }

  show(canvas: Canvas): void {
    this.element.removeAttribute("display");
    if (!this.#isStale) return;
    this.#isStale = false;
    const boxes: string[] = [];
    const lines: string[] = [];
    for (const shape of canvas.descendants()) {
      if (shape instanceof Edge) lines.push(`M${shape.points.map(({ x, y }) => `${x} ${y}`).join("L")}`);
      else {
        const { left, top, width, height } = shape.absoluteBounds;
        boxes.push(`M${left} ${top}h${width}v${height}h${-width}z`);
      }
    }
    this.#boxes.setAttribute("d", boxes.join(""));
    this.#lines.setAttribute("d", lines.join(""));
  }
}

function path(attributes: Record<string, string>): SVGPathElement {
  const element = document.createElementNS(svgNamespace, "path");
  for (const [name, value] of Object.entries({ ...attributes, "stroke-width": "2" })) {
    element.setAttribute(name, value);
  }
  return element;
}
