/*
 * Shows the chosen color as a swatch and offers the palette in a popup grid. `render` and
 * `buildOptions` both look the value up in the palette by its exact text, one for the name of the
 * shown swatch and the other for the selected option. A choice reaches `selectionChanged` as an
 * index and is committed as the palette's own text. The options form one flat list, so rows and
 * columns exist only in `navigateUpOrDown`, which works them out from the popup's width.
 */
import { html } from "lit-html";
import { classNames } from "#base/class-names";
import { readText } from "#base/json";
import { inlineKey } from "#base/keys";
import { type ConfigOf, cssLength, inputDefaults } from "../core/index.ts";
import popup from "./color-popup.css?inline";
import base from "./color-select.css?inline";
import { palette } from "./colors.ts";
import { PickerDropdown } from "./picker-dropdown.ts";

/** Pixels of the popup's width that hold no swatch, and those of one swatch with its gaps. */
const popupInset = 18;
const swatchPitch = 28;

/** The values that a plain fill can't show. */
const specialClasses = new Map([
  ["", "kzr-color-empty"],
  ["transparent", "kzr-color-transparent"],
  ["#ffffff", "kzr-color-white"],
]);

const defaults = () => ({ ...inputDefaults(), top: "" });

/** A drop-down whose popup is a grid of fixed colors. */
export class ColorSelect extends PickerDropdown<ConfigOf<typeof defaults>> {
  static override styles = [{ base: popup }, { base }];
  static override defaults = defaults;

  readonly colors = palette;

  protected override readonly popupClass = "kzr-color-select-container";

  get color(): string {
    return readText(this.value);
  }

  protected get rowCount(): number {
    return this.colors.length;
  }

  override getTooltipText(element: Element): string {
    return element.getAttribute("data-tooltip-text") ?? super.getTooltipText(element);
  }

  protected selectionChanged(index: number): void {
    this.removeTooltip();
    this.closePopup();
    // An index outside the palette commits undefined, whereas the entry "None" commits an empty
    // text.
    void this.commit(this.colors[index]?.value);
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    // With no active option there is no cell to move from, so the parent class decides whether the
    // key opens or closes the popup.
    if (this.activeIndex < 0) return super.handleKey(event);
    const key = inlineKey(event);
    if (key === "ArrowRight") this.navigateDownList();
    else if (key === "ArrowLeft") this.navigateUpList();
    else if (key === "ArrowDown") this.navigateUpOrDown(1);
    else if (key === "ArrowUp") this.navigateUpOrDown(-1);
    else return super.handleKey(event);
    return true;
  }

  /** Moves by a row, and wraps within the column. */
  protected navigateUpOrDown(direction: 1 | -1): void {
    const width = this.popupContainer?.offsetWidth ?? 0;
    // A width of 186 gives (186 - 18) / 28 = 6 columns. The lower limit of 1 keeps the divisions
    // below valid when the popup has no width.
    const columns = Math.max(1, Math.floor((width - popupInset) / swatchPitch));
    const column = this.activeIndex % columns;
    // Counts only the rows that reach this column, since the last row may be short. With 25
    // swatches in 6 columns, column 4 has ceil(21 / 6) = 4 rows, so Up from index 22 leads to row
    // 2, which is index 16. Adding `rows` below keeps the remainder from being negative.
    const rows = Math.ceil((this.rowCount - column) / columns);
    const row = (Math.floor(this.activeIndex / columns) + direction + rows) % rows;
    this.focusRow(row * columns + column);
  }

  protected override render(): unknown {
    const { id, color } = this;
    const { openButtonAriaLabel } = this.strings("color-select");
    const shown = html`<div
        class=${classNames("kzr-color-picker kzr-color-picker-highlight", specialClasses.get(color))}
        role="img"
        aria-label=${this.colors.find(({ value }) => value === color)?.label ?? color}
      ></div>
      ${this.renderOpenButton(openButtonAriaLabel)}`;
    // The value enters the style text only if the browser accepts it as a color, so an empty text
    // or one with further declarations sets nothing.
    return this.renderDropdown(html`${this.renderShownValue(shown, {
      className: "kzr-color-select-input",
      controls: `${id}_popup_container`,
      popupRole: "grid",
      style: CSS.supports("color", color) ? `--selected-color: ${color}` : "",
    })}
      <div class=${this.popupClasses} id="${id}_popup_container" role="listbox" aria-label=${this.getAriaLabel() || openButtonAriaLabel} data-use-auto-width>
        ${this.buildOptions()}
      </div>`);
  }

  protected override updated(): void {
    super.updated();
    if (this.config.top) this.style.marginTop = cssLength(this.config.top);
  }

  protected buildOptions(): unknown {
    const { chooseColor } = this.strings("color-select");
    return this.colors.map(({ value, label }, index) => {
      const isCurrent = value === this.color;
      return html`<div
        class=${classNames("kzr-color-picker", isCurrent && "kzr-color-picker-highlight", specialClasses.get(value), "kzr-has-tooltip")}
        .style="--picker-color: ${value}"
        tabindex=${isCurrent ? 0 : -1}
        role="option"
        aria-selected=${isCurrent}
        aria-label=${chooseColor.replace("{color}", label)}
        data-tooltip-text=${label}
        data-index=${index}
      ></div>`;
    });
  }
}
