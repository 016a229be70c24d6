/*
 * Draws a header with the overall progress or result, and a list of the files that can be opened
 * below it. The files come from the upload control in `fileUpload`, the counts from the panel's
 * own data attributes; the control sets both and then calls `updateAttachmentStates`. Stop, retry
 * and remove go back to the control, and the panel itself changes no attachment. It leaves the
 * page through `removeNotification`, at once or after sliding out in `close`.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { takeEscape } from "#base/layers";
import { stripAllTags } from "#base/sanitize";
import { ControlElement } from "../core/index.ts";
import { buttonColors, type NotificationCenter } from "../display/index.ts";
import { type Attachment, hasSucceeded, isInProgress } from "./attachments.ts";
import { fileListStyles, getIconFromFileType, moveFocusByArrows, releaseFocus } from "./file-list.ts";
import base from "./progress-panel.css?inline";

/**
 * Also the name of the group of texts that the panel and the control's chips use, and the end of
 * the tag below.
 */
export const PANEL_TYPE = "file-upload-progress-panel";
export const PANEL_TAG = `qz5mc-${PANEL_TYPE}`;

/** The upload control that a panel shows. */
interface PanelOwner extends HTMLElement {
  attachments: Attachment[];
  stopAllUploads(): void;
  retryAttachment(attachment: Attachment): void;
  removeAttachment(attachment: Attachment): void;
}

/** The progress of one upload control's files. It stands in the page's notification center, outside the form. */
export class FileUploadProgressPanel extends ControlElement {
  static override styles = [buttonColors, fileListStyles, { base }];

  /** Set before the panel is added. */
  declare fileUpload: PanelOwner;
  /** True while it slides out. */
  isClosing = false;

  /**
   * Kept outside the rendering, so that the list stays open while states change.
   */
  #isExpanded = false;

  /**
   * Includes refused files. It is NaN until the control has set the attribute.
   */
  get fileCount(): number {
    return Number(this.dataset.fileCount);
  }

  get fileSuccessfullyUploaded(): number {
    return Number(this.dataset.fileCountSucceeded);
  }

  /** A panel that a definition places has none, and no upload control either. */
  get notificationCenter(): NotificationCenter | undefined {
    return this.fileUpload && (this.getParentHost() as NotificationCenter | undefined);
  }

  protected override get declaresAllVariables(): boolean {
    return true;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // A panel slides in and out beneath those above it.
    const panels = this.notificationCenter?.getAllProgressPanels() ?? [];
    // With three panels the first gets 3, the second 2 and the last 1. They are numbered anew each
    // time, because one more panel shifts the others' values.
    for (const [index, { style }] of panels.entries()) style.zIndex = `${panels.length - index}`;
  }

  updateAttachmentStates(): void {
    // Must be read before the update, which can remove the focused button and lose the focus with
    // it.
    const hadFocus = this.matches(":focus-within");
    this.update();
    // The stop button goes with the last transfer.
    if (hadFocus && !this.matches(":focus-within")) this.setFocus();
  }

  setFocus(): void {
    // The button that opens the list is found by this attribute. It is there during and after the
    // transfers, so the focus has a lasting place.
    this.find("[aria-expanded]")?.focus({ preventScroll: true });
  }

  /** Slides out. The transfers go on. */
  async close(): Promise<void> {
    // Set first, so that from now on the control no longer counts this panel as open.
    this.isClosing = true;
    // A panel 120 pixels high gets a top of -120px, which moves it out by its full height.
    this.style.top = `${-this.offsetHeight}px`;
    // The focus goes to the upload control while the panel is still there; removing a focused
    // panel would lose it.
    if (this.matches(":focus-within")) this.fileUpload.focus();
    // A canceled animation rejects its promise, and `allSettled` lets the removal follow all the
    // same. Without animations it follows right away.
    await Promise.allSettled(this.getAnimations().map(({ finished }) => finished));
    this.removeNotification();
  }

  removeNotification(): void {
    // Looked up before the removal, because the center is found through the panel's place in the
    // page.
    const center = this.notificationCenter;
    this.remove();
    center?.notificationRemoved();
  }

  protected override render(): unknown {
    // Without an upload control there are no files to show.
    if (!this.fileUpload) return nothing;
    const { attachments } = this.fileUpload;
    const { collapse, expand } = this.strings("allControls");
    const entries = repeat(
      attachments,
      ({ attachmentId }) => attachmentId,
      (attachment, index) => this.createFileListEntry(attachment, index),
    );
    // The entries are drawn even while the list is collapsed, and a class tells the two looks
    // apart. The status role lets screen readers announce the change from progress to result.
    return html`<div class="kzr-file-upload-progress-panel" @keydown=${this.#keyDown}>
      <div class="kzr-progress-panel-header">
        <div role="status">${attachments.some(isInProgress) ? this.#renderBar() : this.#renderResult()}</div>
        <button
          type="button"
          class="kzr-file-upload-progress-panel-header-expand-content-panel kzr-button-subtle"
          aria-label=${this.#isExpanded ? collapse : expand}
          aria-expanded=${this.#isExpanded}
          @click=${this.#toggleList}
        ></button>
        <button
          type="button"
          class="kzr-file-upload-progress-panel-header-close kzr-button-subtle"
          aria-label=${this.strings(PANEL_TYPE).close}
          @click=${this.close}
        ></button>
      </div>
      <div
        class=${classNames("kzr-progress-panel-file-list", !this.#isExpanded && "kzr-progress-panel-file-list-collapsed")}
        role="list"
        @keydown=${moveFocusByArrows}
      >${entries}</div>
    </div>`;
  }

  /**
   * Progress is measured in files, not bytes: with 1 of 4 succeeded the bar stands at 25%, however
   * far the other transfers are.
   */
  #renderBar(): TemplateResult {
    const { fileCount, fileSuccessfullyUploaded } = this;
    const strings = this.strings(PANEL_TYPE);
    return html`<div class="kzr-header-progress-bar">
      <span class="kzr-file-upload-progress-panel-header-message">${strings.uploading} ${fileCount} ${strings.files}</span>
      <div
        class="kzr-file-upload-progress-panel-header-progress-bar"
        role="progressbar"
        aria-label=${strings.uploading}
        aria-valuenow=${fileSuccessfullyUploaded}
        aria-valuemax=${fileCount}
      ><div class="kzr-progress-bar-transition" .style="width: ${(fileSuccessfullyUploaded / fileCount) * 100}%"></div></div>
      <button
        type="button"
        class="kzr-file-upload-progress-panel-header-file-stop kzr-button-subtle"
        @click=${() => this.fileUpload.stopAllUploads()}
      >${strings.stop}</button>
    </div>`;
  }

  #renderResult(): TemplateResult {
    const { fileCount, fileSuccessfullyUploaded } = this;
    const strings = this.strings(PANEL_TYPE);
    const header = "kzr-file-upload-progress-panel-header";
    // One failed or refused file is enough for the error icon, as in 2 of 3.
    const result = fileSuccessfullyUploaded === fileCount ? "success" : "error";
    return html`<div class="kzr-header-progress-message">
      <span class="${header}-status-icon ${header}-status-icon-${result}"></span>
      <span class="${header}-file-successfully-uploaded">${fileSuccessfullyUploaded}</span>
      <span class="${header}-file-successfully-uploaded-of">${strings.Of}</span>
      <span class="${header}-file-count">${fileCount} ${strings.fileUploaded}</span>
    </div>`;
  }

  protected createFileListEntry(attachment: Attachment, index: number): TemplateResult {
    const { attachmentId, file, uploadState } = attachment;
    const strings = this.strings(PANEL_TYPE);
    const name = stripAllTags(file.name);
    // Failed files and both kinds of refused ones count as errors. While a file is in progress,
    // `nothing` leaves the attribute out.
    const result = hasSucceeded(attachment) ? "success" : isInProgress(attachment) ? nothing : "error";
    const remove = ({ target }: Event) => {
      // Must come before the removal, while the entry still has neighbors to take the focus. The
      // upload control gets it when the entry was the last one.
      releaseFocus((target as Element).closest("[role=listitem]") ?? undefined, this.fileUpload);
      this.fileUpload.removeAttachment(attachment);
    };
    // Retry is offered for waiting files too, because stopped ones go back to that state. Refused
    // files can only be removed.
    return html`<div
      class="kzr-file-upload-file-entry"
      role="listitem"
      data-attachment-id=${attachmentId}
      data-result=${result}
      tabindex=${index ? -1 : 0}
    >
      <span class=${classNames("kzr-file-upload-file-type-icon", getIconFromFileType(file.type))}></span>
      <span class="kzr-file-upload-file-name" title=${name}>${name}</span>
      <span class="kzr-file-upload-file-status-icon"></span>
      <span class="kzr-file-upload-file-status-text">${strings[uploadState]}</span>
      <div class="kzr-file-upload-file-action-buttons">
        <button
          type="button"
          class="kzr-file-upload-file-retry kzr-button-subtle"
          aria-label="${strings.retry} ${name}"
          ?hidden=${uploadState !== "FAILED" && uploadState !== "WAITING"}
          ?disabled=${!this.isEditable}
          @click=${(event: Event) => this.#retry(event, attachment)}
        >${strings.retry}</button>
        <button
          type="button"
          class="kzr-file-upload-file-remove-file-icon kzr-button-subtle"
          aria-label="${strings.remove} ${name}"
          ?disabled=${!this.isEditable}
          @click=${remove}
        ></button>
      </div>
    </div>`;
  }

  #retry({ target }: Event, attachment: Attachment): void {
    // The retry button is hidden once the upload runs, so the focus moves to the entry first.
    (target as Element).closest<HTMLElement>("[role=listitem]")?.focus();
    this.fileUpload.retryAttachment(attachment);
  }

  #toggleList(): void {
    this.#isExpanded = !this.#isExpanded;
    this.update();
  }

  #keyDown(event: KeyboardEvent): void {
    // Escape does the same as the close button, so the transfers go on.
    if (takeEscape(event)) void this.close();
  }
}
