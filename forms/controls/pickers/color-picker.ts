import { html, nothing } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { RgbaBase } from "vanilla-colorful/lib/entrypoints/rgba";
import { generateTransactionId } from "#base/id";
import { readText } from "#base/json";
import { getColorIndicator } from "../core/index.ts";
import { DropdownBase } from "../options/index.ts";
import base from "./color-picker.css?inline";
import popup from "./color-popup.css?inline";
import { formatHex, parseHex, type Rgba, toHexText } from "./colors.ts";

/** A color area with sliders for hue and opacity. It has a tag of ours, so that it can't clash with a host page's. */
export class RgbaPicker extends RgbaBase {
  static defaults = () => ({});

  /** The names of the three sliders, by their CSS part. */
  set labels(labels: Record<string, string>) {
    for (const [part, label] of Object.entries(labels)) this.#slider(part)?.setAttribute("aria-label", label);
  }

  override focus(options?: FocusOptions): void {
    this.#slider("saturation")?.focus(options);
  }

  #slider(part: string): HTMLElement | null | undefined {
    return this.shadowRoot?.querySelector<HTMLElement>(`[part="${part}"]`);
  }
}

/** Any color, typed or picked. Typed text is stored as it is, also when it can't be read as a color. */
export class ColorPicker extends DropdownBase {
  static override styles = [{ base: popup }, { base }];

  /** The last color that could be read: as the indicator's fill, and as the graphical picker's channels. */
  hexColor = "";
  rgbaColor: Rgba = { r: 123, g: 255, b: 0, a: 1 };

  protected override readonly popupClass = "kzr-color-select-container";
  protected readonly rowCount = 0;

  /** Typed text that isn't committed yet. No answer of the item manager replaces it. */
  #draft: string | undefined;
  /** Shared by all colors that are picked while the popup is open, so that a drag is undone in one step. */
  #transactionId = "";

  get color(): string {
    return readText(this.value);
  }

  get openButton(): HTMLElement | undefined {
    return this.find(".kzr-select-button");
  }

  get colorPicker(): RgbaPicker | undefined {
    return this.find<RgbaPicker>("qz5mc-rgba-picker");
  }

  convertColor(text: string): void {
    this.hexColor = text === "" ? "" : (toHexText(text) ?? this.hexColor);
    this.rgbaColor = parseHex(this.hexColor) ?? this.rgbaColor;
  }

  async changeState(text: string, transactionId?: string): Promise<void> {
    if (!this.isEditable) return;
    this.#draft = undefined;
    this.convertColor(text);
    this.removeTooltip();
    await this.commit(text, transactionId);
  }

  protected override get typedValue(): unknown {
    return this.#draft;
  }

  protected override valueLoaded(): void {
    this.convertColor(this.color);
  }

  protected override itemChanged(): void {
    this.#draft = undefined;
    this.hexColor = "";
    super.itemChanged();
  }

  /** The popup has no rows. */
  protected selectionChanged(): void {}

  protected override openPopup(): void {
    this.#commitDraft();
    this.#transactionId = generateTransactionId();
    super.openPopup();
  }

  protected override inputClicked({ target }: MouseEvent): void {
    if (target === this.openButton) this.openDrop();
  }

  /** Tab passes the button and the sliders; the popup closes when the focus leaves the control. */
  protected override handleKey(event: KeyboardEvent): boolean {
    const { key, target } = event;
    if (key === "Escape") return super.handleKey(event);
    if (target === this.openButton && (key === "Enter" || key === " ")) this.openDrop();
    else if (target !== this.colorPicker && key === "ArrowDown") this.openPopup();
    else return false;
    if (this.isPopupOpen) this.colorPicker?.focus({ preventScroll: true });
    return true;
  }

  protected override render(): unknown {
    const { id, config } = this;
    const { openButtonAriaLabel } = this.strings("color-select");
    const label = this.getAriaLabel();
    return this.renderDropdown(html`<input
        type="text"
        class="kzr-input kzr-color-picker kzr-color-picker-highlight kzr-has-tooltip"
        id="${id}_input"
        .style=${getColorIndicator(this.hexColor)}
        autocomplete="off"
        spellcheck="false"
        placeholder=${this.placeholder || nothing}
        aria-label=${label || nothing}
        aria-required=${config.required}
        aria-invalid=${this.hasErrors()}
        aria-errormessage="${id}_Error"
        aria-describedby=${this.descriptionIds}
        ?readonly=${this.isReadOnly}
        ?disabled=${this.isDisabled}
        .value=${live(this.#draft ?? this.color)}
        @input=${this.#textTyped}
        @change=${this.#commitDraft}
        @blur=${this.#commitDraft}
      />
      <button
        type="button"
        class="kzr-select-button"
        role="combobox"
        aria-label=${openButtonAriaLabel}
        aria-labelledby=${this.showsLabel ? `${id}_label` : nothing}
        aria-required=${config.required}
        aria-haspopup="dialog"
        aria-autocomplete="none"
        aria-expanded=${this.isPopupOpen}
        aria-controls="${id}_popup_container"
        ?disabled=${!this.isEditable}
      ></button>
      <div class=${this.popupClasses} id="${id}_popup_container" role="dialog" aria-label=${label || openButtonAriaLabel} data-use-auto-width>
        <qz5mc-rgba-picker
          id="${id}_color_picker"
          .labels=${this.strings("color-picker")}
          .color=${this.rgbaColor}
          @color-changed=${this.#colorPicked}
        ></qz5mc-rgba-picker>
      </div>`);
  }

  #textTyped({ target }: Event): void {
    this.#draft = (target as HTMLInputElement).value;
  }

  #commitDraft(): void {
    const text = this.#draft;
    this.#draft = undefined;
    if (text !== undefined && (text !== this.color || this.hasErrors())) void this.changeState(text);
  }

  #colorPicked({ detail }: CustomEvent<{ value: Rgba }>): void {
    void this.changeState(formatHex(detail.value), this.#transactionId);
  }
}
