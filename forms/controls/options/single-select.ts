import { html } from "lit-html";
import { EMPTY_OPTION_CLASS, type Option } from "#forms/protocol";
import { OptionDropdown } from "./option-dropdown.ts";
import type { OptionConfig } from "./option-source.ts";

/** A drop-down that stores the value of one option. */
export abstract class SingleSelect<
  Config extends OptionConfig = OptionConfig,
> extends OptionDropdown<Config> {
  /** The option to which opening has led the keys. To stay there is no choice. */
  #start: Option | undefined;
  /** The value from before the form was read, and a reached option stored, while the list is open. Escape restores it. */
  #valueBefore: { value: unknown } | undefined;

  /** The row that the user has reached by keyboard in the open list; -1 for none. */
  protected get reachedIndex(): number {
    const row = this.rows[this.activeIndex];
    const isStart = row && this.#start && this.getOptionValue(row) === this.getOptionValue(this.#start);
    // From a value that was stored meanwhile, going back to the start is a choice too.
    return isStart && !this.#valueBefore ? -1 : this.activeIndex;
  }

  /** What leaving the control chooses. Rows that take the focus are chosen by Enter and the space bar only. */
  get #reachedOption(): Option | undefined {
    return this.hasVirtualFocus ? this.rows[this.reachedIndex] : undefined;
  }

  /** The option of the current value; of several, the last. */
  get option(): Option | undefined {
    return this.findSelectedOption();
  }

  protected get hasValue(): boolean {
    return !this.qz5SingletonControlsHelper.isEmptyField(this.value);
  }

  /** Whether the value is one that the control can't show. */
  protected get isInvalidSelection(): boolean {
    return this.hasValue && !this.isLoading && !this.takesFreeText && !this.option;
  }

  protected get displayText(): string {
    if (this.isInvalidSelection) return this.strings("allControls").invalidSelection;
    const { option } = this;
    return option ? this.getOptionText(option) : "";
  }

  protected override get placeholderText(): string {
    return this.isInvalidSelection ? this.displayText : this.placeholder;
  }

  protected findSelectedOption(): Option | undefined {
    const { value } = this;
    return this.#findListed(value) ?? (this.isSearchable ? this.source.chosen.get(value) : undefined);
  }

  protected isOptionSelected(option: Option): boolean {
    return this.getOptionValue(option) === (this.value ?? "");
  }

  protected override getOptionsComplete(options: Option[]): void {
    this.#keepOption(this.value);
    super.getOptionsComplete(options);
  }

  /** Whoever leaves the control chooses what the keys have reached. Escape doesn't. */
  protected override closeDrop(): void {
    if (this.#reachedOption) this.selectionChanged(this.reachedIndex);
    else super.closeDrop();
  }

  protected override get typedValue(): unknown {
    return this.#reachedOption && this.getOptionValue(this.#reachedOption);
  }

  override commitTypedText(keepsTyping?: boolean): Promise<void> {
    if (this.#reachedOption) this.#valueBefore ??= { value: this.value };
    return super.commitTypedText(keepsTyping);
  }

  /** To reach an option is an entry. The browser's own lists tell of it by the same event. */
  protected override keyDown(event: KeyboardEvent): void {
    const before = this.#reachedOption;
    super.keyDown(event);
    const reached = this.#reachedOption;
    if (reached && reached !== before)
      this.dispatchEvent(new InputEvent("input", { bubbles: true, composed: true }));
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    if (event.key !== "Escape" || !this.#valueBefore) return super.handleKey(event);
    this.sendValueToDataManager(this.#valueBefore.value);
    return true;
  }

  protected override closeDropPopup(): void {
    this.#start = this.#valueBefore = undefined;
    super.closeDropPopup();
  }

  protected override navigateDownList(): void {
    const isOpening = !this.isPopupOpen;
    super.navigateDownList();
    if (isOpening) this.startHere();
  }

  protected override navigateUpList(): void {
    const isOpening = !this.isPopupOpen;
    super.navigateUpList();
    if (isOpening) this.startHere();
  }

  protected startHere(): void {
    this.#start = this.rows[this.activeIndex];
  }

  protected selectionChanged(index: number): void {
    const option = this.rows[index];
    if (option) this.sendValueToDataManager(this.getOptionValue(option));
  }

  /** Ends the editing and stores a value. */
  protected sendValueToDataManager(value: unknown): void {
    this.#keepOption(value);
    this.draft = undefined;
    this.closePopup();
    void this.commit(value);
  }

  /** The highlight of the typed start would read as a break in the word. */
  protected override get needsOptionLabel(): boolean {
    return Boolean(this.draft);
  }

  /** The option's text, with the typed start in bold. */
  protected renderOptions(option: Option): unknown {
    const group = this.markup.stringGroup === "select-box" ? "select-box" : "type-ahead";
    const blank = option.class === EMPTY_OPTION_CLASS ? this.localiseNoneValue(group) : "\u00a0";
    const text = this.getOptionText(option) || blank;
    const typed = this.toLowerCase(this.draft ?? "");
    const length = this.toLowerCase(text).startsWith(typed) ? typed.length : 0;
    return html`<label class="kzr-select-option-highlighted">${text.slice(0, length)}</label><label>${text.slice(length)}</label>`;
  }

  #keepOption(value: unknown): void {
    const option = this.isSearchable && this.#findListed(value);
    if (option) this.source.chosen.set(value, option);
  }

  #findListed(value: unknown): Option | undefined {
    return this.options.findLast((option) => this.getOptionValue(option) === value);
  }
}
