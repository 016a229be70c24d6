import { html, nothing } from "lit-html";
import { getFocusedElement, tabStops, takeEscape } from "#base/layers";
import { messageOf } from "#base/result";
import { sanitizeStyleText, stripAllTags } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import { ControlElement, descendantControls, getLayerHost, isControl } from "../core/index.ts";
import base from "./dialog.css?inline";
import { readSlideOption, type SlideOption, slide } from "./slide.ts";

/** A form in a modal box. The element itself is the backdrop, and the root of its form. */
export class Dialog extends ControlElement {
  static override styles = [{ base, yelq: ":host { --kzr-dialog-border-radius: 12px; }" }];

  titleText = "";
  /** A template that the header shows in place of the title. */
  headerContent: unknown;
  containerCss = "";
  slideInFrom: SlideOption | undefined;
  /** The footer's buttons, in order. Each of them closes the dialog. */
  buttonConfig: ControlDefinition[] = [];
  /** Awaited before the dialog closes, with the button that was pressed, if any. A failure keeps the dialog open. */
  closeInterceptor: ((dialog: Dialog, control?: ControlElement) => unknown) | undefined;
  /** The host's listener for "click" and "keyup", which ends with the dialog. */
  _dialogCompleteEventHandler: EventListener | undefined;

  #isClosing = false;
  #previousFocus: HTMLElement | undefined;

  get dialog(): HTMLElement | undefined {
    return this.find(".kzr-popup-dialog");
  }

  get dialogHeader(): HTMLElement | undefined {
    return this.find(".kzr-dialog-header");
  }

  get dialogBody(): HTMLElement | undefined {
    return this.find(".kzr-dialog-body");
  }

  get dialogFooter(): HTMLElement | undefined {
    return this.find(".kzr-dialog-footer");
  }

  get dialogCloseButton(): HTMLElement | undefined {
    return this.find(".kzr-dialog-close-button");
  }

  /** `slideIn` is a side ("right", "left", "top", "bottom") or `{ from, duration, timing }`. */
  open(title = "", containerCss = "", slideIn: unknown = ""): void {
    this.titleText = stripAllTags(title);
    this.containerCss = sanitizeStyleText(containerCss);
    this.slideInFrom = readSlideOption(slideIn);
    this.#isClosing = false;
    this.#previousFocus = getFocusedElement();
    this.style.overflow = this.slideInFrom ? "hidden" : "auto";
    this.popover = "manual";
    getLayerHost(this.#previousFocus ?? document.body).prepend(this);
    this.showPopover();

    const { signal, dialog, slideInFrom } = this;
    this.addEventListener("keydown", this.#keyDown, { signal, capture: true });
    this.addEventListener("keydown", takeEscape, { signal });
    this.addEventListener("mousedown", this.#mouseDown, { signal });
    if (dialog && slideInFrom) void slide(dialog, slideInFrom, "in");
    void this.#focusFirstControl();
  }

  /** Runs once an opening, however often it is called. */
  async close(control?: ControlElement): Promise<void> {
    if (this.#isClosing) return;
    this.#isClosing = true;
    try {
      await this.closeInterceptor?.(this, control);
    } catch (error) {
      this.#isClosing = false;
      this.showError(messageOf(error));
      return;
    }
    if (this.dialog && this.slideInFrom) await slide(this.dialog, this.slideInFrom, "out");
    // The host's click listener still has to see the click that closes.
    else await new Promise((resolve) => setTimeout(resolve));
    this.remove();
    this.#previousFocus?.focus();
  }

  protected override render(): unknown {
    const { config } = this;
    const form = this.renderControl({
      definition: { type: "form-container", controls: config.controls },
      key: config,
    });
    // The focus that leaves the box at one end comes back at the other.
    return html`<div tabindex="0" class="kzr-focus-guard" @focus=${() => tabStops(this.dialog).at(-1)?.focus()}></div>
      <div
        class="kzr-popup-dialog kzr-slide-in kzr-slide-direction-${this.slideInFrom?.from ?? "none"} ${this.shownError ? "kzr-feedback-error" : ""}"
        role="dialog"
        aria-modal="true"
        aria-label=${this.titleText || nothing}
        tabindex="-1"
        .style=${this.containerCss}
      >
        <div class="kzr-dialog-header">
          ${this.headerContent ?? html`<label>${this.titleText}</label>`}
          <button type="button" class="kzr-dialog-close-button kzr-button-subtle" aria-label=${this.strings("dialog").close} @click=${() => this.close()}></button>
        </div>
        <div class="kzr-dialog-body">${form}</div>
        <div class="kzr-error" role="alert">${this.shownError}</div>
        <div class="kzr-dialog-footer">${this.buttonConfig.map((button, index) => this.renderButton(button, index))}</div>
      </div>
      <div tabindex="0" class="kzr-focus-guard" @focus=${() => this.dialogCloseButton?.focus()}></div>`;
  }

  /** A read-only form can still be closed. */
  protected renderButton(definition: ControlDefinition, index: number): unknown {
    const close = () => this.close(this.dialogFooter?.children[index] as ControlElement | undefined);
    return this.renderControl({
      definition,
      tag: "qz5mc-button",
      attributes: { "data-read-only": "false", "data-disabled": "false" },
      properties: { buttonClickEventHandler: close },
    });
  }

  protected override detached(): void {
    const handler = this._dialogCompleteEventHandler;
    if (handler) for (const type of ["click", "keyup"]) this.removeEventListener(type, handler);
    this._dialogCompleteEventHandler = undefined;
  }

  /** Runs before the controls see the key: with a popup open, Escape closes only that. */
  readonly #keyDown = (event: KeyboardEvent): void => {
    if (event.key !== "Escape") return;
    if (!event.composedPath().some((node) => isControl(node) && node.isPopupOpen)) void this.close();
  };

  /** A press on the backdrop closes a sliding dialog. Any other keeps the focus, so keys don't reach the page. */
  readonly #mouseDown = (event: MouseEvent): void => {
    if (event.composedPath()[0] !== this) return;
    if (this.slideInFrom) void this.close();
    else event.preventDefault();
  };

  async #focusFirstControl(): Promise<void> {
    this.dialog?.focus({ preventScroll: true });
    await Promise.all([...descendantControls(this)].map((control) => control.loaded));
    if (this.shadowRoot.activeElement !== this.dialog) return;
    const [first] = [this.dialogBody, this.dialogFooter].flatMap(tabStops);
    first?.focus({ preventScroll: true });
  }
}

declare global {
  interface HTMLElementTagNameMap {
    "qz5mc-dialog": Dialog;
  }
}
