import { type FigureLabel, svgNamespace } from "#diagram/core";
import type { LabelPlace, Shape, Values } from "#diagram/shapes";
import type { Drawing } from "./drawing.ts";
import { LabelView } from "./label-view.ts";
import { showValues } from "./shown-values.ts";
import type { TextMeter } from "./text-meter.ts";

export const group = (name: string): SVGGElement => {
  const element = document.createElementNS(svgNamespace, "g");
  element.setAttribute("class", name);
  return element;
};

/**
 * The drawing of a shape: a group with the id "svg-" and the shape's resource id, with the groups "stencils" and
 * "me" inside it. Other parts of the page find and colour shapes by these names.
 */
export abstract class ShapeView {
  readonly root = document.createElementNS(svgNamespace, "g");
  protected readonly stencils = group("stencils");
  protected readonly me = group("me");
  protected readonly labels = new Map<string, LabelView>();
  #shown: Values | undefined;
  #children: SVGGElement | undefined;

  constructor(readonly shape: Shape) {
    this.root.id = `svg-${shape.resourceId}`;
    this.stencils.append(this.me);
    this.root.append(this.stencils);
  }

  /** Holds the drawings of the nodes inside. */
  get children(): SVGGElement {
    if (!this.#children) {
      this.#children = group("children");
      this.me.after(this.#children);
    }
    return this.#children;
  }

  /** Brings the drawing up to date. Costs next to nothing if the shape hasn't changed. */
  abstract draw(): void;

  /** In the window. */
  get box(): DOMRect {
    return this.me.getBoundingClientRect();
  }

  /** In the coordinates of the drawing; nothing if the shape has no such label. */
  labelPlace(id: string): LabelPlace | undefined {
    return this.labels.get(id)?.place;
  }

  /** A copy that the page doesn't take for the shape. */
  cloneDrawing(): SVGGElement {
    this.draw();
    const copy = this.root.cloneNode(true) as SVGGElement;
    for (const element of [copy, ...copy.querySelectorAll('[id^="svg-"]')]) element.removeAttribute("id");
    return copy;
  }

  /** Takes the drawing out of the page. */
  remove(): void {
    this.root.remove();
  }

  protected addLabel(label: FigureLabel, element: SVGElement | undefined, meter: TextMeter): void {
    if (element) this.labels.set(label.id, new LabelView(element, label, meter));
  }

  protected showValues(named: Drawing["named"]): void {
    const { properties } = this.shape;
    if (properties === this.#shown) return;
    showValues(this.shape, this.#shown, {
      named,
      setText: (id, text) => {
        const label = this.labels.get(id);
        if (label) label.text = text;
      },
    });
    this.#shown = properties;
  }
}
