import { defineAction, defineSlice } from "./actions.ts";

interface MarkupState {
  /** The markup service's origin. */
  host?: string;
  loadDeletedMarkups: boolean;
  markupAvailable: boolean;
  /** The last try to load the markup modules has failed. */
  hasImportFailed: boolean;
}

export const setMarkupHost = defineAction<{ host: string }>("markup/SET_HOST");
/** Loads the markup modules. Only the first one counts, unless it fails. */
export const importMarkupModules = defineAction("markup/IMPORT_MODULES");
export const markupImportFailed = defineAction("markup/IMPORT_FAILED");
export const markupAvailable = defineAction("markup/MARKUP_AVAILABLE");
export const setLoadDeletedMarkups = defineAction<{ value: boolean }>("markup/SET_LOAD_DELETED_MARKUPS");

export const markup = defineSlice<MarkupState>(
  "markup",
  { loadDeletedMarkups: true, markupAvailable: false, hasImportFailed: false },
  (on) => {
    on(setMarkupHost, (state, { host }) => ({ ...state, host }));
    on(importMarkupModules, (state) => ({ ...state, hasImportFailed: false }));
    on(markupImportFailed, (state) => ({ ...state, hasImportFailed: true }));
    on(markupAvailable, (state) => ({ ...state, markupAvailable: true }));
    on(setLoadDeletedMarkups, (state, { value }) => ({ ...state, loadDeletedMarkups: value }));
  },
);
