import { svgNamespace, viewEffects } from "#diagram/core";
import type { LabelPlace, Shape, Values } from "#diagram/shapes";
import { applyEffect } from "./apply-effect.ts";
import type { ShapeDrawing } from "./decorations.ts";
import type { Drawing } from "./drawing.ts";
import type { LabelView } from "./label-view.ts";

export const group = (name: string): SVGGElement => {
  const element = document.createElementNS(svgNamespace, "g");
  element.setAttribute("class", name);
  return element;
};

/**
 * The drawing of a shape: a group with the id "svg-" and the shape's resource id, with the groups "stencils" and
 * "me" inside it. Other parts of the page find and color shapes by these names.
 */
export abstract class ShapeView implements ShapeDrawing {
  abstract readonly markers: readonly SVGElement[];
  readonly root = document.createElementNS(svgNamespace, "g");
  protected readonly stencils = group("stencils");
  protected readonly me = group("me");
  protected readonly labels: LabelView[] = [];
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
    return this.#label(id)?.layout;
  }

  /** For when the widths of texts have changed. */
  rewrapLabels(): void {
    for (const label of this.labels) label.invalidate();
    this.draw();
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
    for (const marker of this.markers) marker.remove();
  }

  /** Applies the values that differ from those that the drawing shows, and draws the labels. */
  protected showValues(named: Drawing["named"]): void {
    const { stencil, properties } = this.shape;
    for (const property of properties === this.#shown ? [] : stencil.shownProperties) {
      const value = properties.get(property.key);
      if (this.#shown && this.#shown.get(property.key) === value) continue;
      for (const effect of viewEffects(property, value)) {
        const [element, label] = [named.get(effect.id), this.#label(effect.id)];
        if (effect.kind === "text" && label) label.text = effect.value;
        if (effect.kind !== "text" && element) applyEffect(element, effect);
      }
    }
    this.#shown = properties;
    for (const label of this.labels) label.draw();
  }

  #label(id: string): LabelView | undefined {
    return this.labels.find(({ label }) => label.id === id);
  }
}
