/*
 * Shows panes below headers that open and close them. A click on a header and `openPane` both go
 * through `toggle`, which replaces the list of open indexes and renders again. `render` works out
 * the state of each pane from that list alone, except when printing.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import type { ConfigOf } from "../core/index.ts";
import base from "./accordion.css?inline";
import { getTitle, PaneContainer, paneContainerDefaults } from "./pane-container.ts";

const defaults = () => ({ ...paneContainerDefaults(), allowMultiExpand: false });

/** Several panes, of which at most one is open unless `allowMultiExpand` is set. */
export class Accordion extends PaneContainer<ConfigOf<typeof defaults>> {
  static override styles = [...PaneContainer.styles, { base }];
  static override defaults = defaults;

  /**
   * Positions in `config.controls`; the first pane starts open.
   */
  #openIndexes = [0];

  override focus(options?: FocusOptions): void {
    this.find(".kzr-accordion-button")?.focus(options);
  }

  toggle(index: number): void {
    const open = this.#openIndexes;
    // From [0], toggling 2 gives [2], or [0, 2] with `allowMultiExpand`; toggling 0 gives an empty
    // list, so all panes can be closed.
    if (open.includes(index)) this.#openIndexes = open.filter((other) => other !== index);
    else this.#openIndexes = this.config.allowMultiExpand === true ? [...open, index] : [index];
    this.update();
  }

  override openPane(child: Element): void {
    const index = [...this.shadowRoot.querySelectorAll<Element>("qz5mc-form-control")].indexOf(child);
    // An index of -1 means that the child is no pane of this accordion. An open pane is left
    // alone, because `toggle` would close it.
    if (index >= 0 && !this.#openIndexes.includes(index)) this.toggle(index);
  }

  protected override render(): unknown {
    const panes = this.config.controls.map((pane, index) => {
      // Printing opens every pane without touching the list, so the user's choice is back
      // afterwards.
      const isOpen = this.isPrinting || this.#openIndexes.includes(index);
      return html`<div class=${classNames("kzr-accordion", isOpen && "kzr-active-accordion-pane")}>
        <div class="kzr-accordion-header" .style=${this.config.headerStyle} @click=${() => this.toggle(index)}>
          <span class="kzr-accordion-title">${getTitle(pane)}</span>
          <button
            type="button"
            class="kzr-accordion-button"
            aria-label=${getTitle(pane) || this.strings("allControls")[isOpen ? "collapse" : "expand"]}
            aria-expanded=${isOpen}
          ></button>
        </div>
        <div class="kzr-accordion-pane">${this.renderPane(index)}</div>
      </div>`;
    });
    return html`<div class="kzr-accordion-container" .style=${this.frameStyle}>${panes}</div>`;
  }
}
