import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { generateTransactionId } from "#base/id";
import { readRecord } from "#base/json";
import { joinPath, type RuntimeCommand } from "#forms/protocol";
import base from "./border-line-picker.css?inline";
import { PickerDropdown } from "./picker-dropdown.ts";
import { rebindsMember } from "./record-pickers.ts";

/** The flag of each side in a border record, in the order in which they are sent, and its edge of the preview. */
const sides = [
  { option: "top", flag: "onTop", edge: "border-top" },
  { option: "left", flag: "onLeft", edge: "border-inline-start" },
  { option: "right", flag: "onRight", edge: "border-inline-end" },
  { option: "bottom", flag: "onBottom", edge: "border-bottom" },
] as const;

const flagNames = sides.map(({ flag }) => flag);
const options = ["all", "none", "top", "bottom", "left", "right"] as const;

type BorderOption = (typeof options)[number];

/** Chooses the sides of a border record that are drawn. */
export class BorderLinePicker extends PickerDropdown {
  static override styles = [{ base }];

  protected readonly rowCount = options.length;

  /** Settles when all choices so far are sent; nothing while none is under way. */
  #sending: Promise<void> | undefined;

  get #sidesOn() {
    const border = readRecord(this.value);
    return sides.filter(({ flag }) => border[flag] === true);
  }

  /** Four equal flags show as "all" or "none" alone. */
  get #selectedOptions(): BorderOption[] {
    const border = readRecord(this.value);
    if (flagNames.every((flag) => border[flag] === true)) return ["all"];
    if (flagNames.every((flag) => border[flag] === false)) return ["none"];
    return this.#sidesOn.map(({ option }) => option);
  }

  override async processMultiplePropertyPaths(command: RuntimeCommand): Promise<void> {
    // While a choice is being sent, the stored record holds only a part of it.
    if (!this.#sending && rebindsMember(command, this, flagNames)) await this.getInitialData(true);
  }

  /** Sends one change for each flag, as one undo step, after those of earlier choices. */
  async updateBorder(flags: Record<string, boolean>): Promise<void> {
    if (!this.isEditable) return;
    this.discardPendingLoads();
    this.value = { ...readRecord(this.value), ...flags };
    this.hideError();
    this.update();
    const sending = this.#send(flags, this.#sending);
    this.#sending = sending;
    await sending;
    if (this.#sending !== sending) return;
    this.#sending = undefined;
    await this.getInitialData(true);
  }

  protected selectionChanged(index: number): void {
    const clicked = options[index];
    const selected = this.#selectedOptions;
    const isOn = (side: BorderOption) => {
      if (clicked === "all") return !selected.includes("all");
      return clicked !== "none" && selected.includes(side) !== (side === clicked);
    };
    this.closePopup();
    void this.updateBorder(Object.fromEntries(sides.map(({ option, flag }) => [flag, isOn(option)])));
  }

  protected override render(): unknown {
    const { id } = this;
    const strings = this.strings("border-line-picker");
    const selected = this.#selectedOptions;
    const edges = this.#sidesOn.map(({ edge }) => `${edge}: 1px solid var(--kzr-input-entry-color);`);
    const text = selected.map((option) => strings[option]).join(", ");
    const rows = options.map((option, index) => {
      const isSelected = selected.includes(option);
      const icon = option === "all" || option === "none" ? option : `${option}-container`;
      return html`<div
        class=${classNames("kzr-select-option", isSelected && "kzr-select-option-selected")}
        tabindex="-1"
        role="option"
        aria-selected=${isSelected}
        data-option=${option}
        data-index=${index}
      ><span class="kzr-border-icon kzr-border-${icon}"></span><span class="kzr-border-picker-${option}-text">${strings[option]}</span></div>`;
    });
    return this.renderDropdown(html`<div class="kzr-border-picker-visualisation" .style=${edges.join("")}></div>
      ${this.renderShownValue(text, { className: "", controls: `${id}_listbox`, popupRole: "listbox" })}
      ${this.renderOpenButton(strings.openButtonAriaLabel)}
      <div class=${this.popupClasses} id="${id}_listbox" role="listbox" aria-multiselectable="true" aria-label=${strings.openButtonAriaLabel} data-use-auto-width>
        <div role="none" .style=${this.config.textStyle}>${rows}</div>
      </div>`);
  }

  async #send(flags: Record<string, boolean>, earlier: Promise<void> | undefined): Promise<void> {
    const { itemId, config } = this;
    const transactionId = generateTransactionId();
    await earlier;
    for (const [flag, value] of Object.entries(flags)) {
      // The rest of a choice must not reach an item that the control has turned to meanwhile.
      if (!config.propertyPath || this.itemId !== itemId) return;
      const propertyPath = joinPath(config.propertyPath, flag);
      await this.sendMessage({ event: "change", propertyPath, value }, transactionId);
    }
  }
}
