/*
 * Keeps thumbnails by publication and page in a store slice, beside a queue of requests. A
 * dispatched addRequest starts a load while fewer than three are in flight, and each loadFinished
 * lets the next waiting one start. A load ends with setThumbnail, which stores either an object
 * URL or a failure. The epics also track the object URLs outside the slice, since a URL keeps its
 * blob in memory until it is revoked; removing a thumbnail or closing the document must therefore
 * go through the actions here.
 */
import { pictureAddress } from "#base/file";
import { renderClientThumbnail } from "#viewer/csr";
import { artifactUrl, type PageRef, pageKey, vLogger } from "#viewer/services";
import {
  closeDocument,
  defineAction,
  defineSlice,
  type Epic,
  epic,
  omit,
  reset,
  selectPublication,
  selectTokenHeaders,
  setCustomHeaders,
  type ViewerState,
  type ViewerStore,
} from "#viewer/store";

/**
 * An entry may hold a ratio alone, as setRatio can add one before a load has ended. Such an entry
 * doesn't count as settled.
 */
interface Thumbnail {
  /** The address of a picture. */
  url?: string;
  failure?: unknown;
  /** Height divided by width. */
  ratio?: number;
}

interface ThumbnailsState {
  byPid: Record<string, { byIndex: Record<string, Thumbnail> }>;
  /** The queue, by page key. A request is pending once its load has started. */
  requests: Record<string, PageRef & { pending?: boolean }>;
  scrollData?: { scrollTop: number };
  loadsInflight: number;
}

export const setThumbnail = defineAction<PageRef & { data: Thumbnail }>("thumbnails/SET_THUMBNAIL");
export const setRatio = defineAction<PageRef & { ratio: number }>("thumbnails/SET_RATIO");
export const addRequest = defineAction<PageRef>("thumbnails/ADD_REQUEST");
export const removeRequest = defineAction<PageRef>("thumbnails/REMOVE_REQUEST");
const setRequestPending = defineAction<PageRef>("thumbnails/SET_REQUEST_PENDING");
export const removeThumbnail = defineAction<PageRef & { url?: string }>("thumbnails/REMOVE_THUMBNAIL");
export const setScrollData = defineAction<{ data: { scrollTop: number } }>("thumbnails/SET_SCROLL_DATA");
const loadStarted = defineAction("thumbnails/LOAD_STARTED");
const loadFinished = defineAction("thumbnails/LOAD_FINISHED");
const trace = defineAction<{ pid: string; phase: "request" | "response"; detail: object }>(
  "thumbnails/TRACE",
);
const loadComplete = defineAction<{ pid: string }>("thumbnails/LOAD_COMPLETE");

const maxLoads = 3;
const maxHeld = 200;
/** Pixels on the longer side of a thumbnail that is rendered in the page. */
const clientSideSize = 320;

const initial: ThumbnailsState = { byPid: {}, requests: {}, loadsInflight: 0 };

/**
 * Copies each level on the way to the page, so the previous state stays as it was. Without a
 * thumbnail the page's entry is dropped, while the publication keeps its record, even if that is
 * now empty.
 */
function withThumbnail(
  state: ThumbnailsState,
  { pid, index }: PageRef,
  thumbnail?: Thumbnail,
): ThumbnailsState {
  const others = omit(state.byPid[pid]?.byIndex ?? {}, index);
  return {
    ...state,
    byPid: { ...state.byPid, [pid]: { byIndex: thumbnail ? { ...others, [index]: thumbnail } : others } },
  };
}

export const thumbnails = defineSlice("thumbnails", initial, (on) => {
  on(setThumbnail, (state, action) => withThumbnail(state, action, action.data));
  // A publication without a record is left alone, so an image that reports its ratio after
  // closeDocument doesn't bring the record back.
  on(setRatio, (state, action) => {
    const held = state.byPid[action.pid];
    return held
      ? withThumbnail(state, action, { ...held.byIndex[action.index], ratio: action.ratio })
      : state;
  });
  // New pages go to the front, and the epic takes from the end: after A, B and C the order is C,
  // B, A, and A loads first. For a page that is queued already, the old request is spread over the
  // new one, so it keeps its pending mark and isn't loaded twice, though it moves to the front and
  // so waits longer.
  on(addRequest, (state, { pid, index }) => ({
    ...state,
    requests: { [pageKey({ pid, index })]: { pid, index }, ...state.requests },
  }));
  on(removeRequest, (state, page) => ({ ...state, requests: omit(state.requests, pageKey(page)) }));
  on(setRequestPending, (state, page) => {
    const request = state.requests[pageKey(page)];
    return request
      ? { ...state, requests: { ...state.requests, [pageKey(page)]: { ...request, pending: true } } }
      : state;
  });
  on(removeThumbnail, (state, page) =>
    state.byPid[page.pid]?.byIndex[page.index] ? withThumbnail(state, page) : state,
  );
  on(setScrollData, (state, { data }) => ({ ...state, scrollData: data }));
  on(loadStarted, (state) => ({ ...state, loadsInflight: state.loadsInflight + 1 }));
  // The floor matters because closeDocument sets the count back to zero whatever is still running.
  on(loadFinished, (state) => ({ ...state, loadsInflight: Math.max(0, state.loadsInflight - 1) }));
  on(closeDocument, () => initial);
});

export const selectThumbnail = (state: ViewerState, { pid, index }: PageRef): Thumbnail | undefined =>
  thumbnails.select(state).byPid[pid]?.byIndex[index];

/** Whether a load has ended, with a picture or with a failure. */
export const isSettled = ({ url, failure }: Thumbnail = {}): boolean => Boolean(url) || failure !== undefined;

/** Works off the queue, and releases the object URLs of the oldest thumbnails and of closed documents. */
export function thumbnailEpics(): Epic[] {
  /** The pages by object URL, oldest first. */
  const held = new Map<string, PageRef>();
  // Revoking and forgetting belong together: a URL left in the map would count towards maxHeld and
  // be revoked again later. The slice's own reset on closeDocument doesn't reach this map, so an
  // epic below empties it.
  const release = (url: string) => {
    URL.revokeObjectURL(url);
    held.delete(url);
  };
  return [
    epic([addRequest, loadFinished], (_, store) => {
      const { requests, loadsInflight } = thumbnails.select(store.getState());
      // The last request that isn't pending has waited longest. One action starts one load at
      // most, which is enough, as each finished load frees one place.
      const next = Object.values(requests).findLast(({ pending }) => !pending);
      if (next && loadsInflight < maxLoads) return loadThumbnail({ pid: next.pid, index: next.index }, store);
    }),
    epic(setThumbnail, ({ pid, index, data }, { dispatch }) => {
      if (data.url) held.set(data.url, { pid, index });
      // A Map iterates in the order of insertion, so its first entry is the oldest. With the 201st
      // URL that entry is removed through the action, which clears the slice and leads to the
      // release of the URL.
      const [oldest] = held;
      if (oldest && held.size > maxHeld) dispatch(removeThumbnail({ ...oldest[1], url: oldest[0] }));
    }),
    epic(removeThumbnail, ({ url }) => url && release(url)),
    // An expired token may have been the reason.
    epic(setCustomHeaders, (_, { dispatch, getState }) => {
      // Removing a failure makes the page unsettled again, so that it can be requested anew. The
      // loop runs over the state as it was before the first dispatch, which the reducers copy and
      // don't change. Object keys are strings, hence the conversion of the index.
      for (const [pid, { byIndex }] of Object.entries(thumbnails.select(getState()).byPid)) {
        for (const [index, { failure }] of Object.entries(byIndex))
          if (failure !== undefined) dispatch(removeThumbnail({ pid, index: Number(index) }));
      }
    }),
    epic([closeDocument, reset], () => [...held.keys()].map(release)),
  ];
}

async function loadThumbnail(page: PageRef, store: ViewerStore) {
  const { dispatch } = store;
  const { pid, index } = page;
  // Taken before the first await, so that it belongs to the document that was open when the load
  // began.
  const signal = store.documentSignal();
  // This and loadStarted run before anything is awaited. Otherwise another addRequest could pick
  // the same page or exceed the limit.
  dispatch(setRequestPending(page));
  dispatch(loadStarted());
  dispatch(trace({ pid, phase: "request", detail: { index } }));
  // A rejection becomes a value, so success and failure share the steps below and both reach
  // loadFinished, without which the place would stay taken.
  const outcome = await fetchThumbnail(page, store, signal).catch((failure: unknown) => ({ failure }));
  const url = outcome instanceof Blob && !signal.aborted ? await pictureAddress(outcome) : "";
  // The document may also close while the address is being made. The picture is then given up, and
  // no result is dispatched into the state of what is open now.
  if (signal.aborted) return URL.revokeObjectURL(url);
  const isLoaded = outcome instanceof Blob;
  if (!isLoaded) vLogger.error("thumbnailLoadFailure", { pid, index, error: outcome.failure });
  dispatch(
    trace({ pid, phase: "response", detail: { index, ...(isLoaded ? { size: outcome.size } : outcome) } }),
  );
  // loadFinished comes after these two because it makes the epic look for the next request; by
  // then this one has left the queue and its result is stored.
  dispatch(removeRequest(page));
  dispatch(setThumbnail({ ...page, data: isLoaded ? { url } : outcome }));
  dispatch(loadFinished());
  dispatch(loadComplete({ pid }));
}

async function fetchThumbnail(page: PageRef, store: ViewerStore, signal: AbortSignal): Promise<Blob> {
  const publication = selectPublication(store.getState(), page.pid);
  if (publication?.isClientSide) return renderClientThumbnail(store, page, clientSideSize);
  const url = publication && artifactUrl(publication, "thumbnails", page.index);
  // Also thrown when the publication itself isn't in the store. The caller stores the error as the
  // thumbnail's failure.
  if (!url) throw new Error("The publication has no such thumbnail");
  return store.axios$({
    method: "GET",
    url,
    headers: selectTokenHeaders(store.getState(), url),
    responseType: "blob",
    signal,
  });
}
