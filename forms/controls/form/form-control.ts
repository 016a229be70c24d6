import { html } from "lit-html";
import { classNames } from "#base/class-names";
import {
  type ConfigOf,
  ContainerElement,
  type ControlElement,
  cssLength,
  declaration,
  descendantControls,
  getDimensions,
  getHostControl,
} from "../core/index.ts";
import base from "./form-control.css?inline";
import { ResponsiveFormGrid } from "./responsive-form-grid.ts";

/** A root of at most this many pixels shows its controls in one column. */
const smallScreenWidth = 720;

const defaults = () => ({
  rearrangeControlsForSmallScreens: false,
  title: { show: false, text: "" },
});

/** Shows a runtime definition: as the root of a form, or as a pane inside a container. */
export class FormControl extends ContainerElement<ConfigOf<typeof defaults>> {
  static override styles = [{ base }];
  static override defaults = defaults;

  #resizeObserver: ResizeObserver | undefined;
  /** In pixels, for a pane that shows only its first rows. */
  #maxHeight: number | undefined;

  /** Its first child is the element of the top-level control. */
  get formContainer(): HTMLElement | undefined {
    return this.find(".kzr-form-control");
  }

  get popupOpener(): HTMLElement | undefined {
    return this.find(".webkit-workaround-popup-opener");
  }

  /** The grid of a designed form, through any form containers around it. */
  get responsiveGrid(): ResponsiveFormGrid | undefined {
    const child = this.getChild(0);
    if (child instanceof FormControl) return child.responsiveGrid;
    return child instanceof ResponsiveFormGrid ? child : undefined;
  }

  /** Gives the focus to the first field with an error, and opens the panes around it. */
  focusError(): void {
    // Its own errors wait while somebody types in a field.
    void this.commitTypedText();
    for (const control of descendantControls(this)) {
      const goToError = control.errorMessage ? () => control.focus() : control.findErrorInParts?.();
      if (!goToError) continue;
      openPanesAround(control);
      goToError();
      return;
    }
  }

  /**
   * Waits until texts that were typed and left, while their options were on the way, have become choices.
   *
   * @returns those that have become none, once
   */
  async finishChoices(): Promise<string[]> {
    const { busyControls, unchosenTexts } = this.qz5SingletonSendMessageHelper ?? {};
    await Promise.all(Array.from(busyControls ?? [], ({ choosing }) => choosing));
    const texts = [...(unchosenTexts?.values() ?? [])];
    unchosenTexts?.clear();
    return texts;
  }

  protected override render(): unknown {
    const background = this.isRootFormContainer
      ? "background: var(--kzr-container-content-background-color);"
      : this.qz5SingletonControlsRenderHelper.getBackgroundColor(this.config);
    return html`<div class="webkit-workaround-popup-opener webkit-workaround-popup-opener-hidden"></div>
      <div
        part="kzr-form-control-css-part"
        class=${classNames("kzr-form-control", this.classList.contains("kzr-hide-scrollbar") && "kzr-hide-scrollbar")}
        .style=${background + declaration("max-height", cssLength(this.#maxHeight))}
      >${this.config.controls.map((child, index) => this.renderContent(index, getDimensions(child)))}</div>`;
  }

  protected override updated(): void {
    if (this.isRootFormContainer && this.config.rearrangeControlsForSmallScreens) this.addResizeObserver();
    else if (this.classList.contains("kzr-auto-height") && this.#rowsToDisplay && this.responsiveGrid) {
      this.#observe(this.responsiveGrid, () => this.#limitHeight());
    }
  }

  addResizeObserver(): void {
    this.#observe(this, (width) => {
      if (!this.config.rearrangeControlsForSmallScreens) return;
      if (width <= smallScreenWidth) this.collapseControls();
      else this.expandControls();
    });
  }

  collapseControls(): void {
    this.toggleAttribute("data-narrow", true);
  }

  expandControls(): void {
    this.toggleAttribute("data-narrow", false);
  }

  /** The height in pixels of the first `rowsToDisplay` grid rows, which the parent's configuration gives. */
  computeContainerHeight(): number | undefined {
    return this.getParentHost() && (this.responsiveGrid?.getHeightOfRows(this.#rowsToDisplay) ?? 0);
  }

  /** Moves the focus frame to the control that got the focus. */
  override focusHandler(control: ControlElement): void {
    const bus = this.qz5SingletonSendMessageHelper;
    const entry = bus?.requestQueue.find(({ target }) => target === control);
    if (!bus || !entry || entry === bus.focusedQueueEntry) return;
    bus.focusedQueueEntry?.target.removeFocusClass?.();
    bus.focusedQueueEntry = entry;
    control.setFocusClass?.();
  }

  protected override detached(): void {
    this.#resizeObserver?.disconnect();
    this.#resizeObserver = undefined;
  }

  get #rowsToDisplay(): number {
    return (
      Number((this.getParentHost()?.config as { rowsToDisplay?: unknown } | undefined)?.rowsToDisplay) || 0
    );
  }

  /** A narrow form shows all rows, since they no longer are the designed ones. */
  #limitHeight(): void {
    this.#maxHeight = this.isNarrow ? undefined : Math.ceil(this.computeContainerHeight() ?? 0) || undefined;
    this.update();
  }

  /** Reports the width of a shown element a frame later: the observer's callback itself must not resize it. */
  #observe(element: Element, resized: (width: number) => void): void {
    if (this.#resizeObserver) return;
    this.#resizeObserver = new ResizeObserver((entries) => {
      const width = entries.at(-1)?.borderBoxSize[0]?.inlineSize;
      if (width) requestAnimationFrame(() => resized(width));
    });
    this.#resizeObserver.observe(element, { box: "border-box" });
  }
}

function openPanesAround(control: ControlElement): void {
  const host = getHostControl(control);
  if (host) openPanesAround(host);
  host?.openPane?.(control);
}

declare global {
  interface HTMLElementTagNameMap {
    "qz5mc-form-control": FormControl;
  }
}
