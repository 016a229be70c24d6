import { defineAction, defineSlice } from "./actions.ts";

interface MarkupState {
  /** The markup service's origin. */
  host?: string;
  loadDeletedMarkups: boolean;
  markupAvailable: boolean;
}

export const setMarkupHost = defineAction<{ host: string }>("markup/SET_HOST");
/** Loads the markup modules. Only the first one counts. */
export const importMarkupModules = defineAction("markup/IMPORT_MODULES");
export const markupAvailable = defineAction("markup/MARKUP_AVAILABLE");
export const setLoadDeletedMarkups = defineAction<{ value: boolean }>("markup/SET_LOAD_DELETED_MARKUPS");

export const markup = defineSlice<MarkupState>(
  "markup",
  { loadDeletedMarkups: true, markupAvailable: false },
  (on) => {
    on(setMarkupHost, (state, { host }) => ({ ...state, host }));
    on(markupAvailable, (state) => ({ ...state, markupAvailable: true }));
    on(setLoadDeletedMarkups, (state, { value }) => ({ ...state, loadDeletedMarkups: value }));
  },
);
