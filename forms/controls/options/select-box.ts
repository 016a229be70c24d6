import { doesKeySupportOpeningPopup } from "./dropdown-base.ts";
import type { DropdownMarkup } from "./option-dropdown.ts";
import type { OptionConfig } from "./option-source.ts";
import base from "./select-box.css?inline";
import { SingleSelect } from "./single-select.ts";

/** Milliseconds within which typed letters form one word. */
const wordPause = 1000;

/** One of the property's options. Its input takes no text: letters move to the option that starts with them. */
export class SelectBox<Config extends OptionConfig = OptionConfig> extends SingleSelect<Config> {
  static override styles = [...SingleSelect.styles, { base }];

  protected override readonly hasVirtualFocus = true;
  protected readonly markup: DropdownMarkup = {
    stringGroup: "select-box",
    inputClass: "kzr-select",
    inputPart: "kzr-select-box-input-css-part",
  };

  #word = "";
  #lastLetterTime = 0;

  protected override openPopup(): void {
    if (this.isPopupOpen) return;
    super.openPopup();
    this.focusRow(this.rows.findLastIndex((option) => this.isOptionSelected(option)));
    this.startHere();
  }

  protected override closePopup(): void {
    this.#word = "";
    super.closePopup();
  }

  protected override handleKey(event: KeyboardEvent): boolean {
    const { key, timeStamp } = event;
    if (timeStamp - this.#lastLetterTime > wordPause) this.#word = "";
    if (key.length === 1 && doesKeySupportOpeningPopup(event) && (key !== " " || this.#word !== "")) {
      this.#lastLetterTime = timeStamp;
      this.keyPress(this.toLowerCase(key));
      return true;
    }
    if (this.isPopupOpen || (key !== "ArrowDown" && key !== "ArrowUp")) return super.handleKey(event);
    this.openPopup();
    return this.activeIndex >= 0 || super.handleKey(event);
  }

  /** One letter, also when repeated, steps through the options that start with it. A whole text finds its option. */
  protected keyPress(letter: string): void {
    this.openPopup();
    const isStep = this.#word.replaceAll(letter, "") === "";
    this.#word += letter;
    const start = isStep ? letter : this.#word;
    const from = this.activeIndex + (isStep ? 1 : 0);
    const texts = this.rows.map((option) => this.toLowerCase(this.getOptionText(option)));
    const starts = texts.map((text) => text.startsWith(start));
    const whole = isStep ? -1 : texts.indexOf(start);
    const next = whole >= 0 ? whole : starts.indexOf(true, Math.max(0, from));
    this.focusRow(next >= 0 ? next : starts.indexOf(true));
  }

  protected override beforeInput(event: InputEvent): void {
    event.preventDefault();
  }

  /** Composed text can't be prevented, only taken back. */
  protected override textTyped(): void {
    this.update();
  }
}
