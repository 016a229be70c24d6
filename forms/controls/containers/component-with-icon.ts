/*
 * Wraps a single control, chosen by the `type` in its own configuration, and shows an image before
 * it if there is an address. The same configuration serves as the inner control's definition, and
 * focus and loading are passed on to that control.
 */
import { html, nothing } from "lit-html";
import { type ConfigOf, ControlElement } from "../core/index.ts";
import base from "./component-with-icon.css?inline";

const defaults = () => ({
  /** The address of the picture. */
  icon: "",
});

/** Puts a picture before a control of any type. */
export class ComponentWithIcon extends ControlElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  get #control(): ControlElement | undefined {
    return this.find("[data-qz5]");
  }

  override focus(options?: FocusOptions): void {
    this.#control?.focus(options);
  }

  override async getInitialData(): Promise<void> {
    // Ends when the inner control has loaded, or at once if there is none.
    await this.#control?.loaded;
  }

  protected override showsErrorsOf(): boolean {
    // Leaves the errors to the inner control, which has the same configuration.
    return false;
  }

  protected override render(): unknown {
    const { config } = this;
    return html`${config.icon ? html`<img class="kzr-control-icon" src=${config.icon} alt="" />` : nothing}
    ${this.renderControl({
      definition: config,
      tag: this.componentMapper.getTagNameForType(config.type),
      bindings: { config: "config" },
      attributes: this.getCellAttributes(),
    })}`;
  }
}
