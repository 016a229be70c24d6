import { html } from "lit-html";
import { cssLength, declaration, getTopContainer } from "../core/index.ts";
import type { FormControl } from "../form/index.ts";
import { PaneContainer } from "./pane-container.ts";
import base from "./responsive-container.css?inline";

/** Shows its children as a form of their own, with its own theme and at a chosen screen size: a preview. */
export class ResponsiveContainer extends PaneContainer {
  static override styles = [...PaneContainer.styles, { base }];

  #size = "";

  get formControl(): FormControl | undefined {
    return this.find("qz5mc-form-control");
  }

  /** In pixels; without a value, the form fills the container in that direction. */
  setResolution(width?: number, height?: number): void {
    this.#size =
      declaration("min-width", cssLength(width)) +
      declaration("max-width", cssLength(width)) +
      declaration("height", cssLength(height));
    this.update();
  }

  protected override render(): unknown {
    const { config } = this;
    const form = this.renderControl({
      definition: {
        type: "form-container",
        rearrangeControlsForSmallScreens: true,
        themes: config.themes,
        controls: config.controls,
      },
      key: config,
      // The form goes by its own width.
      attributes: { "data-narrow": undefined },
    });
    return html`<div class="kzr-outer-container">
      <div class="kzr-container" .style=${this.frameStyle + this.#size}><div class="kzr-container-form">${form}</div></div>
    </div>`;
  }

  protected override updated(): void {
    const form = this.formControl;
    if (!form || form.isTopContainer) return;
    form.makeTopContainer(getTopContainer(this)?.defaultThemeInformation ?? {});
    form.themeChanged();
  }
}

/** The same under the tag by which previews and test pages ask for it. */
export class TestWrapper extends ResponsiveContainer {}
