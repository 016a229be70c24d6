import { html } from "lit-html";
import { InputControlElement } from "../core/index.ts";
import classic from "./row-dragger.classic.css?inline";
import base from "./row-dragger.css?inline";

/** The handle by which a grid row is moved. The grid reacts to presses and keys on it. */
export class RowDragger extends InputControlElement {
  static override styles = [{ base, classic }];

  /** A handle has no value to ask for. */
  override async getInitialData(): Promise<void> {}

  protected override render(): unknown {
    return html`<button
      type="button"
      id="${this.id}_input"
      class="kzr-row-dragger-column kzr-button-subtle"
      part="kzr-row-dragger-column-css-part"
      aria-label=${this.strings("table").moveRow}
      ?disabled=${!this.isEditable}
    ></button>`;
  }
}
