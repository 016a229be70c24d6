import cross from "@phosphor-icons/core/regular/x.svg?raw";
import {
  createButtonElement,
  createDivElement,
  createTaggedElement,
  createToolbarButton,
} from "./elements.ts";

export const closeIcon = cross;

const variants = ["primary", "secondary", "success", "danger", "warning", "info"] as const;

type ClickAction = (event: MouseEvent) => void;

export interface PopupFooterButton {
  /** Distinct within one footer. */
  label: string;
  variant?: (typeof variants)[number];
  onClick: ClickAction;
}

export class PopupHeader {
  readonly #element = createDivElement("popup-header");

  constructor(title: string, onClose: () => void, closeTitle: string) {
    const close = createToolbarButton({ icon: closeIcon, title: closeTitle, onClick: onClose });
    close.className = "close-button";
    const row = createDivElement("popup-header-container");
    row.append(createTaggedElement("h3", "popup-header-title", title), close);
    this.#element.append(row);
  }

  getElement(): HTMLElement {
    return this.#element;
  }
}

export class PopupFooter {
  readonly #element = createDivElement("popup-footer");
  readonly #actions = new Map<string, ClickAction>();

  constructor(buttons: PopupFooterButton[]) {
    const row = createDivElement("popup-footer-items");
    for (const { label, variant, onClick } of buttons) {
      this.#actions.set(label, onClick);
      const button = createButtonElement(label, (event) => this.#actions.get(label)?.(event));
      const look = variants.find((known) => known === variant) ?? "secondary";
      button.className = `popup-footer-button popup-footer-button-${look}`;
      row.append(button);
    }
    this.#element.append(row);
  }

  getElement(): HTMLElement {
    return this.#element;
  }

  updateButtonCallback(label: string, action: ClickAction): void {
    if (this.#actions.has(label)) this.#actions.set(label, action);
    else console.warn(`Button with label "${label}" not found.`);
  }
}
