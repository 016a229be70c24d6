/*
 * Supplies what drop-downs with a drawn value have in common: the combobox element around the
 * picture, and the keys that count while no option is active. A subclass draws its own popup and
 * passes that popup's id to `renderShownValue`, which links the two for assistive technology.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import type { InputConfig } from "../core/index.ts";
import { DropdownBase, doesKeySupportOpeningPopup } from "../options/index.ts";

interface ShownValue {
  className: string;
  /** The id of the popup. */
  controls: string;
  popupRole: "grid" | "listbox";
  /**
   * Becomes the element's inline style as it stands, so the caller must check any value that it
   * puts in.
   */
  style?: string;
}

/** A drop-down with a fixed set of rows, whose value shows as a picture instead of a text. */
export abstract class PickerDropdown<Config extends InputConfig = InputConfig> extends DropdownBase<Config> {
  protected override handleKey(event: KeyboardEvent): boolean {
    if (this.activeIndex >= 0) return super.handleKey(event);
    // Up is tested before the opening keys, so it can't open the popup. An opening key goes
    // straight on to move into the list.
    if (event.key === "ArrowUp") this.closePopup();
    else if (!this.isPopupOpen && doesKeySupportOpeningPopup(event)) this.navigateDownList();
    else return super.handleKey(event);
    return true;
  }

  protected renderShownValue(
    content: unknown,
    { className, controls, popupRole, style }: ShownValue,
  ): TemplateResult {
    const { id, showsLabel } = this;
    return html`<div
      class="kzr-select kzr-has-tooltip ${className}"
      id="${id}_input"
      .style=${style}
      tabindex=${this.isDisabled ? nothing : 0}
      role="combobox"
      aria-haspopup=${popupRole}
      aria-autocomplete="none"
      aria-expanded=${this.isPopupOpen}
      aria-controls=${controls}
      aria-labelledby=${showsLabel ? `${id}_label` : nothing}
      aria-label=${showsLabel ? nothing : this.getAriaLabel()}
      aria-required=${this.config.required}
      aria-readonly=${this.isReadOnly}
      aria-disabled=${this.isDisabled}
      aria-invalid=${this.hasErrors()}
      aria-errormessage="${id}_Error"
      aria-describedby=${this.descriptionIds}
    >${content}</div>`;
  }
}
