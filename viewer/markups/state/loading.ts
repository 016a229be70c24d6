import {
  addNotification,
  addPublication,
  clearNotification,
  content,
  type Epic,
  epic,
  markupAvailable,
  markup as markupSettings,
  selectMarkupSource,
  selectPublication,
  setCustomHeaders,
  setMarkupHost,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import type { ServiceMarkup } from "../model/markup.ts";
import { readPreferences, writePreferences } from "../model/preferences.ts";
import { queryMarkups } from "../service/client.ts";
import { loadRaster } from "../service/serialization.ts";
import { addRaster, markups, markupsLoaded, setLoadStatus, setPreferences } from "./markups.ts";

/** Loads the markups of a publication, or with `index` of one page. Unsaved changes stay. */
export async function loadMarkups(
  store: ViewerStore,
  { pid, index }: { pid: string; index?: number },
): Promise<void> {
  const { getState, dispatch, intl } = store;
  const source = selectMarkupSource(getState(), pid);
  const notificationId = `markups/LOAD_FAILED/${pid}`;
  const signal = store.documentSignal();
  if (index === undefined) dispatch(setLoadStatus({ pid, status: "loading" }));
  const answer = await queryMarkups(store, { source, index }, signal);
  if (signal.aborted || !selectPublication(getState(), pid)) return;
  dispatch(clearNotification({ id: notificationId }));
  if (answer.ok) {
    const loaded = answer.data.markups
      .filter(({ type }) => type !== "rasterData")
      .map((stored) => ({ ...stored, pid }));
    dispatch(markupsLoaded({ markups: loaded }));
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
  if (index === undefined) dispatch(setLoadStatus({ pid, status: problem ? "failed" : "loaded" }));
}

export async function awaitMarkups(store: ViewerStore, pid: string): Promise<boolean> {
  if (markupSettings.select(store.getState()).host === undefined) return true;
  const statusOf = () => markups.select(store.getState()).loadStatus[pid];
  if (statusOf() === "loading") {
    await new Promise<void>((resolve) => {
      const unsubscribe = store.subscribe(() => {
        if (statusOf() === "loading") return;
        unsubscribe();
        resolve();
      });
    });
  }
  if (statusOf() !== "loaded" && selectPublication(store.getState(), pid)) await loadMarkups(store, { pid });
  return statusOf() === "loaded";
}

/** Takes in the images among markups that the service has under a source. */
export function addRasters({ dispatch }: ViewerStore, stored: ServiceMarkup[], source?: string): void {
  for (const markup of stored) {
    if (markup.type === "rasterData") dispatch(addRaster(loadRaster(markup, source ?? markup.source ?? "")));
  }
}

export const loadingEpics: Epic[] = [
  // What has failed is loaded again too: an expired token may have been the reason.
  epic([markupAvailable, setMarkupHost, setCustomHeaders, addPublication], (_, store) => {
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
