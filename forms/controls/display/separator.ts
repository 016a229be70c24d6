import { html } from "lit-html";
import { type ConfigOf, ControlElement, createHostSheet } from "../core/index.ts";
import base from "./separator.css?inline";

const defaults = () => ({ border: "" });

/** A horizontal line. */
export class Separator extends ControlElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base, yelq: ":host { --line: var(--kzr-separator-border-color); }" }];
  static override defaults = defaults;

  /** The border goes into a sheet, since the inline style is the parent's, which places the control by it. */
  protected override applyTheme(): void {
    super.applyTheme();
    this.shadowRoot.adoptedStyleSheets.push(
      createHostSheet(this.qz5SingletonControlsRenderHelper.getBorder(this.config)),
    );
  }

  protected override render(): unknown {
    return html`<hr class="kzr-separator" part="kzr-separator-hr-css-part" />`;
  }
}
