/** Raises a modeler's `change` event, which leaves shadow trees and reaches the document. */
export function dispatchChangeEvent(element: EventTarget, detail: object): void {
  element.dispatchEvent(new CustomEvent("change", { detail, bubbles: true, composed: true }));
}
