/*
 * Runs a widget's session: it loads the host's documents into a batch, keeps one document active
 * through a MessageHandler, and answers the host's calls with events. Calls and page choices go to
 * that handler, and its messages return to _handleMessage, which moves the page, carries out table
 * requests and turns messages into host events. A page without its image makes the session emit
 * getPages and park the remaining work until setPages delivers. The store holds what a view shows.
 * Changing the document aborts the old handler's signal, so work that resumes later must check
 * that its handler is still the current one.
 */
import { createStore } from "zustand/vanilla";
import { nextPaint } from "#base/frames";
import {
  type DocumentNode,
  FieldNavigator,
  FormValidator,
  type PageNode,
  perfStat,
  type TableCompletion,
} from "#capture/library";
import { WidgetError, WidgetErrorCode } from "../api/errors.ts";
import {
  FilmstripPosition,
  type HostMethods,
  type NavigationTarget,
  type WidgetEventName,
  type WidgetEvents,
} from "../api/host.ts";
import type { MeasurementUnit, PageSet, WidgetDocumentInput } from "../api/input.ts";
import { ColourCodes } from "../overlay/highlights.ts";
import { PageControlService, type ToolbarCommand } from "../page/page-control-service.ts";
import { TableService } from "../page/table-service.ts";
import { language, log, model, text } from "../services.ts";
import { ZRPageViewerComponent } from "../viewer/page-viewer.ts";
import { isImageLoaded, loadBatch, readPageInputs } from "./load-batch.ts";
import { type FieldRequest, MessageHandler } from "./message-handler.ts";
import { invalidParameter, toHostEvent, type WidgetMessage } from "./messages.ts";
import { _retrieveIndex } from "./navigation.ts";
import { PageImages, type PageRequest } from "./page-images.ts";

export interface AppState {
  documents: readonly DocumentNode[];
  selectedDoc: DocumentNode | undefined;
  /** Also while its image is still awaited. */
  selectedPage: PageNode | undefined;
  pageViewer: ZRPageViewerComponent | undefined;
  /** The widget waits for page images or a table completion. */
  isLoading: boolean;
  filmstripPosition: FilmstripPosition;
  /** The outcome of the last table completion, until the next event. */
  notice: string;
}

type Emit = <Name extends WidgetEventName>(name: Name, detail: WidgetEvents[Name]) => void;

/**
 * setState merges this over the store, so the fields listed here go back to their start, while
 * filmstripPosition, which isn't listed, survives clearData.
 */
const empty = {
  documents: [],
  selectedDoc: undefined,
  selectedPage: undefined,
  pageViewer: undefined,
  isLoading: false,
  notice: "",
};

/** The widget without its view. A host may call back into it from any event. */
export class AppComponent implements HostMethods {
  readonly store = createStore<AppState>(() => ({ ...empty, filmstripPosition: "Right" }));
  readonly controls = new PageControlService();
  readonly #tableService = new TableService();
  /**
   * Carried from one setData to the next, so entries that name no unit use the last one named.
   * Events for the host are converted with it too.
   */
  #measurementUnit: MeasurementUnit = "Pixel";
  /** The page's current culture is the one that any widget has named last. */
  #culture: string | undefined;
  #images = new PageImages([]);
  #messageHandler: MessageHandler | undefined;
  /**
   * Replaced whenever a handler is dropped, because an aborted controller can't be used again.
   */
  #documentLifetime = new AbortController();
  /** A cell whose page is awaited. */
  #activeSelectedCellValue: FieldRequest | undefined;
  /** The page that `setPages` is handling. An answer without its image mustn't lead to the same request again. */
  #answeredPage: number | undefined;
  #runningCompletions = 0;

  constructor(private readonly emit: Emit) {
    this.controls.singleClickEdit.subscribe((command) => this.#announceSwitch(command));
  }

  /**
   * setState puts a new object into the store, so a value read here before an event or an await
   * may be outdated afterwards.
   */
  private get state(): AppState {
    return this.store.getState();
  }

  private get selectedDocIndex(): number {
    return this.state.selectedDoc ? this.state.documents.indexOf(this.state.selectedDoc) : -1;
  }

  async init(culture: string): Promise<void> {
    this.#culture = culture;
    // The packs load one after the other, because currentCulture is checked after each load. Only
    // the language part counts: asking for "de-AT" and getting "de-DE" logs nothing.
    for (const [pack, owner] of Object.entries({ pxw: "App", zrlib: "Lib" })) {
      await language.init(pack, { culture, shouldLoadFromAppResources: true });
      if (languageOf(language.currentCulture) !== languageOf(culture))
        log.error(`${owner}: ${culture} Language Pack not available.`, "app.init");
    }
    ColourCodes.capturedError = ColourCodes.capturedSuccess;
    ColourCodes.selectError = ColourCodes.selectSuccess;
    // The empty change still produces a new state object and notifies the subscribers, so a view
    // can draw its texts again in the loaded language.
    this.store.setState({});
  }

  readonly setData = perfStat("AppComponent.setData")(function setData(
    this: AppComponent,
    entries: WidgetDocumentInput[],
  ): void {
    // This comes before clearData because it throws on an incomplete entry. The documents shown so
    // far, and the unit, then stay untouched.
    const { batch, documents, unit } = loadBatch(entries, this.#measurementUnit, this.#culture);
    this.clearData();
    this.#measurementUnit = unit;
    model.activeSession.batch = batch;
    const count = documents.length;
    log.trace(
      count ? `Added ${count} documents in the batch` : "No documents are added to batch",
      "app.component.setData",
    );
    const pages = documents.flatMap(({ children }) => [...children]);
    this.#images = new PageImages(pages);
    // Several widgets may share the page's model, so each navigates in its own batch.
    const session = { activeSession: { batch } };
    const picking = {
      navigator: new FieldNavigator(session, this.#tableService),
      formValidator: new FormValidator(session),
      tableService: this.#tableService,
    };
    const pageViewer = pages.length
      ? new ZRPageViewerComponent({ pages, picking }, this.controls)
      : undefined;
    // The viewer counts pages through the whole batch, so its index is looked up in the flat list
    // and onPageSelect finds the document from the page's parent.
    pageViewer?.pageChange.subscribe((index) => this.onPageSelect(pages[index]));
    this.store.setState({ documents, pageViewer });
    if (!count) return;
    this.showFilmstrip("Right");
    this._activateDocument(0, 0);
  });

  clearData(): void {
    this._destroyMessageHandler();
    this.state.pageViewer?.destroy();
    // The model is shared, so the batch is released only if the first document belongs to it. This
    // has to run before the store is emptied, since the documents are read from there.
    if (this.state.documents[0]?.root === model.activeSession.batch) model.activeSession.batch = undefined;
    this.#images = new PageImages([]);
    this.store.setState(empty);
  }

  /**
   * A bad position is logged and thrown to the caller, while activatePage only logs it. Naming the
   * document that is already active changes nothing and keeps its handler.
   */
  activateDocument(target: NavigationTarget, position?: number | string): void {
    if (!this.#messageHandler) return;
    log.trace(`(Widget.DocumentActivated: target: ${target} index: ${position})`);
    const { length } = this.state.documents;
    const { index, error } = _retrieveIndex(length, this.selectedDocIndex, { target, index: position });
    if (error) {
      log.error(error.message, "MessageHandler._activateDocument");
      throw error;
    }
    if (index !== this.selectedDocIndex) this._activateDocument(index, 0);
  }

  activatePage(target: NavigationTarget, position?: number | string): void {
    const { selectedDoc, selectedPage } = this.state;
    if (!selectedDoc?.children.length) return;
    // The current position is that of the page shown, which may still be waiting for its image and
    // so differ from the handler's _pageIndex.
    const { index, error } = _retrieveIndex(selectedDoc.children.length, selectedPage?.id ?? 0, {
      target,
      index: position,
    });
    if (error) log.error(error.message, "MessageHandler._activatePage");
    else this.#withPage(index, () => this.#messageHandler?.activatePage({ target: "Index", index }));
  }

  setPages(pageSet: PageSet): void {
    // Null and undefined must become NaN here, since Number(null) would be 0 and pass as the first
    // page. A numeric string such as "2" is accepted.
    const start = Number(pageSet?.pageIndex ?? Number.NaN);
    const images = this.#images;
    if (!Number.isInteger(start) || start < 0) {
      // The wait ends before the throw, or the loading region would stay on after a malformed
      // answer.
      images.stopWaiting();
      this.#showWaiting();
      throw invalidParameter("pageIndex", pageSet?.pageIndex);
    }
    const inputs = readPageInputs(pageSet.pages);
    const { pages, ended, wasRequested } = images.receive(start, inputs, this.state.selectedDoc);
    const unasked = { pageIndex: start, resume: () => this.activatePage("Index", start) };
    // Pages that answer a request, or that end a wait, resume the parked work. Pages that came
    // unasked activate the first page of the set instead.
    for (const { pageIndex, resume } of wasRequested || ended.length ? ended : [unasked]) {
      this.#answeredPage = pageIndex;
      resume();
    }
    this.#answeredPage = undefined;
    // The resumed work may have changed the selected page, so the cache gets the page that is
    // selected now.
    images._addToCache(pages, this.state.selectedPage);
    this.state.pageViewer?.refresh();
    this.#showWaiting();
  }

  activateField(name: string): void {
    this.#activeSelectedCellValue = undefined;
    const handler = this.#messageHandler;
    handler?.activateCell({ name });
    // The handler reports a page only if it differs from its own _pageIndex. If page 2 is awaited
    // while the handler is still on page 0, a field on page 0 gives no report, and this call
    // brings the view back. It is skipped if an event has replaced the handler.
    if (handler === this.#messageHandler)
      this._handlePageChange(handler?.document.getField(name)?.value?.pageId);
  }

  activateCell(name: string, rowIndex: number): void {
    const handler = this.#messageHandler;
    const request = { name, tableIndex: rowIndex };
    const index = handler?.document.getField(name)?.data.get(rowIndex)?.pageId ?? -1;
    this.#activeSelectedCellValue = request;
    // An unknown field or row, or a value without a page, has nothing to wait for. The handler
    // deals with it at once and logs a failure.
    if (index < 0) return void handler?.activateCell(request);
    this.#withPage(index, () => {
      // After a wait the page is activated first, so the host hears of the page before the cell.
      // That event may bring another activation or a deactivation, hence the comparison of
      // requests on the next line.
      if (index === this.#answeredPage) handler?.activatePage({ target: "Index", index });
      if (this.#activeSelectedCellValue === request) handler?.activateCell(request);
    });
  }

  deactivateField(): void {
    // Without this, a cell whose page arrives later would still be activated.
    this.#activeSelectedCellValue = undefined;
    this.#messageHandler?.deactivateField();
  }

  autoCompleteTable(tableName: string, rowIndex: number): void {
    if (!tableName) throw invalidParameter("tableName", tableName);
    const handler = this.#messageHandler;
    const selection = handler?.document.selectedField;
    if (!handler || !selection?.documentField.isArray)
      throw new WidgetError("The current field is not a table cell", WidgetErrorCode.InvalidCell);
    // Completion may start at the selected row or above it: with row 3 selected, 3 passes and 4
    // throws.
    if (selection.index < rowIndex)
      throw new WidgetError("Invalid row index", WidgetErrorCode.InvalidRowIndex);
    const resume = () => void this.#completeTable(handler, tableName, rowIndex);
    // Completion needs the document's pages, so it is parked if there is something to request and
    // otherwise starts at once.
    const request = this.#images.awaitDocument(handler.node, resume);
    if (request) this.#showWaiting(request);
    else resume();
  }

  insertTableRows(tableName: string, rowIndex: number, count: number): void {
    this.#messageHandler?.insertTableRows({ tableName, rowIndex, count });
  }

  deleteTableRows(tableName: string, rowIndex: number, count: number): void {
    this.#messageHandler?.deleteRows({ tableName, rowIndex, count });
  }

  enableZur(isOn: boolean): void {
    this.controls.select("suggest", isOn);
  }

  enableHighlightCaptured(isOn: boolean): void {
    this.controls.select("highlightCaptured", isOn);
  }

  showFilmstrip(position: FilmstripPosition): void {
    // Names that aren't keys of FilmstripPosition are ignored, which keeps the earlier position.
    if (Object.hasOwn(FilmstripPosition, position)) this.store.setState({ filmstripPosition: position });
  }

  /** The user chose a page of any document. */
  readonly onPageSelect = (page: PageNode | undefined): void => {
    // Without a page or a matching document the index is -1, and nothing is activated.
    const index = this.state.documents.findIndex(({ uid }) => uid === page?.parent?.uid);
    if (index === this.selectedDocIndex) this.activatePage("Index", page?.id);
    else if (index >= 0) this._activateDocument(index, page?.id ?? 0);
  };

  private _activateDocument(index: number, pageIndex: number): void {
    const node = this.state.documents[index];
    if (!node?.document) return;
    this._destroyMessageHandler();
    const handler = new MessageHandler(
      node,
      node.document,
      this.#tableService,
      this.#documentLifetime.signal,
    );
    this.#messageHandler = handler;
    // Both subscriptions must exist before the first message below, which would otherwise reach
    // nobody.
    handler.handleMessage.subscribe((message) => this._handleMessage(message));
    handler.update.subscribe(({ value }) => this._handlePageChange(value));
    this.store.setState({ selectedDoc: node, selectedPage: undefined, notice: "" });
    handler.sendMessage({ messageId: "WidgetDocumentActivated", data: { index } });
    // The host may have activated a field on another page meanwhile.
    if (node.children.length && handler._pageIndex < 0)
      handler.activatePage({ target: "Index", index: pageIndex });
  }

  private _destroyMessageHandler(): void {
    this.#documentLifetime.abort();
    this.#documentLifetime = new AbortController();
    this.#messageHandler = undefined;
    this.#images.stopWaiting();
    this.#showWaiting();
  }

  /** Shows a page of the active document and goes on, after the host has delivered its image if need be. */
  #withPage(index: number, resume: () => void): void {
    const { selectedDoc, pageViewer } = this.state;
    const page = selectedDoc?.children.get(index);
    if (!selectedDoc || !page) return;
    this.store.setState({ selectedPage: page });
    // The viewer's position runs across documents: with two documents of three pages each, page 1
    // of the second is number 4.
    pageViewer?.setActivePage(pageViewer.pages.indexOf(page));
    // The request is registered before getPages goes out, so a host may answer from within the
    // event. An answered page goes on even without an image.
    if (!isImageLoaded(page) && index !== this.#answeredPage)
      return void this.#showWaiting(this.#images.awaitPage(selectedDoc, index, resume));
    this.#images.stopWaiting("page");
    this.#showWaiting();
    resume();
  }

  private _handlePageChange(position = -1): void {
    // Comparing with the selected page stops the circle in which showing a page activates it and
    // its message asks to show it again.
    if (this.state.selectedPage?.id !== position) this.#withPage(position, () => {});
  }

  /** Brings the loading region up to date, and hands a new request to the host. */
  #showWaiting(request?: PageRequest): void {
    this.store.setState({ isLoading: this.#images.isWaiting || this.#runningCompletions > 0 });
    if (!request) return;
    const { pageIndex, pageCount } = request;
    this.emit("getPages", { documentIndex: this.selectedDocIndex, pageIndex, pageCount });
  }

  async #completeTable(handler: MessageHandler, tableName: string, rowIndex: number): Promise<void> {
    // A counter, not a flag, because a second completion may start while the first one waits for
    // the paint.
    this.#runningCompletions++;
    this.#showWaiting();
    await paintOrTimeout();
    // The region is switched off before the engine runs, but the browser can't paint during that
    // synchronous work, so it stays visible until the end.
    this.#runningCompletions--;
    this.#showWaiting();
    // The document may have changed during the wait. A returned error means failure; a success
    // sets its notice through _handleMessage.
    if (handler === this.#messageHandler && handler._autoCompleteTable({ tableName, rowIndex }))
      this.store.setState({ notice: text("table.failed") });
  }

  private _handleMessage(message: WidgetMessage): void {
    const handler = this.#messageHandler;
    const { messageId, data } = message;
    if (messageId === "WidgetPageActivated") this._handlePageChange(data.index);
    if (messageId === "WidgetAutoCompleteTable") this.autoCompleteTable(data.tableName, data.rowIndex);
    if (messageId === "WidgetInsertTableRows") handler?.insertTableRows(data, true);
    // A request can name no rows, as when the rows below the last one are to go. It is dropped
    // here, since deleteRows would report a count of 0 as an error.
    if (messageId === "WidgetDeleteTableRows" && data.count > 0) handler?.deleteRows(data);
    if (messageId === "DeleteTableTrailingRows") handler?.deleteTrailingRows(data.tableName);
    const event = toHostEvent(message, handler?.document, this.#measurementUnit);
    if (!event) return;
    const notice = messageId === "WidgetTableAutoCompleted" ? outcomeOf(data) : "";
    // The notice is set before the event goes out, because the host may start another operation
    // from it whose newer notice mustn't be overwritten.
    if (notice !== this.state.notice) this.store.setState({ notice });
    this.emit(event[0], event[1]);
  }

  #announceSwitch({ name }: ToolbarCommand): void {
    const { imageNavigate, suggestHighlight, capturedHighlight } = this.controls.state;
    if (name === "onImageNavigation") this.emit("oinEnabled", imageNavigate);
    if (name === "suggest") this.emit("zurEnabled", suggestHighlight);
    if (name === "highlightCaptured") this.emit("highlightCapturedEnabled", capturedHighlight);
  }
}

function outcomeOf({ resultRows, lacksPlaces }: TableCompletion): string {
  // Completed rows take precedence: with three of them the text names 3, whatever lacksPlaces
  // says.
  if (resultRows.length) return text("table.completed", resultRows.length);
  return text(lacksPlaces ? "table.noPlaces" : "table.nothingFound");
}

const languageOf = (culture = "") => culture.split("-")[0];

/** The engine blocks the page, so the loading region must show first. A hidden page never paints. */
const paintOrTimeout = () => Promise.race([nextPaint(), new Promise((resolve) => setTimeout(resolve, 100))]);
