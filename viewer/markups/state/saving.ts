import {
  type Action,
  addNotification,
  cancelLongOperation,
  clearNotification,
  content,
  defineAction,
  type Epic,
  epic,
  selectMarkupSource,
  setLongOperationStatus,
  startLongOperation,
  toggleModalVisible,
  ui,
  updateNotificationMessage,
  type ViewerState,
  type ViewerStore,
  viewerEvent,
} from "#viewer/store";
import type { MessageFormatter } from "#viewer/texts";
import { withDependents } from "../model/comments.ts";
import type { Markup, ServiceMarkup } from "../model/markup.ts";
import { storeMarkups } from "../service/client.ts";
import { withStoredChanges } from "../service/merging.ts";
import { saveMarkup, saveRaster } from "../service/serialization.ts";
import { addRasters, loadMarkups } from "./loading.ts";
import {
  addMarkups,
  byIdOf,
  markups,
  markupsSaved,
  type SaveResult,
  type SentMarkup,
  selectDeletedElsewhere,
  selectHasUnsavedWork,
  selectUnsavedMarkups,
  selectWithCommentDraft,
  setCommentDraft,
  setSaving,
  updateMarkups,
} from "./markups.ts";
import { newComment } from "./new-markup.ts";
import { clearSelectionTextEditor } from "./selection.ts";

/** One request: markups, and the images that they show and the service lacks. */
interface Batch {
  entries: SentMarkup[];
  rasters: ServiceMarkup[];
}

interface BatchedSave {
  batches: Batch[];
  /** The batch's position, from 0. */
  number: number;
  /** Set for a save that shows its progress and can be canceled. */
  longOperation?: { type: string; total: number };
}

const batchSize = 500;
/** Of the notification of a failed save, which the next save removes. */
const failureId = "markups/SAVE_FAILED";

export const saveMarkups = defineAction("markups/SAVE_MARKUPS");
/** Without `restores`, what somebody else has deleted isn't sent, and the user is asked about it. */
export const startSave = defineAction<{ restores?: boolean }>("markups/START_SAVE");
/** The name of the modal that asks. */
export const restoreModal = "restoreMarkups";
const saveBatch = defineAction<BatchedSave>("markups/SAVE_BATCH");

/** @param id of the markup or comment that it answers or changes */
export function addTypedComment({ getState, dispatch }: ViewerStore, id: string): void {
  const { byId, commentDrafts } = markups.select(getState());
  const [markup, draft] = [byId[id], commentDrafts[id]];
  const comment = draft?.text.trim();
  if (!markup || !comment) return;
  dispatch(
    draft?.kind === "edit"
      ? updateMarkups([{ ...markup, comment }])
      : addMarkups({ markups: [newComment(getState(), markup, comment)] }),
  );
  dispatch(setCommentDraft({ id }));
}

const rasterUrisOf = (markup: Markup) =>
  markup.deleted ? [] : [markup, ...(markup.markups ?? [])].flatMap(({ rasterUri }) => rasterUri ?? []);

export function toBatch(state: ViewerState, list: Markup[], sourceOf: (markup: Markup) => string): Batch {
  const { rasters } = markups.select(state);
  const missing = new Map<string, ServiceMarkup>();
  const entries = list.map((markup) => {
    const source = sourceOf(markup);
    for (const raster of rasterUrisOf(markup).flatMap((uri) => rasters[uri] ?? [])) {
      if (!raster.usedByFlag?.[source]) missing.set(`${source} ${raster.uri}`, saveRaster(raster, source));
    }
    return { markup, stored: saveMarkup({ source, rasters }, markup) };
  });
  return { entries, rasters: [...missing.values()] };
}

/** Sends a batch and reports what failed. A markup whose image wasn't saved counts as failed. */
export async function sendBatch(store: ViewerStore, { entries, rasters }: Batch): Promise<SaveResult> {
  const outcome = await storeMarkups(store, [...rasters, ...entries.map(({ stored }) => stored)]);
  const isSaved = ({ id }: { id: string }) => outcome.ok && outcome.data.savedIds.has(id);
  const lost = rasters.filter((raster) => !isSaved(raster)).map(({ urn }) => urn);
  const saved = entries.filter(
    ({ markup }) => isSaved(markup) && !rasterUrisOf(markup).some((uri) => lost.includes(uri)),
  );
  const arrived = entries.filter(({ markup }) => !outcome.ok || isSaved(markup));
  addRasters(store, rasters.filter(isSaved));
  if (saved.length < entries.length) {
    const message = store.intl.formatMessage("markups.saveFailed", { count: entries.length - saved.length });
    const details = outcome.ok ? outcome.data.problem : outcome.reason;
    store.dispatch(clearNotification({ id: failureId }));
    store.dispatch(addNotification("error", message, { id: failureId, details }));
  }
  return { saved, unconfirmed: arrived.filter((entry) => !saved.includes(entry)) };
}

/** What follows a batch that has been saved. */
function nextSaveActions(
  intl: MessageFormatter,
  state: ViewerState,
  save: BatchedSave,
  finalAction: Action,
): Action[] {
  const { batches, longOperation } = save;
  const number = save.number + 1;
  const next = saveBatch({ batches, number, longOperation });
  if (!longOperation) return number < batches.length ? [next] : [];
  if (number === batches.length) return [finalAction];
  if (ui.select(state).longOperation?.cancel) return [setLongOperationStatus({ status: "canceled" })];
  const message = intl.formatMessage("saveMarkupsActive", {
    total: longOperation.total - batchSize * number,
  });
  return [updateNotificationMessage({ id: longOperation.type, message }), next];
}

/** The stores where another save was asked for while one was running. */
const askedAgain = new WeakSet<ViewerStore>();

/** What a store's host has last heard by an event. */
type Reports = WeakMap<ViewerStore, boolean>;
const reportedDirty: Reports = new WeakMap();
const reportedSaving: Reports = new WeakMap();

function report(store: ViewerStore, name: string, reports: Reports, detail: boolean) {
  if (detail === (reports.get(store) ?? false)) return;
  reports.set(store, detail);
  store.dispatch(viewerEvent({ name, detail }));
}

export const savingEpics: Epic[] = [
  // The editor closes first, since that drops a text box that is still empty. A comment that is being typed is saved, too.
  epic(saveMarkups, (_, store) => {
    const { dispatch, getState } = store;
    dispatch(clearSelectionTextEditor());
    for (const { id } of selectWithCommentDraft(getState())) addTypedComment(store, id);
    dispatch(startSave());
  }),
  epic(startSave, async ({ restores }, store) => {
    const { getState, dispatch, intl } = store;
    const state = getState();
    const unsaved = selectUnsavedMarkups(state);
    if (markups.select(state).isSaving) return askedAgain.add(store);
    if (unsaved.length === 0) return;
    dispatch(clearNotification({ id: failureId }));
    dispatch(setSaving({ isSaving: true }));
    // Others may have deleted, changed or redacted something meanwhile.
    const pids = Object.keys(content.select(state).byPid);
    const answers = await Promise.all(pids.map((pid) => loadMarkups(store, { pid }, true)));
    const stored = new Map(answers.flatMap(({ markups = [] }) => markups).map((entry) => [entry.id, entry]));
    // What others have changed could be taken back where it isn't known.
    const unread = new Set(pids.filter((_, position) => !answers[position]?.markups));
    const count = unsaved.filter(({ pid }) => unread.has(pid)).length;
    if (count > 0)
      dispatch(
        addNotification("error", intl.formatMessage("markups.saveFailed", { count }), { id: failureId }),
      );
    // A save that has begun outlives its document.
    const { byId } = markups.select(getState());
    const refused = restores ? {} : byIdOf(withDependents(selectDeletedElsewhere(getState()), byId));
    if (Object.keys(refused).length > 0) dispatch(toggleModalVisible({ modal: restoreModal, force: true }));
    const { rasters } = markups.select(state);
    if (unsaved.some(({ id, deleted }) => deleted && byId[id]?.deleted === false))
      dispatch(addNotification("warning", intl.formatMessage("markups.kept"), { unique: true }));
    const latest = unsaved
      .filter(({ id, pid }) => !refused[id] && !unread.has(pid))
      .map((markup) => {
        const theirs = stored.get(markup.id);
        return byId[markup.id] ?? (theirs ? withStoredChanges(markup, theirs, rasters) : markup);
      })
      .filter(({ isDirty }) => isDirty);
    // A publication can show the markups of several sources, and each goes back to its own.
    const sourceOf = ({ original, pid }: Markup) => original?.source ?? selectMarkupSource(state, pid);
    const batches = Array.from({ length: Math.ceil(latest.length / batchSize) }, (_, n) =>
      toBatch(state, latest.slice(n * batchSize, (n + 1) * batchSize), sourceOf),
    );
    if (batches.length === 0) return dispatch(setSaving({ isSaving: false }));
    const total = batches.reduce((sum, { entries }) => sum + entries.length, 0);
    const longOperation = batches.length > 1 ? { type: saveMarkups.type, total } : undefined;
    if (longOperation) {
      const message = intl.formatMessage("saveMarkupsActive", { total });
      dispatch(startLongOperation({ action: longOperation }));
      dispatch(
        addNotification("progress", message, {
          id: longOperation.type,
          cancelOpAction: cancelLongOperation(),
        }),
      );
    }
    dispatch(saveBatch({ batches, number: 0, longOperation }));
  }),
  epic(saveBatch, async (save, store) => {
    const { getState, dispatch, intl } = store;
    const batch = save.batches[save.number];
    if (!batch) return;
    dispatch(setSaving({ isSaving: true }));
    const { saved, unconfirmed } = await sendBatch(store, batch);
    dispatch(markupsSaved({ saved, unconfirmed }));
    dispatch(setSaving({ isSaving: false }));
    if (saved.length === 0) {
      if (save.longOperation) dispatch(setLongOperationStatus({ status: "failed" }));
      return;
    }
    const finalAction = setLongOperationStatus({ status: "complete" });
    for (const action of nextSaveActions(intl, getState(), save, finalAction)) dispatch(action);
    if (saved.length === batch.entries.length && selectUnsavedMarkups(getState()).length === 0) {
      dispatch(addNotification("success", intl.formatMessage("markups.saved"), { unique: true }));
    }
  }),
  epic(setSaving, async ({ isSaving }, store) => {
    const isStillSaving = () => markups.select(store.getState()).isSaving;
    // The next batch of a save follows at once.
    if (!isSaving) await Promise.resolve();
    if (!isStillSaving() && askedAgain.delete(store)) store.dispatch(startSave());
    report(store, "markupsSaving", reportedSaving, isStillSaving());
  }),
  epic(setLongOperationStatus, (_, { dispatch }) => dispatch(clearNotification({ id: saveMarkups.type }))),
  (_, store) => report(store, "markupsDirty", reportedDirty, selectHasUnsavedWork(store.getState())),
];
