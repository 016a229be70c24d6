import { html, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { type InputConfig, InputControlElement } from "../core/index.ts";

/** True for a key that types or deletes a character. */
export function doesKeySupportOpeningPopup({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key === "Backspace" || key === "Delete" || (key.length === 1 && !ctrlKey && !metaKey);
}

const listClass = "kzr-select-option-container";

/** For a popup's `class`; it leaves the class that placing adds alone. */
export function getPopupClasses(isOpen: boolean, name = listClass): unknown {
  return classMap({ [name]: true, [`${name}-open`]: isOpen, [`${name}-closed`]: !isOpen });
}

/**
 * An input control with a popup of rows: opening, placing, closing, keys and focus. A subclass renders its input,
 * button and popup inside `renderDropdown`, and numbers its rows with `data-index`, from 0.
 */
export abstract class DropdownBase<
  Config extends InputConfig = InputConfig,
> extends InputControlElement<Config> {
  /** The row that has the focus, real or virtual; -1 for none. */
  protected activeIndex = -1;
  /** Whether the focus stays in the input while the keys move through the rows. */
  protected readonly hasVirtualFocus: boolean = false;
  /** The popup's class, which also gets the endings "-open" and "-closed". */
  protected readonly popupClass: string = listClass;

  #whileOpen: AbortController | undefined;

  protected abstract get rowCount(): number;

  /** The user has chosen a row, by click or key. */
  protected abstract selectionChanged(index: number): void;

  get popupContainer(): HTMLElement | undefined {
    return this.find(`.${this.popupClass}`);
  }

  /** Whether the popup lines up with the input's right edge. */
  get dropAlignment(): boolean {
    return this.hasAttribute("data-drop-right-alignment");
  }

  setFocus(): void {
    this.focus();
  }

  override openDrop(): void {
    if (this.isPopupOpen) this.closePopup();
    else this.openPopup();
  }

  protected openPopup(): void {
    const popup = this.popupContainer;
    if (!popup || !this.isEditable || this.isPopupOpen) return;
    this.openDropPopup(popup, this.input, this.dropAlignment);
    this.#whileOpen = new AbortController();
    document.addEventListener(
      "mousedown",
      (event) => event.composedPath().includes(this) || this.closeDrop(),
      {
        signal: this.#whileOpen.signal,
        capture: true,
      },
    );
  }

  /** Closes without choosing. The focus returns from the popup to the input. */
  protected closePopup(): void {
    if (this.popupContainer?.matches(":focus-within")) this.focus();
    this.closeDropPopup();
  }

  protected override closeDropPopup(): void {
    this.#whileOpen?.abort();
    this.activeIndex = -1;
    super.closeDropPopup();
  }

  /** The user has left the control, by Tab, pointer or focus. The popup may be closed already. */
  protected closeDrop(): void {
    this.closePopup();
  }

  /** Places the open popup again after its size has changed. */
  protected updatePopupPosition(): void {
    const popup = this.popupContainer;
    if (popup && this.isPopupOpen)
      this.popupHelper.positionPopup(popup, this.input, { isResize: true, alignRight: this.dropAlignment });
  }

  protected getRow(index: number): HTMLElement | undefined {
    return this.find(`[data-index="${index}"]`);
  }

  protected focusRow(index: number): void {
    if (!this.isPopupOpen || index < 0 || index >= this.rowCount) return;
    this.activeIndex = index;
    this.update();
    const row = this.getRow(index);
    if (!this.hasVirtualFocus) row?.focus({ preventScroll: true });
    row?.scrollIntoView({ block: "nearest" });
  }

  protected navigateDownList(): void {
    this.openPopup();
    this.focusRow((this.activeIndex + 1) % Math.max(1, this.rowCount));
  }

  protected navigateUpList(): void {
    this.openPopup();
    this.focusRow((this.activeIndex > 0 ? this.activeIndex : this.rowCount) - 1);
  }

  /** Acts on a key, and says whether that used it up: neither the browser nor a grid or dialog then gets it. */
  protected handleKey(event: KeyboardEvent): boolean {
    switch (event.key) {
      case "Escape":
        if (!this.isPopupOpen) return false;
        this.closePopup();
        return true;
      case "Tab":
        this.closeDrop();
        return false;
      case "ArrowDown":
        this.navigateDownList();
        return true;
      case "ArrowUp":
        this.navigateUpList();
        return true;
      case "Home":
      case "End":
        if (this.activeIndex < 0) return false;
        this.focusRow(event.key === "Home" ? 0 : this.rowCount - 1);
        return true;
      case "Enter":
      case " ":
        if (this.activeIndex < 0) this.openDrop();
        else this.selectionChanged(this.activeIndex);
        return true;
      default:
        return false;
    }
  }

  /** A click on the input or the open button. */
  protected inputClicked(_event: MouseEvent): void {
    this.openDrop();
  }

  protected override updated(): void {
    if (this.isPopupOpen && !this.isEditable) this.closePopup();
  }

  protected override itemChanged(): void {
    this.closePopup();
  }

  /** The frame around the input, its buttons and the popup. */
  protected renderDropdown(content: unknown, wrapperClass = "kzr-select-container"): TemplateResult {
    const wrapper = html`<div
      class="${wrapperClass} kzr-select-container-relative"
      @keydown=${this.keyDown}
      @mousedown=${this.#keepFocus}
      @click=${this.#clicked}
      @focusin=${this.#focusEntered}
      @focusout=${this.#focusLeft}
    >${content}</div>`;
    return this.renderOuterHTML(wrapper, "kzr-select-control-container");
  }

  protected renderOpenButton(label: string): TemplateResult {
    return html`<button type="button" class="kzr-select-button" tabindex="-1" aria-label=${label}></button>`;
  }

  protected get popupClasses(): unknown {
    return getPopupClasses(this.isPopupOpen, this.popupClass);
  }

  protected keyDown(event: KeyboardEvent): void {
    if (!this.isEditable || event.defaultPrevented || !this.handleKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #clicked(event: MouseEvent): void {
    if (!this.isEditable) return;
    const index = getRowIndex(event);
    if (index >= 0) {
      this.selectionChanged(index);
    } else if (!event.composedPath().some((target) => target === this.popupContainer)) {
      this.focus();
      this.inputClicked(event);
    }
  }

  /** Pressing a row, a button or the scroll bar leaves the focus where it is. */
  #keepFocus(event: MouseEvent): void {
    if (!(event.composedPath()[0] instanceof HTMLInputElement)) event.preventDefault();
  }

  #focusEntered(event: FocusEvent): void {
    if (!this.hasVirtualFocus) this.activeIndex = getRowIndex(event);
  }

  #focusLeft({ relatedTarget }: FocusEvent): void {
    if (this.shadowRoot.contains(relatedTarget as Node | null)) return;
    // The focus isn't gone if only the window has lost it, or if it comes back after a row was redrawn.
    // A control that leaves the page, as with a dialog that Escape closes, stores nothing.
    queueMicrotask(() => {
      if (this.isConnected && !this.shadowRoot.activeElement) this.closeDrop();
    });
  }
}

function getRowIndex({ target }: Event): number {
  return Number((target as Element).closest("[data-index]")?.getAttribute("data-index") ?? -1);
}
