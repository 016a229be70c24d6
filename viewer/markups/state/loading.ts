import {
  addNotification,
  addPublication,
  clearNotification,
  content,
  type Epic,
  epic,
  markupAvailable,
  markup as markupSettings,
  removePublication,
  selectMarkupSource,
  selectPublication,
  setCustomHeaders,
  setMarkupHost,
  until,
  type ViewerState,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import type { MarkupStatus } from "#viewer/ui";
import type { ServiceMarkup } from "../model/markup.ts";
import { readPreferences, writePreferences } from "../model/preferences.ts";
import { queryMarkups } from "../service/client.ts";
import { loadMarkup, loadRaster, saveMarkup } from "../service/serialization.ts";
import { fitToPage } from "../tools/groups.ts";
import { addRaster, markups, markupsLoaded, setLoadStatus, setPreferences } from "./markups.ts";

/**
 * Loads the markups of a publication, or with `index` of one page, also again. Unsaved changes stay. Gives a problem
 * unless all are there.
 * @param outlives says that the caller needs them also when the document is closed meanwhile
 */
export async function loadMarkups(
  store: ViewerStore,
  { pid, index }: { pid: string; index?: number },
  outlives = false,
): Promise<{ markups?: ServiceMarkup[]; problem?: string }> {
  const { getState, dispatch, intl } = store;
  const source = selectMarkupSource(getState(), pid);
  const notificationId = `markups/LOAD_FAILED/${pid}`;
  const signal = store.documentSignal();
  const closed = { problem: intl.formatMessage("documentClosed") };
  if (!selectPublication(getState(), pid)) return closed;
  const { byId: before, loadStatus } = markups.select(getState());
  // While known markups are read again, their document keeps showing.
  const isFirst = index === undefined && loadStatus[pid] !== "loaded";
  if (isFirst) dispatch(setLoadStatus({ pid, status: "loading" }));
  const answer = await queryMarkups(store, { source, index }, outlives ? undefined : signal);
  const stored = answer.ok ? await onPages(store, pid, answer.data.markups) : undefined;
  if (signal.aborted || !selectPublication(getState(), pid)) return { ...closed, markups: stored };
  dispatch(clearNotification({ id: notificationId }));
  if (answer.ok && stored) {
    const loaded = stored
      .filter(({ type }) => type !== "rasterData")
      .map((stored) => ({ source, ...stored, pid }));
    dispatch(markupsLoaded({ markups: loaded, before }));
    dispatch(viewerEvent({ name: "markupsLoaded", detail: loaded.length }));
    addRasters(store, answer.data.markups, source);
    const { skipped = [] } = answer.data;
    const message = intl.formatMessage("markups.skipped", { count: skipped.length });
    if (skipped.length > 0)
      dispatch(addNotification("warning", message, { details: skipped[0], unique: true }));
  }
  const problem = answer.ok ? answer.data.problem : answer.reason;
  if (problem)
    dispatch(
      addNotification("error", intl.formatMessage("markups.loadFailed"), {
        id: notificationId,
        details: problem,
        unique: true,
      }),
    );
  if (isFirst) dispatch(setLoadStatus({ pid, status: problem ? "failed" : "loaded" }));
  return { markups: stored, problem };
}

/**
 * The sizes of a file's pages follow from its resolution, which wasn't always read. So markups may have been saved when their
 * page had another size.
 */
async function onPages(store: ViewerStore, pid: string, stored: ServiceMarkup[]): Promise<ServiceMarkup[]> {
  const publication = () => selectPublication(store.getState(), pid);
  if (!publication()?.isClientSide || stored.length === 0) return stored;
  await until(store, () => publication()?.pageCount !== 0 || publication()?.status === "Failed");
  const { pageBoxes = [] } = publication() ?? {};
  return stored.map((entry) => {
    const box = pageBoxes[entry.page ?? -1];
    const markup = loadMarkup(entry);
    const fitted = box ? fitToPage(markup, box) : markup;
    return fitted === markup ? entry : saveMarkup({ source: entry.source ?? "", rasters: {} }, fitted);
  });
}

const hasService = (state: ViewerState) => markupSettings.select(state).host !== undefined;

export const statusOf = (state: ViewerState, pid: string): MarkupStatus =>
  markups.select(state).loadStatus[pid] ?? "loading";

/** Reads a document's markups, known ones too. Rejects if they can't be read. */
export async function readMarkups(store: ViewerStore, pid: string): Promise<void> {
  if (hasService(store.getState()) && (await loadMarkups(store, { pid })).problem)
    throw new Error(store.intl.formatMessage("markups.loadFailed"));
}

export async function awaitMarkups(store: ViewerStore, pid: string): Promise<void> {
  const isLoading = (state: ViewerState) => markups.select(state).loadStatus[pid] === "loading";
  await until(store, (state) => !isLoading(state));
  if (statusOf(store.getState(), pid) !== "loaded") await readMarkups(store, pid);
}

/** Takes in the images among markups that the service has under a source. */
export function addRasters({ dispatch }: ViewerStore, stored: ServiceMarkup[], source?: string): void {
  for (const markup of stored) {
    if (markup.type === "rasterData") dispatch(addRaster(loadRaster(markup, source ?? markup.source ?? "")));
  }
}

export const loadingEpics: Epic[] = [
  // What has failed is loaded again too: an expired token may have been the reason.
  epic([markupAvailable, setMarkupHost, setCustomHeaders, addPublication, removePublication], (_, store) => {
    const state = store.getState();
    if (markupSettings.select(state).host === undefined) return;
    const { loadStatus } = markups.select(state);
    const waiting = Object.keys(content.select(state).byPid).filter(
      (pid) => loadStatus[pid] !== "loading" && loadStatus[pid] !== "loaded",
    );
    return Promise.all(waiting.map((pid) => loadMarkups(store, { pid })));
  }),
  epic(markupAvailable, (_, { dispatch }) => dispatch(setPreferences({ changes: readPreferences() }))),
  epic(setPreferences, ({ changes }) => writePreferences(changes)),
];
