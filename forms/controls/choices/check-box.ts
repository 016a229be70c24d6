/*
 * A check box that can take its state from a form property or from the attribute `value`. The
 * attribute is read when the element connects and again whenever it changes, and each reading
 * redraws the button. Clicks and keys go to the handlers of the base class, which commit the
 * opposite of the present boolean value.
 */
import { html, nothing } from "lit-html";
import { ControlElement } from "../core/index.ts";
import { BooleanControl } from "./boolean-control.ts";
import base from "./check-box.css?inline";

/**
 * A boolean property, or a tick box of a list or grid. An owner sets its state by the attribute `value` ("true",
 * "false" or "mixed"), its name by `data-label`, and takes it out of the tab order by `data-tab-index`.
 */
export class CheckBox extends BooleanControl {
  static override styles = [{ base }];
  /**
   * The browser reports changes only of the attributes listed here, so the inherited ones must be
   * repeated beside the three new ones.
   */
  static override readonly observedAttributes = [
    ...ControlElement.observedAttributes,
    "value",
    "data-label",
    "data-tab-index",
  ];

  protected override readonly staysInFrame = true;

  get checkElement(): HTMLElement | undefined {
    return this.input;
  }

  /** Shows the present value. */
  setIconClass(): void {
    this.update();
  }

  /**
   * The inherited label comes first; `data-label` fills in only when that one is empty.
   */
  override getAriaLabel(): string {
    return super.getAriaLabel() || (this.dataset.label ?? "");
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.#takeValueAttribute();
  }

  override async attributeChangedCallback(name: string, oldValue: string | null, newValue: string | null) {
    // A `value` that changes before the element is connected is passed over here, because
    // `connectedCallback` reads it later. Other attributes go to the base class.
    if (name !== "value") await super.attributeChangedCallback(name, oldValue, newValue);
    else if (this.isConnected) this.#takeValueAttribute();
  }

  protected override get showsLabel(): boolean {
    // Without a text there is no label to show, as for a tick box in a list.
    return super.showsLabel && Boolean(this.config.label.text);
  }

  protected override render(): unknown {
    const { id, config } = this;
    return this.renderOuterHTML(
      html`<div class="kzr-check-box-container" part="qz5mc-check-box-container-css-part">
        <button
          type="button"
          role="checkbox"
          class="kzr-check-box kzr-has-tooltip"
          part="qz5mc-check-box-css-part"
          id="${id}_input"
          tabindex=${this.dataset.tabIndex ?? nothing}
          aria-checked=${this.value === "mixed" ? "mixed" : this.getBooleanValue()}
          aria-label=${this.getAriaLabel() || nothing}
          aria-required=${config.required}
          aria-readonly=${this.isReadOnly}
          aria-invalid=${this.hasErrors()}
          aria-errormessage="${id}_Error"
          aria-describedby=${this.descriptionIds}
          ?disabled=${this.isDisabled}
          @click=${this.clicked}
          @keydown=${this.keyDown}
        ></button>
      </div>`,
      "kzr-check-box-control-container",
    );
  }

  #takeValueAttribute(): void {
    const value = this.getAttribute("value");
    // Without the attribute, the value that the control already has stays.
    if (value === null) return;
    // The value is kept as text. "true" counts as true and "false" as false, while "mixed" shows
    // as mixed but also counts as false, so a click on it commits true.
    this.value = value;
    this.update();
  }
}
