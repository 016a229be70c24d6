/*
 * Keeps the stamp templates and the form in which one is made or edited. `loadStamps` fills the
 * list, and `beginStamp` lays the parts of a template, or copies of selected markups, on a page as
 * draft markups that can be edited like others. `saveStamp` turns these parts upright, groups and
 * scales them, merges what others have changed, and sends the result with the same batch functions
 * as other markups. Closing the form, after a save or without one, removes the draft from the
 * page. The rows of the form and the selection on the page follow each other through the epics.
 */
import { rotation, scaling } from "#base/matrix";
import { typedNumber } from "#base/number";
import type { Size } from "#viewer/services";
import {
  addNotification,
  app,
  closeDocument,
  defineAction,
  defineSlice,
  type Epic,
  epic,
  omit,
  selectCurrentPage,
  selectPageBox,
  selectPagePosition,
  selectPageRotation,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";
import { boxAround, scaleOf, sizeOf } from "../model/geometry.ts";
import { type Markup, type MarkupsById, pick } from "../model/markup.ts";
import { queryMarkups } from "../service/client.ts";
import { loadMarkup } from "../service/serialization.ts";
import { flatten, groupFromMarkups, newStampTemplate, ungroup } from "../tools/groups.ts";
import { pageToInches } from "../tools/measurement.ts";
import { outlineOf, toolOf, withBoundingBox } from "../tools/registry.ts";
import { activateSelection, createDraftStamp, drawing, removeDraftStampMain, stampAt } from "./drawing.ts";
import { addRasters } from "./loading.ts";
import {
  addMarkups,
  pageOf,
  removeDraftStamp,
  selectDraftMarkups,
  setSaving,
  stampSource,
} from "./markups.ts";
import { sendBatch, toBatch } from "./saving.ts";
import {
  addToOrRemoveFromSelection,
  addToSelection,
  clearSelection,
  selection,
  selectSelectedMarkups,
  setSelection,
} from "./selection.ts";

interface StampsState {
  /** The templates. */
  byId: MarkupsById;
  /** By category. */
  filters: Record<string, { checked: boolean; indeterminate: boolean }>;
  searchValueStamp: string;
  searchValueStampRaster: string;
  stampAddingEditingActive: boolean;
  stampName: string;
  stampCategoryName: string;
  /** Inches, as typed. Empty for the size as drawn. */
  stampWidth: string;
  stampHeight: string;
  isEditStamp: boolean;
  /** The list is to be loaded again. */
  stampListDirty: boolean;
  /** The rows of the markups of the stamp in the making. */
  stampMarkupList: Record<"expanded" | "selected", Record<string, boolean>>;
}

/**
 * An action creator that also carries the name of its field, from which `onSet` builds the
 * reducer. The payload has that one field, as in `setStampName({ stampName: "Paid" })`.
 */
const setter = <Field extends keyof StampsState>(name: string, field: Field) =>
  Object.assign(defineAction<Pick<StampsState, Field>>(`stamps/${name}`), { field });

export const setSearchValueStamp = setter("SET_SEARCH_VALUE_STAMP", "searchValueStamp");
export const setSearchValueStampRaster = setter("SET_SEARCH_VALUE_STAMP_RASTER", "searchValueStampRaster");
export const setFilters = setter("SET_FILTERS", "filters");
export const setStampName = setter("SET_STAMP_NAME", "stampName");
export const setStampCategoryName = setter("SET_STAMP_CATEGORY_NAME", "stampCategoryName");
export const setStampWidth = setter("SET_STAMP_WIDTH", "stampWidth");
export const setStampHeight = setter("SET_STAMP_HEIGHT", "stampHeight");
const addStamp = defineAction<{ stamp: Markup }>("stamps/ADD_STAMP");
const removeStamp = defineAction<{ stamp: Markup }>("stamps/REMOVE_STAMP");
const stampListRefreshed = defineAction("stamps/STAMP_LIST_REFRESHED");
/**
 * Turning it off also empties the form and, by an epic, removes the draft from the page.
 */
export const setAddingEditingActive = defineAction<{ addingEditingActive: boolean }>(
  "stamps/SET_ADDING_EDITING_ACTIVE",
);
const editStamp = defineAction<{ stamp: Markup; isEditStamp: boolean }>("stamps/EDIT_STAMP");
export const toggleExpanded = defineAction<{ id: string }>("stamps/TOGGLE_EXPANDED");
export const toggleSelected = defineAction<{ id: string; event: { ctrlKey: boolean } }>(
  "stamps/TOGGLE_SELECTED",
);
const selectIds = defineAction<{ ids: string[] }>("stamps/SELECT_IDS");

/**
 * What closing the form resets. The search texts aren't among these, so a search outlasts the
 * making of a stamp.
 */
const noEditing = {
  stampAddingEditingActive: false,
  stampName: "",
  stampCategoryName: "",
  stampWidth: "",
  stampHeight: "",
  isEditStamp: false,
  stampMarkupList: { expanded: {}, selected: {} },
};
const resetValues = { ...noEditing, searchValueStamp: "", searchValueStampRaster: "" };
/**
 * The list starts as dirty, because nothing has been loaded yet.
 */
const initial: StampsState = { ...resetValues, byId: {}, filters: {}, stampListDirty: true };

const withRows = (state: StampsState, rows: Partial<StampsState["stampMarkupList"]>) => ({
  ...state,
  stampMarkupList: { ...state.stampMarkupList, ...rows },
});

export const stamps = defineSlice("stamps", initial, (on) => {
  const onSet = <Field extends keyof StampsState>(action: ReturnType<typeof setter<Field>>) =>
    on(action, (state, fields) => ({ ...state, [action.field]: fields[action.field] }));
  onSet(setSearchValueStamp);
  onSet(setSearchValueStampRaster);
  onSet(setFilters);
  onSet(setStampName);
  onSet(setStampCategoryName);
  onSet(setStampWidth);
  onSet(setStampHeight);
  // A saved edit replaces its template, since the id is the same. The old filters are spread last,
  // so a category that the user has unchecked stays so, and just a new one starts as checked.
  on(addStamp, (state, { stamp }) => ({
    ...state,
    byId: { ...state.byId, [stamp.id]: stamp },
    filters: { [stamp.stampCategoryName ?? ""]: { checked: true, indeterminate: false }, ...state.filters },
  }));
  on(removeStamp, (state, { stamp }) => ({
    ...state,
    byId: omit(state.byId, stamp.id),
    stampListDirty: true,
  }));
  on(stampListRefreshed, (state) => ({ ...state, stampListDirty: false }));
  // Opening leaves the other fields alone, and closing empties them for the next stamp.
  on(setAddingEditingActive, (state, { addingEditingActive }) =>
    addingEditingActive ? { ...state, stampAddingEditingActive: true } : { ...state, ...noEditing },
  );
  // Width and height stay empty for an edited template, which means that its drawn size is kept
  // unless the user types another.
  on(editStamp, (state, { stamp: { stampName = "", stampCategoryName = "" }, isEditStamp }) => ({
    ...state,
    stampName,
    stampCategoryName,
    isEditStamp,
  }));
  on(toggleExpanded, (state, { id }) => {
    const { expanded } = state.stampMarkupList;
    return withRows(state, { expanded: { ...expanded, [id]: !expanded[id] } });
  });
  on(toggleSelected, (state, { id, event }) => {
    const { selected } = state.stampMarkupList;
    // Without the control key the other rows are dropped. With a and b selected, a click on c
    // leaves c, and with the key it gives a, b and c. A click on a selected row turns that row
    // off.
    return withRows(state, { selected: { ...(event.ctrlKey && selected), [id]: !selected[id] } });
  });
  on(selectIds, (state, { ids }) =>
    withRows(state, { selected: Object.fromEntries(ids.map((id) => [id, true])) }),
  );
  // Templates and filters outlive the document, as they don't belong to it.
  on(closeDocument, (state) => ({ ...state, ...resetValues }));
});

export const isStampEditingActive = (state: ViewerState): boolean =>
  stamps.select(state).stampAddingEditingActive;

/** The parts of the stamp in the making, turned so that up is what is up on the screen. */
function uprightParts(state: ViewerState): Markup[] {
  return flatten(selectDraftMarkups(state)).map((drawn) => {
    // Both fields belong to the draft on the page, so they are taken off before the parts go into
    // a template.
    const { draftStampId, index, ...part } = drawn;
    // On a page shown with a rotation of 90, each part is turned by -90. A part whose tool has no
    // `transform` stays as drawn.
    return toolOf(part.type).transform?.(part, rotation(-selectPageRotation(state, pageOf(drawn)))) ?? part;
  });
}

/** Of the stamp in the making, in inches. */
export function selectDrawnSize(state: ViewerState): Size {
  // Measured after the turning, so the width is the one that the user sees on a rotated page.
  const { width, height } = sizeOf(boxAround(uprightParts(state).flatMap(outlineOf)));
  return { width: width * pageToInches, height: height * pageToInches };
}

/** Resolves to the reason why some or all templates are missing. */
export async function loadStamps(store: ViewerStore): Promise<string | undefined> {
  const { dispatch } = store;
  const answer = await queryMarkups(store, { source: stampSource });
  if (!answer.ok) return answer.reason;
  // The images come first, so that they are known when the first template that shows them is
  // added.
  addRasters(store, answer.data.markups, stampSource);
  for (const stored of answer.data.markups) {
    // The source also holds the images and deleted templates, which don't belong in the list.
    if (stored.type === "stamp" && !stored.deleted) dispatch(addStamp({ stamp: loadMarkup(stored) }));
  }
  // After a partial answer the list stays dirty, though the templates that did arrive can be used.
  if (!answer.data.problem) dispatch(stampListRefreshed());
  return answer.data.problem;
}

/**
 * Opens a template's markups on the current page, or begins a new stamp with copies of the selected markups.
 * A stamp among them isn't copied: its texts already name who placed it, and when.
 */
export function beginStamp(store: ViewerStore, edited?: Markup): void {
  const { getState, dispatch } = store;
  const selected = selectSelectedMarkups(getState()).filter(
    ({ groupable, type }) => groupable || type === "group",
  );
  // A new stamp begins on the page of the markups it copies, or on the current page if none is
  // selected. An edited template ignores the selection.
  const page = selected[0] && !edited ? pageOf(selected[0]) : selectCurrentPage(getState());
  if (!page) return;
  const world = selectPageBox(getState(), page);
  // An edited template keeps its id, so that saving replaces it instead of adding a second one.
  const stamp = {
    ...newStampTemplate(world, selectPagePosition(getState(), page), app.select(getState()).userName),
    ...(edited && pick(edited, ["id", "title", "tags", "exportMetadata", "hyperlink", "createdTimeStamp"])),
  };
  dispatch(createDraftStamp({ stamp }));
  dispatch(setAddingEditingActive({ addingEditingActive: true }));
  if (edited) dispatch(editStamp({ stamp: edited, isEditStamp: true }));
  // Centered, a quarter of the height below the top edge. A page from 0 to 600 across and 0 to 800
  // up gives x 300 and y 600.
  const place = { x: (world.llx + world.urx) / 2, y: world.ury - (world.ury - world.lly) / 4 };
  // Selected groups are flattened first, so the new stamp holds their parts and no nested groups.
  const source = edited
    ? stampAt(getState(), edited, page, place)
    : groupFromMarkups({ ...stamp, ...page }, flatten(selected));
  // The id of the draft is set before the ungrouping, so that the parts can be told from the
  // page's own markups.
  const parts = ungroup({ ...source, draftStampId: stamp.id });
  dispatch(addMarkups({ markups: parts }));
  dispatch(activateSelection());
  dispatch(setSelection({ markups: parts }));
  // Taken from the state after the parts were added, because `withOthersChanges` compares these
  // very objects with the later ones. A new stamp clears the entry, or the template edited before
  // would be merged into it.
  if (edited) beginnings.set(store, { edited, parts: selectDraftMarkups(getState()) });
  else beginnings.delete(store);
}

/** The template that each store's user edits, and its parts before any change. */
const beginnings = new WeakMap<ViewerStore, { edited: Markup; parts: Markup[] }>();

/** An edited template with what others have changed meanwhile, where the user hasn't. Rejects if that can't be read. */
async function withOthersChanges(store: ViewerStore, stamp: Markup): Promise<Markup> {
  const beginning = beginnings.get(store);
  if (!beginning) return stamp;
  const { edited, parts } = beginning;
  const { stampWidth, stampHeight } = stamps.select(store.getState());
  const drawn = selectDraftMarkups(store.getState());
  // An untouched part is still the same object, so a comparison by identity finds any change. A
  // typed size counts as a change of the drawing, too.
  const isDrawnAnew =
    drawn.length !== parts.length || drawn.some((part, n) => part !== parts[n]) || stampWidth || stampHeight;
  const answer = await queryMarkups(store, { source: stampSource });
  // Ends in the `catch` of `saveStamp`, so nothing is sent that could take back an unread change.
  if (!answer.ok) throw answer.reason;
  const stored = answer.data.markups.find(({ id, deleted }) => id === edited.id && !deleted);
  // If somebody else has deleted the template meanwhile, the user's version is stored whole.
  if (!stored) return stamp;
  const theirs = loadMarkup(stored);
  // A name that the user left alone follows the stored one. If it was "Paid" at the start and
  // still is, their "Settled" wins, but a typed "Done" stays.
  const textOf = (name: "stampName" | "stampCategoryName") => ({
    [name]: stamp[name] === (edited[name] ?? "") ? theirs[name] : stamp[name],
  });
  // The drawing comes whole from one side, since parts aren't merged one by one. The two names are
  // decided separately.
  return { ...(isDrawnAnew ? stamp : theirs), ...textOf("stampName"), ...textOf("stampCategoryName") };
}

/** Stores the stamp in the making as a template. If that fails, it stays open. */
export async function saveStamp(store: ViewerStore): Promise<void> {
  const state = store.getState();
  const { draftStamp } = drawing.select(state);
  const { stampName, stampCategoryName, stampWidth, stampHeight } = stamps.select(state);
  if (!draftStamp) return;
  const parts = uprightParts(state);
  const drawn = selectDrawnSize(state);
  // One given side scales the other with it.
  const factor = (typed: string, inches: number) => {
    // Text that isn't a number, zero and negative numbers count as not given. The check of
    // `inches` avoids a division by zero for a drawing without extent in that direction.
    const length = typedNumber(typed) ?? 0;
    return length > 0 && inches > 0 ? length / inches : undefined;
  };
  const [across, down] = [factor(stampWidth, drawn.width), factor(stampHeight, drawn.height)];
  // For a drawing of 2 by 1 inches, a width of 4 alone gives the factors 2 and 2, so 4 by 2. With
  // a height of 3 as well they are 2 and 3, which distorts it. With neither side given both are 1.
  const matrix = scaling(across ?? down ?? 1, down ?? across ?? 1);
  const named = { ...draftStamp, stampName: stampName.trim(), stampCategoryName: stampCategoryName.trim() };
  // The parts keep their drawn coordinates and the group carries the matrix, so the bounding box
  // is computed after the matrix is set.
  const made = withBoundingBox({
    ...groupFromMarkups(named, parts),
    matrix,
    lineStyleScale: scaleOf(matrix),
  });
  // While this is set, `startSave` just notes that it was asked for, and it runs once the flag is
  // cleared below.
  store.dispatch(setSaving({ isSaving: true }));
  // After a failed read this resolves to undefined, which skips the storing and leaves the form
  // open.
  const stamp = await withOthersChanges(store, made).catch((details) => {
    const message = store.intl.formatMessage("markups.saveFailed", { count: 1 });
    store.dispatch(addNotification("error", message, { details, unique: true }));
  });
  if (stamp && (await storeTemplate(store, stamp))) {
    // The list gets the template before the form closes, and closing removes the draft.
    store.dispatch(addStamp({ stamp }));
    store.dispatch(setAddingEditingActive({ addingEditingActive: false }));
  }
  store.dispatch(setSaving({ isSaving: false }));
}

export async function deleteStamp(store: ViewerStore, stamp: Markup): Promise<void> {
  // The template is sent marked as deleted, and it leaves the list once the service has confirmed
  // that.
  if (await storeTemplate(store, { ...stamp, deleted: true })) store.dispatch(removeStamp({ stamp }));
}

/**
 * The images that the source of the stamps lacks go along. With a single entry, one saved entry
 * means that the template and these images have arrived.
 */
const storeTemplate = async (store: ViewerStore, stamp: Markup) =>
  (
    await sendBatch(
      store,
      toBatch(store.getState(), [stamp], () => stampSource),
    )
  ).saved.length > 0;

export const stampEpics: Epic[] = [
  epic(setAddingEditingActive, ({ addingEditingActive }, { dispatch }) => {
    if (addingEditingActive) return;
    // The state is already inactive here, so clearing the selection doesn't write rows back into
    // the emptied form.
    for (const action of [clearSelection, removeDraftStamp, removeDraftStampMain]) dispatch(action());
  }),
  epic(toggleSelected, (_, { getState, dispatch }) => {
    const { selected } = stamps.select(getState()).stampMarkupList;
    // Rows turned off stay in the record as false, so the value is tested and not just the key.
    dispatch(setSelection({ markups: selectDraftMarkups(getState()).filter(({ id }) => selected[id]) }));
  }),
  // The rows follow what is selected on the page.
  epic(
    [setSelection, addToSelection, addToOrRemoveFromSelection, clearSelection],
    (_, { getState, dispatch }) => {
      // `selectIds` has no epic of its own, so a click on a row goes to the page and back once and
      // ends here.
      if (isStampEditingActive(getState())) dispatch(selectIds({ ids: selection.select(getState()).ids }));
    },
  ),
];
