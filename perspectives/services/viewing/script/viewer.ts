import { appContext, useAppContext } from "#shell/context";
import { runRequest } from "#shell/net";
import { recordViewerEvent, scriptApis, ViewerJsApiCall } from "#shell/script-calls";
import type { ViewerJsApi } from "./viewer-script.ts";

type Operation = Exclude<keyof ViewerJsApi, "id">;

/** Events that any layout can raise. */
const commonEvents = [
  "markupFeaturesAvailable",
  "markupsLoaded",
  "markupsDirty",
  "markupsSaving",
  "loadRasterFailure",
  "modalOpened",
  "modalClosed",
  "viewerExpanded",
  "viewerCollapsed",
  "exporting",
  "exportFailure",
];

/** A document that the viewer renders from its file, without a publication. */
export interface SourceDocument {
  sourceFile: string;
  formatHint: string;
  filenameHint: string;
}

/** A viewer in the page. Its calls and events go to the API Drawer, and end with its signal. */
export class Viewer {
  readonly signal: AbortSignal;
  readonly #api: ViewerJsApi;
  readonly #handlers = new Map<string, ((detail: unknown) => void) | undefined>();

  constructor(api: ViewerJsApi, signal: AbortSignal) {
    this.#api = api;
    this.signal = signal;
    const covered = scriptApis.viewerRef.current;
    scriptApis.viewerRef.current = api;
    for (const name of commonEvents) this.listen(name);
    const unsubscribe = useAppContext.subscribe(({ token }, before) => {
      if (token !== before.token) void this.#sendToken();
    });
    signal.addEventListener("abort", () => {
      unsubscribe();
      if (scriptApis.viewerRef.current === api) scriptApis.viewerRef.current = covered;
      // The viewer's React root can't unmount while the app's is rendering.
      setTimeout(() => this.#call("clearViewer", [true]));
    });
  }

  /** Calls an operation. Resolves with its result, or with undefined if it threw or the viewer is closed. */
  async invokeViewerApi<Name extends Operation>(
    operation: Name,
    ...args: Parameters<ViewerJsApi[Name]>
  ): Promise<Awaited<ReturnType<ViewerJsApi[Name]>> | undefined> {
    if (this.signal.aborted) return undefined;
    return (await this.#call(operation, args)) as Awaited<ReturnType<ViewerJsApi[Name]>> | undefined;
  }

  /** Tells the viewer the token and the services' addresses, a pause before each call. */
  initViewerApi(withSearch: boolean): Promise<void> {
    const { baseUrl } = appContext();
    const ofSearch = [
      () => this.invokeViewerApi("setSearchHost", baseUrl),
      () => this.invokeViewerApi("setSearchApiPrefix", "highlight/search"),
    ];
    return paced([
      () => this.#sendToken(),
      () => this.invokeViewerApi("setFeatureOptions", { showMarkupPopover: false }),
      ...(withSearch ? ofSearch : []),
      () => this.invokeViewerApi("setMarkupHost", baseUrl),
      () => this.invokeViewerApi("setPublishingHost", baseUrl),
    ]);
  }

  /** Closes all documents, a pause before each call. */
  clear(): Promise<void> {
    return paced([
      () => this.invokeViewerApi("clearAllPublications"),
      () => this.invokeViewerApi("clearViewer", false),
    ]);
  }

  addSource({ sourceFile, formatHint, filenameHint }: SourceDocument, markupId: string | null) {
    const origins = [{ origin: "viewer-lumetry" }];
    // Shows if the viewer adds no document, since it can't render this format.
    const docInfo = { downloadUrl: sourceFile, title: filenameHint };
    void this.invokeViewerApi("setStatus", { issueType: "documentError", docInfo });
    return this.invokeViewerApi(
      "addCsrDocBySource",
      sourceFile,
      formatHint,
      filenameHint,
      origins,
      true,
      markupId,
    );
  }

  /**
   * Records an event, which is named without its prefix. A name is registered once; a further `handler` replaces
   * the earlier one.
   */
  listen(name: string, handler = this.#handlers.get(name)): void {
    const isRegistered = this.#handlers.has(name);
    this.#handlers.set(name, handler);
    if (isRegistered) return;
    const listener = (event: Event) => {
      const { type, detail, viewerId = this.#api.id } = event as CustomEvent & { viewerId?: string };
      if (viewerId !== this.#api.id) return;
      recordViewerEvent(type, detail, runRequest, appContext());
      this.#handlers.get(name)?.(detail);
    };
    window.addEventListener(`${window.viewDetail}-${name}`, listener, { signal: this.signal });
  }

  #sendToken() {
    return this.invokeViewerApi("setHttpHeaders", { Authorization: `Bearer ${appContext().token}` });
  }

  #call(operation: Operation, args: readonly unknown[]): Promise<unknown> {
    return new Promise((resolve) =>
      ViewerJsApiCall({
        target: this.#api,
        operation,
        args,
        onOk: resolve,
        onError: () => resolve(undefined),
        runRequest,
        appCtx: appContext(),
      }),
    );
  }
}

/** Starts calls in order, each after the pause that the developer has set for calls. */
export async function paced(calls: (() => unknown)[]): Promise<void> {
  const { pause } = appContext();
  for (const call of calls) {
    if (pause > 0) await new Promise((resolve) => setTimeout(resolve, pause));
    call();
  }
}
