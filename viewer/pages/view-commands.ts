/*
 * Maps the names of shortcuts to changes of the viewer's store. Each command gets the store; some
 * dispatch a fixed setting, while stepping through zooms or pages first reads the current state.
 */
import { actualSizeScale } from "#viewer/services";
import {
  goToPage,
  rotate,
  selectCurrentPosition,
  selectPageList,
  setPointerMode,
  setScaleSetting,
  ui,
  type ViewerStore,
} from "#viewer/store";

/** Factors of the actual size. */
export const zoomSteps = [0.1, 0.25, 0.5, 0.75, 1, 1.25, 1.5, 2, 3, 4, 6, 8, 12];

function stepZoom({ dispatch, getState }: ViewerStore, direction: 1 | -1) {
  const zoom = ui.select(getState()).scale / actualSizeScale;
  // The 3 percent skip steps too close to notice: zooming in from 0.99 looks above 1.02 and gives
  // 1.25, not 1. Beyond either end of the list nothing is found, and the zoom stays.
  const next =
    direction > 0
      ? zoomSteps.find((step) => step > zoom * 1.03)
      : zoomSteps.findLast((step) => step < zoom / 1.03);
  if (next) dispatch(setScaleSetting({ setting: next * actualSizeScale }));
}

/** Goes to a position in the page list, or to the nearest that exists. */
export function showPage({ dispatch, getState }: ViewerStore, position: number): void {
  const last = selectPageList(getState()).length - 1;
  // An empty list has a last position of -1, so nothing is dispatched. Clamping lets callers
  // overshoot: -1 becomes 0, and Infinity becomes the last page.
  if (last >= 0) dispatch(goToPage({ position: Math.max(0, Math.min(position, last)), scroll: true }));
}

/** What the toolbar's buttons and the keyboard do, by the name of the shortcut. */
export const viewCommands = {
  zoomIn: (store) => stepZoom(store, 1),
  zoomOut: (store) => stepZoom(store, -1),
  actualSize: ({ dispatch }) => dispatch(setScaleSetting({ setting: actualSizeScale })),
  fitWidth: ({ dispatch }) => dispatch(setScaleSetting({ setting: "width" })),
  fitPage: ({ dispatch }) => dispatch(setScaleSetting({ setting: "page" })),
  rotateClockwise: ({ dispatch }) => dispatch(rotate({ degrees: 90 })),
  rotateCounterclockwise: ({ dispatch }) => dispatch(rotate({ degrees: -90 })),
  nextPage: (store) => showPage(store, selectCurrentPosition(store.getState()) + 1),
  previousPage: (store) => showPage(store, selectCurrentPosition(store.getState()) - 1),
  firstPage: (store) => showPage(store, 0),
  lastPage: (store) => showPage(store, Infinity),
  // In other modes this gives false and dispatches nothing.
  cancel: ({ dispatch, getState }) =>
    ["pan", "zoom"].includes(ui.select(getState()).pointerMode) &&
    dispatch(setPointerMode({ mode: "select" })),
} satisfies Record<string, (store: ViewerStore) => unknown>;
