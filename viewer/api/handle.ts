import type { JsonRecord } from "#base/json";
import type { BannerSettings } from "#viewer/export";
import type { FailureResult } from "#viewer/services";
import type {
  ContentStatus,
  FeatureOptions,
  IntegrationDataResolver,
  PageStyles,
  ViewerLayout,
  ViewerOptions,
} from "#viewer/store";

/** A call that failed gives a `FailureResult`; none throws for input that it can't use. */
export type OperationResult<Data = object> = ({ success: true } & Data) | FailureResult;

/** The operations that a host calls. Each takes and gives plain data, so that a call can be recorded and repeated. */
export interface ViewerHandle {
  readonly id: string;

  /** Replaces the headers of the viewer's requests. "Authorization", "gkrtoken" and "x-zbq-token" are sent. */
  setHttpHeaders(headers: Record<string, string>): OperationResult;
  setFeatureOptions(options: FeatureOptions): OperationResult;
  setOptions(options: ViewerOptions): OperationResult;
  setSearchHost(host: string): OperationResult;
  setSearchApiPrefix(prefix: string): OperationResult;
  setMarkupHost(host: string): OperationResult;
  setPublishingHost(host: string): OperationResult;
  setLoadDeletedMarkups(value: boolean): OperationResult;
  setIntegrationDataResolver(resolver?: IntegrationDataResolver): OperationResult;
  /** Loads the markup tools, then raises "markupFeaturesAvailable" once. `setMarkupHost` does so too. */
  enableMarkups(): Promise<OperationResult>;

  /** Shows the viewer in its element. Setting a layout and adding a document do so too. */
  render(): OperationResult;
  setLayout(layout: ViewerLayout): OperationResult;
  /** Closes all documents and drops notifications. With `unmount` the viewer also leaves its element. */
  clearViewer(unmount?: boolean): OperationResult;

  /**
   * Adds a publication after those that are open, and follows it while the service works on it.
   * @param view goes to its first page
   * @param markupId the source of its markups in the markup service; default: the publication's id
   */
  addPublication(record: unknown, view?: boolean, markupId?: string | null): OperationResult<{ pid: string }>;
  /**
   * Adds a PDF, TIFF or image that is rendered in the page. Resolves when it is open or has failed.
   * @param markupId the source of its markups in the markup service; default: `url`
   */
  addCsrDocBySource(
    url: string,
    formatHint: string,
    filenameHint: string,
    tags?: JsonRecord[],
    view?: boolean,
    markupId?: string | null,
  ): Promise<OperationResult<{ pid: string }>>;
  clearAllPublications(): OperationResult;
  /** Shows a status in place of a document. */
  setStatus(status?: ContentStatus): OperationResult;
  /** Colors the pages of a document, as far as their drawings have a background rule. */
  setPageStyles(pid: string, styles: PageStyles): OperationResult;
  /** The banners and the watermark of each page that is open, as XML. */
  getBannersXml(settings: BannerSettings): Promise<OperationResult<{ xml: string }>>;
  /** Searches the open documents, and shows the hits. */
  search(term: string): OperationResult;
  /**
   * Closes what is open and shows the differences between two complete publications. Once `enableMarkups` has resolved,
   * what their redactions cover is covered here too.
   * @param markupIds the sources of their markups; default: the publications' ids
   */
  compare(
    first: unknown,
    second: unknown,
    mode?: "text" | "graphical",
    markupIds?: (string | null | undefined)[],
  ): OperationResult;
  /** Exports the active publication without the dialog. Raises the same events. */
  exportDocument(options?: ExportOptions): Promise<OperationResult<{ publication: JsonRecord }>>;
}

export interface ExportOptions {
  /** Default "pdf". */
  format?: "pdf" | "tiff";
  /** The id of an export action. Default "download". */
  action?: string;
  /** Values of the export form's fields, over the layout's defaults. */
  [field: string]: unknown;
}

/** The `detail` of the viewer's events. Each is a `CustomEvent` on `window`, named "<viewDetail>-<name>". */
export interface ViewerEvents {
  markupFeaturesAvailable: null;
  /** The number of markups. */
  markupsLoaded: number;
  /** Whether there are unsaved markups, whenever that changes. */
  markupsDirty: boolean;
  /** Whether a save is running, whenever that changes. What it has saved isn't dirty any more when it ends. */
  markupsSaving: boolean;
  modalOpened: string;
  modalClosed: string;
  loadRasterFailure: {
    pid: string;
    index: number;
    name: string;
    uri: string;
    mimeType: string;
    error: unknown;
  };
  /** From `CloseButton` and `ClosePreviewButton`. */
  close: null;
  viewerExpanded: null;
  viewerCollapsed: null;
  requestClassicViewer: null;
  /** At the begin and the end of each export. One that runs is canceled when its document closes. */
  exporting: boolean;
  exportFailure: { action: string; error: string };
  /** The record of the complete export publication. The host downloads or saves its artifact. */
  [exportSuccess: `exportSuccess-${string}`]: JsonRecord;
  [customButton: `${string}Click`]: { layoutKey: string; pid?: string; layout: ViewerLayout };
  [customDropdown: `${string}Select`]: { layoutKey: string; pid?: string; value: string };
  /** `elementId` names an element in the viewer's shadow root. */
  [pane: `${string}PaneLoaded`]: { eventKey: string; component: string; elementId: string };
}

export interface ViewerEntryArguments {
  /** The element to render into, or its id. Default "ny-view-root". */
  id?: string | Element;
  options?: ViewerOptions;
  /** Viewers share the page's store. An isolated one has its own, as a second copy of the script would. */
  isolated?: boolean;
}

/** An event of the viewer. `viewerId` is the `id` of the handle whose viewer raised it. */
export type ViewerEvent<Name extends keyof ViewerEvents> = CustomEvent<ViewerEvents[Name]> & {
  viewerId: string;
};

/** The events under the prefix that they have by default. */
type WindowEvents = { [Name in keyof ViewerEvents as `cantrixView-${Name}`]: ViewerEvent<Name> };

declare global {
  interface WindowEventMap extends WindowEvents {}
}
