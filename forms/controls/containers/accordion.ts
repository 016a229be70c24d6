import { html, nothing } from "lit-html";
import { classNames } from "../core/index.ts";
import base from "./accordion.css?inline";
import { getTitle, PaneContainer } from "./pane-container.ts";

/** Several panes, of which at most one is open. */
export class Accordion extends PaneContainer {
  static override styles = [...PaneContainer.styles, { base }];

  #openIndex: number | undefined = 0;

  override focus(options?: FocusOptions): void {
    this.find(".kzr-accordion-button")?.focus(options);
  }

  toggle(index: number): void {
    this.#openIndex = index === this.#openIndex ? undefined : index;
    this.update();
  }

  protected override render(): unknown {
    const panes = this.config.controls.map((pane, index) => {
      const isOpen = index === this.#openIndex;
      return html`<div class=${classNames("kzr-accordion", isOpen && "kzr-active-accordion-pane")}>
        <div class="kzr-accordion-header" style=${this.config.headerStyle || nothing} @click=${() => this.toggle(index)}>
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
    return html`<div class="kzr-accordion-container" style=${this.frameStyle || nothing}>${panes}</div>`;
  }
}
