/*
 * Shows a picture from the definition's `imageData` in the frame that `renderOuterHTML` supplies.
 * Its `getInitialData` does nothing, so it loads neither a value nor rule results.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { stripAllTags } from "#base/sanitize";
import { type ConfigOf, InputControlElement, inputDefaults } from "../core/index.ts";
import base from "./image-control.css?inline";

const defaults = () => ({ ...inputDefaults(), imageData: "" });

/** The picture of its definition, scaled to fit. */
export class ImageControl extends InputControlElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  /** The picture comes only from the definition. */
  override async getInitialData(): Promise<void> {}

  protected override render(): unknown {
    // Without a picture, `src` is left out and `alt` is empty. With one, `alt` is the label, or
    // else the tooltip without its tags.
    const { imageData, tooltip } = this.config;
    return this.renderOuterHTML(
      html`<div class="kzr-input-container kzr-image-control-container">
        <img
          class=${classNames("control-image kzr-has-tooltip", !imageData && "control-image-unassigned")}
          src=${imageData || nothing}
          alt=${imageData ? this.getAriaLabel() || stripAllTags(tooltip) : ""}
        />
      </div>`,
    );
  }
}
