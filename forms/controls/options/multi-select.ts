/*
 * Lets the user choose several options in a filterable drop-down, sums them up in the input and
 * sends each new selection to the form. `selectedValues` holds the selection; `#selected` is a set
 * made from it in `setInputValue`, so a changed list shows only after that call. What the user
 * chooses goes through `#select`, which rewrites the list, ends the filtering, redraws and
 * commits. Values from the form come in through `valueLoaded` and options through
 * `getOptionsComplete`, and both finish with `setInputValue`.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import type { Option, ValueAnswer } from "#forms/protocol";
import type { ConfigOf } from "../core/index.ts";
import checkRows from "./check-rows.css?inline";
import { CheckRows, CLEAR_ALL_VALUE, readSelection, SELECT_ALL_VALUE, toggleValue } from "./check-rows.ts";
import type { ChipMenu } from "./chip-menu.ts";
import { fitTextToWidth, getFont, overflowSuffix } from "./fit-text.ts";
import base from "./multi-select.css?inline";
import { type DropdownMarkup, OptionDropdown } from "./option-dropdown.ts";
import { optionDefaults } from "./option-source.ts";

const multiSelectDefaults = () => ({ ...optionDefaults(), showConciseView: false, sort: "" });

const chipMenuDefinition = { type: "chip-menu" };
/** Pixels of the input that its padding and the open button take. */
const inputInset = 40;
/**
 * The limit is inclusive: 15 characters pass and 16 don't. The error text gets the number in place
 * of "{0}".
 */
const maxExtensionLength = 15;

/** Several of the property's options. The input sums them up; the popup has chips and a check box for each. */
export class MultiSelect extends OptionDropdown<ConfigOf<typeof multiSelectDefaults>> {
  static override styles = [...OptionDropdown.styles, { base: checkRows }, { base }];
  static override defaults: () => object = multiSelectDefaults;

  readonly SELECT_ALL_VALUE = SELECT_ALL_VALUE;
  readonly CLEAR_ALL_VALUE = CLEAR_ALL_VALUE;
  /** Changed in place, so that a host can bind a list of its own. */
  selectedValues: unknown[] = [];
  /** Lets the user add file types that aren't among the options. */
  fileExtensionSlideOut = false;

  protected readonly markup: DropdownMarkup = {
    stringGroup: "multi-select",
    inputClass: "kzr-multiselect",
    wrapperClass: "kzr-select-container kzr-multi-select-container",
    rowClass: "kzr-multi-select-option",
    isMultiple: true,
    ignoresAutoComplete: true,
  };
  /**
   * Rebuilt by `setInputValue`. The input shows it only while there is no `draft`.
   */
  protected displayText = "";

  readonly #checkRows = new CheckRows(this);
  /**
   * Another width fits another number of labels, so the summary is worked out again.
   */
  readonly #resizeObserver = new ResizeObserver(() => this.setInputValue());
  /**
   * Kept apart from `options`, which each load replaces; `getOptionsComplete` puts them back.
   */
  readonly #optionsAddedAfterRender: Option[] = [];
  #optionsByValue = new Map<unknown, Option>();
  #selected = new Set<unknown>();

  get chipMenu(): ChipMenu | undefined {
    return this.find("qz5mc-chip-menu");
  }

  /** By value: selected options keep their labels when the list no longer holds them. */
  get selectedOptionsCache(): Map<unknown, Option> {
    return this.source.chosen;
  }

  /** Whether the selection is exactly the options. The result of a search isn't all of them. */
  get isAllSelected(): boolean {
    // The count alone isn't enough: with options a and b, the selection a and x has the right
    // length but ticks only one option. Nor is the state alone: a, b and x tick both options, and
    // the x must still be named.
    const isWhole = !this.source.searchText && this.selectedValues.length === this.options.length;
    return isWhole && this.#selectAllState === true;
  }

  get #selectAllState(): boolean | "mixed" {
    const count = this.options.filter(({ value }) => this.isSelected(value)).length;
    // Of 5 options, none chosen gives false, 2 give "mixed" and 5 give true. An empty list gives
    // false.
    return count > 0 && (count === this.options.length || "mixed");
  }

  get #labels(): string[] {
    return this.selectedValues.map((value) => this.findOptionLabel(value));
  }

  isSelected(value: unknown): boolean {
    return this.#selected.has(value);
  }

  findOptionLabel(value: unknown): string {
    // The current list comes first, so a fresh label wins over the one remembered from an earlier
    // load. A value that neither knows gets the text for an invalid selection.
    const option = this.#optionsByValue.get(value) ?? this.selectedOptionsCache.get(value);
    return option ? this.getOptionText(option) : this.strings("allControls").invalidSelection;
  }

  removeChipValue(value: unknown): void {
    this.#select(this.selectedValues.filter((other) => other !== value));
  }

  clearAll(): void {
    this.#select([]);
  }

  /** Shows `selectedValues` in the input, the rows and the chips. */
  setInputValue(): void {
    const { input } = this;
    // While options load, valid values could still lack their labels. `getOptionsComplete` ends
    // the loading and calls this again.
    if (!input || this.isLoading) return;
    // Has to come before `isAllSelected`, which counts by this set.
    this.#selected = new Set(this.selectedValues);
    const labels = this.isAllSelected ? [this.strings("multi-select").allSelected] : this.#labels;
    const { visibleText, overflowCount } = fitTextToWidth(
      labels,
      input.clientWidth - inputInset,
      getFont(input),
    );
    this.displayText = visibleText + overflowSuffix(overflowCount);
    this.update();
    if (!this.isPopupOpen) return;
    // The chips are brought up to date before the popup is placed, because they can change its
    // height.
    this.chipMenu?.updateChipRow();
    this.updatePopupPosition();
  }

  override getTooltipText(): string {
    // The open popup already shows the choices as chips. When it is closed, the full list of
    // labels makes up for those that the summary cuts off, unless a tooltip is configured.
    return this.isPopupOpen ? "" : this.config.tooltip || this.#labels.join(", ");
  }

  override connectedCallback(): void {
    super.connectedCallback();
    this.#resizeObserver.observe(this);
  }

  override changeLocale(): void {
    // The summary is stored text, so words such as the one for "all selected" change language only
    // when it is built again.
    this.setInputValue();
  }

  protected override detached(): void {
    this.#resizeObserver.disconnect();
    super.detached();
  }

  protected override async valueLoaded(answer: ValueAnswer, isRebind: boolean): Promise<void> {
    // The selection goes in before the options load, since `getOptionsComplete` remembers the
    // options of the values that are selected at that time.
    this.#replaceSelection(readSelection(this.value));
    await super.valueLoaded(answer, isRebind);
    this.setInputValue();
  }

  protected override getOptionsComplete(listed: Option[]): void {
    // A type that the user added and that the list now holds itself must not appear twice.
    const added = this.#optionsAddedAfterRender.filter(({ value }) => !hasValue(listed, value));
    const options = [...listed, ...added];
    // The map has to be renewed before the selected options are cached from it.
    this.#optionsByValue = new Map(options.map((option) => [option.value, option]));
    this.cacheSelectedOptions();
    super.getOptionsComplete(options);
    this.setInputValue();
  }

  protected cacheSelectedOptions(): void {
    const cache = this.selectedOptionsCache;
    for (const value of this.selectedValues) {
      const option = this.#optionsByValue.get(value);
      // A value that isn't listed keeps the option cached earlier, so its chip doesn't lose its
      // label.
      if (option) cache.set(value, option);
    }
  }

  protected override buildOptions(): Option[] {
    const shown = this.filterOptions();
    const selectAll = { value: SELECT_ALL_VALUE, text: this.strings("multi-select").selectAll };
    // Select all is an extra first row, so 2 matches make 3 rows. Without a match there are no
    // rows at all, and the add row then shows its message.
    return shown.length > 0 ? [{ ...selectAll, class: "kzr-multi-select-select-all" }, ...shown] : [];
  }

  protected isOptionSelected({ value }: Option): boolean {
    // A half-ticked Select all doesn't count as selected; its check box shows the "mixed" state
    // instead.
    return value === SELECT_ALL_VALUE ? this.#selectAllState === true : this.isSelected(value);
  }

  /** The chips add to the popup's height, so they are drawn before it is placed. */
  protected override openDropPopup(popup: HTMLElement, anchor?: HTMLElement, alignRight?: boolean): void {
    // Set ahead of the base class, because `setInputValue` skips the chips and the list draws no
    // rows while the popup counts as closed. The empty height lets go of one that was held for a
    // finger.
    this.isPopupOpen = true;
    this.#setChipMenuHeight("");
    this.setInputValue();
    super.openDropPopup(popup, anchor, alignRight);
  }

  protected override closePopup(): void {
    // Checked before closing, which drops the draft that the error is derived from.
    if (this.#extensionError) this.hideError();
    super.closePopup();
  }

  /** Choosing ends the filtering, since the input goes back to the summary. */
  protected selectionChanged(index: number): void {
    const option = this.rows[index];
    if (!option) return;
    // Once the filter is gone the option may stand at another index. `optionsChanged` finds it
    // again by value, but only if it is the active row.
    this.focusRow(index);
    if (option.value !== SELECT_ALL_VALUE) this.#select(toggleValue(this.selectedValues, option.value));
    else this.#toggleAll();
  }

  /** A dictionary's page and the result of a search lack other choices, which stay as they are. */
  #toggleAll(): void {
    const listed = this.options.map(({ value }) => value);
    const isPart = this.isDictionary || this.source.searchText !== "";
    // With 5 chosen and a search that lists 3 and 30 to 39, the result is 5, 3, 30 to 39. If the
    // listed ones were all ticked already, just 5 would stay. For a complete list nothing is kept,
    // so unknown values go too.
    const kept = isPart ? this.selectedValues.filter((value) => !hasValue(this.options, value)) : [];
    this.#select(this.#selectAllState === true ? kept : [...kept, ...listed]);
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    const { key } = event;
    if (this.activeIndex >= 0 || key === "Escape" || key === "ArrowDown") return super.handleKey(event);
    // Tab leads from the input through the chips to the rows.
    if (event.target !== this.input) return false;
    if (key === "ArrowUp") this.closePopup();
    else if (key === "Enter" && this.#canAddExtension) this.addFileExtension();
    else return false;
    return true;
  }

  protected override textTyped(text: string): void {
    // Stores the draft that the check below reads, so it has to run first.
    super.textTyped(text);
    if (!this.fileExtensionSlideOut) return;
    if (this.#extensionError) this.showError(this.#extensionError);
    else this.hideError();
  }

  protected addFileExtension(): void {
    const text = this.draft ?? "";
    if (!this.#canAddExtension) return;
    // The option is listed before its value is selected, so that `cacheSelectedOptions` finds it
    // and the chip gets a label.
    this.#optionsAddedAfterRender.push({ value: text, text });
    this.getOptionsComplete(this.options);
    this.focus();
    // The value may already be selected without being an option. Filtering it out first keeps it
    // from appearing twice.
    this.#select([...this.selectedValues.filter((value) => value !== text), text]);
  }

  get #extensionError(): string {
    const text = (this.fileExtensionSlideOut && this.draft) || "";
    const { invalidFileExtension, textTooLong } = this.strings("allControls");
    // Letters A to Z, digits, underscores and hyphens pass, so "a.b" fails at the dot. Empty text
    // passes and shows no error; `#canAddExtension` is what refuses it.
    if (!/^[\w-]*$/.test(text)) return invalidFileExtension;
    return text.length > maxExtensionLength ? textTooLong.replaceAll("{0}", `${maxExtensionLength}`) : "";
  }

  get #canAddExtension(): boolean {
    const { draft } = this;
    return this.fileExtensionSlideOut && !!draft && !this.#extensionError && !hasValue(this.options, draft);
  }

  #select(values: unknown[]): void {
    if (!this.isEditable) return;
    // The sort works in place, so the values committed below have the same order as the list. Any
    // other setting keeps the order of choosing.
    this.#replaceSelection(
      this.config.sort === "asc" ? values.sort((a, b) => compareValues(a, b, this.collator)) : values,
    );
    this.cacheSelectedOptions();
    // The draft has to go before the rows are rebuilt, or they would still be filtered by it.
    this.draft = undefined;
    this.source.cancelSearch();
    this.optionsChanged();
    this.setInputValue();
    void this.commit(values);
  }

  /**
   * `values` must be a different array from `selectedValues`: emptying the list first would
   * otherwise lose the whole selection.
   */
  #replaceSelection(values: unknown[]): void {
    this.selectedValues.length = 0;
    for (const value of values) this.selectedValues.push(value);
  }

  protected override renderPopup(): TemplateResult {
    // The chip menu reads its settings from attributes, so the flags are passed as the strings
    // "true" and "false".
    const chipMenu = this.renderControl({
      definition: chipMenuDefinition,
      tag: "qz5mc-chip-menu",
      attributes: {
        "data-hide-concise-chip-menu": String(this.config.showConciseView),
        "data-is-file-extension-picker": String(this.fileExtensionSlideOut),
        "data-is-dictionary": String(this.isDictionary),
        "data-facet-label": this.getAriaLabel(),
      },
    });
    return html`<div
      class=${this.popupClasses}
      part="kzr-multi-select-option-container-css-part"
      ?data-use-auto-width=${this.hasAttribute("data-use-auto-width")}
      @pointerover=${this.#keepRowsInPlace}
      @pointerleave=${this.#keepRowsInPlace}
    >${chipMenu}${this.fileExtensionSlideOut ? this.#renderAddRow() : nothing}${this.renderListbox("kzr-multi-select-options-body")}</div>`;
  }

  /**
   * While somebody chooses, new chips don't push the next row away from the mouse or the finger: they get their room
   * once the mouse leaves the rows. A finger leaves with each tap, so for it they wait until the list opens again.
   */
  #keepRowsInPlace({ type, target, pointerType }: PointerEvent): void {
    if (type === "pointerleave" && pointerType !== "mouse") return;
    // Moving from the rows to the chips also fires pointerover, and there the chip menu gets its
    // natural height back.
    const isOnRows = type === "pointerover" && (target as Element).closest("[role=listbox]") !== null;
    this.#setChipMenuHeight(isOnRows ? `${this.chipMenu?.offsetHeight}px` : "");
  }

  #setChipMenuHeight(height: string): void {
    // Pointerover fires for each element that is crossed, so an unchanged height ends here without
    // placing the popup again.
    if (!this.chipMenu || this.chipMenu.style.blockSize === height) return;
    this.chipMenu.style.blockSize = height;
    if (this.isPopupOpen) this.updatePopupPosition();
  }

  protected renderOptions(option: Option, index: number): unknown {
    // Only Select all can be "mixed"; other rows are either ticked or not.
    const state = option.value === SELECT_ALL_VALUE ? this.#selectAllState : this.isSelected(option.value);
    return this.#checkRows.buildCheckControl(index, option, state);
  }

  protected override renderHint(): unknown {
    if (!this.isDictionary) return nothing;
    const { showing, items, typeToFilter } = this.strings("multi-select");
    // Select all isn't an item: 12 rows are announced as 11. An empty list has no such row, and
    // the lower limit keeps it at 0 instead of -1.
    return [`${showing} ${Math.max(0, this.rowCount - 1)} ${items}`, typeToFilter].map(
      (line) => html`<div class="kzr-multi-select-hint" aria-hidden="true" role="presentation">${line}</div>`,
    );
  }

  /** The popup covers the control's own message, so the row repeats it. */
  #renderAddRow(): TemplateResult {
    const { noMatchingFileTypesFound, addFileType } = this.strings("multi-select");
    const canAdd = this.#canAddExtension;
    return html`<div class="kzr-file-extensions-slide-out-add-container">
      <div class="kzr-error-add-file-extension" ?hidden=${!this.#extensionError}>${this.#extensionError}</div>
      <div class="kzr-multi-select-add-info" ?hidden=${this.rowCount > 0}>${noMatchingFileTypesFound}</div>
      <div class=${classNames("kzr-file-extensions-slide-out-add", !canAdd && "kzr-disabled")}>
        <button type="button" class="kzr-multi-select-add" id="${this.id}_add" ?disabled=${!canAdd} @click=${this.addFileExtension}></button>
        <label class="kzr-multi-select-add-label" for="${this.id}_add">${addFileType} "${this.draft}"</label>
      </div>
    </div>`;
  }
}

/**
 * Compares strictly, so the number 1 and the text "1" are different values, and so are "pdf" and
 * "PDF".
 */
const hasValue = (options: Option[], value: unknown) => options.some((option) => option.value === value);

function compareValues(a: unknown, b: unknown, collator: Intl.Collator): number {
  // Two numbers are compared by size, which puts 9 before 10; as text, 10 could come first. Any
  // other pair is compared as text by the collator.
  return typeof a === "number" && typeof b === "number" ? a - b : collator.compare(String(a), String(b));
}
