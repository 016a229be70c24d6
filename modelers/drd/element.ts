import { createElement } from "react";
import { createRoot, type Root } from "react-dom/client";
import { adoptFonts, attachRoot, keepTypedText, type Raises } from "#modelers/kit";
import type { DrdChange, DrdHost } from "./host.ts";
import { DrdModeler } from "./layout.tsx";
import { styleSheet } from "./styles.ts";

export const tagName = "drd-modeler";

declare global {
  interface HTMLElementTagNameMap {
    "drd-modeler": Raises<{ change: CustomEvent<DrdChange> }> & DrdModelerElement;
  }
}

/** Edits one decision requirements diagram. Each edit raises a `change` event with a `DrdChange`. */
export class DrdModelerElement extends HTMLElement implements DrdHost {
  // Plain properties without initializers, so that values set before the tag was defined stay.
  declare drdModel: DrdHost["drdModel"];
  declare configuration: DrdHost["configuration"];
  declare registerNameSpaceProvider: DrdHost["registerNameSpaceProvider"];
  declare registerDecisionTableProvider: DrdHost["registerDecisionTableProvider"];

  readonly #root = attachRoot(this);
  #view: Root | undefined;

  constructor() {
    super();
    keepTypedText(this);
  }

  connectedCallback(): void {
    if (this.#view) return;
    this.#root.adoptedStyleSheets = [styleSheet];
    adoptFonts();
    this.#view = createRoot(this.#root);
    // React draws in a later task, so the host can still set the properties.
    this.#view.render(createElement(DrdModeler, { host: this, root: this.#root }));
  }

  disconnectedCallback(): void {
    // An element that is only being moved is back by then.
    queueMicrotask(() => {
      if (this.isConnected) return;
      this.#view?.unmount();
      this.#view = undefined;
    });
  }
}

/** Registers the tag, if it is free. */
export function registerElement(): void {
  if (!customElements.get(tagName)) customElements.define(tagName, DrdModelerElement);
}
