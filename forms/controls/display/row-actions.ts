/*
 * Draws a confirm and a discard button for a grid row and reports a press with the action's name
 * and the row's index. It changes no row itself. Both buttons are disabled when the control is not
 * editable, and confirm can also be disabled alone.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { ControlElement } from "../core/index.ts";
import base from "./row-actions.css?inline";

/** The buttons that confirm or discard a grid row. The host carries the actions "confirm" and "discard" out. */
export class RowActions extends ControlElement {
  static override styles = [{ base, classic: ":host { --picture-size: 20px; }" }];

  #isTickDisabled = false;

  /**
   * The flag is a plain private field, so `update` is called to bring it into the template.
   */
  setTickButtonDisabled(flag: boolean): void {
    this.#isTickDisabled = flag;
    this.update();
  }

  override focus(options?: FocusOptions): void {
    // Takes the first enabled button: confirm as a rule, discard while the tick is disabled, and
    // none if both are.
    this.find("button:enabled")?.focus(options);
  }

  protected override render(): unknown {
    return html`<div class="kzr-row-actions-container">
      ${this.#renderButton("confirm", "kzr-tick-button-image", this.#isTickDisabled || !this.isEditable)}
      ${this.#renderButton("discard", "kzr-discard-button-image", !this.isEditable)}
    </div>`;
  }

  /**
   * `actionName` picks the button's accessible name and is also what the host receives.
   */
  #renderButton(actionName: "confirm" | "discard", picture: string, isDisabled: boolean): unknown {
    return html`<button
      type="button"
      class=${classNames("kzr-control-table-button", isDisabled && "kzr-button-disabled")}
      aria-label=${this.strings("row-actions")[actionName]}
      ?disabled=${isDisabled}
      @click=${() => this.sendMessage({ event: "action-clicked", actionName, rowIndex: this.rowIndex })}
    ><span class="kzr-control-table-button-image ${picture}"></span></button>`;
  }
}
