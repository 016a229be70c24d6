import { isComposingKey } from "#base/keys";
import { takeEscape, trapTab } from "#base/layers";
import { adoptSheet, createSheet } from "#base/styles";
import type { HtmlEditor } from "#richtext/core";
import { createDivElement } from "./elements.ts";
import { borrowFocus } from "./focus.ts";
import { PopupFooter, type PopupFooterButton, PopupHeader } from "./popup-frame.ts";
import { createItems, type PopupItem, type PopupValue, readValue, writeValue } from "./popup-items.ts";

export interface EditorPopupOptions {
  /** Gives the popup a header with a close button. */
  title?: string;
  className?: string;
  /** True by default. Escape always closes. */
  closeOnClickOutside?: boolean;
  items?: PopupItem[];
  buttons?: PopupFooterButton[];
  /** Called when the open popup closes, whichever way. */
  onClose?: () => void;
}

/** A modal dialog. It takes the focus while it is open; `hide` gives the focus and the selection back. */
export class EditorPopup {
  readonly #popup: HTMLElement;
  readonly #overlay = createDivElement("popup-overlay");
  readonly #content = createDivElement("popup-content");
  readonly #footer: PopupFooter | undefined;
  readonly #onClose: (() => void) | undefined;
  #itemListeners = new AbortController();
  /** Exists while the popup is open. */
  #opening: AbortController | undefined;

  constructor(
    private readonly editor: HtmlEditor,
    {
      title,
      className = "",
      closeOnClickOutside = true,
      items = [],
      buttons,
      onClose,
    }: EditorPopupOptions = {},
  ) {
    const popup = createDivElement(`popup ${className}`.trim());
    Object.assign(popup, { role: "dialog", ariaModal: "true", ariaLabel: title ?? null, tabIndex: -1 });
    // Here, so that a dialog of the host's page that lies around the popup doesn't hear of Escape.
    popup.addEventListener("keydown", (event) => {
      if (takeEscape(event)) this.hide();
      trapTab(popup, event);
      this.#submitOnEnter(event);
    });
    this.#popup = popup;
    this.#onClose = onClose;
    this.#footer = buttons && new PopupFooter(buttons);
    if (items.length > 0) this.setItems(items);
    if (title) popup.append(new PopupHeader(title, () => this.hide(), editor.t("Close")).getElement());
    popup.append(this.#content);
    if (this.#footer) popup.append(this.#footer.getElement());
    this.#overlay.addEventListener("mousedown", (event) => {
      event.preventDefault();
      event.stopPropagation();
      if (closeOnClickOutside) this.hide();
    });
    this.#display(false);
    this.#attach();
  }

  /** Centered on the given point, or in the window. */
  show(x?: number, y?: number): void {
    // Of several open popups, the last in the document lies on top.
    if (!this.isOpen()) this.#attach();
    this.#display(true);
    this.#place(x, y);
    this.#opening ??= this.#open();
    this.editor.triggerEvent("popup-opened", {});
  }

  hide(): void {
    const wasOpen = this.isOpen();
    this.#close();
    if (wasOpen) this.#onClose?.();
    this.editor.triggerEvent("popup-closed", { isAnyPopupsStillOpen: this.getRTFOpenPopup() });
  }

  isOpen(): boolean {
    return this.#opening !== undefined;
  }

  getElement(): HTMLElement {
    return this.#popup;
  }

  /** Whether any popup in the editor's root is open. */
  getRTFOpenPopup(): boolean {
    const popups = this.editor.getDOMContext().querySelectorAll(".popup[data-richtext]");
    return [...popups].some(({ style }) => style.display !== "none");
  }

  /** A text is taken as markup, unsanitized. */
  setContent(content: string | Node): void {
    const hadFocus = this.#content.matches(":focus-within");
    if (typeof content === "string") this.#content.innerHTML = content;
    else this.#content.replaceChildren(content);
    if (hadFocus && !this.#content.matches(":focus-within")) this.#popup.focus();
  }

  setItems(items: PopupItem[]): void {
    this.setContent(this.createContentFromItems(items));
  }

  rerender(items: PopupItem[]): void {
    this.setItems(items);
  }

  createContentFromItems(items: PopupItem[]): HTMLElement {
    return createItems(items, { t: (key) => this.editor.t(key), signal: this.#itemListeners.signal });
  }

  getValue(id: string): PopupValue | undefined {
    const element = this.#require(id);
    const value = element ? readValue(element) : undefined;
    if (element && value === undefined) console.warn(`Unsupported element type for id "${id}".`);
    return value;
  }

  /** The item's value as a text. */
  getText(id: string): string {
    return String(this.getValue(id) ?? "");
  }

  /** Doesn't call the item's `onChange`. */
  setValue(id: string, value: PopupValue): void {
    const element = this.#require(id);
    if (element && !writeValue(element, value)) console.warn(`Unsupported element type for id "${id}".`);
  }

  setFocus(id: string): void {
    const element = this.#require(id);
    if (element && element.tabIndex < 0) console.warn(`Element with id "${id}" does not support focus.`);
    element?.focus();
    // As Tab does, so that typing replaces what a field has kept from the last time.
    if (element?.matches("input")) (element as HTMLInputElement).select();
  }

  visibleShow(id: string): void {
    this.#find(id)?.style.setProperty("display", "block");
  }

  visibleHide(id: string): void {
    this.#find(id)?.style.setProperty("display", "none");
  }

  updateFooterButtonCallback(label: string, action: PopupFooterButton["onClick"]): void {
    if (this.#footer) this.#footer.updateButtonCallback(label, action);
    else console.warn("Footer is not initialized. Cannot update button callback.");
  }

  removeAllItemEventHandlers(): void {
    this.#itemListeners.abort();
    this.#itemListeners = new AbortController();
  }

  destroy(): void {
    this.#close();
    this.#itemListeners.abort();
    this.#overlay.remove();
    this.#popup.remove();
  }

  #attach(): void {
    this.editor.getDOMContext().appendChild(this.#overlay);
    this.editor.getDOMContext().appendChild(this.#popup);
  }

  #display(isShown: boolean): void {
    this.#popup.style.display = isShown ? "flex" : "none";
    this.#overlay.style.display = isShown ? "block" : "none";
  }

  #open(): AbortController {
    const opening = new AbortController();
    const { signal } = opening;
    signal.addEventListener("abort", lockPageScrolling());
    signal.addEventListener("abort", borrowFocus(this.editor, this.#popup));
    return opening;
  }

  /** As in any form. */
  #submitOnEnter(event: KeyboardEvent): void {
    const field = event.target as HTMLElement;
    const isField = field.matches("input:not([type='file'], [type='color'])");
    const button = this.#popup.querySelector<HTMLElement>(".popup-footer-button-primary");
    if (event.key !== "Enter" || isComposingKey(event) || !isField || !button) return;
    // The content may get the focus back, and would take the key as a line break.
    event.preventDefault();
    // A field reports its change when it loses the focus.
    field.blur();
    field.focus();
    button.click();
  }

  #close(): void {
    const opening = this.#opening;
    this.#opening = undefined;
    opening?.abort();
    this.#display(false);
  }

  #place(x?: number, y?: number): void {
    const { style } = this.#popup;
    Object.assign(style, { position: "fixed", left: "50%", top: "50%", transform: "translate(-50%, -50%)" });
    if (x === undefined || y === undefined) return;
    const { width, height } = this.#popup.getBoundingClientRect();
    const { innerWidth, innerHeight } = this.editor.getDOMContext().getWindow();
    style.left = `${centerWithin(x, width, innerWidth)}px`;
    style.top = `${centerWithin(y, height, innerHeight)}px`;
  }

  #find(id: string): HTMLElement | null {
    return this.#popup.querySelector(`#${CSS.escape(id)}`);
  }

  #require(id: string): HTMLElement | null {
    const element = this.#find(id);
    if (!element) console.warn(`Element with id "${id}" not found.`);
    return element;
  }
}

/** A box that would cross the far edge moves back by its own size, and never leaves the window. */
function centerWithin(wanted: number, size: number, limit: number): number {
  const center = wanted + size / 2 > limit ? wanted - size : wanted;
  return Math.max(size / 2, Math.min(center, limit - size / 2));
}

function lockPageScrolling(): () => void {
  const allowScrolling = adoptSheet(document, createSheet("body.popup-open { overflow: hidden; }"));
  document.body.classList.add("popup-open");
  return () => {
    allowScrolling();
    document.body.classList.remove("popup-open");
  };
}
