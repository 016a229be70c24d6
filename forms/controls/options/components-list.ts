import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { toLanguageTag } from "#base/intl";
import { inlineKey } from "#base/keys";
import { writeDigits } from "#base/number";
import type { Option } from "#forms/protocol";
import type { ConfigOf } from "../core/index.ts";
import { readStoredDate, toStoredDate } from "../dates/index.ts";
import { ComboBox } from "./combo-box.ts";
import base from "./components-list.css?inline";
import { optionDefaults } from "./option-source.ts";

const componentsListDefaults = () => ({ ...optionDefaults(), allowUserInput: false, defaultComponentId: "" });

const invalidClass = "kzr-invalid-selection";

/** A place above the options that can hold the virtual focus: the typed text, or a filter chip by its index. */
type HeaderFocus = "input" | number;

/** One of a list of typed components, or a typed constant. Chips narrow the list to one type. */
export class ComponentsList extends ComboBox<ConfigOf<typeof componentsListDefaults>> {
  static override styles = [...ComboBox.styles, { base }];
  static override defaults: () => object = componentsListDefaults;

  /** "kzr-" and a component type; empty for all. */
  selectedType = "";

  #headerFocus: HeaderFocus | undefined;
  /** The `selectedType` of each filter chip. */
  #chipTypes: string[] = [];

  get allowUserInput(): boolean {
    return this.config.allowUserInput === true || this.dataset.allowUserInput === "true";
  }

  /** The value that is stored for an empty input; empty for none. */
  get defaultComponentId(): string {
    return this.config.defaultComponentId;
  }

  protected override get takesFreeText(): boolean {
    return this.allowUserInput;
  }

  protected override get isInvalidSelection(): boolean {
    return super.isInvalidSelection || this.option?.class === invalidClass;
  }

  /** A constant shows as it is typed. */
  protected override get displayText(): string {
    const text = super.displayText;
    if (!this.allowUserInput || this.option || this.dataType === "string") return text;
    const date = this.#isDate && readStoredDate(this.value, this.#withTime);
    if (date) return this.dateLocalizationHelper.formatDate(date, this.#withTime);
    return writeDigits(text, {
      useGrouping: false,
      locale: toLanguageTag(this.numberLocalizationHelper.locale),
    });
  }

  protected override get placeholderText(): string {
    return (!this.allowUserInput && this.displayText) || this.placeholder;
  }

  protected override get isListEmpty(): boolean {
    return !this.allowUserInput && this.selectedType === "" && super.isListEmpty;
  }

  protected override get activeDescendant(): string | undefined {
    return this.#headerFocus === undefined ? super.activeDescendant : this.#getHeaderId(this.#headerFocus);
  }

  get #isDate(): boolean {
    return this.dataType === "date" || this.#withTime;
  }

  get #withTime(): boolean {
    return this.dataType === "dateTime";
  }

  findOptionByValue(value: unknown): Option | undefined {
    return this.options.find((option) => option.value === value);
  }

  get #text(): string {
    return this.draft ?? this.displayText;
  }

  /** The input's text, unless it names an option. */
  get #constantText(): string {
    const text = this.draft ?? (this.isInvalidSelection ? "" : this.displayText);
    const isText = (other: unknown) => this.toLowerCase(String(other)) === this.toLowerCase(text);
    return this.options.some((option) => isText(option.text) || isText(option.value)) ? "" : text;
  }

  /** A filter that hides every option keeps its chips, so that it can be taken back. */
  get #supportsOptionFiltering(): boolean {
    return this.#chipTypes.length > 2 && (this.rowCount > 0 || this.selectedType !== "");
  }

  override getTooltipText(element: Element): string {
    return element.getAttribute("data-tooltip-text") ?? super.getTooltipText(element);
  }

  protected override getOptionsComplete(options: Option[]): void {
    const types = options.flatMap(({ type }) => (type && type !== "constant" ? `kzr-${type}` : []));
    this.#chipTypes = ["", ...new Set(types.sort())];
    super.getOptionsComplete(options);
  }

  protected override buildOptions(): Option[] {
    return super
      .buildOptions()
      .filter((option) => option.type !== "constant" && option.class !== invalidClass)
      .filter(({ type }) => this.selectedType === "" || this.selectedType === `kzr-${type}`);
  }

  protected override closeDropPopup(): void {
    this.selectedType = "";
    this.#headerFocus = undefined;
    this.removeTooltip();
    super.closeDropPopup();
  }

  protected override inputClicked(event: MouseEvent): void {
    if (!this.allowUserInput && this.isPopupOpen && event.target === this.input) this.chooseFirstMatch();
    else super.inputClicked(event);
  }

  protected override textTyped(text: string): void {
    this.#headerFocus = undefined;
    super.textTyped(text);
  }

  protected handleFilterClick(type: string): void {
    this.selectedType = type;
    this.showAllOptions = true;
    this.#focusHeader(this.#chipTypes.indexOf(type));
    this.optionsChanged();
  }

  /** Stores a constant. A text that is no date stays in the input, with a message. */
  protected override commitText(text: string): void {
    const value = this.readText(text);
    if (value !== undefined) {
      this.sendValueToDataManager(value);
    } else {
      this.closePopup();
      this.showError(this.strings("datetime").invalidDateError, 0);
    }
  }

  override async commit(entered: unknown, transactionId?: string): Promise<void> {
    const value = entered === "" ? this.defaultComponentId : entered;
    if (value !== (this.value ?? "") || this.hasErrors()) await super.commit(value, transactionId);
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    const focus = this.#headerFocus;
    if (event.key === "Escape") return super.handleKey(event);
    if (event.target !== this.input) return false;
    if (typeof focus === "number" && this.handleChipKeyDown(event, focus)) return true;
    if (focus === "input" && this.handleUseYourInputKeyDown(event)) return true;
    if (event.key !== "Tab" || this.allowUserInput || this.activeIndex >= 0) return super.handleKey(event);
    this.chooseFirstMatch();
    return false;
  }

  protected handleChipKeyDown(event: KeyboardEvent, index: number): boolean {
    const { shiftKey } = event;
    const key = inlineKey(event);
    const count = this.#chipTypes.length;
    if (key === "ArrowRight") this.#focusHeader((index + 1) % count);
    else if (key === "ArrowLeft") this.#focusHeader((index + count - 1) % count);
    else if (key === "Enter" || key === " ") this.handleFilterClick(this.#chipTypes[index] ?? "");
    else if (key === "ArrowDown" || (key === "Tab" && !shiftKey && this.rowCount > 0)) this.focusRow(0);
    else if (key === "ArrowUp" && this.allowUserInput) this.#focusHeader("input");
    else if (key === "ArrowUp") this.focusRow(this.rowCount - 1);
    else return false;
    return true;
  }

  protected handleUseYourInputKeyDown({ key }: KeyboardEvent): boolean {
    if (key === "ArrowDown" && this.#supportsOptionFiltering) this.#focusHeader(0);
    else if (key === "ArrowDown") this.focusRow(0);
    else if (key === "ArrowUp") this.focusRow(this.rowCount - 1);
    else if (key === "Enter" || key === " ") this.#chooseInput();
    else return false;
    return true;
  }

  protected override navigateUpList(): void {
    this.openPopup();
    if (this.#supportsOptionFiltering && this.activeIndex <= 0) this.#focusHeader(0);
    else if (this.rowCount === 0 && this.allowUserInput) this.#focusHeader("input");
    else super.navigateUpList();
  }

  protected override navigateDownList(): void {
    super.navigateDownList();
    if (this.rowCount === 0 && this.allowUserInput) this.#focusHeader("input");
  }

  protected override focusRow(index: number): void {
    if (index >= 0 && index < this.rowCount) this.#headerFocus = undefined;
    super.focusRow(index);
  }

  #focusHeader(focus: HeaderFocus): void {
    this.#headerFocus = focus;
    this.activeIndex = -1;
    this.update();
  }

  #getHeaderId(focus: HeaderFocus): string {
    return `${this.config.id}_header_${focus}`;
  }

  /** An empty entry stands for the default component; without one it stores nothing. */
  #chooseInput(): void {
    const text = this.#constantText;
    if (text !== "" || this.defaultComponentId !== "") this.commitText(text);
    else this.sendValueToDataManager(this.value ?? "");
  }

  #clear(event: Event): void {
    event.stopPropagation();
    this.focus();
    this.sendValueToDataManager("");
  }

  /** Where only numbers or dates are constants, a name stands for its option. */
  protected override readText(text: string): unknown {
    const { dataType } = this;
    if (text === this.displayText) return this.value;
    const named = dataType !== "string" && Number.isNaN(Number(text)) && this.findOptionByText(text);
    if (named) return named.value;
    if (text === "" || !this.#isDate || this.findOptionByValue(text))
      return this.numberLocalizationHelper.normalizeAndFormatValue({ dataType }, text);
    const date = this.dateLocalizationHelper.getDateFromString(text, this.#withTime)?.date;
    return date && toStoredDate(date, this.#withTime);
  }

  /** The mirror has the input's text and gives it its width. */
  protected override renderInput(): TemplateResult {
    const text = this.#text;
    return html`${super.renderInput()}<span class="kzr-input-mirror" aria-hidden="true" .style=${this.config.textStyle}>${text || this.placeholderText}</span><button
        type="button"
        class="kzr-clear-button kzr-button-subtle"
        aria-label=${this.strings("components-list").clearButtonAriaLabel}
        ?hidden=${text === "" || !this.isEditable}
        @click=${this.#clear}
      ></button>`;
  }

  protected override renderPopup(): TemplateResult {
    const header = this.isPopupOpen ? [this.getUseYourInputOption(), this.getHeaderFilters()] : nothing;
    return html`<div class=${this.popupClasses} data-use-auto-width="true">${header}${this.renderListbox("kzr-components-list-options")}</div>`;
  }

  protected getUseYourInputOption(): unknown {
    if (!this.allowUserInput) return nothing;
    const { useYourInput } = this.strings("components-list");
    const text = this.#constantText;
    return html`<div role="listbox" aria-label=${useYourInput}><div
        class=${classNames("kzr-select-option kzr-use-your-input", this.#headerFocus === "input" && "kzr-select-option-focus")}
        id=${this.#getHeaderId("input")}
        role="option"
        aria-selected="true"
        option=${JSON.stringify({ value: text || this.defaultComponentId, text, type: "constant" })}
        aria-label=${text || useYourInput}
        @click=${this.#chooseInput}
      ><div class="kzr-option-container"><label>${text}</label></div></div></div>
      <div class="kzr-use-your-input-info">${useYourInput}</div>`;
  }

  protected getHeaderFilters(): unknown {
    if (!this.#supportsOptionFiltering) return nothing;
    const labels = new Map<string, string>(Object.entries(this.strings("components-list")));
    const chips = this.#chipTypes.map((type, index) => {
      const key = type.slice("kzr-".length) || "all";
      return html`<div
        class=${classNames("kzr-filter-chip", this.#headerFocus === index && "kzr-select-option-focus")}
        id=${this.#getHeaderId(index)}
        role="button"
        data-component-type=${type}
        aria-pressed=${type === this.selectedType}
        @click=${() => this.handleFilterClick(type)}
      >${labels.get(key) ?? key}</div>`;
    });
    return html`<div class="kzr-components-list-filters">${chips}</div>`;
  }

  protected override getRowClass(option: Option): string {
    return classNames(Boolean(option.tooltip) && "kzr-has-tooltip", option.class);
  }

  protected override renderOptions(option: Option): unknown {
    return html`<div class="kzr-option-container">${super.renderOptions(option)}</div>`;
  }
}
