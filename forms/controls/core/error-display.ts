import type { ControlElement } from "./control-element.ts";

export const ERRORS_CHANGED_EVENT = "kzr-children-in-error-changed";

export interface ErrorsChangedDetail {
  errorCount: number;
  id: string;
  operation: "errorsRaised" | "errorsCleared";
}

/** Sets and clears the `errorMessage` that a control renders, and tells the containers around it. */
export const ErrorDisplay = {
  /** `message` is plain text. */
  setErrorMessage(message: string, shadowRoot: ShadowRoot, errorCount: number): void {
    const control = shadowRoot.host as ControlElement;
    dispatch(shadowRoot, { errorCount, id: control.id, operation: "errorsRaised" });
    control.errorMessage = message;
    control.errorChanged();
  },

  /** `parent` is where the event starts; a control that has left the page names its former one. */
  hideErrorMessage(shadowRoot: ShadowRoot, parent = shadowRoot.host.parentNode): void {
    const control = shadowRoot.host as ControlElement;
    if (parent) dispatch(parent, { errorCount: 0, id: control.id, operation: "errorsCleared" });
    if (control.errorMessage === "") return;
    control.errorMessage = "";
    control.errorChanged();
  },

  applyErrorClass(selector: string, root: ParentNode): void {
    root.querySelector(selector)?.classList.add("qz5mc-has-errors");
  },

  removeErrorClass(selector: string, root: ParentNode): void {
    root.querySelector(selector)?.classList.remove("qz5mc-has-errors");
  },
};

function dispatch(target: EventTarget, detail: ErrorsChangedDetail): void {
  target.dispatchEvent(new CustomEvent(ERRORS_CHANGED_EVENT, { detail, bubbles: true, composed: true }));
}
