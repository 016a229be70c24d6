/*
 * Opens publications, retries failed ones and downloads documents, with the store as the only
 * place where results are kept. Opening adds the publication first and then passes on changes
 * while it is followed, so a failure ends up as a status in the store instead of an exception for
 * the caller. The epics at the end tie retry and download to their actions, and look after each
 * added or changed publication whether its failure needs a dialog. Opening and retrying take the
 * document's signal before they wait, and leave the store alone when a failure arrives after its
 * abort.
 */
import { saveDocument } from "#base/file";
import { describeFailure, isFinished, type Publication, readPublication, vLogger } from "#viewer/services";
import {
  addNotification,
  addPublication,
  content,
  createPublication,
  download,
  epic,
  followPublication,
  goToPage,
  type OpenPublication,
  removePublication,
  retryPublication,
  selectActivePublication,
  selectPageList,
  selectPagePosition,
  selectPublication,
  selectTokenHeaders,
  toggleModalVisible,
  updatePublication,
  type ViewerStore,
} from "#viewer/store";
import { failedPublicationModal, loadedMarkupFeatures } from "#viewer/ui";

/** Opens a publication. One that is in progress, or whose record lacks the links of its pages, is read again. */
export async function openPublication(store: ViewerStore, publication: OpenPublication, view: boolean) {
  const { dispatch, getState } = store;
  const { id: pid } = publication;
  const signal = store.documentSignal();
  const update = (changes: Partial<OpenPublication>) => dispatch(updatePublication({ pid, changes }));
  // A failed publication counts as ready, too: it is added as it is, with its errors, and only a
  // retry reads it again.
  const isReady = publication.status === "Failed" || (isFinished(publication) && hasPageLinks(publication));
  dispatch(
    addPublication({
      publication: isReady ? publication : { ...publication, status: "Pending", pageCount: 0 },
    }),
  );
  try {
    const read = isReady ? publication : await followPublication(store, pid, signal, update);
    // A read that ends as failed doesn't throw here, so this message can't replace its own errors.
    if (read.status !== "Failed" && !hasPageLinks(read))
      throw store.intl.formatMessage("publicationWithoutPages");
  } catch (error) {
    if (signal.aborted) return;
    update({ status: "Failed", pageCount: 0, errors: [describeFailure(error)] });
  }
  // The state is fetched anew, since the pages may have come during the wait. Without a first page
  // the position is negative and the view stays where it is.
  const position = selectPagePosition(getState(), { pid, index: 0 });
  if (view && position >= 0) dispatch(goToPage({ position, scroll: true }));
}

const hasPageLinks = ({ artifacts }: Publication) => Boolean(artifacts.pages?.pageValues.length);

/** Publishes the source again if that had failed. A publication that only couldn't be read is read again. */
async function retry(_: object, store: ViewerStore) {
  const { dispatch, getState } = store;
  const failed = selectActivePublication(getState());
  if (failed?.status !== "Failed") return;
  const { record, markupId } = failed;
  // The status in the store can be "Failed" although the record's isn't, for example after the
  // connection broke while following. Then opening the same record again is enough, and nothing
  // new is created.
  const publication = readPublication(record);
  if (publication.status !== "Failed")
    return openPublication(store, { ...publication, record, markupId }, true);
  const signal = store.documentSignal();
  const { policy, tags, featureSettings } = record;
  // Leaving the status "Failed" also makes a second retry return early while this one runs.
  dispatch(updatePublication({ pid: failed.id, changes: { status: "Pending", errors: [], retried: true } }));
  try {
    const created = await createPublication(
      store,
      { publicationVersion: "1.x", policy, tags, featureSettings },
      signal,
    );
    // The failed publication goes only after its successor has been created. If creating fails, it
    // is still there to take the new errors.
    dispatch(removePublication({ pid: failed.id }));
    await openPublication(store, { ...created, markupId, retried: true }, true);
  } catch (error) {
    if (signal.aborted) return;
    dispatch(
      updatePublication({ pid: failed.id, changes: { status: "Failed", errors: [describeFailure(error)] } }),
    );
  }
}

async function downloadFile(file: { url?: string; fileName?: string }, store: ViewerStore) {
  const { axios$, dispatch, getState, intl } = store;
  const active = selectActivePublication(getState());
  const url = file.url ?? active?.altSource ?? active?.source.url;
  if (!url) return;
  try {
    const blob = await axios$({
      method: "GET",
      url,
      headers: selectTokenHeaders(getState(), url),
      responseType: "blob",
    });
    // An empty file name falls through to the next choice as well, unlike an empty URL above.
    saveDocument(file.fileName || active?.source.filenameHint || "document", blob, blob.type);
    // Only the document itself can bring the warning, not a file that was asked for by its URL.
    if (!file.url && active && hasRedactions(store, active))
      dispatch(addNotification("warning", intl.formatMessage("downloadUnredacted"), { unique: true }));
  } catch (error) {
    vLogger.error("downloadFailure", { url, error });
    dispatch(
      addNotification("error", intl.formatMessage("downloadFailure"), { details: describeFailure(error) }),
    );
  }
}

function hasRedactions(store: ViewerStore, { id: pid, pageCount }: OpenPublication): boolean {
  const features = loadedMarkupFeatures.get(store);
  // Stops at the first redacted page. Without loaded markup features, or with no pages, the answer
  // is false.
  return Array.from({ length: pageCount }).some((_, index) =>
    features?.isRedacted(store.getState(), { pid, index }),
  );
}

/** A failed document has no status view while the pages of others show, so a dialog names it. */
function reportFailure(pid: string, { dispatch, getState }: ViewerStore) {
  const state = getState();
  // With two documents, one showing pages and one failed, the dialog opens. A single failed
  // document gets none.
  const isHidden = selectPageList(state).length > 0 && content.select(state).pids.length > 1;
  if (isHidden && selectPublication(state, pid)?.status === "Failed") {
    dispatch(toggleModalVisible({ modal: failedPublicationModal, force: true }));
  }
}

export const contentEpics = [
  epic(retryPublication, retry),
  epic(download, downloadFile),
  epic(addPublication, ({ publication }, store) => reportFailure(publication.id, store)),
  epic(updatePublication, ({ pid }, store) => reportFailure(pid, store)),
];
