/*
 * Keeps the files of one upload control in `attachments` and draws them as chips. Chosen or
 * dropped files pass through `processFiles`, which checks them and gives the accepted ones to the
 * backend. The backend reports back through `onAttachmentsStateChange`, and a finished transfer is
 * then written to the control's value by way of `withStoredList`. The value holds just the
 * transferred files, so `mergeStoredValue` brings it and `attachments` together after a change on
 * either side. The progress panel reads the same list and is told of changes from `updated`.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { classNames } from "#base/class-names";
import { givenFiles } from "#base/file";
import { stripAllTags } from "#base/sanitize";
import {
  type ConfigOf,
  getLayerHost,
  getTopContainer,
  InputControlElement,
  inputDefaults,
} from "../core/index.ts";
import { buttonColors, type NotificationCenter } from "../display/index.ts";
import { ChipMenu, chipStyles } from "../options/index.ts";
import {
  type Attachment,
  addStoredFile,
  checkBatch,
  getSizeUnit,
  hasSucceeded,
  isEntryOf,
  isInProgress,
  isRefused,
  mergeStoredValue,
} from "./attachments.ts";
import { fileListStyles, getIconFromFileType, moveFocusByArrows, releaseFocus } from "./file-list.ts";
import base from "./file-upload.css?inline";
import { type FileUploadProgressPanel, PANEL_TAG, PANEL_TYPE } from "./progress-panel.ts";
import { type StoredList, withStoredList } from "./stored-list.ts";
import { FileUploadBackendEmulator, type StateChange } from "./upload-backend.ts";

/**
 * A function, so that two controls never share the nested `fileUpload` object. The default size
 * limit is 2 * 1024 ** 2 = 2,097,152 bytes.
 */
const defaults = () => ({
  ...inputDefaults(),
  fileUpload: {
    maxFileSize: 2 as number | string,
    maxFileSizeUnit: "MB",
    maxFileCount: 1,
    supportedFileTypes: "",
    enableDragAndDrop: true,
    buttonText: "",
    buttonStyle: "",
    dragAndDropText: "",
    dragAndDropTextStyle: "",
    border: "",
  },
});

/** Takes chosen and dropped files, checks them against its limits and hands them to the host's upload adapter. */
export class FileUpload extends InputControlElement<ConfigOf<typeof defaults>> {
  static override styles = [buttonColors, chipStyles, fileListStyles, { base }];
  static override defaults = defaults;

  /**
   * The container is passed as a function because it can't be looked up yet while the element is
   * being constructed.
   */
  readonly fileUploadBackendEmulator = new FileUploadBackendEmulator(() => getTopContainer(this));
  readonly getIconFromFileType = getIconFromFileType;
  /** In the order of choice, with the refused ones. */
  attachments: Attachment[] = [];

  /**
   * The panel opened last, which may be closing or gone by now. Read it through
   * `fileUploadProgressPanel`, which checks this.
   */
  #panel: FileUploadProgressPanel | undefined;
  #isDraggedOver = false;

  constructor() {
    super();
    this.fileUploadBackendEmulator.onAttachmentsStateChange = (changes) =>
      this.onAttachmentsStateChange(changes);
  }

  /** The host of the progress panels in the control's dialog or else on the page, created on first need. */
  get notificationCenter(): NotificationCenter {
    const host = getLayerHost(this);
    // Looks at direct children only, so a center that belongs to a layer further inside is not
    // taken for this host's own.
    const present = host.querySelector<NotificationCenter>(":scope > qz5mc-notification-center");
    if (present) return present;
    const center = document.createElement("qz5mc-notification-center") as NotificationCenter;
    center.qz5SingletonSendMessageHelper = this.qz5SingletonSendMessageHelper;
    center.defaultThemeInformation = getTopContainer(this)?.defaultThemeInformation ?? {};
    Object.assign(center.dataset, { theme: this.dataTheme, source: this.dataSource });
    return host.appendChild(center);
  }

  get fileUploadProgressPanel(): FileUploadProgressPanel | undefined {
    // A closing panel is still connected while it slides out. It counts as none here, so that
    // files chosen in that moment open a new panel.
    return this.#panel?.isConnected && !this.#panel.isClosing ? this.#panel : undefined;
  }

  /** Whether the files that were chosen last were left out, and the control still says so. */
  get hasTooManyFiles(): boolean {
    // The message is recognized by its text, so both places must use `#countLimitText`. Another
    // error in the same place gives false and isn't cleared by a removal.
    return this.errorMessage !== "" && this.errorMessage === this.#countLimitText;
  }

  get refusedFiles(): string[] {
    return this.attachments.filter(isRefused).map(({ file }) => file.name);
  }

  /**
   * With a limit of 3 and two files present, choosing a PDF, an unsupported file and another PDF
   * would make 4. Just the unsupported one is then added, `accepted` is empty and the count
   * message appears. A batch of nothing but refused files leaves an earlier message as it is.
   */
  processFiles(files: Iterable<File>): void {
    if (!this.isEditable) return;
    const { added, isTooMany } = checkBatch([...files], this.attachments, this.config.fileUpload);
    const accepted = added.filter(isInProgress);
    this.attachments = [...this.attachments, ...added];
    if (isTooMany) this.showError(this.#countLimitText);
    else if (accepted.length > 0) this.hideError();
    // The list must already hold the new attachments here, because state changes find them in it
    // by id.
    this.fileUploadBackendEmulator.onAttachmentsSelected(this.config.propertyPath, accepted);
    this.updateAttachmentStates();
    // Whoever leaves the form meanwhile would lose them.
    if (accepted.length > 0 && this.config.propertyPath) void this.sendMessage({ event: "input" });
  }

  /** An open panel lists new attachments by itself. */
  openProgressPanel(): void {
    // Refused files are enough to open the panel, as it is the place that lists them.
    if (this.fileUploadProgressPanel || this.attachments.length === 0) return;
    const panel = document.createElement(PANEL_TAG) as FileUploadProgressPanel;
    panel.fileUpload = this;
    panel.defaultThemeInformation = getTopContainer(this)?.defaultThemeInformation ?? {};
    panel.config = {
      id: `${this.config.id}_uploadProgressPanel`,
      type: PANEL_TYPE,
      themes: this.config.themes,
    };
    this.#panel = panel;
    // The panel takes its counts from these data attributes, so they must be set before it is
    // added and drawn.
    this.#describeTo(panel);
    this.notificationCenter.addNotification(panel);
    // The panel stands outside the control and would otherwise outlive the form's container.
    getTopContainer(this)?.signal.addEventListener("abort", () => panel.removeNotification());
    panel.setFocus();
  }

  /** The stopped attachments stay in the list as waiting, until they are retried or removed. */
  stopAllUploads(): void {
    const ids = this.attachments.filter(isInProgress).map(({ attachmentId }) => attachmentId);
    // The backend drops the transfers first, then the states go back to waiting. Should a success
    // still arrive afterwards, `#storeTransferred` ignores it, since it wants an attachment that
    // is uploading.
    this.fileUploadBackendEmulator.onAttachmentsRemoved(this.config.propertyPath, ids);
    this.onAttachmentsStateChange(ids.map((attachmentId) => ({ attachmentId, uploadState: "WAITING" })));
  }

  override valueRemoved(): void {
    this.stopAllUploads();
  }

  /**
   * The attachment keeps its id and its place in the list. Its limits aren't checked again,
   * because only files that passed `checkBatch` get a retry button.
   */
  retryAttachment(attachment: Attachment): void {
    if (!this.isEditable) return;
    attachment.uploadState = "WAITING";
    this.fileUploadBackendEmulator.onAttachmentsSelected(this.config.propertyPath, [attachment]);
  }

  removeAttachment(attachment: Attachment): void {
    if (!this.isEditable) return;
    const { fileUploadBackendEmulator: backend, config } = this;
    this.attachments = this.attachments.filter((other) => other !== attachment);
    backend.onAttachmentsRemoved(config.propertyPath, [attachment.attachmentId]);
    // The removal may have made room, so the message about too many files no longer holds.
    if (this.hasTooManyFiles) this.hideError();
    this.updateAttachmentStates();
    // Other states have no entry in the stored list, so there is nothing more to take out.
    if (!hasSucceeded(attachment)) return;
    this.#changeStoredList((stored) => {
      const others = stored?.filter((entry) => !isEntryOf(entry, attachment));
      // Equal lengths mean that no entry was found, or that there is no list. Returning undefined
      // then keeps the value as it is, and the adapter isn't told of a removal.
      if (others?.length === stored?.length) return undefined;
      backend.adapter?.removed?.(config.propertyPath, attachment.attachmentId);
      return others;
    });
  }

  /**
   * A success is not set here: the attachment stays uploading until `#storeTransferred` has found
   * room for it in the stored list. Changes for ids no longer in the list are skipped.
   */
  onAttachmentsStateChange(changes: readonly StateChange[]): void {
    for (const { attachmentId, uploadState } of changes) {
      const attachment = this.#findAttachment(attachmentId);
      if (attachment && uploadState === "SUCCESS") this.#storeTransferred(attachment);
      else if (attachment) attachment.uploadState = uploadState;
    }
    this.updateAttachmentStates();
  }

  /** Transfers go on while the control is off the page, as in a grid row that is no longer selected. */
  updateAttachmentStates(): void {
    const isBusy = this.attachments.some(({ uploadState }) => uploadState === "UPLOADING");
    // Waiting files don't make the control busy; otherwise stopped ones would keep it so until
    // they were retried or removed.
    this.qz5SingletonSendMessageHelper?.busyControls[isBusy ? "add" : "delete"](this);
    // Off the page there is nothing to draw, but an open panel must still follow, so its part is
    // called directly.
    if (this.isConnected) this.update();
    else this.updated();
  }

  override getTooltipText(element: Element): string {
    return element.matches(".kzr-file-upload-info-icon") ? this.#limitsText : super.getTooltipText(element);
  }

  /**
   * If the value lists B and C while A has succeeded and D is uploading, A goes, D stays, and B
   * and C are there as succeeded.
   */
  protected override valueLoaded(): void {
    this.attachments = mergeStoredValue(this.attachments, this.value);
  }

  /**
   * The attachments belong to the item shown before. Their ids are withdrawn from the backend
   * whatever their state, so that no late report reaches the next item's list.
   */
  protected override itemChanged(): void {
    const ids = this.attachments.map(({ attachmentId }) => attachmentId);
    this.fileUploadBackendEmulator.onAttachmentsRemoved(this.config.propertyPath, ids);
    this.attachments = [];
  }

  protected override updated(): void {
    const panel = this.fileUploadProgressPanel;
    if (!panel) return;
    // The counts must be renewed before the panel draws itself, as it reads them from its data
    // attributes.
    this.#describeTo(panel);
    if (this.attachments.length === 0) panel.removeNotification();
    else panel.updateAttachmentStates();
  }

  protected override render(): unknown {
    const { id, config, attachments } = this;
    const { fileUpload } = config;
    const strings = this.strings("upload");
    // Configured text is reduced to plain text; if nothing is left, the localized text stands in.
    const buttonText = stripAllTags(fileUpload.buttonText) || strings.browse;
    const border = this.qz5SingletonControlsRenderHelper.getBorder(fileUpload);
    const hint = html`<span class="kzr-file-upload-drop-hint" .style=${fileUpload.dragAndDropTextStyle}
      >${stripAllTags(fileUpload.dragAndDropText) || strings.dropFiles}</span>`;
    // Refused files get no chip, yet the count beside the chips includes them: one accepted and
    // one refused file show (2) and one chip.
    const chips = repeat(
      attachments.filter((attachment) => !isRefused(attachment)),
      ({ attachmentId }) => attachmentId,
      (attachment, index) => this.#renderChip(attachment, index),
    );
    // The file input is what keyboard and screen reader users meet. The button only gives it a
    // look, so it is hidden from them and left out of the tab order.
    const content = html`<div class="kzr-input-container kzr-file-upload-content">
      <div
        class=${classNames("kzr-control-middle-container kzr-has-tooltip", this.#isDraggedOver && "kzr-drag-over")}
        @dragover=${this.#draggedOver}
        @dragleave=${() => this.#markDropZone(false)}
        @drop=${this.#dropped}
      >
        <div class="kzr-file-upload-browse">
          <input
            type="file"
            class="kzr-control-upload-input"
            id="${id}_input"
            title=""
            aria-label=${[this.getAriaLabel(), buttonText].filter(Boolean).join(", ")}
            aria-invalid=${this.hasErrors()}
            aria-errormessage="${id}_Error"
            aria-describedby=${this.descriptionIds}
            ?multiple=${fileUpload.maxFileCount > 1}
            ?disabled=${!this.isEditable}
            @change=${this.#filesChosen}
          />
          <button
            type="button"
            class="kzr-control-upload-button kzr-button"
            .style=${[fileUpload.buttonStyle, border].filter(Boolean).join(";")}
            tabindex="-1"
            aria-hidden="true"
            ?disabled=${!this.isEditable}
          >${buttonText}</button>
        </div>
        ${fileUpload.enableDragAndDrop ? hint : nothing}
        <span
          class="kzr-file-upload-info-icon kzr-has-tooltip"
          role="img"
          tabindex=${this.isDisabled ? nothing : 0}
          aria-label=${this.#limitsText}
        ></span>
      </div>
      <div class="kzr-file-upload-files-container" ?hidden=${attachments.length === 0}>
        <span class="kzr-file-upload-files-count">(${attachments.length})</span>
        <div class="kzr-file-upload-chips" @click=${this.#chipClicked} @keydown=${this.#chipKeyDown}>${chips}</div>
      </div>
    </div>`;
    return this.renderOuterHTML(content, "kzr-upload-container");
  }

  /** A file is a success only once the form's data has it. */
  #storeTransferred(attachment: Attachment): void {
    // The checks run inside the callback, on the list as it is then, because the state and the
    // room may have changed since the transfer ended.
    this.#changeStoredList((stored) => {
      // It may have been stopped or removed meanwhile.
      if (attachment.uploadState !== "UPLOADING" || !this.attachments.includes(attachment)) return undefined;
      // Merging into an empty list counts the readable entries, with a repeated id once. With a
      // limit of 3 and three stored files, 3 < 3 is false and the attachment fails, as it does
      // when there is no list.
      const hasRoom = stored && mergeStoredValue([], stored).length < this.config.fileUpload.maxFileCount;
      attachment.uploadState = hasRoom ? "SUCCESS" : "FAILED";
      return hasRoom ? addStoredFile(stored, attachment, this.attachments) : undefined;
    });
    // The change can fail, or its grid row be gone.
    withStoredList(this, async (stored) => {
      // Looks at the list a second time. A success whose entry is missing becomes a failure, which
      // brings back the retry button.
      if (hasSucceeded(attachment) && stored && !stored.some((entry) => isEntryOf(entry, attachment)))
        this.onAttachmentsStateChange([{ attachmentId: attachment.attachmentId, uploadState: "FAILED" }]);
    });
  }

  /** Sends what `change` makes of the stored list, if anything. */
  #changeStoredList(change: (stored: StoredList) => StoredList): void {
    // `change` returns undefined to leave the list alone. An empty list is a real result and is
    // sent, as when the last file is removed.
    withStoredList(this, async (stored) => {
      const list = change(stored);
      if (list) {
        // Not by `commit`: a transfer can end after the control has become read-only.
        this.discardPendingLoads();
        this.value = list;
      }
      // The value must be set before this: `change` has already marked a new file as succeeded,
      // and the merge drops succeeded files that the value lacks. It also runs when nothing was
      // stored, so that a failure set in `change` is drawn.
      this.attachments = mergeStoredValue(this.attachments, this.value);
      this.updateAttachmentStates();
      // Without a property path the new list stays in the control and no message goes out.
      if (list && this.config.propertyPath)
        await this.sendMessage({ event: "change", value: this.config.value });
    });
  }

  #renderChip(attachment: Attachment, index: number): TemplateResult {
    const { attachmentId, file, uploadState } = attachment;
    const strings = this.strings(PANEL_TYPE);
    const hasFailed = uploadState === "FAILED";
    const iconClass = hasFailed
      ? "kzr-file-upload-chip-icon-error"
      : classNames("kzr-file-upload-file-type-icon", getIconFromFileType(file.type));
    const restart = html`<button
      type="button"
      class="kzr-file-upload-chip-icon-restart kzr-button-subtle"
      aria-label="${strings.retry} ${file.name}"
      ?disabled=${!this.isEditable}
    ></button>`;
    const removeLabel = `${strings.remove} ${file.name}`;
    // The id comes back as the chip's data value in `#chipClicked`. The first chip alone is a tab
    // stop; the arrow keys reach the others.
    return ChipMenu.createChip(
      file.name,
      removeLabel,
      attachmentId,
      "flex",
      index ? -1 : 0,
      !this.isEditable,
      {
        class: classNames(hasFailed && "kzr-chip-error", hasSucceeded(attachment) && "kzr-chip-success"),
        icon: html`<span class=${iconClass} role="img" aria-label=${strings[uploadState]}></span>`,
        action: hasFailed ? restart : nothing,
        removeTabIndex: 0,
      },
    );
  }

  /**
   * Serves both as the error message and as the text by which `hasTooManyFiles` knows it again.
   */
  get #countLimitText(): string {
    const strings = this.strings("upload");
    return `${strings.maxNoOfFilesAllowed}: ${this.config.fileUpload.maxFileCount} ${strings.files}`;
  }

  get #limitsText(): string {
    const { fileUpload } = this.config;
    const strings = this.strings("upload");
    // The unit is shown as the check counts it, so an unknown one reads as MB.
    const size = `${fileUpload.maxFileSize} ${strings[getSizeUnit(fileUpload)]} + ${strings.each}`;
    return `${this.#countLimitText} ${size}\n${strings.supportedFileTypes}: ${fileUpload.supportedFileTypes}`;
  }

  /**
   * Data attributes hold strings, so false becomes "false" and the panel turns the counts back
   * into numbers. Refused files are in `fileCount`: two succeeded and one refused give 2 of 3.
   */
  #describeTo({ dataset }: HTMLElement): void {
    Object.assign(dataset, {
      parentId: this.config.id,
      itemId: this.itemId,
      ...(this.isInGrid && { rowIndex: this.rowIndex }),
      theme: this.dataTheme,
      locale: this.dataLocale,
      fileCount: this.attachments.length,
      fileCountSucceeded: this.attachments.filter(hasSucceeded).length,
      readOnly: this.isReadOnly,
      disabled: this.isDisabled,
    });
  }

  #findAttachment(id: string | undefined): Attachment | undefined {
    return this.attachments.find(({ attachmentId }) => attachmentId === id);
  }

  #takeFiles(files: FileList | null | undefined): void {
    if (!files?.length) return;
    const count = this.attachments.length;
    this.processFiles(givenFiles(files));
    // The length tells whether the batch left anything to show. A batch dropped whole for its
    // number adds nothing and opens no panel, while one refused file does.
    if (this.attachments.length > count) this.openProgressPanel();
  }

  #filesChosen(event: Event): void {
    const input = event.target as HTMLInputElement;
    // The files must be taken first, because clearing the input's value empties its selection.
    this.#takeFiles(input.files);
    // Choosing the same file again would be no change.
    input.value = "";
  }

  get #takesDrops(): boolean {
    return this.isEditable && this.config.fileUpload.enableDragAndDrop;
  }

  #draggedOver(event: DragEvent): void {
    // Prevented even when drops aren't taken, or the browser would deal with the files itself, by
    // opening them or giving them to the input.
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = this.#takesDrops ? "copy" : "none";
    this.#markDropZone(this.#takesDrops);
  }

  /** Also for a drop on the file input, which must not take the files itself. */
  #dropped(event: DragEvent): void {
    event.preventDefault();
    this.#markDropZone(false);
    if (this.#takesDrops) this.#takeFiles(event.dataTransfer?.files);
  }

  #markDropZone(isDraggedOver: boolean): void {
    // The browser repeats dragover while the pointer rests, so without this check the control
    // would be redrawn over and over.
    if (isDraggedOver === this.#isDraggedOver) return;
    this.#isDraggedOver = isDraggedOver;
    this.update();
  }

  #chipClicked({ target }: Event): void {
    const pressed = target as Element;
    const chip = pressed.closest<HTMLElement>(".kzr-chip");
    const attachment = this.#findAttachment(chip?.dataset.value);
    if (!chip || !attachment) return;
    if (pressed.matches(".kzr-chip-remove")) {
      // The focus must move before the removal, since the redraw takes the chip and its focus
      // away.
      releaseFocus(chip, this);
      this.removeAttachment(attachment);
    } else if (pressed.matches(".kzr-file-upload-chip-icon-restart")) {
      // The restart button is there only while the state is failed, so the focus goes to the chip,
      // which stays.
      chip.focus();
      this.retryAttachment(attachment);
    }
  }

  #chipKeyDown(event: KeyboardEvent): void {
    moveFocusByArrows(event);
    if (event.key !== "Delete" && event.key !== "Backspace") return;
    // Pressing the chip's own remove button sends the keyboard through `#chipClicked`, with the
    // same handling of focus.
    (event.target as Element).closest(".kzr-chip")?.querySelector<HTMLElement>(".kzr-chip-remove")?.click();
  }
}
