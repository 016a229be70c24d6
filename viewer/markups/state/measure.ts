import {
  closeDocument,
  defineAction,
  defineSlice,
  type Epic,
  epic,
  selectActivePid,
  setFormTrackingValues,
  toggleModalVisible,
  type ViewerState,
} from "#viewer/store";
import type { Markup } from "../model/markup.ts";
import { selectMarkups } from "./markups.ts";

/** The name of the modal and of its form. */
export const takeoffModal = "editTakeoff";

/** Opens a takeoff definition, which may be a new one, in its modal. */
export const editTakeoff = defineAction<{ definition: Markup }>("measure/EDIT_TAKEOFF");

export const measure = defineSlice<{ edited?: Markup }>("measure", {}, (on) => {
  on(editTakeoff, (_, { definition }) => ({ edited: definition }));
  on(closeDocument, () => ({}));
});

/** The takeoff definitions of the active publication. A new list at each call. */
export function selectTakeoffs(state: ViewerState): Markup[] {
  const active = selectActivePid(state);
  return selectMarkups(state).filter(({ type, pid }) => type === "takeoff" && pid === active);
}

export const measureEpics: Epic[] = [
  epic(editTakeoff, (_, { dispatch }) => {
    dispatch(setFormTrackingValues({ form: takeoffModal, values: {} }));
    dispatch(toggleModalVisible({ modal: takeoffModal, force: true }));
  }),
];
