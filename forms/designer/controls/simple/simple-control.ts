/*
 * Shows a control of the design by placing the runtime control itself under a cover that takes the
 * pointer. Each update first derives fresh preview data from the configuration, replaces the
 * embedded control only when its type or the form locale has changed, and hands it a new config
 * only when the data differs. Rendering then lays the cover, with its badges and handles, over
 * that control. Dragging the label's border runs through the same path with a temporary width,
 * until the release records it in the design. The upload variant adds a handle over the info icon
 * and resizes itself when its drop area is switched.
 */
import { html, nothing } from "lit-html";
import { classNames } from "#base/class-names";
import { type ControlElement, OwnLocalization } from "#forms/controls";
import { DesignTimeElement, type Edit } from "../base/design-time-element.ts";
import { resizeControl } from "../edits/placements.ts";
import { createPreview, getPreviewData, type PreviewData } from "./runtime-preview.ts";
import base from "./simple-control.css?inline";

/** The least width of a label beside its field, in pixels. */
const minLabelWidth = 16;

/** Any control without children. It shows the runtime control itself, so it looks as it will in the form. */
export class SimpleControl extends DesignTimeElement {
  static override styles = [...DesignTimeElement.styles, { base }];

  protected preview: ControlElement | undefined;

  /**
   * The preview's message helper reads this at each request, so its answers follow later edits
   * without a new preview.
   */
  #data: PreviewData | undefined;
  /** `#data` as text, to tell whether it has changed. */
  #shown = "";
  /**
   * Set only while the label's border is dragged. It overrides the stored width in the preview and
   * leaves the design untouched until release.
   */
  #labelWidth: string | undefined;
  protected localization: OwnLocalization | undefined;

  protected override addEventListeners(signal: AbortSignal): void {
    this.followProperties(signal);
  }

  override update(): void {
    // `render` puts `preview` into the template, so the preview has to be current before the base
    // class updates. A detached element keeps the preview it had.
    if (this.isConnected) this.#updatePreview();
    super.update();
  }

  protected override render(): unknown {
    return html`${this.preview}
      <div class="kzrd-control-cover kzrd-has-tooltip" @pointerenter=${this.placeHandles}>
        <span class=${classNames("kzrd-badge", this.#data?.isMasked && "kzrd-masked")}></span>
        <span class=${classNames("kzrd-badge", this.config.runtime.repeating && "kzrd-repeating")}></span>
        ${this.renderHandles()}
      </div>`;
  }

  /** The parts of the cover that stand for parts of the control under it. */
  protected renderHandles(): unknown {
    const { label } = this.config.runtime;
    // Only a label in a row with its field has a border that can be dragged sideways.
    if (!label?.show || label.position !== "row") return nothing;
    return html`<div class="kzrd-label-resizer kzrd-cannot-initiate-move" @pointerdown=${this.labelResize}></div>`;
  }

  /**
   * Runs when the pointer enters the cover and on each step of a drag, because the position comes
   * from the measured width of the label in the preview.
   */
  protected placeHandles(): void {
    this.find(".kzrd-label-resizer")?.style.setProperty(
      "inset-inline-start",
      `${this.#labelContainer?.offsetWidth}px`,
    );
  }

  /** Drags the border between label and field, and records the label's width on release. */
  protected labelResize(down: PointerEvent): void {
    const handle = down.currentTarget as HTMLElement;
    const startWidth = this.#labelContainer?.offsetWidth ?? 0;
    // In right-to-left text the label grows towards the left. From a start width of 100, a move
    // from x = 300 to x = 280 then gives 100 + (-20 * -1) = 120px.
    const direction = this.matches(":dir(rtl)") ? -1 : 1;
    const drag = new AbortController();
    // The listeners go at release, or earlier if the element's own signal aborts during the drag.
    const options = { signal: AbortSignal.any([drag.signal, this.signal]) };
    const move = ({ clientX }: PointerEvent) => {
      // Computed from the width at the press and the whole distance, so rounding does not add up.
      // From 100, a move of -90 would give 10, which is raised to 16.
      this.#labelWidth = `${Math.max(minLabelWidth, Math.round(startWidth + (clientX - down.clientX) * direction))}px`;
      this.update();
      this.placeHandles();
    };
    const release = () => {
      // Read before it is cleared, since the design gets the width only now. A press without a
      // move leaves it undefined and records nothing.
      const width = this.#labelWidth;
      drag.abort();
      this.#labelWidth = undefined;
      if (width)
        void this.helper.change("runtime.label.width", width, this.id, this.helper.beginTransaction());
    };
    // With the capture, moves keep arriving here after the pointer has left the narrow handle.
    // Losing the capture is also what ends the drag, however it ends.
    handle.setPointerCapture(down.pointerId);
    handle.addEventListener("pointermove", move, options);
    handle.addEventListener("lostpointercapture", release, options);
  }

  get #labelContainer(): HTMLElement | undefined {
    return this.preview?.find(".kzr-label-container");
  }

  #updatePreview(): void {
    const data = getPreviewData(this.context, this.config);
    // Replaces the label with a copy, so that the width of an unfinished drag does not get into
    // the configuration.
    if (this.#labelWidth) data.definition.label = { ...this.config.runtime.label, width: this.#labelWidth };
    const currentLocale = this.dataCurrentFormLocale;
    // An element cannot change its tag, so another type needs another preview. On the first run
    // `#data` is undefined and the types differ, which creates the first one.
    if (this.preview?.dataLocale !== currentLocale || data.definition.type !== this.#data?.definition.type) {
      const defaultLocale = this.context.formClientAPIService.getDefaultLocale();
      this.localization = new OwnLocalization({ currentLocale, defaultLocale });
      // The fallback to `data` answers requests that come before `#data` is first set.
      this.preview = createPreview(data.definition.type, this.localization, () => this.#data ?? data);
      this.#shown = "";
    }
    // The data is built anew at each update, so comparing objects would always find a difference.
    // Comparing text finds only real ones, including those in nested settings.
    const text = JSON.stringify(data);
    // Set before the config is assigned, so that requests caused by the new config are answered
    // from the new data.
    this.#data = data;
    this.preview.dataset.theme = this.dataTheme;
    this.preview.dataset.locale = currentLocale;
    if (text !== this.#shown) this.preview.config = data.definition;
    this.#shown = text;
  }
}

/** An upload's size follows its drop area, and its texts the form locale. */
export class FileUpload extends SimpleControl {
  /**
   * The handle on the cover stands in for the icon of the inert preview, so the preview is asked
   * for that icon's text. Without an icon or a text, the base class answers.
   */
  override getTooltipText(element: Element): string {
    const icon = element.matches(".kzrd-file-upload-info-icon") && this.#icon;
    return (icon && this.preview?.getTooltipText(icon)) || super.getTooltipText(element);
  }

  protected override renderHandles(): unknown {
    return html`${super.renderHandles()}<div class="kzrd-file-upload-info-icon kzrd-has-tooltip"></div>`;
  }

  protected override placeHandles(): void {
    super.placeHandles();
    // Both boxes are in viewport coordinates, so their difference places the handle within this
    // element: an icon at x = 340 in a control at x = 300 gets left: 40px. If the preview has no
    // icon, the handle loses its inline style.
    const [icon, own] = [this.#icon?.getBoundingClientRect(), this.getBoundingClientRect()];
    const handle = this.find<HTMLElement>(".kzrd-file-upload-info-icon");
    if (handle)
      handle.style.cssText = icon
        ? `left: ${icon.x - own.x}px; top: ${icon.y - own.y}px; width: ${icon.width}px; height: ${icon.height}px;`
        : "";
  }

  get #icon(): Element | undefined {
    return this.preview?.find(".kzr-file-upload-info-icon");
  }

  protected override async changeLocale(): Promise<void> {
    // The strings have to be there before the preview updates, or it would render without the
    // texts of the new locale.
    await this.localization?.loadStrings();
    this.preview?.update();
  }

  /**
   * Follows a switch of the drop area with a span of 4 rows and 4 columns, or of 1 by 1 without
   * it. The follow-up changes use the transaction of the edit that caused them, so that they
   * belong to the same change.
   */
  protected override async edited({ path, transactionId }: Edit): Promise<void> {
    if (path !== "runtime.fileUpload.enableDragAndDrop") return;
    const hasDropArea = this.config.runtime.fileUpload?.enableDragAndDrop === true;
    const span = hasDropArea ? 4 : 1;
    await resizeControl(this.helper, this.config, { gridRowEnd: span, gridColumnEnd: span }, transactionId);
    // Only the drop area has a background.
    if (!hasDropArea) await this.helper.change("runtime.backgroundColor", "", this.id, transactionId);
  }
}
