import type { ControlElement } from "./control-element.ts";
import { getTopContainer } from "./control-tree.ts";
import { anchorEdge, getRootBoundingClientRect } from "./geometry.ts";
import { RootRoom } from "./root-room.ts";

/** Dispatched on the document when an element inside a form has scrolled. */
export const SCROLLED_EVENT = "qz5mc-ui-element-scrolled";

/** Pixels that a popup keeps free of the root's right edge. */
const edgeGap = 16;
/** Milliseconds after the last scroll or resize at which the popup is placed once more. */
const settleDelay = 100;

const isWebKitEngine = () => navigator.vendor.startsWith("Apple");
const openerHiddenClass = "webkit-workaround-popup-opener-hidden";

/**
 * Keeps a fixed-position popup below or above its input. It owns the popup's inline style and the class
 * "kzr-drop-up", so templates bind the popup's classes with `classMap` and leave its style alone.
 */
export class PopupPlacer {
  popupContainer: HTMLElement | undefined;
  popupInputField: HTMLElement | undefined;

  readonly #room = new RootRoom();
  #alignRight = false;
  #listeners: AbortController | undefined;
  #opener: HTMLElement | undefined;
  #frame = 0;
  #resizeTimer: ReturnType<typeof setTimeout> | undefined;

  /** `isResize` places an open popup again: it keeps its height limit and isn't scrolled into view. */
  positionPopup(
    popup: HTMLElement,
    input: HTMLElement | undefined,
    { isResize = false, alignRight = false } = {},
  ): void {
    const root = input?.isConnected ? getTopContainer(input) : undefined;
    if (!input || !root) return;
    this.popupContainer = popup;
    this.popupInputField = input;
    this.#alignRight = alignRight;
    this.#listen();

    const anchor = getRootBoundingClientRect(input, root);
    if (!popup.hasAttribute("data-use-auto-width")) popup.style.width = `${anchor.width}px`;
    if (!isResize) popup.style.maxHeight = "";
    const { width, height } = getRootBoundingClientRect(popup, root);

    const overflows = anchor.left + width + edgeGap > root.clientWidth;
    const alignedRight = Math.max(0, anchor.left + anchor.width - width);
    const startsRight = alignRight || input.matches(":dir(rtl)");
    const alignedLeft = overflows ? Math.min(anchor.left, alignedRight) : anchor.left;
    anchorEdge(popup, root, "left", startsRight ? alignedRight : alignedLeft);

    const spaceAbove = anchor.top;
    const spaceBelow = root.scrollHeight - anchor.top - anchor.height;
    const fits = spaceBelow >= height || spaceAbove > height;
    const hasRoomBelow =
      spaceBelow >= height || (!fits && this.#room.make(root, anchor.top + anchor.height + height));
    const dropsUp = !hasRoomBelow && (fits || spaceAbove > spaceBelow);
    popup.classList.toggle("kzr-drop-up", dropsUp);
    if (dropsUp) {
      if (spaceAbove < height) popup.style.maxHeight = `${spaceAbove}px`;
      anchorEdge(popup, root, "bottom", anchor.top);
    } else {
      anchorEdge(popup, root, "top", anchor.top + anchor.height);
      this.#forceScrollbar(root, anchor.top + anchor.height, height);
    }
    if (!isResize) popup.scrollIntoView({ block: "nearest", inline: "nearest" });
  }

  /** Coalesces events to one placement a frame, and one more when they have paused. */
  uiScrolled(): void {
    const place = () => {
      if (this.popupContainer)
        this.positionPopup(this.popupContainer, this.popupInputField, {
          isResize: true,
          alignRight: this.#alignRight,
        });
    };
    this.#cancelPending();
    this.#frame = requestAnimationFrame(place);
    this.#resizeTimer = setTimeout(place, settleDelay);
  }

  closePopup(): void {
    this.#cancelPending();
    this.#room.giveBack();
    this.#listeners?.abort();
    this.#opener?.classList.add(openerHiddenClass);
    this.popupContainer?.classList.remove("kzr-drop-up");
    this.popupContainer?.style.removeProperty("inset");
    this.#listeners = this.#opener = this.popupContainer = this.popupInputField = undefined;
  }

  #listen(): void {
    if (this.#listeners) return;
    this.#listeners = new AbortController();
    const { signal } = this.#listeners;
    document.addEventListener(SCROLLED_EVENT, () => this.uiScrolled(), { signal });
    window.addEventListener("resize", () => this.uiScrolled(), { signal });
  }

  #cancelPending(): void {
    cancelAnimationFrame(this.#frame);
    clearTimeout(this.#resizeTimer);
  }

  /** WebKit leaves fixed elements out of the scroll area, so a placeholder is stretched over the popup. */
  #forceScrollbar(root: ControlElement, top: number, height: number): void {
    this.#opener = isWebKitEngine() ? root.find(".webkit-workaround-popup-opener") : undefined;
    if (!this.#opener) return;
    Object.assign(this.#opener.style, { top: `${top}px`, height: `${height}px` });
    this.#opener.classList.remove(openerHiddenClass);
  }
}
