import { type PageRef, pageKey } from "#viewer/services";
import {
  addPublication,
  closeDocument,
  defineAction,
  defineSlice,
  omit,
  removePublication,
  type ViewerState,
} from "#viewer/store";
import { withDependents } from "../model/comments.ts";
import type { Markup, MarkupsById, Raster, ServiceMarkup } from "../model/markup.ts";
import type { MarkupPreferences } from "../model/preferences.ts";
import { loadMarkup } from "../service/serialization.ts";
import { withBoundingBox } from "../tools/registry.ts";

interface MarkupsState extends MarkupPreferences {
  /** In drawing order. Deleted markups stay, marked so. */
  byId: MarkupsById;
  /** By their `uri`. */
  rasters: Record<string, Raster>;
  loadStatus: Record<string, "loading" | "loaded" | "failed">;
  isSaving: boolean;
  /** What is being typed, by the id of the markup or comment that it answers or changes. */
  commentDrafts: Record<string, CommentDraft>;
}

export interface CommentDraft {
  kind: "reply" | "edit";
  text: string;
}

/** A markup as it was when its save began, and what the service got for it. */
export interface SentMarkup {
  markup: Markup;
  stored: ServiceMarkup;
}

export interface SaveResult {
  saved: SentMarkup[];
  /** The service may have these, but gave no answer or didn't take their images. */
  unconfirmed: SentMarkup[];
}

/** The markup source of the stamp templates. */
export const stampSource = "stamps";

export const markupsLoaded = defineAction<{ markups: ServiceMarkup[] }>("markups/MARKUPS_LOADED");
export const setLoadStatus = defineAction<{ pid: string; status: MarkupsState["loadStatus"][string] }>(
  "markups/SET_LOAD_STATUS",
);
export const addRaster = defineAction<Raster>("markups/ADD_RASTER");
export const addMarkups = defineAction<{ markups: Markup[] }>("markups/ADD_MARKUPS");
const replaceMarkups = defineAction<{ markups: Markup[]; time: number }>("markups/UPDATE_MARKUPS");
export const updateMarkups = (markups: Markup[]) => replaceMarkups({ markups, time: Date.now() });
/** Also deletes their comments and marks. */
export const deleteMarkups = defineAction<{ markups: Markup[] }>("markups/DELETE_MARKUPS");
export const setSaving = defineAction<{ isSaving: boolean }>("markups/SET_SAVING");
export const markupsSaved = defineAction<SaveResult>("markups/MARKUPS_SAVED");
export const setPreferences = defineAction<{ changes: Partial<MarkupPreferences> }>(
  "markups/SET_PREFERENCES",
);
/** Without a `draft`, the one that there is goes. */
export const setCommentDraft = defineAction<{ id: string; draft?: CommentDraft }>(
  "markups/SET_COMMENT_DRAFT",
);
/** Drops the markups of the stamp in the making. */
export const removeDraftStamp = defineAction("drawing/REMOVE_DRAFT_STAMP");

const initial: MarkupsState = {
  byId: {},
  rasters: {},
  loadStatus: {},
  isSaving: false,
  commentDrafts: {},
  recentRasters: [],
  reasonListCustom: [],
  includeMarkupsInSearch: false,
};

export const byIdOf = (list: Markup[]): MarkupsById =>
  Object.fromEntries(list.map((markup) => [markup.id, markup]));

const put = (state: MarkupsState, list: Markup[]) => ({ ...state, byId: { ...state.byId, ...byIdOf(list) } });

const keep = (state: MarkupsState, stays: (markup: Markup) => boolean) => ({
  ...state,
  byId: byIdOf(Object.values(state.byId).filter(stays)),
});

export const markups = defineSlice("markups", initial, (on) => {
  on(markupsLoaded, (state, action) =>
    put(
      state,
      action.markups.filter(({ id }) => !state.byId[id]?.isDirty).map((stored) => loadMarkup(stored)),
    ),
  );
  on(setLoadStatus, (state, { pid, status }) => ({
    ...state,
    loadStatus: { ...state.loadStatus, [pid]: status },
  }));
  on(addRaster, (state, { uri, dataImage, name, mimeType, bitDepth, byteSize, encoding, usedByFlag }) => {
    const sources = { ...state.rasters[uri]?.usedByFlag, ...usedByFlag };
    const raster = { uri, dataImage, name, mimeType, bitDepth, byteSize, encoding, usedByFlag: sources };
    return { ...state, rasters: { ...state.rasters, [uri]: raster } };
  });
  on(addMarkups, (state, action) => put(state, action.markups.map(withBoundingBox)));
  on(replaceMarkups, (state, { markups: changed, time }) =>
    put(
      state,
      changed.map((markup) => {
        const original = state.byId[markup.id]?.original;
        return withBoundingBox({ ...markup, original, modifiedTimeStamp: time, isDirty: true });
      }),
    ),
  );
  on(deleteMarkups, (state, action) =>
    put(
      state,
      withDependents(action.markups, state.byId).map((markup) => ({
        ...markup,
        deleted: true,
        isDirty: true,
      })),
    ),
  );
  on(setSaving, (state, { isSaving }) => ({ ...state, isSaving }));
  // A markup that changed while its save was under way stays unsaved. So does an unconfirmed one, but it gets
  // its `original`, so that the service hears of it when it is deleted.
  on(markupsSaved, (state, { saved, unconfirmed }) => {
    const settle = (list: SentMarkup[], isConfirmed: boolean) =>
      list.flatMap(({ markup, stored }) => {
        const current = state.byId[markup.id];
        return current ? { ...current, original: stored, isDirty: !isConfirmed || current !== markup } : [];
      });
    return put(state, [...settle(saved, true), ...settle(unconfirmed, false)]);
  });
  on(setPreferences, (state, { changes }) => ({ ...state, ...changes }));
  on(setCommentDraft, (state, { id, draft }) => ({
    ...state,
    commentDrafts: { ...omit(state.commentDrafts, id), ...(draft && { [id]: draft }) },
  }));
  on(removeDraftStamp, (state) => keep(state, ({ draftStampId }) => !draftStampId));
  // A publication that is added again may come with another markup source.
  on(addPublication, (state, { publication }) => ({
    ...state,
    loadStatus: omit(state.loadStatus, publication.id),
  }));
  on(removePublication, (state, { pid }) => ({
    ...keep(state, (markup) => markup.pid !== pid),
    loadStatus: omit(state.loadStatus, pid),
  }));
  on(closeDocument, (state) => {
    const ofStamps = Object.entries(state.rasters).filter(([, raster]) => raster.usedByFlag?.[stampSource]);
    return {
      ...state,
      byId: {},
      loadStatus: {},
      commentDrafts: {},
      rasters: Object.fromEntries(ofStamps),
    };
  });
});

/** Computes once for each version of the markups. */
function derived<Value>(compute: (all: Markup[]) => Value): (state: ViewerState) => Value {
  const values = new WeakMap<MarkupsById, Value>();
  return (state) => {
    const { byId } = markups.select(state);
    const value = values.get(byId) ?? compute(Object.values(byId));
    values.set(byId, value);
    return value;
  };
}

/** All but the deleted ones. */
export const selectMarkups = derived((all) => all.filter(({ deleted }) => !deleted));

/** What the next save sends. A markup that was deleted before it was ever saved isn't among them. */
export const selectUnsavedMarkups = derived((all) =>
  all.filter(
    ({ isDirty, deleted, original, draftStampId }) => isDirty && !draftStampId && (original || !deleted),
  ),
);

/** A stamp in the making and a comment that isn't added yet count too. */
export const selectHasUnsavedWork = (state: ViewerState): boolean =>
  selectUnsavedMarkups(state).length > 0 ||
  selectDraftMarkups(state).length > 0 ||
  selectWithCommentDraft(state).length > 0;

/** The markups and comments for which a comment is being typed. A new list at each call. */
export function selectWithCommentDraft(state: ViewerState): Markup[] {
  const { byId, commentDrafts } = markups.select(state);
  return Object.entries(commentDrafts).flatMap(([id, { kind, text }]) => {
    const markup = byId[id];
    const before = kind === "edit" ? markup?.comment : "";
    return markup && !markup.deleted && text.trim() !== before ? [markup] : [];
  });
}

/** The markups of the stamp in the making. */
export const selectDraftMarkups = derived((all) =>
  all.filter(({ deleted, draftStampId }) => draftStampId && !deleted),
);

const selectByPage = derived((all) => {
  const byPage: Record<string, Markup[]> = {};
  for (const markup of all) {
    if (markup.deleted || markup.index === undefined || markup.type === "comment") continue;
    const key = pageKey({ pid: markup.pid, index: markup.index });
    byPage[key] ??= [];
    byPage[key].push(markup);
  }
  return byPage;
});

const none: Markup[] = [];

/** What a page shows, bottom first. */
export const selectPageMarkups = (state: ViewerState, page: PageRef): Markup[] =>
  selectByPage(state)[pageKey(page)] ?? none;

export const pageOf = ({ pid, index = 0 }: Markup): PageRef => ({ pid, index });
