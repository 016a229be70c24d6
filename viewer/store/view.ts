import type { Point } from "#base/matrix";
import { type PageRef, pageKey, type Quad } from "#viewer/services";
import { closeDocument, defineAction, defineSlice, type ViewerState } from "./actions.ts";
import { content, type OpenPublication, selectPageList, selectPublication } from "./content.ts";

/** Pixels per world unit, or a rule that follows the viewport. "auto" fits the width, up to a readable size. */
export type ScaleSetting = number | "auto" | "width" | "page";

/** What a drag on a page does. "markup" leaves the pointer to the markup layer. */
export type PointerMode = "select" | "pan" | "zoom" | "markup";

interface LongOperation {
  action: { type: string; total: number };
  cancel: boolean;
}

interface UiState {
  longOperation?: LongOperation;
  scaleSetting: ScaleSetting;
  /** The position of the page that a rule fits. */
  fittedPage: number;
  /** What the setting comes to in the page container. */
  scale: number;
  /** Clockwise degrees, of all pages and of single ones on top of that, by page key. */
  rotation: number;
  pageRotations: Record<string, number>;
  /** The position in the page list. */
  currentPage: number;
  /** The latest request to scroll. Each request is a new object. */
  destination?: { position: number; quad?: Quad };
  eyePoint?: PageRef & { point: Point };
  pointerMode: PointerMode;
}

/** With `scroll` false the page only becomes the current one. `quad` is a place on it to bring into view. */
export const goToPage = defineAction<{ position: number; scroll: boolean; quad?: Quad }>("app/GO_TO_PAGE");
export const setEyePoint = defineAction<PageRef & { point: Point }>("app/SET_EYE_POINT");
export const setScaleSetting = defineAction<{ setting: ScaleSetting }>("ui/SET_SCALE_SETTING");
export const setScale = defineAction<{ scale: number }>("ui/SET_SCALE");
/** Rotates one page, or all. */
export const rotate = defineAction<{ degrees: number; page?: PageRef }>("ui/ROTATE");
export const setPointerMode = defineAction<{ mode: PointerMode }>("ui/SET_POINTER_MODE");
export const startLongOperation = defineAction<{ action: LongOperation["action"] }>(
  "ui/START_LONG_OPERATION",
);
/** Asks the running operation to stop. */
export const cancelLongOperation = defineAction("ui/CANCEL_LONG_OPERATION");
/** Ends the long operation. */
export const setLongOperationStatus = defineAction<{ status: "complete" | "canceled" | "failed" }>(
  "ui/SET_LONG_OPERATION_STATUS",
);

const [minimumScale, maximumScale] = [0.1, 16];
export const clampScale = (scale: number): number => Math.min(Math.max(scale, minimumScale), maximumScale);

const initialUi: UiState = {
  scaleSetting: "auto",
  fittedPage: 0,
  scale: 1,
  rotation: 0,
  pageRotations: {},
  currentPage: 0,
  pointerMode: "select",
};

const turn = (degrees: number) => ((degrees % 360) + 360) % 360;

export const ui = defineSlice("ui", initialUi, (on) => {
  on(goToPage, (state, { position, scroll, quad }) => ({
    ...state,
    currentPage: position,
    destination: scroll ? { position, quad } : state.destination,
  }));
  on(setEyePoint, (state, { pid, index, point }) => ({ ...state, eyePoint: { pid, index, point } }));
  on(setScaleSetting, (state, { setting }) =>
    typeof setting === "number"
      ? { ...state, scaleSetting: clampScale(setting), scale: clampScale(setting) }
      : { ...state, scaleSetting: setting, fittedPage: state.currentPage },
  );
  on(setScale, (state, { scale }) => (scale === state.scale ? state : { ...state, scale }));
  on(rotate, (state, { degrees, page }) => {
    if (!page) return { ...state, rotation: turn(state.rotation + degrees), fittedPage: state.currentPage };
    const own = turn((state.pageRotations[pageKey(page)] ?? 0) + degrees);
    return { ...state, pageRotations: { ...state.pageRotations, [pageKey(page)]: own } };
  });
  on(setPointerMode, (state, { mode }) => ({ ...state, pointerMode: mode }));
  on(startLongOperation, (state, { action }) => ({ ...state, longOperation: { action, cancel: false } }));
  on(cancelLongOperation, (state) =>
    state.longOperation ? { ...state, longOperation: { ...state.longOperation, cancel: true } } : state,
  );
  on(setLongOperationStatus, (state) => ({ ...state, longOperation: undefined }));
  on(closeDocument, () => initialUi);
});

export const rotationOf = (view: Pick<UiState, "rotation" | "pageRotations">, page: PageRef): number =>
  turn(view.rotation + (view.pageRotations[pageKey(page)] ?? 0));

export const selectPageRotation = (state: ViewerState, page: PageRef): number =>
  rotationOf(ui.select(state), page);

export const selectCurrentPosition = (state: ViewerState): number =>
  Math.max(0, Math.min(ui.select(state).currentPage, selectPageList(state).length - 1));

export const selectCurrentPage = (state: ViewerState): PageRef | undefined =>
  selectPageList(state)[selectCurrentPosition(state)];

/** The publication of the current page, else the one that was opened last. */
export const selectActivePid = (state: ViewerState): string | undefined =>
  selectCurrentPage(state)?.pid ?? content.select(state).pids.at(-1);

export const selectActivePublication = (state: ViewerState): OpenPublication | undefined =>
  selectPublication(state, selectActivePid(state));
