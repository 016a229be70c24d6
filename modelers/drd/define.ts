/** The script for foreign pages. It registers the tag, and adds a modeler to a page that has none. */
import { type DrdModelerElement, registerElement, tagName } from "./element.ts";

export { DefaultDrdModel } from "./default-drd-model.ts";

/** Appends a new modeler to `parent`. */
export const mountDrdModeler = (parent: Element): DrdModelerElement =>
  parent.appendChild(document.createElement(tagName));

registerElement();
if (!document.querySelector(tagName)) {
  const focused = document.activeElement;
  const isControl = focused?.matches("a, button, iframe, input, select, textarea, :read-write");
  mountDrdModeler(focused && !isControl ? focused : document.body);
}
