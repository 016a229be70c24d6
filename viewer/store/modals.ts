/*
 * Keeps which modals are visible and what their forms last held, in two separate slices. Actions
 * change the visibility by name, and an epic reads the result back from the store to report one
 * modal's opening and closing to the host.
 */
import type { JsonRecord } from "#base/json";
import { closeDocument, defineAction, defineSlice, type ViewerState } from "./actions.ts";
import { viewerEvent } from "./app.ts";
import { epic } from "./store.ts";

export const toggleModalVisible = defineAction<{ modal: string; force?: boolean }>(
  "modals/TOGGLE_MODAL_VISIBLE",
);
/** Closes the last of the visible modals. */
export const closeModalVisible = defineAction("modals/CLOSE_MODAL_VISIBLE");
export const resetModals = defineAction("modals/RESET");

const visibleOf = (state: Record<string, boolean>) => Object.keys(state).filter((name) => state[name]);

/** Whether each modal is visible, by name. */
export const modals = defineSlice<Record<string, boolean>>("modals", {}, (on) => {
  // A modal without an entry counts as closed, so its first toggle opens it. A given `force` sets
  // the value instead, even when nothing changes.
  on(toggleModalVisible, (state, { modal, force }) => ({ ...state, [modal]: force ?? !state[modal] }));
  on(closeModalVisible, (state) => {
    const last = visibleOf(state).at(-1);
    return last === undefined ? state : { ...state, [last]: false };
  });
  on(resetModals, () => ({}));
  on(closeDocument, () => ({}));
});

export const selectVisibleModals = (state: ViewerState): string[] => visibleOf(modals.select(state));

export const modalEpics = [
  epic(toggleModalVisible, ({ modal }, { getState, dispatch }) => {
    if (modal !== "editTakeoff") return;
    // The name comes from the state because an action without `force` doesn't tell the outcome.
    dispatch(
      viewerEvent({ name: modals.select(getState())[modal] ? "modalOpened" : "modalClosed", detail: modal }),
    );
  }),
];

/**
 * The new values replace the form's earlier ones whole. Closing a document leaves them in place.
 */
export const setFormTrackingValues = defineAction<{ form: string; values: JsonRecord }>(
  "forms/SET_FORM_TRACKING_VALUES",
);

/** What was last entered in the modals' forms, by form name. */
export const forms = defineSlice<Record<string, { values: JsonRecord }>>("forms", {}, (on) =>
  on(setFormTrackingValues, (state, { form, values }) => ({ ...state, [form]: { ...state[form], values } })),
);
