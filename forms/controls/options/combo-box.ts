import type { Option } from "#forms/protocol";
import type { OptionConfig } from "./option-source.ts";
import { TypeAhead } from "./type-ahead.ts";

/** A type-ahead that also stores free text. The focus stays in its input, and typed text outlasts the list. */
export class ComboBox<Config extends OptionConfig = OptionConfig> extends TypeAhead<Config> {
  protected override readonly hasVirtualFocus = true;
  /** The list ignores the typed text until that changes. */
  protected showAllOptions = false;

  /** Whether the list opens when options for the typed text arrive. */
  #isSuggesting = false;

  protected override get takesFreeText(): boolean {
    return true;
  }

  protected override get clearsOnOpening(): boolean {
    return false;
  }

  protected override get displayText(): string {
    return super.displayText || (this.option || this.isLoading ? "" : String(this.value ?? ""));
  }

  /** Whether the popup has nothing to show. */
  protected get isListEmpty(): boolean {
    return this.buildOptions().length === 0;
  }

  findOptionByText(text: string): Option | undefined {
    const find = (fold: (text: string) => string) =>
      this.options.find((option) => fold(this.getOptionText(option)) === fold(text.trim()));
    return find(String) ?? find((text) => this.toLowerCase(text));
  }

  protected override filterOptions(): Option[] {
    return this.showAllOptions ? this.options : super.filterOptions();
  }

  protected override openPopup(): void {
    if (this.isPopupOpen) return;
    if (!this.isListEmpty) {
      this.showAllOptions = !this.#isSuggesting;
      super.openPopup();
    } else if (this.options.length === 0 && !this.source.isPending) {
      this.#isSuggesting = true;
      void this.source.getOptionsForDropdown();
    }
  }

  protected override closePopup(): void {
    this.#isSuggesting = this.showAllOptions = false;
    super.closePopup();
  }

  protected override optionsChanged(): void {
    super.optionsChanged();
    if (this.isListEmpty) this.closeDropPopup();
    else if (this.#isSuggesting) this.openPopup();
  }

  protected override textTyped(text: string): void {
    this.#isSuggesting = true;
    this.showAllOptions = false;
    super.textTyped(text);
  }

  protected override inputClicked(_event: MouseEvent): void {
    this.openDrop();
  }

  /** The text that leaving the control stores. */
  get #freeText(): string | undefined {
    return this.takesFreeText && this.reachedIndex < 0 ? this.draft : undefined;
  }

  protected override get typedValue(): unknown {
    return this.#freeText === undefined ? super.typedValue : this.readText(this.#freeText);
  }

  protected override closeDrop(): void {
    if (this.#freeText === undefined) super.closeDrop();
    else this.commitText(this.#freeText);
  }

  protected override inputKeyDown(event: KeyboardEvent): boolean {
    const { key } = event;
    if (key !== "Tab" && (key !== "Enter" || !this.isPopupOpen)) return super.inputKeyDown(event);
    if (key === "Tab") this.closeDrop();
    else if (this.activeIndex >= 0) this.selectionChanged(this.activeIndex);
    else if (this.takesFreeText) this.closePopup();
    else this.chooseFirstMatch();
    return key === "Enter";
  }

  protected commitText(text: string): void {
    this.sendValueToDataManager(this.readText(text));
  }

  /** The value of the option with this text, or else the text. */
  protected readText(text: string): unknown {
    const option = this.findOptionByText(text);
    return option ? option.value : text;
  }
}
