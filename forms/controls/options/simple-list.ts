/*
 * Shows a property's options as a list of check rows and commits a new list of values when a row
 * is toggled. The option source hands its answer to `getOptionsComplete`, which stores the options
 * and ends the loading state. `#rows` then adds the selected values that aren't listed, and
 * `render` draws the result. One row at a time has tabindex 0; focus and arrow keys move it
 * through `#activate`.
 */
import { html, nothing } from "lit-html";
import type { Option, ValueAnswer } from "#forms/protocol";
import { InputControlElement } from "../core/index.ts";
import checkRows from "./check-rows.css?inline";
import { CheckRows, readSelection, toggleValue } from "./check-rows.ts";
import { type OptionConfig, OptionSource, optionDefaults } from "./option-source.ts";
import classic from "./simple-list.classic.css?inline";
import base from "./simple-list.css?inline";
import yelq from "./simple-list.yelq.css?inline";

/** Several of the property's options, all in view as check boxes. */
export class SimpleList extends InputControlElement<OptionConfig> {
  static override styles = [{ base: checkRows }, { base, yelq, classic }];
  static override defaults: () => object = optionDefaults;

  options: Option[] = [];

  readonly #checkRows = new CheckRows(this);
  readonly #source = new OptionSource(this, (options) => this.getOptionsComplete(options));
  /**
   * Index into `#rows`, not into `options`, so it may point at an invalid selection below the
   * options.
   */
  #activeIndex = 0;

  get selectedValues(): unknown[] {
    return readSelection(this.value);
  }

  /** The one row that the Tab key reaches. */
  override get input(): HTMLElement | undefined {
    // A disabled control draws its rows without a tabindex, so nothing is found then.
    return this.find('.kzr-select-option[tabindex="0"]');
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    if (!isRebind) this.showLoadingIndicator();
    await super.getInitialData(isRebind);
    // Without a property the source answers from the configuration. The options of a property are
    // requested in `valueLoaded`.
    if (!this.config.propertyPath) await this.#source.getOptionsForDropdown();
    // A failed request delivers nothing, so `getOptionsComplete` doesn't end the loading state. A
    // request that is still pending keeps the indicator.
    if (this.isLoading && !this.#source.isPending) this.hideLoadingIndicator();
  }

  protected override async valueLoaded(_answer: ValueAnswer, isRebind: boolean): Promise<void> {
    this.undoHideBeforeRendering();
    await this.#source.getOptionsForDropdown(isRebind);
  }

  protected getOptionsComplete(options: Option[]): void {
    this.options = options;
    // An active row beyond the new options falls back to the first: index 5 with three options
    // becomes 0.
    if (this.#activeIndex >= options.length) this.#activeIndex = 0;
    this.hideLoadingIndicator();
  }

  protected selectionChanged(option: Option): void {
    // While loading, the options and the value may still be replaced, so a toggle is ignored.
    if (this.isLoading) return;
    void this.commit(toggleValue(this.selectedValues, option.value));
    // The row of a value that isn't an option goes with it.
    if (!this.options.includes(option)) this.focus();
  }

  protected keyDown(event: KeyboardEvent, option: Option, index: number): void {
    const count = this.#rows.length;
    // Neighbours may lie one outside the list; adding `count` before the remainder wraps them.
    // With seven rows, ArrowUp on row 0 gives (-1 + 7) % 7 = 6, and ArrowDown on row 6 gives 14 %
    // 7 = 0.
    const next = { ArrowDown: index + 1, ArrowUp: index - 1, Home: 0, End: count - 1 }[event.key];
    if (next !== undefined) {
      // `input` is the row with tabindex 0, so the active row has to change before the focus
      // moves.
      this.#activate((next + count) % count);
      this.focus();
    } else if (event.key === "Enter" || event.key === " ") {
      this.selectionChanged(option);
    } else {
      // Other keys, such as Tab, keep their usual effect.
      return;
    }
    // Otherwise the arrow keys and the space bar would also scroll.
    event.preventDefault();
    event.stopPropagation();
  }

  protected override render(): unknown {
    const selected = new Set(this.selectedValues);
    const options = this.#rows;
    // Removing an invalid selection shortens the list, so the index is limited to the last row. An
    // empty list gives -1, which matches no row.
    const activeIndex = Math.min(this.#activeIndex, options.length - 1);
    const rows = options.map(
      (option, index) => html`<div
        class="kzr-select-option kzr-has-tooltip"
        role="option"
        tabindex=${this.isDisabled ? nothing : index === activeIndex ? 0 : -1}
        data-option-value=${String(option.value)}
        aria-label=${option.text}
        aria-selected=${selected.has(option.value)}
        @focus=${() => this.#activate(index)}
        @click=${() => this.selectionChanged(option)}
        @keydown=${(event: KeyboardEvent) => this.keyDown(event, option, index)}
      >${this.#checkRows.buildCheckControl(index, option, selected.has(option.value))}</div>`,
    );
    return this.renderOuterHTML(html`<div class="kzr-simple-list-container kzr-input-container"><div
      class="kzr-select-option-container"
      id="${this.config.id}_listbox"
      role="listbox"
      aria-multiselectable="true"
      aria-label=${this.getAriaLabel() || nothing}
      aria-required=${this.config.required}
      aria-readonly=${this.isReadOnly}
      aria-disabled=${this.isDisabled}
      aria-invalid=${this.hasErrors()}
      aria-errormessage="${this.id}_Error"
      aria-describedby=${this.descriptionIds}
    >${rows}</div></div>`);
  }

  /** The options, then what is selected but no option any more, so that it can be removed. A dictionary may have more. */
  get #rows(): Option[] {
    const { options } = this;
    // Before the options have arrived, every selected value would look invalid, so none is added
    // to an empty list.
    const isWhole = options.length > 0 && !this.#source.isDictionary;
    // A set compares without conversion: the value 1 doesn't count as listed if the option has
    // "1".
    const listed = new Set(options.map(({ value }) => value));
    const others = isWhole ? this.selectedValues.filter((value) => !listed.has(value)) : [];
    const text = this.strings("allControls").invalidSelection;
    // These rows are new objects on each call, which is how `selectionChanged` tells them from
    // real options.
    return [...options, ...others.map((value) => ({ value, text }))];
  }

  #activate(index: number): void {
    this.#activeIndex = index;
    this.update();
  }
}
