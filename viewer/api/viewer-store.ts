/*
 * Puts together the store that a viewer runs on: the slices and epics that are there from the
 * start, and the markup modules that are imported when first asked for. `getStore` shares one
 * store across the page, while `newStore` makes a separate one at each call. Markup loading is
 * tracked for each store, so the action, the handle and repeated calls all join one load.
 */
import { repeatableImport } from "#base/load";
import { compare, compareEpics } from "#viewer/compare";
import { csr } from "#viewer/csr";
import { exportEpics } from "#viewer/export";
import { layoutEpics } from "#viewer/layout";
import { contentEpics, pageLoadingEpics, thumbnailEpics, thumbnails } from "#viewer/pages";
import { searchEpics } from "#viewer/search";
import { describeFailure, pageGlobals, ViewerApiClient, vLogger } from "#viewer/services";
import {
  addNotification,
  app,
  bookmarks,
  content,
  createViewerStore,
  type Epic,
  epic,
  forms,
  importMarkupModules,
  layers,
  layout,
  markup,
  markupAvailable,
  markupImportFailed,
  modalEpics,
  modals,
  notification,
  search,
  shortcuts,
  svg,
  theme,
  ui,
  type ViewerState,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import { resolveViewerLocale } from "#viewer/texts";
import { loadedMarkupFeatures } from "#viewer/ui";

const staticSlices = [
  notification,
  modals,
  forms,
  app,
  theme,
  svg,
  thumbnails,
  content,
  compare,
  ui,
  layout,
  search,
  markup,
  layers,
  bookmarks,
  csr,
  shortcuts,
];

/** Some keep state, so each store gets its own. */
const staticEpics = (): Epic[] => [
  epic(viewerEvent, raiseEvent),
  ...pageLoadingEpics(),
  ...thumbnailEpics(),
  ...contentEpics,
  ...compareEpics,
  ...exportEpics,
  ...layoutEpics,
  ...searchEpics(),
  epic(importMarkupModules, (_, store) => loadMarkupModules(store)),
  ...modalEpics,
];

let pageStore: ViewerStore | undefined;

/** The page's store. Only the first call's `initialState` counts. */
export function getStore(initialState?: ViewerState): ViewerStore {
  // A later call finds the store and drops its `initialState` without a word.
  pageStore ??= newStore(initialState);
  return pageStore;
}

export function newStore(initialState?: ViewerState): ViewerStore {
  const store = createViewerStore(
    staticSlices,
    { axios$: ViewerApiClient, intl: resolveViewerLocale(false).intl },
    initialState,
  );
  // Pushed after the store exists, as the epics are handed to its stream and not to
  // `createViewerStore`.
  store.epicStream.push(...staticEpics());
  return store;
}

function raiseEvent({ name, detail }: { name: string; detail?: unknown }, { getState }: ViewerStore) {
  const event = new CustomEvent(`${pageGlobals.viewDetail}-${name}`, { detail });
  // The id of the handle is read when the event is raised, so a host with several viewers can tell
  // which one it came from. Without a global `dispatchEvent` nothing is sent.
  globalThis.dispatchEvent?.(Object.assign(event, { viewerId: app.select(getState()).handle?.id }));
}

const markupLoads = new WeakMap<ViewerStore, Promise<boolean>>();

/** Installs the markup modules in a store, once. Resolves to whether they are there; a failed load is tried again. */
export function loadMarkupModules(store: ViewerStore): Promise<boolean> {
  const load =
    markupLoads.get(store) ??
    installMarkupModules(store).then(
      () => true,
      (error) => {
        // Forgetting the failed promise is what lets the next call try again. The promise resolves
        // to false and doesn't reject, so callers need no catch.
        markupLoads.delete(store);
        vLogger.error("markupModulesFailure", error);
        store.dispatch(markupImportFailed());
        store.dispatch(
          addNotification("error", store.intl.formatMessage("markupModulesFailure"), {
            details: describeFailure(error),
            unique: true,
          }),
        );
        return false;
      },
    );
  // Stored in the same turn in which the load starts, so a second call in the meantime gets this
  // promise and the reducers and epics aren't added twice.
  markupLoads.set(store, load);
  return load;
}

const importMarkups = repeatableImport(() => import("#viewer/markups"));

async function installMarkupModules(store: ViewerStore) {
  vLogger.info("Requesting markup tools");
  const { markupFeatures } = await importMarkups();
  // Reducers go in before the epics and before `markupAvailable`, so whatever reacts to that
  // action finds the markup state in place.
  for (const { name, reducer } of markupFeatures.slices) store.injectReducer(name, reducer);
  loadedMarkupFeatures.set(store, markupFeatures);
  store.epicStream.push(...markupFeatures.epics);
  vLogger.info("Loaded markup tools");
  store.dispatch(markupAvailable());
  store.dispatch(viewerEvent({ name: "markupFeaturesAvailable" }));
}
