import {
  type FigureLabel,
  getReferencedElementWidth,
  placeOnFigure,
  resizePart,
  type Size,
} from "#diagram/core";
import { type Node, storedAlignment } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { type Drawing, draw } from "./drawing.ts";
import { type LabelLayout, LabelView } from "./label-view.ts";
import { ShapeView } from "./shape-view.ts";
import type { TextMeter } from "./text-meter.ts";

export class NodeView extends ShapeView {
  readonly markers = [];
  readonly #drawing: Drawing;
  #bounds: Node["bounds"] | undefined;
  #size: Size;
  #storedLabels: Node["labels"] | undefined;

  constructor(
    override readonly shape: Node,
    prefix: string,
    meter: TextMeter,
  ) {
    super(shape);
    const { figure, title } = shape.stencil;
    this.#drawing = draw(figure.drawing, prefix);
    // Screen readers announce it as the name of the group.
    this.#drawing.root.setAttribute("title", textOf(title));
    this.#size = figure.size;
    this.me.append(this.#drawing.root);
    for (const label of figure.labels) {
      const element = this.#drawing.elements[label.index];
      if (element) this.labels.push(new LabelView(label, element, meter));
    }
  }

  draw(): void {
    const { bounds, labels } = this.shape;
    const isResized = bounds.width !== this.#size.width || bounds.height !== this.#size.height;
    if (bounds !== this.#bounds) {
      this.stencils.setAttribute("transform", `translate(${bounds.left}, ${bounds.top})`);
    }
    if (isResized) this.#resize(bounds);
    if (isResized || labels !== this.#storedLabels) {
      for (const view of this.labels) {
        view.layout = {
          ...nodeLabelLayout(this.shape, view.label),
          height: roomFor(this.shape, view.label),
        };
      }
    }
    this.#bounds = bounds;
    this.#storedLabels = labels;
    this.showValues(this.#drawing.named);
  }

  #resize(size: Size): void {
    const { figure } = this.shape.stencil;
    for (const part of figure.parts) {
      const attributes = part.place(resizePart(part, figure.size, size));
      for (const [name, value] of Object.entries(attributes)) {
        this.#drawing.elements[part.index]?.setAttribute(name, `${value}`);
      }
    }
    this.#size = size;
  }
}

/** What stays free above and below a text that is higher than its frame, for icons and markers. */
const textInset = 16;

/** The height that a label can take up before it is drawn smaller. */
function roomFor(node: Node, label: FigureLabel): number | undefined {
  if (label.shrinks) return labelFrameHeight(node, label);
  return label.growsNode
    ? Math.max(labelFrameHeight(node, label), node.bounds.height - 2 * textInset)
    : undefined;
}

/** The height of the element that a label's lines fit. */
export const labelFrameHeight = ({ stencil, bounds }: Node, label: FigureLabel): number =>
  (stencil.figure.fitSizes.get(label.fit ?? "")?.(bounds) ?? bounds).height;

/** Where a label of the node stands, relative to the node's upper left corner. A moved one isn't rotated. */
export function nodeLabelLayout(
  { stencil: { figure }, bounds, labels }: Node,
  label: FigureLabel,
): LabelLayout {
  const width = getReferencedElementWidth(figure, label, bounds);
  const stored = labels.find(({ ref }) => ref === label.id);
  if (stored?.x !== undefined && stored.y !== undefined) {
    const at = { x: stored.x, y: stored.y };
    return { ...storedAlignment(label, stored), at, around: at, rotation: 0, width };
  }
  const at = placeOnFigure(figure, label, bounds);
  return {
    verticalAlign: label.verticalAlign,
    horizontalAlign: label.horizontalAlign,
    at,
    around: at,
    rotation: label.rotation,
    width,
  };
}
