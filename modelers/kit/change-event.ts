/** An element's own events, for `addEventListener`. */
export interface Raises<Events> {
  addEventListener<Name extends keyof Events>(
    type: Name,
    listener: (event: Events[Name]) => void,
    options?: boolean | AddEventListenerOptions,
  ): void;
}

/** Raises a modeler's `change` event, which leaves shadow trees and reaches the document. */
export function dispatchChangeEvent(element: EventTarget, detail: object): void {
  element.dispatchEvent(new CustomEvent("change", { detail, bubbles: true, composed: true }));
}
