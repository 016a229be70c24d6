/*
 * Keeps which markups are selected, on one page at a time, and shows what a drag makes of them
 * before they are changed. The reducers touch just the ids and markers of this slice, while the
 * epics turn the selection into changes of the markups themselves. Each step of a drag recomputes
 * the preview from the markups as they were before it, and `endSelectionDrag` writes the last
 * preview into them. Grouping and ungrouping both go through `replace`, which swaps markups and
 * hands on their comments. Deleted markups leave the selection, and closing the text editor or
 * setting a selection drops text boxes left empty.
 */
import type { Point } from "#base/matrix";
import { type PageRef, pageKey } from "#viewer/services";
import {
  closeDocument,
  defineAction,
  defineSlice,
  type Epic,
  epic,
  selectPageRotation,
  showPane,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { boxAround, type Handle, overlaps } from "../model/geometry.ts";
import { type Markup, type MarkupsById, pick, type ToolProperties } from "../model/markup.ts";
import { groupFromMarkups, ungroup } from "../tools/groups.ts";
import { toolOf } from "../tools/registry.ts";
import type { ToolDefinition } from "../tools/tool.ts";
import {
  addMarkups,
  byIdOf,
  deleteMarkups,
  pageOf,
  selectMarkups,
  selectPageMarkups,
  updateMarkups,
} from "./markups.ts";
import { newMarkup } from "./new-markup.ts";

interface SelectionState {
  /** All lie on one page. */
  ids: string[];
  /**
   * The page of `ids`, which `add` compares with that of new markups. It stays when the last id is
   * removed.
   */
  pageKey?: string;
  /** The selected markups as a drag has changed them so far. */
  preview: MarkupsById;
  /**
   * The text markup whose editor is open. It is spared when empty text boxes are dropped.
   */
  textMarkupId?: string;
  /** The field for a comment on this markup takes the focus. */
  commentedId?: string;
}

type Markups = { markups: Markup[] };

export const setSelection = defineAction<Markups>("selection/SET_SELECTION");
export const addToSelection = defineAction<Markups>("selection/ADD_TO_SELECTION");
const removeFromSelection = defineAction<Markups>("selection/REMOVE_FROM_SELECTION");
export const addToOrRemoveFromSelection = defineAction<Markups>("selection/ADD_TO_OR_REMOVE_FROM_SELECTION");
export const clearSelection = defineAction("selection/CLEAR_SELECTION");
/**
 * Adds to the selection instead of starting a new one, unless the markups found are on another
 * page.
 */
export const selectPolygon = defineAction<PageRef & { polygon: Point[] }>("selection/SELECT_POLYGON");
export const selectBehindSelectionBox = defineAction<PageRef & { hitPoint: Point }>(
  "selection/SELECT_BEHIND_SELECTIONBOX",
);
export const showSelectionTextEditor = defineAction<{ textMarkupId: string }>(
  "selection/SHOW_SELECTION_TEXT_EDITOR",
);
export const clearSelectionTextEditor = defineAction("selection/CLEAR_SELECTION_TEXT_EDITOR");
export const startComment = defineAction<{ commentedId: string }>("selection/START_COMMENT");
export const deleteSelected = defineAction("selection/DELETE_SELECTED");
export const groupSelected = defineAction<{ toolProperties: ToolProperties }>("selection/GROUP");
export const ungroupSelected = defineAction("selection/UNGROUP");

// Each of these four measures from the start of its drag. `endSelectionDrag` keeps the result.
export const translateSelection = defineAction<{ delta: Point }>("selection/TRANSLATE");
export const translateSelectionPoint = defineAction<{ position: number; delta: Point }>(
  "selection/TRANSLATE_POINT",
);
export const resizeSelection = defineAction<{ handle: Handle; delta: Point }>("selection/RESIZE");
export const rotateSelection = defineAction<{ degrees: number }>("selection/ROTATE");
export const endSelectionDrag = defineAction("selection/END_DRAG");
export const setPreview = defineAction<Markups>("selection/SET_PREVIEW");

const initial: SelectionState = { ids: [], preview: {} };

/** Markups of another page replace the selection. */
function add(state: SelectionState, added: Markup[]): SelectionState {
  // The first markup stands for all of them, so callers pass markups of one page. An empty list
  // keeps the page, and with it the ids.
  const key = added[0] ? pageKey(pageOf(added[0])) : state.pageKey;
  const ids = [...(key === state.pageKey ? state.ids : []), ...added.map(({ id }) => id)];
  // The set drops ids that were selected already. The fields left out here are reset, so a changed
  // selection also closes the text editor and forgets the commented markup.
  return { ids: [...new Set(ids)], pageKey: key, preview: {} };
}

function remove(state: SelectionState, removed: Markup[]): SelectionState {
  const gone = byIdOf(removed);
  const ids = state.ids.filter((id) => !gone[id]);
  // The same state comes back if none of them was selected, so deleting other markups neither
  // closes an open editor nor ends a preview.
  return ids.length === state.ids.length ? state : { ids, pageKey: state.pageKey, preview: {} };
}

export const selection = defineSlice("selection", initial, (on) => {
  // Starting from `initial` drops the old ids even if the page is the same.
  on(setSelection, (_, action) => add(initial, action.markups));
  on(addToSelection, (state, action) => add(state, action.markups));
  on(removeFromSelection, (state, action) => remove(state, action.markups));
  // With a and b selected, toggling b and c first leaves a and then adds c. The filter reads the
  // ids from before the removal, or b would come straight back.
  on(addToOrRemoveFromSelection, (state, action) =>
    add(
      remove(state, action.markups),
      action.markups.filter(({ id }) => !state.ids.includes(id)),
    ),
  );
  // Replaces the whole preview, so nothing of an earlier step remains for a markup that this step
  // leaves out.
  on(setPreview, (state, action) => ({ ...state, preview: byIdOf(action.markups) }));
  on(showSelectionTextEditor, (state, { textMarkupId }) => ({ ...state, textMarkupId }));
  on(startComment, (state, { commentedId }) => ({ ...state, commentedId }));
  on(clearSelectionTextEditor, (state) => ({ ...state, textMarkupId: undefined }));
  on(clearSelection, () => initial);
  on(closeDocument, () => initial);
});

/** In drawing order. A new list at each call. */
export function selectSelectedMarkups(state: ViewerState): Markup[] {
  const ids = new Set(selection.select(state).ids);
  return ids.size === 0 ? [] : selectMarkups(state).filter(({ id }) => ids.has(id));
}

/** The panes that show the comments on a selected markup. */
const commentPanes = [
  "NavigationPane",
  "MarkupPane",
  "TakeoffPane",
  "StampPane",
  "StampRasterPane",
  "RasterPane",
];

/** Opens a pane with the comments on the selected markup, if it has some. */
export function showComments({ getState, dispatch }: ViewerStore): void {
  const { ids } = selection.select(getState());
  if (
    ids.length === 1 &&
    selectMarkups(getState()).some(({ type, root }) => type === "comment" && root === ids[0])
  )
    dispatch(showPane({ panes: commentPanes }));
}

/**
 * A type whose tool can't render has nothing on the page to hit.
 */
export const isSelectable = (markup: Markup): boolean =>
  !markup.deleted && Boolean(toolOf(markup.type).render);

/**
 * A part of the stamp in the making can't be grouped with a markup of the page, since their
 * `draftStampId` differs.
 */
export const canGroup = (selected: Markup[]): boolean =>
  selected.length > 1 &&
  selected.every(({ groupable, draftStampId }) => groupable && draftStampId === selected[0]?.draftStampId);

/** In drawing order. */
export function touching(state: ViewerState, page: PageRef, points: Point[]): Markup[] {
  // The area is the box around the points, so a markup may be found that overlaps this box but not
  // the polygon itself. A single point works, too.
  const area = boxAround(points);
  return selectPageMarkups(state, page).filter(
    (markup) => isSelectable(markup) && overlaps(area, boxAround(markup.boundingBoxPoints ?? [])),
  );
}

/** Shows what an operation makes of the selected markups that allow it. */
function preview(
  { getState, dispatch }: ViewerStore,
  allowedBy: "draggable" | "pointsEditable" | "resizeable" | "rotatable",
  operation: (tool: ToolDefinition, markup: Markup) => Markup | undefined,
): void {
  // Starts from the selected markups, not from the last preview, so steps of 5 and then 8 end at 8
  // and not at 13. A markup is left out if its tool lacks the operation or returns nothing.
  const allowed = selectSelectedMarkups(getState()).filter((markup) => markup[allowedBy]);
  dispatch(
    setPreview({ markups: allowed.flatMap((markup) => operation(toolOf(markup.type), markup) ?? []) }),
  );
}

/** Puts new markups in the place of old ones. The first new one takes over their comments. */
function replace({ getState, dispatch }: ViewerStore, old: Markup[], added: Markup[]): void {
  const [gone, heir] = [byIdOf(old), added[0]?.id];
  const comments = selectMarkups(getState()).filter(({ root = "" }) => gone[root]);
  // An answer to an old markup itself now answers the new one, while an answer to another comment
  // keeps its parent.
  const moved = comments.map((comment) => ({
    ...comment,
    root: heir,
    parent: gone[comment.parent ?? ""] ? heir : comment.parent,
  }));
  // The heir is there before comments point at it, and they have moved before the old markups go,
  // so none is left pointing at a deleted one. The selection comes last, since the deletion takes
  // the old ids out of it.
  dispatch(addMarkups({ markups: added }));
  dispatch(updateMarkups(moved));
  dispatch(deleteMarkups({ markups: old }));
  dispatch(setSelection({ markups: added }));
}

/**
 * For a click behind the selection box, the last hit in drawing order counts, which is the topmost
 * one, and it is toggled.
 */
export const selectionEpics: Epic[] = [
  epic(startComment, (_, { dispatch }) => dispatch(showPane({ panes: commentPanes }))),
  epic(selectPolygon, ({ polygon, ...page }, { getState, dispatch }) =>
    dispatch(addToSelection({ markups: touching(getState(), page, polygon) })),
  ),
  epic(selectBehindSelectionBox, ({ hitPoint, ...page }, { getState, dispatch }) =>
    dispatch(addToOrRemoveFromSelection({ markups: touching(getState(), page, [hitPoint]).slice(-1) })),
  ),
  epic(deleteMarkups, ({ markups }, { dispatch }) => dispatch(removeFromSelection({ markups }))),
  epic(deleteSelected, (_, { getState, dispatch }) =>
    dispatch(deleteMarkups({ markups: selectSelectedMarkups(getState()) })),
  ),
  epic(translateSelection, ({ delta }, store) =>
    preview(store, "draggable", (tool, markup) => tool.translate?.(markup, delta)),
  ),
  epic(translateSelectionPoint, ({ position, delta }, store) =>
    preview(store, "pointsEditable", (tool, markup) => tool.translatePoint?.(markup, position, delta)),
  ),
  epic(resizeSelection, ({ handle, delta }, store) =>
    preview(store, "resizeable", (tool, markup) =>
      tool.resize?.(markup, handle, delta, selectPageRotation(store.getState(), pageOf(markup))),
    ),
  ),
  epic(rotateSelection, ({ degrees }, store) =>
    preview(store, "rotatable", (tool, markup) => tool.rotate?.(markup, degrees)),
  ),
  epic(endSelectionDrag, (_, { getState, dispatch }) => {
    // Without a preview there was no change, so the markups aren't updated.
    const changed = Object.values(selection.select(getState()).preview);
    if (changed.length === 0) return;
    // The markups take the result before the preview goes, so the old shape doesn't come back in
    // between.
    dispatch(updateMarkups(changed));
    dispatch(setPreview({ markups: [] }));
  }),
  epic(groupSelected, ({ toolProperties }, store) => {
    const selected = selectSelectedMarkups(store.getState());
    if (!selected[0] || !canGroup(selected)) return;
    // The group inherits from the first markup in drawing order, but `toolProperties` wins where
    // both have a value.
    const properties = { ...pick(selected[0], ["tags", "exportMetadata"]), ...toolProperties };
    const group = newMarkup(store.getState(), "group", pageOf(selected[0]), properties);
    replace(store, selected, [groupFromMarkups(group, selected)]);
  }),
  epic(ungroupSelected, (_, store) => {
    // This list is made before the first `replace` changes the selection, so the remaining groups
    // still get their turn.
    for (const group of selectSelectedMarkups(store.getState())) {
      if (group.markups?.length) replace(store, [group], ungroup(group));
    }
  }),
  // However its editor closes, a text box that is left empty goes.
  epic(
    [clearSelectionTextEditor, clearSelection, setSelection, addToOrRemoveFromSelection],
    (_, { getState, dispatch }) => {
      // The reducer has run by now, so a box whose editor has just closed is no longer spared.
      const { textMarkupId } = selection.select(getState());
      const empty = selectMarkups(getState()).filter(
        ({ id, type, text, isDirty }) => type === "text" && isDirty && id !== textMarkupId && !text?.trim(),
      );
      // This doesn't set itself off again, since the deletion leads to `removeFromSelection`,
      // which isn't among the actions above.
      if (empty.length > 0) dispatch(deleteMarkups({ markups: empty }));
    },
  ),
];
