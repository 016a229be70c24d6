/*
 * Builds the methods through which a host page drives the viewer, in three groups that take the
 * store and, where something has to appear, the functions that mount and unmount it. Arguments are
 * checked first, so a refused call answers with a failure result and leaves the store as it was.
 * What passes becomes store actions, which `apply` dispatches one after the other. Operations that
 * show something call `render` before they touch the store. Opening by record goes on in the
 * background after the call has returned, while opening by source, exporting and building banners
 * are awaited.
 */
import { newId } from "#base/id";
import { isRecord, isSameJson, readList, readRecord, readText } from "#base/json";
import { compare, startCompare } from "#viewer/compare";
import { showClientSideDocument } from "#viewer/csr";
import { bannerRecords, bannersToXml, exportDocument, formatOf } from "#viewer/export";
import { openPublication } from "#viewer/pages";
import { searchFor } from "#viewer/search";
import { failureResult, readPublication } from "#viewer/services";
import {
  type Action,
  closeDocument,
  goToPage,
  importMarkupModules,
  type OpenPublication,
  openPanel,
  selectCurrentPosition,
  selectLayoutEntry,
  setContentStatus,
  setCustomHeaders,
  setFeatureOptions,
  setIntegrationDataResolver,
  setLayout,
  setLoadDeletedMarkups,
  setMarkupHost,
  setOptions,
  setPageStyles,
  type ViewerStore,
} from "#viewer/store";
import type { OperationResult, ViewerHandle } from "./handle.ts";
import { loadMarkupModules } from "./viewer-store.ts";

type Operations<Name extends keyof ViewerHandle> = Pick<ViewerHandle, Name>;

/**
 * Shared by the operations that succeed, so a result with more fields is spread into a new object
 * and this one stays unchanged.
 */
const done = { success: true } as const;
const expected = (what: string) => failureResult(`Expected ${what}`);

/**
 * Dispatches in the order of the arguments, so a later action meets the state that an earlier one
 * left. Success means that the actions were dispatched, not that work they start has ended.
 */
function apply({ dispatch }: ViewerStore, ...actions: Action[]): OperationResult {
  for (const action of actions) dispatch(action);
  return done;
}

export function viewOperations(
  store: ViewerStore,
  render: () => boolean,
  unmount: () => void,
): Operations<"render" | "setLayout" | "clearViewer" | "setStatus"> {
  return {
    render: () => (render() ? done : failureResult("The viewer's element is not in the page")),
    setLayout(layout) {
      if (!isRecord(layout)) return expected("a layout object");
      // Its answer isn't used here: the layout goes into the store even when there is no element
      // to render in.
      render();
      return apply(store, setLayout({ layout }), openPanel({ panel: null }));
    },
    setStatus(status) {
      render();
      return apply(store, setContentStatus({ status }));
    },
    clearViewer(leavesElement) {
      // Only the unmounting depends on the argument; the document is closed in both cases.
      if (leavesElement) unmount();
      return apply(store, closeDocument());
    },
  };
}

export function settingOperations(store: ViewerStore) {
  // Takes the action to make and gives back the method of the handle. Anything that isn't an
  // object is answered with a failure before an action is made.
  const withRecord =
    <Value>(toAction: (value: Value) => Action) =>
    (value: Value) =>
      isRecord(value) ? apply(store, toAction(value)) : expected("an object");
  /** Addresses are joined with a slash, so one at the end is dropped. */
  const withAddress = (toActions: (address: string) => Action[]) => (address: string) =>
    typeof address === "string"
      ? apply(store, ...toActions(address.replace(/\/+$/, "")))
      : expected("a text");
  return {
    setHttpHeaders: withRecord((headers) => setCustomHeaders({ headers })),
    setFeatureOptions: withRecord((options) => setFeatureOptions({ options })),
    setOptions: withRecord((options) => setOptions({ options })),
    setSearchHost: withAddress((searchHost) => [setOptions({ options: { searchHost } })]),
    setSearchApiPrefix: withAddress((searchApiPrefix) => [setOptions({ options: { searchApiPrefix } })]),
    setPublishingHost: withAddress((publishingHost) => [setOptions({ options: { publishingHost } })]),
    setMarkupHost: withAddress((host) => [setMarkupHost({ host }), importMarkupModules()]),
    setLoadDeletedMarkups: (value) => apply(store, setLoadDeletedMarkups({ value: Boolean(value) })),
    setIntegrationDataResolver: (resolver) => apply(store, setIntegrationDataResolver({ resolver })),
    setPageStyles: (pid, styles) => apply(store, setPageStyles({ pid, styles })),
    async enableMarkups() {
      // The action and the call below lead to the same load, since `loadMarkupModules` keeps one
      // promise for each store. The call is there to wait for the outcome.
      store.dispatch(importMarkupModules());
      return (await loadMarkupModules(store))
        ? done
        : failureResult(store.intl.formatMessage("markupModulesFailure"));
    },
  } satisfies Partial<ViewerHandle>;
}

export function documentOperations(store: ViewerStore, render: () => boolean) {
  // Keeps the raw record beside the fields that were read from it.
  const opened = (record: unknown): OpenPublication => ({
    ...readPublication(record),
    record: readRecord(record),
  });
  return {
    addPublication(record, view = true, markupId) {
      const publication = { ...opened(record), markupId: markupId ?? undefined };
      // An empty id is refused before anything is rendered, as the id is also the `pid` that the
      // host gets back.
      if (!publication.id) return expected("a publication record with an id");
      render();
      // Not awaited, so the result below comes before the document has loaded and says nothing
      // about a load that fails.
      void openPublication(store, publication, view);
      return { ...done, pid: publication.id };
    },
    async addCsrDocBySource(sourceFile, formatHint, filenameHint, tags, view = true, markupId) {
      if (!readText(sourceFile)) return expected("the document's address");
      render();
      const pid = newId();
      const shown = await showClientSideDocument(store, {
        pid,
        sourceFile,
        formatHint: readText(formatHint),
        filenameHint: readText(filenameHint),
        tags: readList(tags).map(readRecord),
        view,
        markupId: markupId ?? undefined,
      });
      return shown.ok ? { ...done, pid } : failureResult(shown.reason);
    },
    clearAllPublications: () => apply(store, closeDocument()),
    search(term) {
      searchFor(store, readText(term));
      return done;
    },
    compare(firstRecord, secondRecord, mode = "text", [firstMarkupId, secondMarkupId] = []) {
      const first = { ...opened(firstRecord), markupId: firstMarkupId ?? undefined };
      const second = { ...opened(secondRecord), markupId: secondMarkupId ?? undefined };
      // Checked before the current document is closed, so a comparison that is refused leaves it
      // open.
      if (
        ![first, second].every(
          ({ status, artifacts }) => status === "Complete" && artifacts.pages?.pageValues.length,
        )
      ) {
        return expected("two complete publications with the links of their pages");
      }
      // The two sides are told apart by id. A publication compared with itself gets a new id for
      // its second side, and that side falls back on the shared id for its markups.
      if (first.id === second.id)
        Object.assign(second, { id: newId(), markupId: second.markupId || first.id });
      // The side with fewer pages is the companion, and the second one when both have as many: 1
      // and 2 pages make the first the companion, 2 and 2 the second.
      (first.pageCount < second.pageCount ? first : second).isCompanion = true;
      render();
      const pids: [string, string] = [first.id, second.id];
      // The other way to compare the same documents goes on with the page.
      const isSame = isSameJson(compare.select(store.getState()).comparison?.pids, pids);
      // Read before the document is closed below, because the position belongs to the comparison
      // that is about to go. Other documents start at 0, which needs no `goToPage`.
      const position = isSame ? selectCurrentPosition(store.getState()) : 0;
      store.dispatch(closeDocument());
      for (const publication of [first, second]) void openPublication(store, publication, true);
      return apply(
        store,
        startCompare({ comparison: { mode: mode === "graphical" ? mode : "text", pids } }),
        ...(position > 0 ? [goToPage({ position, scroll: true })] : []),
      );
    },
    async exportDocument(options) {
      const { format = "pdf", action = "download", ...values } = options ?? {};
      // The key is made from the format, so "tiff" reads `tiffExportDefaults` from the layout.
      const defaults = selectLayoutEntry(store.getState(), `${format}ExportDefaults`);
      const exported = await exportDocument(store, formatOf(format), action, defaults, values);
      return exported.ok ? { ...done, publication: exported.data } : failureResult(exported.reason);
    },
    async getBannersXml(settings) {
      // An empty object passes, since `every` holds for an empty list.
      if (!isRecord(settings) || !Object.values(settings).every(isRecord))
        return expected("banner settings by location");
      return { ...done, xml: bannersToXml(await bannerRecords(store.getState(), settings)) };
    },
  } satisfies Partial<ViewerHandle>;
}
