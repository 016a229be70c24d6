/*
 * Draws a titled group whose header opens and closes it. The state is `isCollapsed` in the
 * configuration, and both the header and `openPane` change it through `toggle`, which then asks
 * for an update.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import type { ConfigOf } from "../core/index.ts";
import { getTitle, PaneContainer, paneContainerDefaults } from "./pane-container.ts";
import base from "./section.css?inline";

const defaults = () => ({ ...paneContainerDefaults(), isCollapsed: false });

/** A group of controls that its header collapses and expands. */
export class Section extends PaneContainer<ConfigOf<typeof defaults>> {
  static override styles = [...PaneContainer.styles, { base }];
  static override defaults = defaults;

  /**
   * Makes `renderForm` mark the form as automatically high, whatever the design says.
   */
  protected override get hasAutoHeight(): boolean {
    return true;
  }

  override focus(options?: FocusOptions): void {
    this.find(".kzr-section-button")?.focus(options);
  }

  toggle(): void {
    this.config.isCollapsed = !this.config.isCollapsed;
    this.update();
  }

  /**
   * Expands only: calling `toggle` on an open section would close it.
   */
  override openPane(): void {
    if (this.config.isCollapsed) this.toggle();
  }

  protected override render(): unknown {
    const { isCollapsed, headerStyle } = this.config;
    const { collapse, expand } = this.strings("allControls");
    // The button has no listener of its own. Its click, also one from the keyboard, bubbles to the
    // header; a second listener would toggle twice. The form is rendered in both states, and only
    // the class tells them apart.
    return html`<div
      class="kzr-section-container"
      role="group"
      aria-label=${getTitle(this.config) || nothing}
      aria-expanded=${!isCollapsed}
      .style=${this.frameStyle}
    >
      <div class=${classNames("kzr-section", isCollapsed && "kzr-section-closed")}>
        <div class="kzr-section-header" .style=${headerStyle} @click=${this.toggle}>
          ${this.renderTitle("kzr-section-title")}
          <button
            type="button"
            class="kzr-section-button"
            aria-label="${isCollapsed ? expand : collapse} ${getTitle(this.config)}"
            aria-expanded=${!isCollapsed}
          ></button>
        </div>
        <div class="kzr-section-pane">${this.renderForm()}</div>
      </div>
    </div>`;
  }
}
