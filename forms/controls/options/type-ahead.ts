import { html, nothing } from "lit-html";
import type { Option } from "#forms/protocol";
import type { DropdownMarkup } from "./option-dropdown.ts";
import { isWholeText, matchOptions, type OptionConfig } from "./option-source.ts";
import { SingleSelect } from "./single-select.ts";

/** A dictionary delivers this many options at most. */
const dictionaryPageSize = 499;

/** One of the property's options, found by typing. The rows take the focus. */
export class TypeAhead<Config extends OptionConfig = OptionConfig> extends SingleSelect<Config> {
  protected readonly markup: DropdownMarkup = {
    stringGroup: "type-ahead",
    inputClass: "kzr-select kzr-input-element",
  };
  #awaited: string | undefined;

  /** Whether the list opens over an empty input. */
  protected get clearsOnOpening(): boolean {
    return !this.isDictionary;
  }

  protected override openPopup(): void {
    if (this.isEditable && this.clearsOnOpening) this.draft ??= "";
    super.openPopup();
  }

  protected override inputClicked(event: MouseEvent): void {
    if (this.isPopupOpen && event.target === this.input) this.chooseFirstMatch();
    else this.openDrop();
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    const isInInput = this.hasVirtualFocus || this.activeIndex < 0;
    return isInInput ? this.inputKeyDown(event) : super.handleKey(event);
  }

  protected inputKeyDown(event: KeyboardEvent): boolean {
    switch (event.key) {
      case "Enter":
      case "Tab":
        if (!this.isPopupOpen) return false;
        this.chooseFirstMatch();
        return event.key === "Enter";
      case "ArrowUp":
        if (this.hasVirtualFocus) return super.handleKey(event);
        this.closePopup();
        return true;
      case "ArrowDown":
      case "Escape":
        return super.handleKey(event);
      default:
        return false;
    }
  }

  /** Closes the list. Without typed text, or without a match, the value stays. */
  protected chooseFirstMatch(): void {
    if (this.isPopupOpen && this.draft?.trim() && this.rowCount > 0) this.selectionChanged(0);
    else if (!this.#chooseLater(true)) this.closeDrop();
  }

  /**
   * Text that was typed and left before its options have arrived. The input keeps showing it, and the option with that
   * whole text is chosen once they have, or with `takesStart` the only one that fits it. False if nothing is on its way.
   */
  #chooseLater(takesStart = false): boolean {
    const text = this.draft?.trim();
    if (text && text === this.#awaited) return true;
    if (!this.isPopupOpen || !text || this.rowCount > 0 || !this.source.isPending) return false;
    this.closePopup();
    this.draft = this.#awaited = text;
    this.update();
    const searched = this.source.getOptionsForDropdown(false, this.isSearchable ? text : undefined);
    const busyControls = this.qz5SingletonSendMessageHelper?.busyControls;
    busyControls?.add(this);
    this.choosing = searched.then(() => {
      busyControls?.delete(this);
      this.#awaited = undefined;
      // The user may have gone on typing, or chosen something else.
      if (this.isPopupOpen || this.draft !== text) return;
      this.draft = undefined;
      const getTexts = (each: Option) => this.getSearchTexts(each);
      const [first, ...others] = matchOptions(this, this.options, text, getTexts);
      const isMeant =
        first && (isWholeText(this, getTexts(first), text) || (takesStart && others.length === 0));
      if (isMeant) return void this.sendValueToDataManager(this.getOptionValue(first));
      this.leaveUnchosen(text);
      this.update();
    });
    return true;
  }

  /** Only a whole text is taken for its option. The start of one may be a change of mind. */
  get #typedOption(): Option | undefined {
    const [first] = this.isPopupOpen && this.reachedIndex < 0 ? this.rows : [];
    return first && this.draft && isWholeText(this, this.getSearchTexts(first), this.draft)
      ? first
      : undefined;
  }

  protected override get typedValue(): unknown {
    return this.#typedOption ? this.getOptionValue(this.#typedOption) : super.typedValue;
  }

  protected override closeDrop(): void {
    if (this.#typedOption) this.selectionChanged(0);
    else if (!this.#chooseLater()) super.closeDrop();
  }

  protected override renderHint(): unknown {
    if (!this.isDictionary || this.options.length < dictionaryPageSize) return nothing;
    const { showing, items, typeToFilter } = this.strings("type-ahead");
    return html`<div class="kzr-no-results"><div>${showing} ${this.rowCount} ${items}</div><div>${typeToFilter}</div></div>`;
  }
}
