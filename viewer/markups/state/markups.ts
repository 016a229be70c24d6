import { type PageRef, pageKey } from "#viewer/services";
import {
  addPublication,
  closeDocument,
  defineAction,
  defineSlice,
  omit,
  removePublication,
  selectMarkupSource,
  type ViewerState,
} from "#viewer/store";
import { withDependents } from "../model/comments.ts";
import type { Markup, MarkupsById, Raster, ServiceMarkup } from "../model/markup.ts";
import type { MarkupPreferences } from "../model/preferences.ts";
import { withStoredChanges } from "../service/merging.ts";
import { loadMarkup } from "../service/serialization.ts";
import { withBoundingBox } from "../tools/registry.ts";

interface MarkupsState extends MarkupPreferences {
  /** In drawing order. Deleted markups stay, marked so. */
  byId: MarkupsById;
  /** By their `uri`. */
  rasters: Record<string, Raster>;
  loadStatus: Record<string, "loading" | "loaded" | "failed">;
  /** Of markups with unsaved changes: those that the service was last found to have deleted, in its form. */
  deletedElsewhere: MarkupsById;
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

/** What has changed since `before`, when they were asked for, is newer than they are. */
export const markupsLoaded = defineAction<{ markups: ServiceMarkup[]; before?: MarkupsById }>(
  "markups/MARKUPS_LOADED",
);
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
/** Gives up unsaved changes for what the service has. */
export const takeStored = defineAction<{ markups: Markup[] }>("markups/TAKE_STORED");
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
  deletedElsewhere: {},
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

/** Of what others have deleted: what has unsaved changes or comments, with all that belongs to it. The next save has it. */
function stillNeeded(found: ServiceMarkup[], byId: MarkupsById): Markup[] {
  const gone = found
    .flatMap(({ id, deleted }) => (deleted && byId[id]) || [])
    .filter(({ deleted }) => !deleted);
  const isNeeded = (markup: Markup) =>
    withDependents([markup], byId).some(({ isDirty, deleted }) => isDirty && !deleted);
  return withDependents(gone.filter(isNeeded), byId)
    .filter((markup) => gone.includes(markup))
    .map((markup) => ({ ...markup, isDirty: true }));
}

/** The ids of what was deleted here while others commented on it, with the comments that were deleted with it. */
function answeredMeanwhile(found: ServiceMarkup[], byId: MarkupsById): Set<string> {
  const fresh = found.filter(({ id, deleted }) => !deleted && !byId[id]);
  const owners = new Set(fresh.flatMap(({ root, parent }) => [root, parent]));
  const isAnswered = (id = "") => Boolean(byId[id]?.deleted) && owners.has(id);
  return new Set(
    Object.values(byId).flatMap(({ id, root }) => (isAnswered(id) || isAnswered(root) ? id : [])),
  );
}

export const markups = defineSlice("markups", initial, (on) => {
  on(markupsLoaded, (state, { markups: found, before = state.byId }) => {
    const [shown, deleted]: [Markup[], Markup[]] = [[], []];
    const latest = found.filter(({ id }) => state.byId[id] === before[id]);
    const needed = byIdOf(stillNeeded(latest, state.byId));
    const answered = answeredMeanwhile(latest, state.byId);
    for (const stored of latest) {
      const current = needed[stored.id] ?? state.byId[stored.id];
      if (!current?.isDirty || answered.has(current.id)) shown.push(loadMarkup(stored));
      else if (stored.deleted) deleted.push(loadMarkup(stored));
      else shown.push(withStoredChanges(current, stored, state.rasters));
    }
    return {
      ...put(state, [...shown, ...Object.values(needed)]),
      deletedElsewhere: {
        ...omit(state.deletedElsewhere, ...shown.map(({ id }) => id)),
        ...byIdOf(deleted),
      },
    };
  });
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
        const { original, unconfirmed } = state.byId[markup.id] ?? {};
        // A change may have begun before the latest save or load.
        const isOutdated = markup.original && original && markup.original !== original;
        const current = isOutdated ? withStoredChanges(markup, original, state.rasters) : markup;
        return withBoundingBox({
          ...current,
          original,
          unconfirmed,
          modifiedTimeStamp: time,
          isDirty: true,
        });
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
  // A markup that changed while its save was under way stays unsaved. So does an unconfirmed one, but a new one gets its
  // `original`, so that the service hears of it when it is deleted.
  on(markupsSaved, (state, { saved, unconfirmed }) => {
    const settle = (list: SentMarkup[], isConfirmed: boolean) =>
      list.flatMap(({ markup, stored }) => {
        const current = state.byId[markup.id];
        if (!current) return [];
        if (!isConfirmed)
          return { ...current, original: current.original ?? stored, unconfirmed: stored, isDirty: true };
        return { ...current, original: stored, unconfirmed: undefined, isDirty: current !== markup };
      });
    return {
      ...put(state, [...settle(saved, true), ...settle(unconfirmed, false)]),
      deletedElsewhere: omit(
        state.deletedElsewhere,
        ...[...saved, ...unconfirmed].map(({ markup }) => markup.id),
      ),
    };
  });
  on(takeStored, (state, action) =>
    put(
      state,
      withDependents(action.markups, state.byId).map(
        (markup) => state.deletedElsewhere[markup.id] ?? { ...markup, deleted: true, isDirty: true },
      ),
    ),
  );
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
  // Other documents may have shown markups of this one, and have to load them again.
  on(removePublication, (state, { pid }) => ({
    ...keep(state, (markup) => markup.pid !== pid),
    loadStatus: {},
  }));
  on(closeDocument, (state) => {
    const ofStamps = Object.entries(state.rasters).filter(([, raster]) => raster.usedByFlag?.[stampSource]);
    return {
      ...state,
      byId: {},
      deletedElsewhere: {},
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

/** What has changes or comments here, though somebody else has deleted it. Comments on one of these aren't listed. */
export function selectDeletedElsewhere(state: ViewerState): Markup[] {
  const { deletedElsewhere } = markups.select(state);
  const found = selectUnsavedMarkups(state).filter(
    ({ id, deleted }) => !deleted && deletedElsewhere[id]?.deleted,
  );
  const ids = new Set(found.map(({ id }) => id));
  return found.filter(
    ({ root, parent, takeoff }) => ![root, parent, takeoff].some((id) => id && ids.has(id)),
  );
}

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

/** Open documents with one markup source share its markups, though each markup names only one of them. */
function isOnPage(state: ViewerState, { pid, index }: PageRef): (markup: Markup) => boolean {
  const source = selectMarkupSource(state, pid);
  return (markup) =>
    markup.index === index &&
    (markup.pid === pid || (markup.original?.source ?? markup.source) === source) &&
    !markup.deleted &&
    markup.type !== "comment";
}

const selectKnownPages = derived((all) => ({ all, byPage: new Map<string, Markup[]>() }));

/** What a page shows, bottom first. */
export function selectPageMarkups(state: ViewerState, page: PageRef): Markup[] {
  const { all, byPage } = selectKnownPages(state);
  const key = `${pageKey(page)} ${selectMarkupSource(state, page.pid)}`;
  const list = byPage.get(key) ?? all.filter(isOnPage(state, page));
  byPage.set(key, list);
  return list;
}

const selectOriginals = derived((all) =>
  all.flatMap(({ isDirty, original, pid }) => (isDirty && original ? loadMarkup({ ...original, pid }) : [])),
);

/** The forms in which the service has those of a page's markups that have unsaved changes. */
export const selectStoredForms = (state: ViewerState, page: PageRef): Markup[] =>
  selectOriginals(state)
    .map((original) => markups.select(state).deletedElsewhere[original.id] ?? original)
    .filter(isOnPage(state, page));

export const pageOf = ({ pid, index = 0 }: Markup): PageRef => ({ pid, index });
