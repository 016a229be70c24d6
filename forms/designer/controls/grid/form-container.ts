import { html } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { declaration } from "#forms/controls";
import { DesignTimeContainer } from "../base/design-time-container.ts";
import canvas from "./canvas.css?inline";
import base from "./form-container.css?inline";

/** A pane: the form itself, or the content of a section, tab or other container. It holds one grid. */
export class FormContainer extends DesignTimeContainer {
  static override styles = [...DesignTimeContainer.styles, { base }];

  protected readonly areaClass: string = "kzrd-pane kzrd-cannot-initiate-move";

  protected override render(): unknown {
    const children = repeat(
      this.getChildControls(),
      ({ id }) => id,
      (child) => this.renderControl(child),
    );
    const background = declaration("background-color", this.config.runtime.backgroundColor);
    return html`<div class=${this.areaClass} .style=${background}>${children}</div>`;
  }
}

/** The root of the design. Its one child is the form's pane. */
export class DesignerCanvas extends FormContainer {
  static override styles = [...FormContainer.styles, { base: canvas }];

  protected override readonly areaClass = "kzrd-canvas kzrd-pane kzrd-cannot-initiate-move";
}
