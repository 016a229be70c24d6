import {
  type Bounds,
  type FigureLabel,
  labelWidth,
  type NodeFigure,
  placeOnFigure,
  resizePart,
  type Size,
} from "#diagram/core";
import type { LabelJson, Node } from "#diagram/shapes";
import { type Drawing, draw } from "./drawing.ts";
import { ShapeView } from "./shape-view.ts";
import { placeFreely } from "./stored-label.ts";
import type { TextMeter } from "./text-meter.ts";

export class NodeView extends ShapeView {
  readonly #drawing: Drawing;
  #bounds: Bounds | undefined;
  #size: Size;
  #storedLabels: readonly LabelJson[] | undefined;

  constructor(
    override readonly shape: Node,
    prefix: string,
    meter: TextMeter,
  ) {
    super(shape);
    const { figure } = shape.stencil;
    this.#drawing = draw(figure.drawing, prefix);
    this.#size = figure.size;
    this.me.append(this.#drawing.root);
    for (const label of figure.labels) this.addLabel(label, this.#drawing.named.get(label.id), meter);
  }

  draw(): void {
    const { bounds, labels } = this.shape;
    if (bounds !== this.#bounds) {
      this.stencils.setAttribute("transform", `translate(${bounds.left}, ${bounds.top})`);
      const resized = bounds.width !== this.#size.width || bounds.height !== this.#size.height;
      if (resized) this.#resize({ width: bounds.width, height: bounds.height });
      if (resized || !this.#bounds) this.#placeLabels();
      this.#bounds = bounds;
    }
    if (labels !== this.#storedLabels) this.#placeLabels();
    this.showValues(this.#drawing.named);
    for (const label of this.labels.values()) label.draw();
  }

  #resize(size: Size): void {
    const { figure } = this.shape.stencil;
    const { root } = this.#drawing;
    const elements = [root, ...root.querySelectorAll("*")];
    for (const part of figure.parts) {
      const box = resizePart(part, figure.size, size);
      for (const [name, value] of Object.entries(part.place(box)))
        elements[part.index]?.setAttribute(name, `${value}`);
    }
    this.#size = size;
  }

  #placeLabels(): void {
    const { stencil, bounds, labels } = this.shape;
    this.#storedLabels = labels;
    for (const label of stencil.figure.labels) {
      const view = this.labels.get(label.id);
      const stored = labels.find(({ ref }) => label.id.endsWith(ref));
      if (view) view.place = this.#placeOf(label, stored, bounds);
    }
  }

  #placeOf(label: FigureLabel, stored: LabelJson | undefined, size: Size) {
    const { figure } = this.shape.stencil;
    const free = stored && placeFreely(label, stored);
    const at = free?.at ?? placeOnFigure(figure, label, size);
    const rotation = free ? 0 : label.rotation;
    const width = labelWidth(figure, label, size);
    const depth = free ? undefined : labelDepth(figure, label, size);
    return { ...label, ...free, at, rotation, around: at, width, depth };
  }
}

/** A long name in the middle of its shape or band would spill over on both sides. */
function labelDepth(figure: NodeFigure, label: FigureLabel, size: Size): number | undefined {
  const part = figure.parts.find(({ id }) => id === label.fit);
  if (!part || label.vertical !== "middle" || label.horizontal !== "center") return undefined;
  return label.rotation % 180 === 0 ? size.height : resizePart(part, figure.size, size).width;
}
