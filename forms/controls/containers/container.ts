/*
 * Draws a frame with an optional header around a group of controls. `render` builds the frame and
 * leaves its inside to `renderBody`, while `classPrefix` names the parts, so a subclass can
 * replace either and keep the rest.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { getTitle, PaneContainer, type PaneContainerConfig } from "./pane-container.ts";

/** A frame with a title around a group of controls. */
export class Container<
  Config extends PaneContainerConfig = PaneContainerConfig,
> extends PaneContainer<Config> {
  /** The start of the class names of frame, header and content. */
  protected readonly classPrefix: string = "kzr-container";

  protected renderBody(): unknown {
    return this.renderForm();
  }

  protected override render(): unknown {
    const { config, classPrefix } = this;
    // An empty title counts like a hidden one: header and label are left out, and the content gets
    // the class ending in "-form-no-title".
    const title = config.title.show ? getTitle(config) : "";
    const header = html`<div class="${classPrefix}-header" .style=${config.headerStyle}>${this.renderTitle("kzr-container-title")}</div>`;
    return html`<div
      class=${classNames(classPrefix, config.noBorder && "kzr-borderless-container")}
      role="group"
      aria-label=${title || nothing}
      .style=${this.frameStyle}
    >
      ${title ? header : nothing}
      <div class="${classPrefix}-form${title ? "" : "-no-title"}">${this.renderBody()}</div>
    </div>`;
  }

  protected override updated(): void {
    // The host element lies outside the rendered template, so its class is set here.
    this.classList.toggle("kzr-no-border", this.config.noBorder === true);
  }
}
