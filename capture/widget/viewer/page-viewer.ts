import { createStore } from "zustand/vanilla";
import { messageOf } from "#base/result";
import {
  CaptureAppState,
  CaptureBatch,
  DefaultDialog,
  DialogButton,
  type DialogProperties,
  type DocumentNode,
  ModalDialogService,
  type PageNode,
  ShortcutService,
  Stream,
  serviceInjector,
} from "#capture/library";
import { type Borders, getCropPosition, noBorders } from "../editing/crop-box.ts";
import { KeyboardPicking } from "../overlay/keyboard-picking.ts";
import { ZROCROverlayComponent } from "../overlay/ocr-overlay.ts";
import type { Picking } from "../overlay/overlay-view.tsx";
import { PointerPicking } from "../overlay/pointer-picking.ts";
import type { PickingOptions } from "../overlay/value-writer.ts";
import type { Size } from "../page/coordinates.ts";
import { isKeyOf, PageControlService, type ToolbarCommand } from "../page/page-control-service.ts";
import { libraryText, log, model, namedKeyMap, text } from "../services.ts";
import { DisplayPage } from "./display-page.ts";
import { type FlagChoice, openFlagDialog } from "./flag-dialog.tsx";

export type PageViewType = "Review" | "Edit" | "View" | "Scan" | "Zoom" | "Annotate";

export interface PageViewerOptions {
  pages: readonly PageNode[];
  /** "Review" by default. */
  type?: PageViewType;
  startIndex?: number;
  /** Deleted and flagged together with the pages. */
  selectedDocuments?: readonly DocumentNode[];
  /** Lets the user pick values in "Review". */
  picking?: PickingOptions;
}

export interface PageViewerState {
  type: PageViewType;
  /** Into `pages`. */
  index: number;
  pageUrl: string;
  /** Differs for each picture that must load. */
  imageKey: number;
  /** Unknown while the image loads. */
  naturalImageDimensions: Size | undefined;
  /** The image couldn't be read. */
  isDamaged: boolean;
  /** An edit is running. */
  disableControls: boolean;
  /** While cropping, in natural pixels. */
  cropBorders: Borders | undefined;
  picking: Picking | undefined;
}

export const isImageLoading = ({ pageUrl, naturalImageDimensions, isDamaged }: PageViewerState) =>
  pageUrl !== "" && !naturalImageDimensions && !isDamaged;

const steps = {
  nextPage: 1,
  previousPage: -1,
  lastPage: Number.POSITIVE_INFINITY,
  firstPage: Number.NEGATIVE_INFINITY,
};

/** Shows pages one at a time, and carries out the toolbar's commands on them. */
export class ZRPageViewerComponent {
  readonly store;
  readonly pages: readonly PageNode[];
  readonly selectedDocuments: readonly DocumentNode[];
  /** The user stepped to this index of `pages`. */
  readonly pageChange = new Stream<number>();
  readonly save = new Stream<{ displayPages: readonly DisplayPage[]; pages: readonly PageNode[] }>();
  readonly close = new Stream();
  readonly openFlag = new Stream();
  #displayPages: DisplayPage[];
  readonly #lifetime = new AbortController();
  #overlayLifetime = new AbortController();
  /** The OCR that the overlay was built from. */
  #overlaySource: unknown;
  /** Edits run one after the other. */
  #lastEdit = Promise.resolve();
  #hasNewFlags = false;
  readonly #earlierRunState = model.activeSession.sessionRunState;

  constructor(
    private readonly options: PageViewerOptions,
    readonly controls = new PageControlService(),
  ) {
    const { pages, type = "Review", startIndex = 0, selectedDocuments = [] } = options;
    this.pages = pages;
    this.selectedDocuments = selectedDocuments;
    this.#displayPages = pages.map((page) => new DisplayPage(page));
    this.store = createStore<PageViewerState>(() => ({
      type,
      index: startIndex,
      ...loadingState(""),
      disableControls: false,
      cropBorders: undefined,
      picking: undefined,
    }));
    if (type === "Edit") model.activeSession.sessionRunState = CaptureAppState.ImageEditing;
    if (!pages.length) {
      showError(libraryText("pageviewer.error.no.page.source"));
      return;
    }
    if (type !== "Review") {
      this.#registerShortcuts();
      controls.run({ name: "fitpage" });
    }
    controls.singleClickEdit.subscribe((command) => this.#run(command), this.#lifetime.signal);
    this.refresh();
  }

  get state(): PageViewerState {
    return this.store.getState();
  }

  get displayPage(): DisplayPage | undefined {
    return this.#displayPages[this.state.index];
  }

  /** Several pages are each cropped to their content, since one box wouldn't fit them all. */
  get autoCrop(): boolean {
    return this.pages.length > 1;
  }

  /** What the batch of the pages offers for them, and for the selected documents. */
  get flagChoices(): FlagChoice[] {
    const batch = this.pages[0]?.root;
    if (!(batch instanceof CaptureBatch)) return [];
    return [
      { title: text("filmstrip.label"), flags: batch.pageFlags, nodes: this.pages },
      { title: text("flag.documents"), flags: batch.docFlags, nodes: this.selectedDocuments },
    ].filter(({ flags, nodes }) => flags.length > 0 && nodes.length > 0);
  }

  setActivePage(index: number): void {
    if (index !== this.state.index) this.store.setState({ index, ...loadingState("") });
    this.refresh();
  }

  /** Takes up a new image or new OCR of the shown page. */
  refresh(): void {
    const { page, url = "" } = this.displayPage ?? {};
    if (url !== this.state.pageUrl) this.store.setState(loadingState(url));
    const { picking } = this.options;
    const source =
      url && picking && this.state.type === "Review" ? (page?.classifyResults ?? page) : undefined;
    if (source === this.#overlaySource) return;
    this.#overlaySource = source;
    this.#overlayLifetime.abort();
    this.#overlayLifetime = new AbortController();
    const overlay =
      source &&
      page &&
      picking &&
      new ZROCROverlayComponent(page, this.controls, picking, this.#overlayLifetime.signal);
    this.store.setState({
      picking: overlay && {
        overlay,
        pointer: new PointerPicking(overlay),
        keyboard: new KeyboardPicking(overlay),
      },
    });
  }

  /** Without a size, the image couldn't be read. What an earlier picture reports is dropped. */
  onImageLoad(imageKey: number, size: Size | undefined): void {
    if (imageKey === this.state.imageKey)
      this.store.setState({ naturalImageDimensions: size, isDamaged: !size });
  }

  /** Where a step would lead. Only while the batch is being organized does it leave the document. */
  indexAfter(step: keyof typeof steps): number {
    const { index } = this.state;
    const isReachable = (page: PageNode) =>
      model.activeSession.sessionActiveStep === "Organize" || page.parent === this.pages[index]?.parent;
    const [first, last] = [this.pages.findIndex(isReachable), this.pages.findLastIndex(isReachable)];
    return Math.max(first, Math.min(index + steps[step], last));
  }

  /** Stores the pages' edits one after the other. A failure stops that, and `save` isn't sent. */
  async saveChanges(): Promise<void> {
    await this.#lastEdit;
    for (const page of this.#displayPages) await page.saveChanges();
    this.refresh();
    this.save.next({ displayPages: this.#displayPages, pages: this.pages });
  }

  /** The primary button: it ends cropping, saves edits, or closes a preview. */
  readonly accept = (): void => {
    const { type, cropBorders, naturalImageDimensions: size } = this.state;
    if (cropBorders && size) {
      this.store.setState({ cropBorders: undefined });
      this.#edit(
        this.autoCrop
          ? { name: "autoCrop" }
          : { name: "crop", value: getCropPosition(cropBorders, size, size) },
      );
    } else if (type === "Edit") {
      this.saveChanges().catch((error) => reportFailure(text("edit.saveFailed"), error));
    } else {
      this.close.next();
    }
  };

  readonly cancel = (): void => {
    const isEdited = this.state.disableControls || this.#displayPages.some((page) => page.moreUndoChanges);
    if (this.state.cropBorders) this.store.setState({ cropBorders: undefined });
    else if (isEdited || this.#hasNewFlags) this.#confirmDiscarding();
    else this.close.next();
  };

  destroy(): void {
    if (this.#lifetime.signal.aborted) return;
    this.#lifetime.abort();
    this.#overlayLifetime.abort();
    const pages = this.#displayPages;
    this.#displayPages = [];
    void this.#lastEdit.then(() => {
      for (const page of pages) page.reset();
    });
    if (model.activeSession.sessionRunState === CaptureAppState.ImageEditing)
      model.activeSession.sessionRunState = this.#earlierRunState;
  }

  #run(command: ToolbarCommand): void {
    const { name, value } = command;
    if (isKeyOf(steps, name)) this.#step(name);
    else if (name === "crop") this.store.setState({ cropBorders: noBorders });
    else if (name === "trash") this.#confirmDeletion();
    else if (name === "flag2") this.openFlagDialog();
    else if (name === "fixIssues") {
      model.activeSession.sessionRunState = CaptureAppState.ImageEditing;
      this.store.setState({ type: "Edit" });
      this.refresh();
    } else if (name === "annotate") {
      this.store.setState({ type: "Annotate" });
      this.destroy();
    } else if (
      editCommands.has(name) ||
      (value !== undefined && (name === "brighten" || name === "contrast"))
    )
      this.#edit(command);
  }

  #step(step: keyof typeof steps): void {
    const index = this.indexAfter(step);
    if (index === this.state.index && !Number.isFinite(steps[step])) return;
    this.setActivePage(index);
    this.pageChange.next(index);
  }

  private openFlagDialog(): void {
    this.openFlag.next();
    openFlagDialog(this.flagChoices, () => {
      this.#hasNewFlags = true;
    });
  }

  /** An edit applies to every page of the viewer. */
  #edit({ name, value, new: isNew = true }: ToolbarCommand): void {
    this.store.setState({ disableControls: true });
    const edit = this.#lastEdit.then(async () => {
      const results = await Promise.allSettled(
        this.#displayPages.map((page) => page.addChange(name, value, !isNew)),
      );
      const failure = results.find((result) => result.status === "rejected");
      if (failure) reportFailure(text("edit.failed"), failure.reason);
      this.refresh();
      this.store.setState({ disableControls: edit !== this.#lastEdit });
    });
    this.#lastEdit = edit;
  }

  #confirmDeletion(): void {
    const counted = (kind: string, { length }: readonly unknown[]) =>
      libraryText(`batchviewer.delete.${length > 1 ? "multi" : "single"}.${kind}.title`, length);
    const parts = [counted("document", this.selectedDocuments), counted("pages", this.pages)];
    const question = {
      titleText: libraryText("pageviewer.delete.page.confirmation.title"),
      msgText: [libraryText("batchviewer.delete.confirmation.text"), ...parts].join(" "),
      primaryButton: { text: libraryText("pageviewer.delete.page.confirmation.yes") },
    };
    this.#closeIfConfirmed(question, () => {
      for (const node of [...this.selectedDocuments, ...this.pages])
        node.parent?.children.deleteByUid(node.uid);
    });
  }

  #confirmDiscarding(): void {
    this.#closeIfConfirmed({
      titleText: text("edit.discardChanges"),
      primaryButton: { text: text("edit.discard") },
    });
  }

  #closeIfConfirmed(question: Partial<DialogProperties>, beforeClosing?: () => void): void {
    openMessage({
      dialogStatus: "Confirmation",
      secondaryButton: { text: libraryText("pageviewer.delete.page.confirmation.cancel") },
      ...question,
    }).afterClosed.subscribe((result) => {
      if (result?.button !== DialogButton.PRIMARY) return;
      beforeClosing?.();
      this.close.next();
    }, this.#lifetime.signal);
  }

  #registerShortcuts(): void {
    const shortcuts = serviceInjector.get(ShortcutService);
    const actions = { "image.exit.cancel": this.cancel, "image.exit.save": this.accept };
    shortcuts.addShortCuts(namedKeyMap(actions), "pageview");
    this.#lifetime.signal.addEventListener("abort", () => shortcuts.removeShortCutByName("pageview"));
  }
}

let lastImageKey = 0;

const loadingState = (pageUrl: string) => ({
  pageUrl,
  imageKey: ++lastImageKey,
  naturalImageDimensions: undefined,
  isDamaged: false,
});

const editCommands = new Set(
  "undo redo rotateLeft rotateRight autoCrop grayscale blkwht color deskew despeckle overscan lineRemoval".split(
    " ",
  ),
);

const openMessage = (properties: Partial<DialogProperties>) =>
  serviceInjector
    .get(ModalDialogService)
    .openDialog(DefaultDialog, { dialogType: "ModalMessage", closeOnEscapeClick: true, ...properties });

function showError(titleText: string): void {
  openMessage({
    dialogStatus: "Error",
    titleText,
    primaryButton: { text: libraryText("pageviewer.navbar.close") },
  });
}

function reportFailure(message: string, error: unknown): void {
  log.error(messageOf(error), "ZRPageViewerComponent");
  showError(message);
}
