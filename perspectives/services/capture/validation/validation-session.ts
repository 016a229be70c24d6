import { createStore } from "zustand/vanilla";
import { failure, messageOf, type Result, success } from "#base/result";
import {
  DataApi,
  type HostMethods,
  loadValueReaders,
  type TableRows,
  type WidgetDocumentInput,
  type WidgetEvents,
} from "#capture/widget";
import { appContext, notify } from "#shell/context";
import { runRequest } from "#shell/net";
import { CaptureJsApiCall, recordCaptureWidgetEvent } from "#shell/script-calls";
import { type DefinedValues, retypedPlaces, tableNameOf } from "./definitions.ts";
import type { ValidationRecord } from "./extraction.ts";
import {
  deleteRows,
  type FieldList,
  fromWidget,
  insertRows,
  mergeCompletedRows,
  type Place,
  placesWithError,
  rowCount,
  updateValue,
  valueAt,
} from "./field-list.ts";
import { addCapturePages, buildCaptureDocument, buildDocumentTypeDefinition } from "./payloads.ts";

export interface ValidationState {
  record: ValidationRecord | undefined;
  active: Place | undefined;
  /** Where a text is being typed that the widget hasn't got. */
  typed: Place | undefined;
  /** The service hasn't got the latest values or definitions. */
  hasChanges: boolean;
  /** The service has learned from the values as they are. */
  wasSent: boolean;
}

type WidgetEvent = {
  [Name in keyof WidgetEvents]: { type: Name; detail: WidgetEvents[Name] };
}[keyof WidgetEvents];

/** What the console says when a call fails. */
const errorTexts = {
  init: "Init error",
  activateField: "Field activation error",
  activateCell: "Cell activation error",
  activatePage: "Page activation error",
  deactivateField: "Field deactivation error",
  clearData: "Clear Data error",
  setData: "Set data error",
  insertTableRows: "Insert error",
  deleteTableRows: "Remove rows error",
  showFilmstrip: "Filmstrip error",
  autoCompleteTable: "Autocomplete error",
};

const empty: ValidationState = {
  record: undefined,
  active: undefined,
  typed: undefined,
  hasChanges: false,
  wasSent: false,
};

const isSamePlace = (a: Place | undefined, b: Place | undefined) => a?.name === b?.name && a?.row === b?.row;

/** Keeps a document's values in step with the image widget. Calls and events are recorded in the API Drawer. */
export class ValidationSession {
  readonly store = createStore<ValidationState>(() => empty);
  #widget: Element | null = null;
  #whenReady: Promise<unknown> | undefined;
  #activePage = 0;
  /** Documents on their way to the widget, which turns to the first page with each. */
  #sending = 0;
  #readers: Awaited<ReturnType<typeof loadValueReaders>> | undefined;
  /** The widget announces the host's own row changes too. */
  #isChangingRows = false;

  get state(): ValidationState {
    return this.store.getState();
  }

  /** `defined` settles once the element has its methods. */
  attach(widget: Element, defined: Promise<void>): Promise<unknown> {
    this.#widget = widget;
    this.#whenReady = Promise.all([loadValueReaders(), defined]).then(
      ([readers]) => {
        this.#readers = readers;
        // An element that left the page before it was defined never gets its methods.
        return widget.isConnected ? this.#call("init", ["en-US"]) : undefined;
      },
      (error) => notify("error", `The image widget could not be loaded.|${messageOf(error)}`),
    );
    return this.#whenReady;
  }

  readonly handleEvent = (event: Event): void => {
    const detail = event instanceof CustomEvent ? event.detail : undefined;
    recordCaptureWidgetEvent(event.type || "captureGenericEvent", detail ?? 0, runRequest, appContext());
    this.#follow({ type: event.type, detail } as WidgetEvent);
  };

  /** When the widget refuses the document, the earlier one stays open. */
  async open(record: ValidationRecord): Promise<Result<unknown>> {
    await this.#whenReady;
    const sent = await this.#send(record);
    if (sent.ok) {
      this.store.setState({ ...empty, record });
      this.#activePage = 0;
    }
    return sent;
  }

  readonly discard = (): void => this.store.setState(empty);

  async clear(): Promise<void> {
    this.discard();
    await this.#whenReady;
    await this.#call("deactivateField", [], "deactivateField error");
    await this.#call("clearData", []);
  }

  /** Without a place, nothing is active. */
  activate(place?: Place): void {
    if (isSamePlace(place, this.state.active)) return;
    this.store.setState({ active: place });
    this.#showActive(place);
  }

  turnPage(to: "Previous" | "Next"): void {
    void this.#call("activatePage", [to]);
  }

  /** What shows for a place. A number has the document's signs, as it is read in them when it is changed. */
  textAt(place: Place, isNumber: boolean): string {
    const { record, typed } = this.state;
    const value = (record && valueAt(record.nodes, place)?.value) ?? "";
    if (!record || !isNumber || isSamePlace(place, typed)) return value;
    return this.#readers?.writeStoredNumber(value, record.locale) ?? value;
  }

  /** The text is read as a value, and goes to the widget, with the next `flush`. */
  type(place: Place, value: string): void {
    if (!isSamePlace(place, this.state.typed)) this.flush();
    this.store.setState({ typed: place });
    this.#changeNodes((nodes) => updateValue(nodes, place, { value, error: "" }));
  }

  readonly flush = (): void => {
    const { typed } = this.state;
    if (!typed) return;
    this.#readValues([typed]);
    this.store.setState({ typed: undefined });
    void this.#refresh();
  };

  insertRows(index: number, count: number): Promise<void> {
    return this.#changeRows("insertTableRows", insertRows, index, count);
  }

  deleteRows(index: number, count: number): Promise<void> {
    return this.#changeRows("deleteTableRows", deleteRows, index, count);
  }

  /** The rows up to the active one are the examples. */
  completeTable(): Promise<Result<unknown>> {
    return this.#call("autoCompleteTable", [this.#tableName, this.state.active?.row ?? -1]);
  }

  define(change: (values: DefinedValues) => DefinedValues): Promise<void> {
    const { record } = this.state;
    this.store.setState({
      record: record && { ...record, ...change(record), isTypeStored: false },
      active: undefined,
      hasChanges: true,
      wasSent: false,
    });
    if (record && this.state.record) this.#readValues(retypedPlaces(record, this.state.record), true);
    return this.#refresh();
  }

  setLocale(locale: string): Promise<void> {
    const { record } = this.state;
    this.store.setState({ record: record && { ...record, locale } });
    if (record) this.#readValues(placesWithError(record.nodes), true);
    return this.#refresh();
  }

  /**
   * The service has the document type of `stored`, under this name. False if another document is open by now, or the
   * type has been changed further.
   */
  markTypeStored(documentTypeName: string, stored: ValidationRecord): boolean {
    const { record } = this.state;
    if (record?.scalarFields !== stored.scalarFields || record.arrayFields !== stored.arrayFields)
      return false;
    this.store.setState({
      record: {
        ...record,
        documentTypeName,
        isTypeStored: true,
        isTypeUnread: false,
        isUnclassified: false,
      },
    });
    return true;
  }

  /** The service has the values of `sent`, which may have changed meanwhile. */
  markSent(sent: ValidationRecord): void {
    if (sent === this.state.record) this.store.setState({ hasChanges: false, wasSent: true });
  }

  get #tableName(): string {
    return this.state.record ? tableNameOf(this.state.record) : "";
  }

  #follow({ type, detail }: WidgetEvent): void {
    const change = (place: Place, value: Parameters<typeof fromWidget>[0]) =>
      this.#changeNodes((nodes) => updateValue(nodes, place, fromWidget(value)));
    if (type === "fieldValueChanged") change({ name: detail.name, row: -1 }, detail);
    if (type === "cellValueChanged") change({ name: detail.column, row: detail.row }, detail);
    if (type === "fieldActivated") this.store.setState({ active: { name: detail.name, row: -1 } });
    if (type === "cellActivated") this.store.setState({ active: { name: detail.column, row: detail.row } });
    if (type === "pageActivated" && this.#sending === 0) this.#activePage = detail;
    if (type === "tableRowsInserted" && !this.#isChangingRows) this.#applyRows(insertRows, detail);
    if (type === "tableRowsDeleted" && !this.#isChangingRows) this.#applyRows(deleteRows, detail);
    if (type === "tableAutoCompleted") {
      console.log(`Index: ${detail.rowIndex}, number: ${detail.resultRows.length}`);
      this.#changeNodes((nodes) => mergeCompletedRows(nodes, detail));
      this.#markErrors();
    }
  }

  /** The widget reports the cells that it has completed without their errors. */
  #markErrors(): void {
    const { record } = this.state;
    const [input] = record ? toWidgetInput(record) : [];
    const errors = (input && this.#readers?.findErrors(input)) ?? [];
    this.#changeNodes((nodes) =>
      errors.reduce((list, { error, ...place }) => updateValue(list, place, { error }), nodes),
    );
  }

  /** Brings typed texts into the form that the widget gives them, each with its place on the page. */
  #readValues(places: readonly Place[], keepPlaces = false): void {
    const { record } = this.state;
    const read = this.#readers?.readTypedValue;
    if (!record || !read || places.length === 0) return;
    const [input] = toWidgetInput(record);
    this.#changeNodes((nodes) =>
      places.reduce((list, place) => {
        const { value: text, locationRect } = valueAt(list, place) ?? {};
        const request = { name: place.name, row: Math.max(place.row, 0), text: text?.trim() ?? "" };
        const typed = input && read(input, { ...request, pageIndex: this.#activePage });
        if (!typed) return list;
        const { pageId, locationRect: found, ...change } = fromWidget(typed);
        return updateValue(list, place, {
          ...change,
          ...(!(keepPlaces && locationRect) && { pageId, locationRect: found }),
        });
      }, nodes),
    );
  }

  #changeNodes(change: (nodes: FieldList) => FieldList): void {
    const { record, active } = this.state;
    const nodes = record && change(record.nodes);
    if (!nodes || nodes === record.nodes) return;
    this.store.setState({
      record: { ...record, nodes },
      active: active && active.row < rowCount(nodes) ? active : undefined,
      hasChanges: true,
      wasSent: false,
    });
  }

  #applyRows(change: typeof insertRows, { rowIndex, count }: Omit<TableRows, "tableName">): void {
    if (change === insertRows) console.log(`Index: ${rowIndex}, number: ${count}`);
    this.#changeNodes((nodes) => change(nodes, rowIndex, count));
  }

  async #changeRows(
    operation: "insertTableRows" | "deleteTableRows",
    change: typeof insertRows,
    rowIndex: number,
    count: number,
  ): Promise<void> {
    this.#applyRows(change, { rowIndex, count });
    this.#isChangingRows = true;
    const called = this.#call(operation, [this.#tableName, rowIndex, count]);
    this.#isChangingRows = false;
    if ((await called).ok && (await this.#call("clearData", [null])).ok) await this.#refresh();
  }

  /** Sends the document again, and returns to the page and the field where the user is by then. */
  async #refresh(): Promise<void> {
    if (!this.state.record || !(await this.#send(this.state.record)).ok) return;
    const page = this.#activePage;
    const shown = this.state.active && this.#showActive(this.state.active);
    this.#activePage = page;
    if (page !== (shown ?? 0)) await this.#call("activatePage", ["Index", page]);
  }

  async #send(record: ValidationRecord): Promise<Result<unknown>> {
    this.#sending++;
    const sent = await this.#call("setData", [toWidgetInput(record)]);
    this.#sending--;
    if (sent.ok && record.jpegArr.length === 1) await this.#call("showFilmstrip", ["None"]);
    return sent;
  }

  /** The page that the widget turns to, which it does without an event. */
  #showActive(place: Place | undefined): number | undefined {
    if (!place) return void this.#call("deactivateField", []);
    if (place.row < 0) this.#call("activateField", [place.name]);
    else this.#call("activateCell", [place.name, place.row]);
    const { pageId = 0, locationRect } = valueAt(this.state.record?.nodes ?? [], place) ?? {};
    if (!locationRect?.height) return undefined;
    this.#activePage = Math.max(pageId - 1, 0);
    return this.#activePage;
  }

  /** The widget's method runs before this returns. */
  #call<Name extends keyof typeof errorTexts>(
    name: Name,
    args: Parameters<HostMethods[Name]>,
    errorText = errorTexts[name],
  ): Promise<Result<unknown>> {
    return new Promise((resolve) => {
      const onOk = (result: unknown) => resolve(success(result));
      const onError = (error: unknown) => {
        console.log(errorText, error);
        resolve(failure(messageOf(error)));
      };
      CaptureJsApiCall({
        target: this.#widget,
        operation: name,
        args,
        onOk,
        onError,
        runRequest,
        appCtx: appContext(),
      });
    });
  }
}

function toWidgetInput(record: ValidationRecord): WidgetDocumentInput[] {
  const { scalarFields, arrayFields, documentTypeName, locale, nodes } = record;
  const dataApi = new DataApi();
  const type = buildDocumentTypeDefinition(scalarFields, arrayFields, documentTypeName);
  const document = buildCaptureDocument(dataApi, { ...type, locale }, nodes, arrayFields);
  addCapturePages(document, record.jpegArr, record.extractResponse);
  return dataApi.convertToTC([document]);
}
