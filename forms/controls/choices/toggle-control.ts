import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { SingleChoice } from "./single-choice.ts";
import base from "./toggle-control.css?inline";

/** One of a few short options, as a row of buttons. */
export class ToggleControl extends SingleChoice {
  static override styles = [{ base }];

  /** Shows `options` and `value` after an owner has set them. */
  getOptionsComplete(): void {
    this.update();
  }

  protected override render(): unknown {
    const buttons = this.renderGroup(
      "kzr-toggle-button-container",
      (isChosen) => classNames("kzr-toggle", isChosen && "kzr-toggle-selected"),
      ({ text }) => text,
    );
    return this.renderOuterHTML(html`<div class="kzr-input-container">${buttons}</div>`);
  }
}
