/*
 * Renders one line of text with an error below it. The text comes from the bound property if the
 * definition has a path, and from the definition's label if not.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { stripAllTags } from "#base/sanitize";
import { InputControlElement } from "../core/index.ts";
import base from "./label.css?inline";

/** A fixed text, or the value of a property as text. */
export class Label extends InputControlElement {
  static override styles = [{ base }];

  get label(): HTMLElement | undefined {
    return this.find(".kzr-label-component");
  }

  protected override render(): unknown {
    const { config } = this;
    const classes = classNames(
      "kzr-control-container kzr-label-column",
      this.isInGrid && "kzr-control-in-grid",
      this.shownError && "kzr-feedback-error",
    );
    // Null and undefined show as an empty text, but 0 shows as "0". A value keeps its tags, which
    // the template shows as plain characters.
    const text = config.propertyPath ? String(this.value ?? "") : stripAllTags(config.label.text);
    return html`<div class=${classes} .style=${this.qz5SingletonControlsRenderHelper.getBackgroundColor(config)}>
      <label class="kzr-label-component kzr-has-tooltip" part="qz5mc-label-css-part" .style=${config.labelStyle}>${text}</label>
      <div class="kzr-error" role="alert">${this.shownError}</div>
    </div>`;
  }
}
