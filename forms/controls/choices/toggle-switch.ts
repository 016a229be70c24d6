import { html, nothing } from "lit-html";
import { BooleanControl } from "./boolean-control.ts";
import base from "./toggle-switch.css?inline";

/** A boolean property as a switch. */
export class ToggleSwitch extends BooleanControl {
  static override styles = [{ base }];

  /** Shows the present value. */
  setValueClass(): void {
    this.update();
  }

  /** A click on the element itself, as a grid passes it on to a cell, flips the switch. */
  override click(): void {
    this.input?.click();
  }

  protected override render(): unknown {
    const isOn = this.getBooleanValue();
    return this.renderOuterHTML(
      html`<div class="kzr-toggle-switch-container">
        <button hidden class="kzr-toggle-switch-input" aria-pressed=${isOn} ?disabled=${this.isDisabled}></button>
        <button
          type="button"
          role="switch"
          class="kzr-toggle-switch-label kzr-has-tooltip"
          id="${this.id}_input"
          aria-checked=${isOn}
          aria-label=${this.getAriaLabel() || nothing}
          aria-readonly=${this.isReadOnly}
          aria-invalid=${this.hasErrors()}
          aria-errormessage="${this.id}_Error"
          aria-describedby=${this.descriptionIds}
          ?disabled=${this.isDisabled}
          @click=${this.clicked}
          @keydown=${this.keyDown}
        ></button>
      </div>`,
      "kzr-toggle-switch-main-container",
    );
  }
}
