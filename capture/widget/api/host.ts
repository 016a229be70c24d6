/** The element's methods and events. Pages and rows count from 0. */
import type { PageSet, Rectangle, WidgetDocumentInput } from "./input.ts";

export const NavigationTarget = {
  Index: "Index",
  Previous: "Previous",
  Next: "Next",
  First: "First",
  Last: "Last",
} as const;
export type NavigationTarget = keyof typeof NavigationTarget;

export const FilmstripPosition = { Right: "Right", Bottom: "Bottom", None: "None" } as const;
export type FilmstripPosition = keyof typeof FilmstripPosition;

export interface HostMethods {
  /** Loads the language packs of a culture such as "en-US". A missing pack is only logged. */
  init(culture: string): Promise<void>;
  /** Replaces the batch and shows its first page. After a `WidgetError` the earlier batch is still open. */
  setData(documents: WidgetDocumentInput[]): void;
  clearData(unused?: null): void;
  activateDocument(target: NavigationTarget, index?: number | string): void;
  activatePage(target: NavigationTarget, index?: number | string): void;
  setPages(pageSet: PageSet): void;
  activateField(name: string): void;
  activateCell(name: string, rowIndex: number): void;
  deactivateField(): void;
  /** Learns from the rows up to `rowIndex`, and replaces the later ones with the rows that it finds. */
  autoCompleteTable(tableName: string, rowIndex: number): void;
  /** The first new row gets `rowIndex`. A negative index appends. */
  insertTableRows(tableName: string, rowIndex: number, count: number): void;
  deleteTableRows(tableName: string, rowIndex: number, count: number): void;
  /** Switches the highlighting of suggestions. */
  enableZur(isOn: boolean): void;
  enableHighlightCaptured(isOn: boolean): void;
  showFilmstrip(position: FilmstripPosition): void;
}

export type FieldValue = string | number | boolean | null;

export interface LocatedValue {
  value: FieldValue;
  pageIndex: number;
  /** In the host's `MeasurementUnit`, rounded. */
  rectangle: Rectangle;
}

export interface ResultCell extends LocatedValue {
  column: string;
  row: number;
}

export interface TableRows {
  tableName: string;
  rowIndex: number;
  count: number;
}

/** The `detail` of each event. */
export interface WidgetEvents {
  documentActivated: number;
  pageActivated: number;
  fieldActivated: { name: string };
  /** `name` is the table's. */
  cellActivated: { name: string; column: string; row: number };
  fieldValueChanged: LocatedValue & { name: string };
  cellValueChanged: ResultCell & { table: string };
  /** Also raised by the host's own `insertTableRows`, before that call returns. */
  tableRowsInserted: TableRows;
  /** Also raised by the host's own `deleteTableRows`, before that call returns. */
  tableRowsDeleted: TableRows;
  /**
   * The table keeps its rows before `rowIndex`; `resultRows` replace the others. When nothing was found,
   * `resultRows` is empty and the table is as it was.
   */
  tableAutoCompleted: { rowIndex: number; resultRows: ResultCell[][] };
  /** The host answers with `setPages`. */
  getPages: { documentIndex: number; pageIndex: number; pageCount: number };
  /** The user switched on-image navigation. */
  oinEnabled: boolean;
  /** The user switched the highlighting of suggestions. */
  zurEnabled: boolean;
  highlightCapturedEnabled: boolean;
}

export type WidgetEventName = keyof WidgetEvents;

export const widgetEventNames = [
  "documentActivated",
  "pageActivated",
  "fieldActivated",
  "cellActivated",
  "fieldValueChanged",
  "cellValueChanged",
  "tableRowsInserted",
  "tableRowsDeleted",
  "tableAutoCompleted",
  "getPages",
  "oinEnabled",
  "zurEnabled",
  "highlightCapturedEnabled",
] as const satisfies WidgetEventName[];

export const tagName = "pxw-image-widget";

export type ImageWidget = HostMethods & {
  addEventListener<Name extends WidgetEventName>(
    type: Name,
    listener: (event: CustomEvent<WidgetEvents[Name]>) => void,
    options?: AddEventListenerOptions,
  ): void;
} & HTMLElement;

declare global {
  interface HTMLElementTagNameMap {
    "pxw-image-widget": ImageWidget;
  }
}
