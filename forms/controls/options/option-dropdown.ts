import { html, nothing, type TemplateResult } from "lit-html";
import { live } from "lit-html/directives/live.js";
import { classNames } from "#base/class-names";
import type { Option, ValueAnswer } from "#forms/protocol";
import { type ControlStyles, isTextEdit } from "../core/index.ts";
import { DropdownBase, doesKeySupportOpeningPopup } from "./dropdown-base.ts";
import base from "./option-dropdown.css?inline";
import { matchOptions, type OptionConfig, OptionSource, optionDefaults } from "./option-source.ts";
import { RowWindow } from "./row-window.ts";

/** What the markup of one kind of drop-down has of its own. */
export interface DropdownMarkup {
  stringGroup: "select-box" | "type-ahead" | "multi-select" | "user-control";
  inputClass: string;
  inputPart?: string;
  wrapperClass?: string;
  rowClass?: string;
  isMultiple?: boolean;
  ignoresAutoComplete?: boolean;
}

/**
 * A drop-down of the property's options, which typing narrows. It opens at once with the options that it has, and
 * shows fresh ones when they arrive.
 */
export abstract class OptionDropdown<
  Config extends OptionConfig = OptionConfig,
> extends DropdownBase<Config> {
  static override styles: readonly ControlStyles[] = [{ base }];
  static override defaults: () => object = optionDefaults;

  options: Option[] = [];

  protected override readonly staysInFrame = true;
  protected abstract readonly markup: DropdownMarkup;
  /** The options that the open list shows. */
  protected rows: Option[] = [];
  /** What the user has typed; the input shows it in place of `displayText`. */
  protected draft: string | undefined;
  protected readonly source: OptionSource = new OptionSource(this, (options) =>
    this.getOptionsComplete(options),
  );

  readonly #window = new RowWindow();

  /** The current value as the input shows it. */
  protected abstract get displayText(): string;
  protected abstract isOptionSelected(option: Option): boolean;
  protected abstract renderOptions(option: Option, index: number): unknown;

  override get input(): HTMLInputElement | undefined {
    return super.input as HTMLInputElement | undefined;
  }

  get isDictionary(): boolean {
    return this.source.isDictionary;
  }

  /** Whether the source holds more than it lists, so that typed text is sent to it. */
  protected get isSearchable(): boolean {
    return this.isDictionary;
  }

  /** Whether typed text can be a value. It then edits the display text, and stays when the list closes. */
  protected get takesFreeText(): boolean {
    return false;
  }

  protected get rowCount(): number {
    return this.rows.length;
  }

  protected get placeholderText(): string {
    return this.placeholder;
  }

  /** The id of the element with the virtual focus. */
  protected get activeDescendant(): string | undefined {
    return this.hasVirtualFocus && this.activeIndex >= 0
      ? `${this.config.id}_${this.activeIndex}`
      : undefined;
  }

  get #listbox(): HTMLElement | null {
    return this.shadowRoot.getElementById(`${this.config.id}_listbox`);
  }

  /** The empty text for an option whose text is blank. */
  getOptionText(option: Option): string {
    return option.text.trim();
  }

  /** What typed text is looked for in. */
  protected getSearchTexts(option: Option): string[] {
    return [this.getOptionText(option)];
  }

  protected getOptionValue(option: Option): unknown {
    return option.value;
  }

  override async getInitialData(isRebind: boolean): Promise<void> {
    if (!isRebind) this.showLoadingIndicator();
    await super.getInitialData(isRebind);
    if (!this.config.propertyPath) await this.source.getOptionsForDropdown();
    if (this.isLoading && !this.source.isPending) this.hideLoadingIndicator();
  }

  protected override async valueLoaded(_answer: ValueAnswer, isRebind: boolean): Promise<void> {
    this.undoHideBeforeRendering();
    await this.source.getOptionsForDropdown(isRebind, (this.isSearchable && this.draft) || undefined);
  }

  /** New options have arrived. */
  protected getOptionsComplete(options: Option[]): void {
    this.options = options;
    this.isLoading = false;
    this.optionsChanged();
  }

  protected filterOptions(): Option[] {
    return matchOptions(this, this.options, this.draft ?? "", (option) => this.getSearchTexts(option));
  }

  protected buildOptions(): Option[] {
    return this.filterOptions();
  }

  /** Rebuilds the list. The focus stays with its option, or returns to the input if that is gone. */
  protected optionsChanged(): void {
    const { activeIndex } = this;
    const active = this.rows[activeIndex];
    const isActive = (option?: Option) =>
      option && active && this.getOptionValue(option) === this.getOptionValue(active);
    this.rows = this.buildOptions();
    const index = !active || isActive(this.rows[activeIndex]) ? activeIndex : this.rows.findIndex(isActive);
    if (active && index < 0) this.focus();
    this.activeIndex = index;
    this.update();
    if (!this.isPopupOpen) return;
    if (index !== activeIndex) this.focusRow(index);
    this.#followScrolling();
    this.updatePopupPosition();
  }

  protected override openPopup(): void {
    if (this.isPopupOpen || !this.isEditable) return;
    this.rows = this.buildOptions();
    this.qz5SingletonSendMessageHelper?.unchosenTexts.delete(this.id);
    super.openPopup();
    this.#scrollToTop();
    // A search for the typed text is under way, or has been answered.
    if (!(this.isSearchable && (this.draft || this.source.isPending)))
      void this.source.getOptionsForDropdown();
  }

  protected override closePopup(): void {
    if (!this.takesFreeText) this.draft = undefined;
    this.source.cancelSearch();
    super.closePopup();
  }

  protected override closeDrop(): void {
    if (this.isPopupOpen) this.leaveUnchosen(this.draft);
    super.closeDrop();
  }

  /** The form says which texts it leaves out. */
  protected leaveUnchosen(text = ""): void {
    const typed = this.config.propertyPath && text.trim();
    if (typed) this.qz5SingletonSendMessageHelper?.unchosenTexts.set(this.id, typed);
  }

  protected override focusRow(index: number): void {
    super.focusRow(index);
    this.#followScrolling();
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    const isOnRow = !this.hasVirtualFocus && this.activeIndex >= 0;
    // Typing on a row goes on in the input.
    if (isOnRow && event.key !== " " && doesKeySupportOpeningPopup(event)) this.focus();
    return super.handleKey(event);
  }

  /** The first edit replaces the display text. */
  protected beforeInput(event: InputEvent): void {
    if (this.draft !== undefined || !this.isEditable || !isTextEdit(event)) return;
    // The browser's undo would bring back the text of a finished search.
    if (event.inputType.startsWith("history")) event.preventDefault();
    if (event.defaultPrevented || this.takesFreeText) return;
    this.draft = "";
    this.update();
    // Deleting in the emptied input causes no input event.
    if (event.inputType.startsWith("delete")) this.textTyped("");
  }

  protected textTyped(text: string): void {
    this.draft = text;
    this.activeIndex = -1;
    if (this.isSearchable) this.source.search(text);
    if (this.isPopupOpen) {
      this.#scrollToTop();
      this.optionsChanged();
    } else {
      this.openPopup();
    }
  }

  protected override itemChanged(): void {
    this.draft = undefined;
    super.itemChanged();
  }

  protected override detached(): void {
    this.source.cancelSearch();
    super.detached();
  }

  protected override render(): unknown {
    const { stringGroup, wrapperClass } = this.markup;
    const button = this.renderOpenButton(this.strings(stringGroup).openButtonAriaLabel);
    return this.renderDropdown(html`${this.renderInput()}${button}${this.renderPopup()}`, wrapperClass);
  }

  protected renderInput(): TemplateResult {
    const { config, id, markup } = this;
    const autoComplete = markup.ignoresAutoComplete ? "" : config.autoComplete;
    return html`<input
      class="${markup.inputClass} kzr-has-tooltip"
      part=${markup.inputPart ?? nothing}
      id="${id}_input"
      role="combobox"
      size="1"
      .style=${config.textStyle}
      placeholder=${this.placeholderText || nothing}
      autocomplete=${autoComplete || "off"}
      inputmode=${markup.stringGroup === "select-box" ? "none" : nothing}
      aria-autocomplete=${autoComplete ? "list" : "none"}
      aria-label=${this.getAriaLabel() || nothing}
      aria-expanded=${this.isPopupOpen}
      aria-controls="${config.id}_listbox"
      aria-activedescendant=${this.activeDescendant ?? nothing}
      aria-required=${config.required}
      aria-invalid=${this.hasErrors()}
      aria-errormessage="${id}_Error"
      aria-describedby=${this.descriptionIds}
      ?readonly=${this.isReadOnly}
      ?disabled=${this.isDisabled}
      .value=${live(this.draft ?? this.displayText)}
      @beforeinput=${this.beforeInput}
      @input=${() => this.textTyped(this.input?.value ?? "")}
    />`;
  }

  /** A popup that holds more than options puts the list box inside, since that may hold nothing else. */
  protected renderPopup(): TemplateResult {
    return this.renderListbox(this.popupClasses);
  }

  protected renderListbox(classes: unknown): TemplateResult {
    const { config } = this;
    const renderRows = () =>
      this.#window.render(this.rowCount, this.activeIndex, (at) => this.#renderRow(at));
    return html`<div
      class=${classes}
      id="${config.id}_listbox"
      role="listbox"
      tabindex="-1"
      .style=${config.textStyle}
      aria-label=${this.getAriaLabel() || this.strings(this.markup.stringGroup).openButtonAriaLabel}
      aria-required=${config.required}
      aria-multiselectable=${this.markup.isMultiple ?? nothing}
      aria-activedescendant=${(this.activeIndex >= 0 && this.activeDescendant) || nothing}
      @scroll=${this.#followScrolling}
    >${this.isPopupOpen ? html`${renderRows()}${this.renderHint()}` : nothing}</div>`;
  }

  /** What follows the rows. */
  protected renderHint(): unknown {
    return nothing;
  }

  protected getRowClass(option: Option): string | undefined {
    return option.class;
  }

  /** A row's content doesn't read as the option's text. */
  protected get needsOptionLabel(): boolean {
    return Boolean(this.markup.isMultiple);
  }

  #renderRow(index: number): unknown {
    const { hasVirtualFocus } = this;
    const option = this.rows[index] as Option;
    const focusClass = hasVirtualFocus && index === this.activeIndex && "kzr-select-option-focus";
    return html`<div
      class=${classNames("kzr-select-option", this.markup.rowClass, this.getRowClass(option), focusClass)}
      role="option"
      id=${hasVirtualFocus ? `${this.config.id}_${index}` : nothing}
      tabindex=${hasVirtualFocus ? nothing : 0}
      data-index=${index}
      data-option-value=${String(this.getOptionValue(option))}
      data-tooltip-text=${typeof option.tooltip === "string" ? option.tooltip : nothing}
      aria-label=${this.needsOptionLabel ? this.getOptionText(option) || nothing : nothing}
      aria-selected=${this.isOptionSelected(option)}
      aria-posinset=${index + 1}
      aria-setsize=${this.rowCount}
    >${this.renderOptions(option, index)}</div>`;
  }

  #scrollToTop(): void {
    this.#listbox?.scrollTo(0, 0);
    this.#followScrolling();
  }

  #followScrolling(): void {
    const list = this.#listbox;
    if (!list || !this.isPopupOpen || !this.#window.measure(list)) return;
    const focusedRow = this.hasVirtualFocus ? undefined : this.getRow(this.activeIndex);
    this.update();
    // A row that was moved has lost the focus.
    focusedRow?.focus({ preventScroll: true });
  }
}
